// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { robotApi } from '@pelmora/robot-api';
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => vi.unstubAllEnvs());

test('a new project keeps the generation and the playground where it can, and leaves the last project as it was', async () => {
  // Set before the imports below, so that the modules load with this product line.
  vi.stubEnv('VITE_PRODUCT_LINE', 'mibo');
  const { appState } = await import('../AppInfo');
  const { blockEditorPort } = await import('../controls/blockEditor');
  const { LastProject } = await import('./LastProject');
  const { ProjectManager } = await import('./ProjectManager');
  const { FakeBlockEditor, FakeFileSystem } = await import('./testHost');
  const { textEditorPort } = await import('../controls/textEditor');
  blockEditorPort.connect(new FakeBlockEditor());
  textEditorPort.connect({
    open: async () => () => {},
    getValue: () => '',
    save() {},
    getGeneratedCode: () => '',
    getLibrary: () => robotApi([]),
  });
  const manager = new ProjectManager(
    async () => new FakeFileSystem(),
    new LastProject(sessionStorage, undefined),
  );

  manager.init(undefined);
  // The generation is chosen before the project is made, and the new project takes it over.
  await appState.setAppState({ targetGen: 'First' });
  await manager.loadStandard('Blocks', null);
  // Keeps hold of this project object, to show later that starting another one does not change its
  // generation.
  const last = manager.currentProject;
  expect([appState.getAppState().targetGen, last?.targetBrainGen]).toEqual(['First', 'First']);

  await manager.loadStandard('Text', 'python');
  // The Python project moves the program to Second, while the blocks project before it still says
  // First.
  expect([appState.getAppState().targetGen, last?.targetBrainGen]).toEqual(['Second', 'First']);
  await manager.loadStandard('Blocks', null);
  // Second does not stick: the next blocks project is back on First.
  expect(appState.getAppState().targetGen).toBe('First');

  await appState.setAppState({ targetMode: 'Virtual' });
  // Writes the year straight into the open project. Were there none, the write would go to a
  // throwaway object and the match below would fail.
  Object.assign(manager.currentProject ?? {}, { tallyrunYear: '2023' });
  await manager.loadStandard('Blocks', null);
  expect(appState.getAppState().targetMode).toBe('Virtual');
  // A blocks project after a blocks project inherits both the virtual target and the year.
  expect(manager.currentProject).toMatchObject({ target: 'Virtual', tallyrunYear: '2023' });
  // A C++ project does not keep the playground, so the target falls back to Physical.
  await manager.loadStandard('Text', 'cpp');
  expect(appState.getAppState().targetMode).toBe('Physical');
});
