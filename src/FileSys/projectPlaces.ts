/**
 * The places in the browser's storage where copies of projects lie, and who has them open. A place is the ending of its
 * storage keys: none for the first, a number in older programs, else a random text.
 */

import type { Work } from '../controls/topMenu';
import { getLogger } from '../logger';
import { lastingStorage } from '../StorageInterface';
import { DB_NAME, PelmoraIndexDBStorage as database } from '../StorageInterface/PelmoraIndexDBStorage';
import { currentTargetName } from '../targetPlatform';

const log = getLogger('projectPlaces');

const storageKeys = ['LastProjectData', 'LastProjectFile', 'LastProjectNote'] as const;
export type CopyKey = (typeof storageKeys)[number];
export const noteKey = (place: string) => `LastProjectNote${place}`;

export interface ProjectNote {
  /** Empty where nobody has named the project. */
  name: string;
  /** Whether anybody has made something in it, and whether all of that is in a file. */
  work: Work;
  /** Tells what the window has read in the project's file, or written there. */
  fileMark?: string;
  /** The file is somebody's of an earlier visit, until somebody presses Save. */
  isFromBefore?: boolean;
}

export interface StoredNote extends ProjectNote {
  /** When the project was last changed, in milliseconds since 1970. */
  time: number;
  /** When it was kept. */
  kept?: number;
  /** Names the record in the browser's database that holds the project's file; missing when it has none. */
  fileId?: string;
  /** The programs of all product lines share one storage where they come from one address. */
  line?: string;
  /** The project has pictures or sounds. They fit only into the browser's database. */
  hasMedia?: boolean;
  /** The program that found the project damaged, too new or for another robot. It does not begin with it again. */
  refusedBy?: string;
}

/** Takes the same room whatever it says, so that a full storage never keeps a new word from a copy that lies there already. */
export const noteText = (note: StoredNote): string => JSON.stringify(note).padEnd(400);

/** Older programs only told whether there was unsaved work. */
function parseNote(text: string | null): Partial<Record<keyof StoredNote | 'unsaved', unknown>> {
  try {
    return Object(JSON.parse(text ?? 'null'));
  } catch (error) {
    log.warn('the note on the last project is damaged', error);
    return {};
  }
}

const isSettled = (work: unknown): work is Work => work === 'none' || work === 'inFile' || work === 'unread';

/** Answers null for a free place. A text without a legible note, as older programs kept it, is still somebody's work. */
export function readNote(place: string): StoredNote | null {
  const note = parseNote(lastingStorage.readKey(noteKey(place)));
  const { name, work, unsaved, time, kept, fileMark, fileId, line, hasMedia, refusedBy } = note;
  const text = lastingStorage.readKey(`LastProjectData${place}`);
  if (!text && !fileId && !lastingStorage.readKey(`LastProjectFile${place}`)) return null;
  return {
    name: typeof name === 'string' ? name : '',
    work: isSettled(work) ? work : text && unsaved !== false ? 'unsaved' : 'inFile',
    time: Number(time) || 0,
    kept: Number(kept) || 0,
    ...(typeof fileMark === 'string' && { fileMark }),
    ...(typeof fileId === 'string' && { fileId }),
    ...(typeof line === 'string' && { line }),
    ...(hasMedia === true && { hasMedia }),
    ...(typeof refusedBy === 'string' && { refusedBy }),
  };
}

/** What lies in the browser, newest first. */
function readNotes(): (StoredNote & { place: string })[] {
  const places = lastingStorage.listKeys().flatMap((key) => {
    const start = storageKeys.find((each) => key.startsWith(each));
    return start ? [key.slice(start.length)] : [];
  });
  return [...new Set(places)]
    .flatMap((place) => {
      const note = readNote(place);
      return note ? [{ ...note, place }] : [];
    })
    .sort((a, b) => b.time - a.time);
}

/** The projects of this product line. */
export const readOurs = () =>
  readNotes().filter(({ line = currentTargetName }) => line === currentTargetName);

/** The texts of projects that are in files give way to unsaved work. Answers whether there were any. */
export function makeRoom(place: string): boolean {
  const saved = readNotes()
    .filter((note) => note.place !== place && note.work !== 'unsaved')
    .map((note) => `LastProjectData${note.place}`)
    .filter((key) => lastingStorage.readKey(key));
  for (const key of saved) lastingStorage.clearKey(key);
  return saved.length > 0;
}

const diskKey = (place: string) => `LastProjectCopy${place}`;
/** No text holds it. */
const between = '\0';

/**
 * These texts reach the disk only once a minute. What lies in the browser's database is there at once, and outlasts an empty
 * battery and a browser that is ended.
 */
export async function keepOnDisk(place: string): Promise<void> {
  const texts = storageKeys.map((key) => lastingStorage.readKey(key + place) ?? '');
  await database.storeFile(diskKey(place), texts.join(between));
}

/** Brings back what was kept after the last texts that have reached the disk. */
export async function recoverFromDisk(): Promise<void> {
  // On a first visit there is none, and the first project would wait until it is made.
  const known = await globalThis.indexedDB?.databases?.();
  if (known?.every(({ name }) => name !== DB_NAME)) return;
  const { files } = await database.listAllKeys();
  for (const id of files.filter((each) => each.startsWith(diskKey('')))) {
    const place = id.slice(diskKey('').length);
    const texts = (await database.getFileAsString(id))?.split(between) ?? [];
    const { kept } = parseNote(texts[storageKeys.indexOf('LastProjectNote')] || null);
    if (Number(kept ?? 0) <= (readNote(place)?.kept ?? 0)) continue;
    log.info('the browser has ended before it could store', place);
    // The note comes last: it must tell of this text and no other.
    storageKeys.every((key, index) => {
      const text = texts[index];
      if (!text) lastingStorage.clearKey(key + place);
      return !text || lastingStorage.writeKey(key + place, text);
    });
  }
}

/** The place will be free for another project. */
export async function clearDisk(place: string): Promise<void> {
  await database.deleteFile(diskKey(place));
  await database.deleteData(`LastProjectFile${place}`);
}

export function clearTexts(place: string): void {
  for (const key of storageKeys) lastingStorage.clearKey(key + place);
}

export type Release = () => void;

const lockPrefix = 'pelmora-last-project';

/** The places that windows have open. A browser without locks names none. */
export async function listHeld(locks: LockManager | undefined): Promise<string[]> {
  const { held = [] } = (await locks?.query().catch(() => null)) ?? {};
  return held.flatMap(({ name }) => (name?.startsWith(lockPrefix) ? [name.slice(lockPrefix.length)] : []));
}

/**
 * Holds the place until the answer is called or the page ends. Answers null when another window has it. A browser without
 * locks lets everybody in.
 */
export const hold = (locks: LockManager | undefined, place: string): Promise<Release | null> =>
  new Promise((resolve) => {
    const letIn = () => resolve(() => {});
    if (!locks) return letIn();
    const use = (lock: Lock | null) => (lock ? new Promise<void>(resolve) : resolve(null));
    locks.request(lockPrefix + place, { ifAvailable: true }, use).catch(letIn);
  });
