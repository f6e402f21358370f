/*
 * Checks how the parts of the top menu answer to changes around them: the File and Tools menus,
 * the clicks on the logo, the check of project names and the undo store. Several tests hand in
 * plain functions, change what these answer between two calls, and compare the lists by identity
 * or by label. App state, localStorage, the block editor port and the undo store live outside the
 * tests, so what one test leaves there is still in place for the next.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { appState } from '../../AppInfo';
import { type BlockEditorServices, blockEditorPort } from '../../controls/blockEditor';
import { createFileMenu, type ProjectActions } from './fileMenu';
import { createLogoClicks } from './logoClicks';
import { nameComplaint } from './projectName';
import { createToolsMenu, logicLayoutKey, type ToolsActions } from './toolsMenu';
import { manageUndoRedo, undoStore } from './undoRedo';

const nothing = () => {};
// Runs after failed tests too, so a broken expectation in the logo test cannot leave later tests
// with a clock that stands still.
afterEach(() => vi.useRealTimers());

/**
 * Both File menu tests share this mock and nothing clears it between them, so the later one asks
 * for the last call.
 */
const openRecent = vi.fn();
const actions: ProjectActions = {
  newProject: nothing,
  newTextProject: vi.fn(),
  open: nothing,
  openRecent,
  save: nothing,
  saveAs: nothing,
  exportPDF: nothing,
};

test('the File menu is the very same list until a recent project or the host changes', () => {
  let recent = [{ name: 'Maze' }];
  let saves = false;
  const source = { recentFiles: () => recent, savesToFileReference: () => saves };
  const { getFileMenuOptions } = createFileMenu(source, actions);
  const first = getFileMenuOptions();
  expect(getFileMenuOptions()).toBe(first);

  saves = true;
  const second = getFileMenuOptions();
  expect(second).not.toBe(first);

  recent = [{ name: 'Dance' }, { name: 'Maze' }];
  const third = getFileMenuOptions();
  expect(third).not.toBe(second);
  // A missing row or callback is passed over silently here, and then the next expectation fails.
  // The callback hands on the position in recentFiles: Maze has moved to 1.
  third.find(({ id }) => id === 'file_recent')?.submenu?.[1]?.callback?.();
  expect(openRecent).toHaveBeenCalledWith(1);
});

test('the newest projects and all files lie open in the menu, and what a class has left before them lies under its month', () => {
  const recent = Array.from({ length: 40 }, (_, index) => {
    // Date carries days below 1 into the month before: index 19 is 1 January 2030, index 20 is 31
    // December 2029 and index 39 is 12 December.
    const use = { time: new Date(2030, 0, 20 - index).getTime() };
    return index === 30 ? { name: 'file', use } : { name: `${index}`, use, place: `${index}` };
  });
  const lastYear = { name: 'last year', use: { time: new Date(2029, 0, 20).getTime() }, place: '' };
  const source = {
    recentFiles: () => [...recent, lastYear, { name: 'old' }],
    savesToFileReference: () => false,
  };
  const menu = createFileMenu(source, actions).getFileMenuOptions();
  const rows = menu.find(({ id }) => id === 'file_recent')?.submenu ?? [];
  const newest = recent.slice(0, 12).map(({ name }) => name);
  const months = ['January 2030', 'December 2029', 'January 2029'];
  expect(rows.map(({ label }) => label)).toEqual([...newest, 'file', 'old', ...months]);
  // Twelve of the 20 January projects lie open, which leaves 8. December has indexes 20 to 39
  // except 30, which has no place and lies open as a file: 19.
  expect(rows.slice(-3).map(({ submenu }) => submenu?.length)).toEqual([8, 19, 1]);
  // The last row of December is index 39 of the whole list, so sorting into months must not
  // renumber the projects.
  rows.at(-2)?.submenu?.at(-1)?.callback?.();
  expect(openRecent).toHaveBeenLastCalledWith(39);
});

const toolsActions: ToolsActions = {
  themes: [{ key: 'Pelmora', labelKey: 'Bright' }],
  currentTheme: () => 'Pelmora',
  setBlockEditorTheme: nothing,
  setLogicLayout: nothing,
  languages: () => ['en'],
  shortcutOptions: () => [],
  showBlockKeys: nothing,
  stopSpeech: nothing,
  showWhatsNew: nothing,
};

test('the Tools menu speaks of blocks only while the project has some', async () => {
  const { getToolsMenuOptions } = createToolsMenu(toolsActions);
  const aboutBlocks = () =>
    getToolsMenuOptions()
      .flatMap((row) => [row, ...(row.submenu ?? [])])
      .map(({ label }) => label)
      .filter((label) => /blocks/i.test(label ?? ''));
  // Taken before the test sets a mode, so it counts on the app state starting out with blocks.
  const withBlocks = aboutBlocks();
  expect(withBlocks).toEqual(['Logic blocks', 'Silence the blocks', 'Blocks with the keyboard']);
  await appState.setAppState({ mode: 'Text' });
  expect(aboutBlocks()).toEqual([]);
  await appState.setAppState({ mode: 'Blocks' });
  expect(aboutBlocks()).toEqual(withBlocks);
});

test('the Tools menu lists the keys under the names that their buttons have now', () => {
  let label = 'Download';
  const shortcutOptions = () => [{ id: 'keys', label }];
  const { getToolsMenuOptions } = createToolsMenu({ ...toolsActions, shortcutOptions });
  const listed = () => getToolsMenuOptions().flatMap(({ submenu }) => submenu?.map((row) => row.label));
  expect(listed()).toContain('Download');
  label = 'Build';
  expect(listed()).toContain('Build');
});

test('the Tools menu follows the layout of the logic blocks, whoever has stored it', () => {
  localStorage.removeItem(logicLayoutKey);
  const { getToolsMenuOptions } = createToolsMenu(toolsActions);
  const chosen = () =>
    getToolsMenuOptions()
      .find(({ id }) => id === 'tools_logic')
      ?.submenu?.filter(({ isSelected }) => isSelected)
      .map(({ id }) => id);
  const before = getToolsMenuOptions();
  expect(getToolsMenuOptions()).toBe(before);
  expect(chosen()).toEqual(['logic_disabled']);
  // Written past the menu's own actions: the menu has to look into storage at each call, or it
  // would hand out its kept list.
  localStorage.setItem(logicLayoutKey, 'enabled');
  expect(getToolsMenuOptions()).not.toBe(before);
  expect(chosen()).toEqual(['logic_enabled']);

  const setSoundsEnabled = vi.fn();
  blockEditorPort.connect({ setSoundsEnabled } as unknown as BlockEditorServices);
  const press = () =>
    getToolsMenuOptions()
      .find(({ id }) => id === 'tools_block_sounds')
      ?.callback?.();
  press();
  expect(localStorage.getItem('blockeditor_mute')).toBe('true');
  press();
  expect(setSoundsEnabled.mock.calls).toEqual([[false], [true]]);
});

test('five clicks on the logo within a second open the developer menu, once', () => {
  vi.useFakeTimers();
  const open = vi.fn();
  const click = createLogoClicks(open);
  // The fifth click opens the menu and the sixth must not open it again.
  for (let clicks = 0; clicks < 6; clicks++) click();
  expect(open).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1000);
  for (let clicks = 0; clicks < 4; clicks++) click();
  // The four clicks before this have expired, so the next one counts as the first and not as the
  // fifth.
  vi.advanceTimersByTime(1000);
  click();
  expect(open).toHaveBeenCalledOnce();
});

// The pattern %j prints the name as JSON, which keeps the two blanks visible in the test's title.
// A name of blanks alone counts as missing.
test.each([
  ['My robot', undefined],
  ['  ', 'Name Required'],
  ['maze/2', 'project.badName'],
])('the name %j: %s', (name, complaint) => expect(nameComplaint(name)).toBe(complaint));

test('Undo and Redo are offered as far as the workspace remembers changes, and not at all without one', () => {
  const after = (done: unknown[], undone: unknown[]) => {
    manageUndoRedo({ getUndoStack: () => done, getRedoStack: () => undone });
    return undoStore.get();
  };
  expect(after(['drag'], [])).toEqual({ canUndo: true, canRedo: false });
  expect(after([], ['drag'])).toEqual({ canUndo: false, canRedo: true });
  // Without a workspace both answers must fall back to false, although the call before had left
  // canRedo true.
  manageUndoRedo(undefined);
  expect(undoStore.get()).toEqual({ canUndo: false, canRedo: false });
});
