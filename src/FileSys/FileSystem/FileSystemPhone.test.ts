/*
 * Runs the file system of the Android and iOS apps against a simulated phone whose files lie in a
 * map. Each test enters a host with prepared dialog answers and files, connects the bridge and
 * then works through the same interface as the program. The results are checked in two places: in
 * the references or errors that come back, and in the phone's map of files.
 */
import { expect, test } from 'vitest';
import { enterPhone } from '../../../tests/hosts/entered';
import type { PhoneOptions } from '../../../tests/hosts/phone';
import type { FileReference } from './FileReference';

/**
 * Both prefixes are addresses and not plain paths, so names in them are written with "%20" for a
 * blank and must come back readable.
 */
const folders = { Android: 'content://docs/document/primary%3A', iOS: 'file:///private/Documents/' } as const;
type HostName = keyof typeof folders;

async function start(host: HostName, options: PhoneOptions = {}) {
  // The host has to be entered before the program's modules are imported, so that whatever they
  // read of it while loading is already there. That is why they are imported here and not at the
  // top.
  const app = enterPhone(host, options);
  const { nativeInterface } = await import('../../nativeInterface');
  const { hostFilesPort } = await import('../../controls/hostFiles');
  // Without this connection the first call to the app would wait for the bridge and give up after
  // 10 seconds.
  hostFilesPort.connect(nativeInterface);
  const files = await (await import('./FileSystem')).getInterface();
  if (!files) throw new Error('no file system');
  return { app, files };
}

const wanted: FileReference = {
  name: 'My Maze',
  pathData: null,
  fileExtension: 'dibbitblocks',
  hasWritePermission: false,
  hasFolderWritePermissions: false,
};

test.each<HostName>(['Android', 'iOS'])(
  'the %s app picks the place of a project, which is then written and read there',
  async (host) => {
    // The star takes the name that the program suggests: the file ends up as
    // "My%20Maze.dibbitblocks" in the host's folder.
    const { app, files } = await start(host, { picks: [`${folders[host]}*`] });
    const file = await files.selectFileToSave(wanted);
    expect(file).toMatchObject({ name: 'My Maze', fileExtension: 'dibbitblocks', hasWritePermission: true });
    await files.writeFile(file, '{"name":"größer"}');
    // Comparing the whole map also proves that just one file was written. The letters outside
    // ASCII would show a text that was encoded wrongly on its way.
    expect([...app.files]).toEqual([[`${folders[host]}My%20Maze.dibbitblocks`, '{"name":"größer"}']]);
    const { readProjectFile } = await import('../ProjectData/projectFile');
    const content = await readProjectFile(await files.readFile(file), () => {});
    expect(content.text).toBe('{"name":"größer"}');
  },
);

test.each<[HostName, string]>([
  ['Android', 'ErrorFSUserCanceledOperation'],
  ['iOS', 'ErrorFSFileNotFound'],
])('a closed dialog of the %s app is told apart from a choice', async (host, name) => {
  // The first dialog is closed and the second one answered, so the test also shows that a closed
  // dialog doesn't block the next.
  const { files } = await start(host, { picks: [null, `${folders[host]}A%20b.dibbitblocks`] });
  await expect(files.selectFileToOpen(null)).rejects.toMatchObject({ name });
  expect((await files.selectFileToOpen(null)).name).toBe('A b');
});

test('a new name moves the file on iOS, but never onto another project', async () => {
  const [old, taken] = [`${folders.iOS}Old.dibbitblocks`, `${folders.iOS}Taken.dibbitblocks`];
  const { app, files } = await start('iOS', { files: { [old]: 'mine', [taken]: 'other' }, picks: [old] });
  const file = await files.selectFileToOpen(null);
  // The refused attempt comes first. The same reference must still work for the next one, as
  // nothing has moved yet.
  await expect(files.renameFile(file, 'Taken')).rejects.toMatchObject({ name: 'ErrorFSFileAlreadyExists' });
  const renamed = await files.renameFile(file, 'Brand new');
  expect(renamed.name).toBe('Brand new');
  expect(Object.fromEntries(app.files)).toEqual({
    [`${folders.iOS}Brand%20new.dibbitblocks`]: 'mine',
    [taken]: 'other',
  });
});

test('a failed write and a file that is gone are told as such', async () => {
  const { files, app } = await start('Android');
  const file = { ...wanted, pathData: `${folders.Android}gone.dibbitblocks` };
  await expect(files.readFile(file)).rejects.toMatchObject({ name: 'ErrorFSFileNotFound' });
  // An error that the app raises itself reaches the caller unchanged.
  app.refuses = { writeFile: 'disk full' };
  await expect(files.writeFile(file, 'text')).rejects.toBe('disk full');
  app.refuses = {};
  // Now the app raises nothing but reports that it has written nothing, which writeFile has to
  // turn into an error of its own.
  app.files.set = () => false as never;
  await expect(files.writeFile(file, 'text')).rejects.toMatchObject({ name: 'ErrorFSWriteError' });
  // This reference has no path data, so it is refused as invalid whatever the app would do.
  await expect(files.writeFile(wanted, 'text')).rejects.toMatchObject({ name: 'ErrorFSFileRefInvalidData' });
});
