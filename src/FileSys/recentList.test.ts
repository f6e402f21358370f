// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, onTestFinished, test, vi } from 'vitest';
import { blockEditorPort } from '../controls/blockEditor';
import { PelmoraIndexDBStorage } from '../StorageInterface/PelmoraIndexDBStorage';
import { getInterface } from './FileSystem/FileSystem';
import { LastProject } from './LastProject';
import { ProjectManager } from './ProjectManager';
import { recentProjects } from './RecentProjects';
import { nameWithTime, recentListStore, refreshRecentList, tellApart } from './recentList';
import { FakeBlockEditor, type FakeFileSystem, hat, reference } from './testHost';

vi.mock('./FileSystem/FileSystem', async () => {
  const files = new (await import('./testHost')).FakeFileSystem();
  return { getInterface: vi.fn(async () => files) };
});

test('recent projects of the same name are told apart by the kind of their files', () => {
  const python = {
    name: 'Crane',
    pathData: null,
    fileExtension: 'keldapython',
    hasWritePermission: true,
    hasFolderWritePermissions: false,
  };
  const files = ['/robots/Crane.keldablocks', '/robots/Maze.keldablocks', python, 'content://documents/7'];
  const projects = files.map((file) => ({ name: String(file).includes('Maze') ? 'Maze' : 'Crane', file }));
  expect(tellApart(projects).map(({ name }) => name)).toEqual([
    'Crane.keldablocks',
    'Maze',
    'Crane.keldapython',
    'Crane',
  ]);
});

test('whose file it is, the question and the menu tell by the time of its last save, whoever has gone on with it', async () => {
  const files = (await getInterface()) as FakeFileSystem;
  // Timers stay real, since the database and the projects need them to go on.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(async () => {
    localStorage.clear();
    await PelmoraIndexDBStorage.clearAll();
    vi.useRealTimers();
  });
  const editor = new FakeBlockEditor();
  blockEditorPort.connect(editor);
  /** Somebody sits down. */
  const visitAt = async (time: string) => {
    // Without a zone this is local time, as in the menu, so the expected "4:38" holds wherever the
    // test runs.
    vi.setSystemTime(`2030-03-04T${time}`);
    const manager = new ProjectManager(async () => files, new LastProject(undefined, undefined));
    await manager.restoreLastProject();
    return manager;
  };
  const first = await visitAt('16:20:00');
  await first.loadStandard('Blocks', null);
  const handle = { kind: 'file', name: 'Maze.dibbitblocks' } as FileSystemFileHandle;
  files.picked = { ...reference('Maze'), pathData: handle };
  // The two saves lie on both sides of a full minute: 16:37 would show that the first one was
  // taken, 16:38 that the last one was.
  for (const time of ['16:37:50', '16:38:10']) {
    vi.setSystemTime(`2030-03-04T${time}`);
    editor.edit(hat(time));
    await first.saveProject();
  }
  // These visits change the program and keep a copy in the browser, but don't save. Neither 16:59
  // nor 17:20 may become the time of the file.
  for (const time of ['16:59:00', '17:20:00']) {
    const next = await visitAt(time);
    editor.edit(hat(time));
    await next.keepCopySoon();
  }
  const { currentProject } = await visitAt('17:40:00');
  expect(editor.program).toBe(hat('17:20:00'));
  await refreshRecentList();
  // Left work has no `file`, so this finds the entry of the file itself.
  const inMenu = recentListStore.get().projects.find(({ file }) => file)?.name;
  expect(inMenu).toContain('4:38');
  expect(nameWithTime({ name: 'Maze', use: currentProject?.fileReference?.use })).toBe(inMenu);
});

test('the file of yesterday is not below everything that others have left before', async () => {
  // Makes `readFiles` take the paths of `recentProjects` instead of the handles in the database.
  Object.assign(recentProjects, { hasRecentProjects: true });
  const uses = { '/Maze.dibbitblocks': 3, '/Crane.dibbitblocks': 1, '/of an older program.dibbitblocks': 0 };
  // A time of 0 is passed as no use at all, which the list sorts as 0, to the end.
  for (const [path, time] of Object.entries(uses).reverse())
    recentProjects.updateRecentFiles(path, time ? { visit: '', time } : undefined);
  // 2 and 4 fall between the files' 3 and 1, so the two sources have to be mixed: 4, 3, 2, 1, 0.
  for (const time of [2, 4]) {
    localStorage.setItem(`LastProjectData${time}`, 'theirs');
    localStorage.setItem(`LastProjectNote${time}`, JSON.stringify({ name: `Left ${time}`, time }));
  }
  await refreshRecentList();
  expect(recentListStore.get().projects.map(({ file, place }) => file ?? place)).toEqual([
    '4',
    '/Maze.dibbitblocks',
    '2',
    '/Crane.dibbitblocks',
    '/of an older program.dibbitblocks',
  ]);
});

test('what others have left is listed also while the file system is still on its way', async () => {
  localStorage.clear();
  localStorage.setItem('LastProjectData5', 'theirs');
  // This one call gets a promise that never settles; later calls get the files again.
  vi.mocked(getInterface).mockReturnValueOnce(new Promise(() => {}));
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Awaiting it here would hang: its wait of 500 ms ends when the next line moves the clock.
  void refreshRecentList();
  await vi.advanceTimersByTimeAsync(1000);
  expect(recentListStore.get().projects.map(({ place }) => place)).toContain('5');
});
