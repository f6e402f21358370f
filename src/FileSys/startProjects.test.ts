// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { dibbitProject, FakeBlockEditor, hat } from './testHost';

/** A page load of its own: all modules are new, only what the browser keeps is left. */
async function start() {
  // The modules are imported below and not at the top, so that they come from the emptied registry
  // and share one new set of instances.
  vi.resetModules();
  const editor = new FakeBlockEditor();
  // Has to come before the start: `loadProgram` then waits for `mount`, as it does on a page that
  // is not drawn yet.
  editor.unmount();
  (await import('../controls/blockEditor')).blockEditorPort.connect(editor);
  const { asideStore } = await import('../controls/aside');
  const { RCSettings } = await import('@pelmora/robot-config');
  const { projectManager } = await import('./ProjectManager');
  const { firstProject } = (await import('./startProjects')).startProjects();
  // The window is drawn after the start, and the workspace with it.
  setTimeout(() => editor.mount(), 20);
  // Settles after the timer above has mounted the editor; without that it would wait forever.
  await firstProject;
  return { editor, said: asideStore.get().message, RCSettings, projectManager, asideStore };
}

test('the first start shows the hat, a later one the last project, a damaged one the hat again and a word', async () => {
  const first = await start();
  expect(first.editor.program).toContain('dibbit_events_when_started');
  expect(first.RCSettings.TARGET_PLATFORM).toBe('Dibbit');

  localStorage.setItem('LastProjectData', dibbitProject({ workspace: hat('mine') }));
  const second = await start();
  expect(second.editor.program).toBe(hat('mine'));
  expect(second.said).toBeUndefined();

  // The first text breaks off and is no JSON. The second can be parsed, but the editor refuses its
  // blocks.
  for (const damaged of ['{"mode":"Blocks"', dibbitProject({ workspace: hat('unknown_to_editor') })]) {
    localStorage.clear();
    // The session can name the place of the window's project, which must not outlast the texts it
    // points to.
    sessionStorage.clear();
    localStorage.setItem('LastProjectData', damaged);
    const later = await start();
    expect(later.editor.program).toContain('dibbit_events_when_started');
    expect(later.said).toContain('could not be opened');
  }
});

test('a change of the robot configuration is a change of the project', async () => {
  const { RCSettings, projectManager } = await start();
  RCSettings.makeProjectDirtyFunc?.();
  expect(projectManager.isDirty).toBe(true);
});

test('where the browser keeps nothing, the warning goes once the work is saved, and comes once for a project', async () => {
  const { projectManager, editor, asideStore } = await start();
  // Set after the start, on the prototype, so it holds for both the local and the session storage.
  const storage = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('blocked', 'SecurityError');
  });
  editor.edit(hat('mine'));
  await projectManager.keepCopySoon();
  expect(asideStore.get().message).toContain('cannot keep your project');
  // The work is now in a file, and the listener on the top menu takes the warning back.
  await projectManager.saveProject();
  expect(asideStore.get().message).toBeUndefined();
  // The same project is refused a copy again, but `takeBack` stays set until another project is
  // loaded, so nothing is said a second time.
  editor.edit(hat('more'));
  await projectManager.keepCopySoon();
  expect(asideStore.get().message).toBeUndefined();
  storage.mockRestore();
});
