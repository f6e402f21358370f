/*
 * Runs MediaCopy on an in-memory IndexedDB and compares what a fresh instance reads back with what
 * was handed to keep. The cases are scarce room, a refused write, overlapping calls and an emptied
 * database. Since giveRoom replaces a method of the shared database object, that method and the
 * stored data are reset before each test.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import type { MediaSlot } from '../controls/projectMedia';
import { PelmoraIndexDBStorage as database } from '../StorageInterface/PelmoraIndexDBStorage';
import { MediaCopy } from './MediaCopy';

const slotBytes = 1000;
const slots = ['image', 'sound'].flatMap((kind) =>
  Array.from({ length: 10 }, (_, index): MediaSlot => {
    return { slot: `${kind}${index + 1}`, data: new Uint8Array(slotBytes).fill(index) };
  }),
);
const changed = (slot: string, change: Partial<MediaSlot>) =>
  slots.map((each) => (each.slot === slot ? { ...each, ...change } : each));

const sizeOf = (value: unknown) =>
  value instanceof Uint8Array ? value.length : JSON.stringify(value).length;

/** The browser counts what is overwritten until the new value is there. */
function giveRoom(bytes: number): void {
  // Bound before the spy is in place; otherwise the replacement would call itself without end.
  const store = database.storeData.bind(database);
  vi.spyOn(database, 'storeData').mockImplementation(async (key, value) => {
    const { data: keys } = await database.listAllKeys();
    const kept = await Promise.all(keys.map((each) => database.getDataValue(each)));
    // The old value under the same key is still in the sum: 20 slots of 1000 bytes and one being
    // replaced make 21000, which leaves 2000 of the room for the list.
    if ([...kept, value].reduce((sum: number, each) => sum + sizeOf(each), 0) > bytes)
      throw new DOMException('full', 'QuotaExceededError');
    return store(key, value);
  });
}

/** For all slots, their list, and one of them while it is overwritten. */
const room = 23 * slotBytes;

/** As the window finds it after a reload. */
const readAgain = () => new MediaCopy().read('copy');

beforeEach(async () => {
  vi.restoreAllMocks();
  await database.clearAll();
});

// A second full set beside the first would need 40000 bytes, so a change has to get by without
// one.
test('all slots full and hardly any room left: a new name and a new picture take nothing else with them', async () => {
  const copy = new MediaCopy();
  giveRoom(room);
  expect(await copy.keep('copy', slots)).toBe(true);
  const renamed = changed('sound1', { userDefinedName: 'DOG' });
  expect(await copy.keep('copy', renamed)).toBe(true);
  expect(await readAgain()).toEqual({ media: renamed, isWhole: true });
  const redrawn = changed('image3', { data: new Uint8Array(slotBytes).fill(77) });
  expect(await copy.keep('copy', redrawn)).toBe(true);
  expect(await readAgain()).toEqual({ media: redrawn, isWhole: true });
});

test('what the browser refuses is missing alone, and an earlier content does not pass for it', async () => {
  const copy = new MediaCopy();
  await copy.keep('copy', slots);
  giveRoom(room);
  // Too large even if the old picture goes first: 19 other slots and these 5000 bytes make 24000,
  // over the 23000 allowed.
  const large = changed('image3', { data: new Uint8Array(5 * slotBytes) });
  expect(await copy.keep('copy', large)).toBe(false);
  expect(await readAgain()).toEqual({ media: slots.filter(({ slot }) => slot !== 'image3'), isWhole: false });
  expect(await copy.keep('copy', slots)).toBe(true);
  expect(await readAgain()).toEqual({ media: slots, isWhole: true });
});

test('the next project has none of the one before, however quickly they follow each other', async () => {
  const copy = new MediaCopy();
  const next: MediaSlot[] = [{ slot: 'sound2', data: new Uint8Array([1]), userDefinedName: 'CAT' }];
  // The second call starts while the first is still pending, so the later project must win.
  await Promise.all([copy.keep('copy', slots), copy.keep('copy', next)]);
  expect(await readAgain()).toEqual({ media: next, isWhole: true });
  // Reading back would not reveal orphaned slots, so the keys are counted: one sound and the list.
  expect((await database.listAllKeys()).data).toHaveLength(2);
});

test('after somebody has deleted what the browser keeps, the next change keeps all slots again', async () => {
  const copy = new MediaCopy();
  await copy.keep('copy', slots);
  await database.clearAll();
  // The same instance gets identical slots, so trusting its memory of earlier writes would leave
  // the database empty.
  expect(await copy.keep('copy', slots)).toBe(true);
  expect(await readAgain()).toEqual({ media: slots, isWhole: true });
});
