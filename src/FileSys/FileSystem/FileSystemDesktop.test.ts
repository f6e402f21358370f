/*
 * Drives the desktop file system from outside, through `getInterface`, against a simulated shell
 * that `enterDesktop` sets up with files, dialog answers and locked folders. Calls pass through
 * the desktop proxy, so its time limit and its recovery of error kinds from texts are at work here
 * too. Failures are matched by `name`, which needs no error class imported here. The last two
 * tests replace shell functions with ones that never answer and move a fake clock past the limit.
 */
import { expect, test, vi } from 'vitest';
import { enterDesktop } from '../../../tests/hosts/entered';
import type { FileReference } from './FileReference';

async function start(...options: Parameters<typeof enterDesktop>) {
  // Must come before the import below: `FileSystem` picks its class from `currentPlatform` as soon
  // as it is loaded.
  const shell = enterDesktop(...options);
  const files = await (await import('./FileSystem')).getInterface();
  if (!files) throw new Error('no file system');
  return { shell, files };
}

const maze: FileReference = {
  name: 'Maze',
  pathData: 'C:\\Class 3\\Maze.dibbitblocks',
  fileExtension: 'dibbitblocks',
  hasWritePermission: true,
  hasFolderWritePermissions: true,
};

test('the dialogs start beside the open project and offer only its kind of file', async () => {
  // Used up in order, one for each dialog: the save, then three openings. The star comes back as
  // the suggested name, and `null` is a dismissed dialog.
  const picks = ['C:\\Class 3\\*', 'C:\\Class 3\\Maze.dibbitblocks', 'C:\\photo.png', null];
  const { shell, files } = await start({ picks });
  const saved = await files.selectFileToSave({ ...maze, name: 'Größe' });
  expect(saved).toEqual({ ...maze, name: 'Größe', pathData: 'C:\\Class 3\\Größe.dibbitblocks' });
  await files.writeFile(saved, '机器人');
  expect(await files.readFile(saved)).toBe('机器人');
  expect(await files.selectFileToOpen(maze)).toEqual(maze);
  await expect(files.selectFileToOpen(null)).rejects.toMatchObject({
    name: 'ErrorFSWrongExtension',
    message: 'png',
  });
  await expect(files.selectFileToOpen(null)).rejects.toMatchObject({ name: 'ErrorFSUserCanceledOperation' });
  expect(shell.log.slice(0, 2)).toEqual([
    'save "Größe.dibbitblocks" in "C:\\Class 3": dibbitblocks',
    'open in "C:\\Class 3": dibbitblocks',
  ]);
});

test('a project to which a mail program has added an ending keeps its name', async () => {
  const pathData = 'C:\\Class 3\\Maze.dibbitblocks.txt';
  const { files } = await start({ picks: [pathData] });
  // Only the name and extension lose the added ending. The path keeps `.txt`, since that is where
  // the file lies.
  expect(await files.selectFileToOpen(null)).toEqual({ ...maze, pathData });
  expect(await files.nameOfFile(pathData)).toBe('Maze');
});

test('a name typed without its extension gets it, but never that of another project', async () => {
  // Split at its last dot, `Track 1.2` would become `Track 1` with the extension `2`; as `2` is no
  // project extension, the whole text has to stay the name. `Maze` completed with its extension is
  // a path that already exists, though the dialog returned another, and it is refused even for the
  // project that lies there.
  const picks = ['C:\\Class 3\\Track 1.2', 'C:\\Class 3\\Maze'];
  const { files } = await start({ files: { [maze.pathData as string]: '{}' }, picks });
  expect(await files.selectFileToSave(maze)).toMatchObject({
    name: 'Track 1.2',
    fileExtension: 'dibbitblocks',
  });
  await expect(files.selectFileToSave(maze)).rejects.toMatchObject({ name: 'ErrorFSFileAlreadyExists' });
});

test('a zipped project survives the way through the shell', async () => {
  const { files } = await start();
  const { readProjectFile, writeArchive } = await import('../ProjectData/projectFile');
  await files.writeFileWithBuffer(maze, await writeArchive('{"mode":"Blocks"}', '4.0.0', []));
  // `readFile` gives a string, so the archive's bytes must pass through text in a form that
  // `readProjectFile` can turn back.
  expect((await readProjectFile(await files.readFile(maze), () => {})).text).toBe('{"mode":"Blocks"}');
});

test('locked folders and files that are gone are told apart, though the shell sends only texts', async () => {
  const { files } = await start({ files: { 'D:\\a.dibbitblocks': '{}' }, lockedFolders: ['D:'] });
  const locked = await files.createFileReferenceFromURI('D:\\a.dibbitblocks');
  // Both flags must be true for `isWritable`, so a file in a locked folder counts as read-only
  // although its own flag is set.
  expect(locked).toMatchObject({ hasWritePermission: true, hasFolderWritePermissions: false });
  // Turns the rejection into a value, as two checks need it. Should the write succeed, `refusal`
  // is `undefined` and the first check fails.
  const refusal = await files.writeFile(locked, '').catch((error: unknown) => error);
  expect(refusal).toMatchObject({ name: 'ErrorFSAccessDenied' });
  // The shell asks nobody for leave: people need another folder.
  const { describeFailure } = await import('../failures');
  expect(describeFailure(refusal, 'save')).toMatchObject({
    message: expect.stringContaining('can only be read'),
  });
  await expect(files.readFile(maze)).rejects.toMatchObject({ name: 'ErrorFSFileNotFound' });
  expect(await files.checkFileExists(maze)).toBe(false);
});

test('a shell that no longer answers is not waited for for ever', async () => {
  const { files } = await start();
  const never = () => new Promise<never>(() => {});
  // Replacing the functions after the start works because the proxy looks each one up again on
  // every call.
  Object.assign(globalThis.desktopAPI!.fileSystem, {
    writeFile: never,
    readFileAsBuffer: never,
    checkFileExists: never,
  });
  // Before the calls, so that their time limits run on the fake clock, but after `start`, whose
  // loading keeps the real one.
  vi.useFakeTimers();
  const ends = Promise.allSettled([files.writeFile(maze, ''), files.readFile(maze)]);
  await vi.advanceTimersByTimeAsync(30_000);
  // If the calls are still pending, the race yields the string and the test fails at once instead
  // of hanging. The clock has moved by a single limit, so neither call may wait for two in a row.
  expect(await Promise.race([ends, Promise.resolve('still waiting')])).toMatchObject([
    { reason: { name: 'ErrorFSWriteError' } },
    { reason: { name: 'ErrorDesktopFSNoAnswer' } },
  ]);
  vi.useRealTimers();
});

test('while a network drive is away its files stay among the recent ones', async () => {
  await start();
  globalThis.desktopAPI!.fileSystem.checkFileExists = () => new Promise(() => {});
  const { recentProjects } = await import('../RecentProjects');
  recentProjects.updateRecentFiles(String(maze.pathData));
  vi.useFakeTimers();
  const checked = recentProjects.init();
  // Here the check fails with no answer after 30 seconds, which is different from an answer of
  // `false`: only the latter says that a file is gone.
  await vi.advanceTimersByTimeAsync(30_000);
  await checked;
  vi.useRealTimers();
  expect(recentProjects.getRecentFiles()).toEqual([maze.pathData]);
});
