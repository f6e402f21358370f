/*
 * Runs the storage modules against the in-memory IndexedDB of fake-indexeddb, and makes the
 * browser fail in turn by refusing, hanging, opening late or closing. Hanging cases follow one
 * pattern: prepare with the real clock, switch to the fake one, attach the expected rejection,
 * then move the time. The tests share the database, so a record stored in one can still be there
 * in the next.
 */
import 'fake-indexeddb/auto';
import { forceCloseDatabase } from 'fake-indexeddb';
import { afterEach, expect, test, vi } from 'vitest';
import { getLocalStorageVersion, setLocalStorageVersion, storageInterface } from '.';
import { GenericStorage, PelmoraIndexDBStorage } from './PelmoraIndexDBStorage';

afterEach(() => vi.useRealTimers());

test('a full or blocked storage still serves this page, and the caller can tell', () => {
  storageInterface.writeKey('theme', 'old');
  // Reading still answers 'old' here, so getting 'new' back proves that the page's own map is
  // asked before the browser.
  vi.stubGlobal('localStorage', {
    getItem: () => 'old',
    setItem: () => {
      throw new DOMException('full', 'QuotaExceededError');
    },
  });
  expect(storageInterface.writeKey('theme', 'new')).toBe(false);
  expect(storageInterface.readKey('theme')).toBe('new');
});

test('a version that was never stored, or stored empty, is the oldest there is', async () => {
  expect(await getLocalStorageVersion('never')).toBe('0.0.0.0');
  await setLocalStorageVersion('seen', '');
  expect(await getLocalStorageVersion('seen')).toBe('0.0.0.0');
  await setLocalStorageVersion('seen', '4.67.0');
  expect(await getLocalStorageVersion('seen')).toBe('4.67.0');
});

test('a browser that never opens its database keeps nobody waiting', async () => {
  // The opener imports idb on first use. Loading it beforehand keeps real loading time out of the
  // part that runs on the fake clock.
  await import('idb');
  vi.useFakeTimers();
  vi.stubGlobal('indexedDB', { open: () => new IDBOpenDBRequest() });
  // The expectation is attached before the clock moves. Otherwise the rejection would come while
  // nobody handles it.
  const ended = expect(new GenericStorage().getData('lesson')).rejects.toThrow('does not open');
  await vi.advanceTimersByTimeAsync(10_000);
  await ended;
});

test('an open database that another page holds up keeps nobody waiting either', async () => {
  const storage = new GenericStorage();
  // This opens the database while the clock is real, so what hangs later is the request and not
  // the opening.
  await storage.storeData('busy', 1);
  vi.useFakeTimers();
  const get = vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(() => new IDBRequest());
  const ended = expect(storage.getData('busy')).rejects.toThrow('does not answer');
  await vi.waitFor(() => expect(get).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(10_000);
  await ended;
  // The prototype is shared by all object stores, so later tests would hang without this.
  get.mockRestore();
});

test('a database that opens too late, as on an old computer, serves whoever asks afterwards', async () => {
  await import('idb');
  vi.useFakeTimers();
  const open = vi.spyOn(indexedDB, 'open');
  const slow = new GenericStorage();
  const first = expect(slow.getData('lesson')).rejects.toThrow('does not open');
  // Moved synchronously, the clock reaches the limit before the opening gets any turn to finish.
  vi.advanceTimersByTime(10_000);
  await first;
  vi.useRealTimers();
  // The timed promise has already failed for good. Calls go on failing until the database itself
  // is open, and then the race in the opener answers with it.
  await vi.waitFor(async () => expect(await slow.listAllKeys()).toBeDefined());
  expect(open).toHaveBeenCalledTimes(1);
});

test('a database that the browser has closed, as tablets do behind another app, is opened again', async () => {
  const open = vi.spyOn(indexedDB, 'open');
  const storage = new GenericStorage();
  await storage.storeData('picture', 1);
  // The forced close makes idb call `terminated`, which forgets the connection, so the next read
  // has to open a new one.
  forceCloseDatabase(open.mock.results[0]?.value.result);
  expect(await storage.getDataValue('picture')).toBe(1);
});

test('a record stored again keeps its first date', async () => {
  vi.useFakeTimers({ now: 1000 });
  await PelmoraIndexDBStorage.storeData('lesson', 1);
  vi.setSystemTime(2000);
  await PelmoraIndexDBStorage.storeData('lesson', 2);
  expect(await PelmoraIndexDBStorage.getData('lesson')).toMatchObject({
    data: 2,
    createdAt: 1000,
    updatedAt: 2000,
  });
});

test('a stored file is read in any form, and counts with its bytes', async () => {
  await PelmoraIndexDBStorage.clearAll();
  expect(await PelmoraIndexDBStorage.getStorageStats()).toEqual({
    totalItems: 0,
    totalSize: 0,
    fileItems: 0,
    generalItems: 0,
  });
  await PelmoraIndexDBStorage.storeFile('hello', 'grüß');
  expect((await PelmoraIndexDBStorage.getFileAsBlob('hello'))?.type).toBe('text/plain');
  expect(new TextDecoder().decode(await PelmoraIndexDBStorage.getFileAsArrayBuffer('hello'))).toBe('grüß');
  // Four characters, but six bytes in UTF-8: one each for g and r, two each for ü and ß.
  expect((await PelmoraIndexDBStorage.getStorageStats()).totalSize).toBe(6);
  expect(await PelmoraIndexDBStorage.deleteFile('hello')).toBe(true);
  expect(await PelmoraIndexDBStorage.getFileAsString('hello')).toBeUndefined();
});
