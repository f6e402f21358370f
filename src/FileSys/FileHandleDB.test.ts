/*
 * Runs the list of recent projects against an IndexedDB in memory, which this import puts in place
 * before the database is opened. The tests share one database object, so its list is emptied
 * before each of them. The clock is replaced by a counter, which makes the order of the entries
 * certain. Most changes go through the public methods and are read back as names or folders; the
 * damaged list is written straight into the store.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FileHandleDB, RECENT_PROJECTS_KEY, RECENT_PROJECTS_STORE } from './FileHandleDB';
import { reference } from './testHost';

const database = new FileHandleDB();
const names = async () => (await database.getRecentProjects()).map(({ fileRef }) => fileRef.name);

beforeEach(async () => {
  // Real additions can fall into the same millisecond; the counter gives each a time of its own.
  let now = 0;
  vi.spyOn(Date, 'now').mockImplementation(() => ++now);
  await database.clearRecentProjects();
});

test('the five newest stay, each once, with the newest reference; changes that overlap lose none', async () => {
  expect(await database.getLastProjectAsFileReference()).toBeUndefined();
  // All six start without waiting for each other. If they were not queued, several would read the
  // same list and overwrite each other's entry. "a" is the oldest and falls out, as five are kept.
  await Promise.all(['a', 'b', 'c', 'd', 'e', 'f'].map((name) => database.addRecentProject(reference(name))));
  expect(await names()).toEqual(['f', 'e', 'd', 'c', 'b']);
  // The same project comes again without write permission: it moves to the front, and its new
  // reference replaces the old one.
  await database.addRecentProject(reference('c', false));
  expect(await names()).toEqual(['c', 'f', 'e', 'd', 'b']);
  expect((await database.getLastProjectAsFileReference())?.hasWritePermission).toBe(false);
  await database.removeRecentProject(reference('f'));
  // Removing a file that is not in the list must neither fail nor change anything.
  await database.removeRecentProject(reference('unknown'));
  expect(await names()).toEqual(['c', 'e', 'd', 'b']);
});

// One value is no list at all; the other is a list in which nothing has a file name.
test.each([[7], [[null, 7, {}]]])('a damaged list (%j) takes new files', async (damaged) => {
  await (await database.initDB()).put(RECENT_PROJECTS_STORE, damaged as never, RECENT_PROJECTS_KEY);
  await database.addRecentProject(reference('a'));
  expect(await names()).toEqual(['a']);
});

test('files of the same name in two folders are two projects', async () => {
  // The test's database copies no functions, so the handles lend theirs.
  const prototype = Object.prototype as { isSameEntry?(other: object): Promise<boolean> };
  // Registered before the property is defined, so the shared prototype is restored even if the
  // test fails.
  onTestFinished(() => void Reflect.deleteProperty(prototype, 'isSameEntry'));
  Object.defineProperty(prototype, 'isSameEntry', {
    configurable: true,
    async value(this: { folder?: string }, other: { folder?: string }) {
      return this.folder === other.folder;
    },
  });
  const inFolder = (folder: string) => ({
    ...reference('My Project'),
    pathData: { kind: 'file', name: 'My Project.dibbitblocks', folder } as unknown as FileSystemFileHandle,
  });
  // Name and extension are equal throughout, so only isSameEntry can tell the folders apart. The
  // second "Ada" replaces the first and becomes the newest.
  for (const folder of ['Ada', 'Ben', 'Ada']) await database.addRecentProject(inFolder(folder));
  const folders = async () =>
    (await database.getRecentProjects()).map(({ fileRef }) => Object(fileRef.pathData).folder);
  expect(await folders()).toEqual(['Ada', 'Ben']);
  await database.removeRecentProject(inFolder('Ben'));
  expect(await folders()).toEqual(['Ada']);
});

test('only the same sort of path, name and extension make the same project', () => {
  const handle = { kind: 'file', name: 'a.dibbitblocks' } as FileSystemFileHandle;
  const file = new File([], 'a.dibbitblocks');
  const isSame = (first: object, second: object) =>
    database.isSameProject(
      { fileRef: { ...reference('a'), ...first }, lastOpened: 0 },
      { ...reference('a'), ...second },
    );
  expect(isSame({}, {})).toBe(true);
  expect(isSame({}, { fileExtension: 'pelloblocks' })).toBe(false);
  // A copy of the handle still matches: this check compares the sort of path, not the object.
  // Whether it is really the same file is asked later, in find.
  expect(isSame({ pathData: handle }, { pathData: { ...handle } })).toBe(true);
  expect(isSame({ pathData: handle }, { pathData: file })).toBe(false);
  expect(isSame({ pathData: file }, { pathData: new File([], 'a.dibbitblocks') })).toBe(true);
});
