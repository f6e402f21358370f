/**
 * Places in the browser's storage. In each lies a copy of one project, with a note on it, its file and its pictures and sounds. The
 * id of a place is the ending of its storage keys: a random text. In older programs it was a number, or nothing for the first.
 */

import { crc32, waitms } from '@pelmora/basics';
import type { MediaSlot } from '../controls/projectMedia';
import type { Work } from '../controls/topMenu';
import { getLogger } from '../logger';
import { lastingStorage } from '../StorageInterface';
import { DB_NAME, PelmoraIndexDBStorage as database } from '../StorageInterface/PelmoraIndexDBStorage';
import { currentTargetName } from '../targetPlatform';
import { FileRecord } from './FileRecord';
import type { FileReference } from './FileSystem/FileReference';
import { type KeptMedia, MediaCopy } from './MediaCopy';
import { isSameWork } from './ProjectData/ProjectWork';

const log = getLogger('ProjectPlace');

export interface ProjectNote {
  /** Empty where nobody has named the project. */
  name: string;
  /** Whether anybody has made something in it, and whether all of that is in a file. */
  work: Work;
  /** Tells what the window has read in the project's file, or written there. */
  fileMark?: string;
}

interface StoredNote extends ProjectNote {
  /** When the project was last changed, in milliseconds since 1970. */
  time: number;
  /** When it was kept. */
  kept?: number;
  /** Names the record of the project's file; missing when it has none. */
  fileId?: string;
  /** When somebody has opened or saved that file last. Others may have made the rest since. */
  usedAt?: number;
  /** The programs of all product lines share one storage where they come from one address. */
  line?: string;
  /** The project has pictures or sounds. They fit only into the browser's database. */
  hasMedia?: boolean;
  /** Who has made it. */
  visit?: string;
  /** Who does not begin with it again: the program that found it damaged, too new or for another robot, or people who went on without it. */
  refusedBy?: string;
}

/** The project's text; or, where everything is in a file that is found again by its path, that path alone. */
export type ProjectCopy = { text: string; path?: undefined } | { path: string; text?: undefined };

export interface StoredProject extends ProjectNote {
  text: string;
  path: string;
  /** Undefined when the project has a file, and the browser's database does not tell which. */
  fileReference: FileReference | null | undefined;
  /** Undefined when the browser's database does not give them. */
  media: KeptMedia | undefined;
}

/** The texts of a place. The note is written last: it must tell of the texts beside it and no others. */
type PlaceTexts = [text: string | undefined, path: string | undefined, note: string | undefined];
const textKeys = ['LastProjectData', 'LastProjectFile', 'LastProjectNote'] as const;
const noteKey = (id: string) => `LastProjectNote${id}`;

/** What the browser's database has, and its texts have no room for. */
const beyond = new Map<string, PlaceTexts>();
/** When the project of each place was last changed, as the browser's database is known to have it. */
const onDisk = new Map<string, unknown>();

const keptTexts = (id: string) =>
  textKeys.map((key) => lastingStorage.readKey(key + id) ?? undefined) as PlaceTexts;

/** Older programs only told whether there was unsaved work. */
function parseNote(text = ''): Partial<Record<keyof StoredNote | 'unsaved', unknown>> {
  try {
    return Object(JSON.parse(text || 'null'));
  } catch (error) {
    log.warn('the note on the last project is damaged', error);
    return {};
  }
}

const keptAt = ([, , note]: PlaceTexts) => Number(parseNote(note).kept) || 0;

function readTexts(id: string): PlaceTexts {
  const kept = keptTexts(id);
  const more = beyond.get(id);
  return more && keptAt(more) > keptAt(kept) ? more : kept;
}

const isSettled = (work: unknown): work is Work => work === 'none' || work === 'inFile' || work === 'unread';

/** What else a note may say. */
const moreInNote: Partial<Record<string, string>> = {
  fileMark: 'string',
  fileId: 'string',
  usedAt: 'number',
  line: 'string',
  visit: 'string',
  refusedBy: 'string',
};

/** Answers null for a free place. A text without a legible note, as older programs kept it, is still somebody's work. */
function readNote(id: string): StoredNote | null {
  const [text, path, note] = readTexts(id);
  const noted = parseNote(note);
  const { name, work, unsaved, time, kept, hasMedia, fileId } = noted;
  if (!text && !path && !fileId) return null;
  const more = Object.entries(noted).filter(([key, value]) => typeof value === moreInNote[key]);
  return {
    name: typeof name === 'string' ? name : '',
    work: isSettled(work) ? work : text && unsaved !== false ? 'unsaved' : 'inFile',
    // What is no time, the File menu cannot write, and the window would stay empty.
    time: new Date(Number(time)).getTime() || 0,
    kept: Number(kept) || 0,
    ...(hasMedia === true && { hasMedia }),
    ...Object.fromEntries(more),
  };
}

const marksOf = (media: MediaSlot[]): string =>
  JSON.stringify(media.map(({ slot, data, userDefinedName }) => [slot, userDefinedName, crc32(data)]));

/** Takes the same room whatever it says, so that a full storage never keeps a new word from a copy that lies there already. */
const noteText = (note: StoredNote): string => JSON.stringify(note).padEnd(400);

export interface ListedPlace extends StoredNote {
  id: string;
}

export const isFree = (id: string): boolean => readNote(id) === null;

/** What lies in the browser, newest first. */
function listPlaces(): ListedPlace[] {
  const ids = lastingStorage.listKeys().flatMap((key) => {
    const start = textKeys.find((each) => key.startsWith(each));
    return start ? [key.slice(start.length)] : [];
  });
  return [...new Set([...ids, ...beyond.keys()])]
    .flatMap((id) => {
      const note = readNote(id);
      return note ? [{ ...note, id }] : [];
    })
    .sort((a, b) => b.time - a.time);
}

/** The projects of this product line. */
export const listOurPlaces = () =>
  listPlaces().filter(({ line = currentTargetName }) => line === currentTargetName);

/** They went on with something else than what somebody had begun before them. It waits in the File menu. */
const people = 'people';
export const isAside = ({ refusedBy }: StoredNote): boolean => refusedBy === people;

/**
 * What has been set aside is promised to whoever has made it, and stays for longer than any holidays; what is in a file, for longer
 * than from one lesson of a class to the next. In milliseconds. The newest hundred stay for ever: old computers forget the date.
 */
const longestAside = 100 * 24 * 3_600_000;
const longestInFile = 15 * 24 * 3_600_000;
const fewestSpare = 100;

/** What only takes room by now. */
export function listNeedless(): ListedPlace[] {
  const spare = listOurPlaces().filter((each) => each.work !== 'unsaved' || isAside(each));
  const isOld = (each: ListedPlace) =>
    Date.now() - (each.kept ?? 0) > (isAside(each) ? longestAside : longestInFile);
  return spare.slice(fewestSpare).filter(isOld);
}

/**
 * The texts of projects that are in files give way to unsaved work, and so does what was set aside, where the database has it, too.
 * Answers whether there were any.
 */
function makeRoom(id: string): boolean {
  const others = listPlaces().filter(
    (note) => note.id !== id && lastingStorage.readKey(textKeys[0] + note.id),
  );
  const aside = others.filter((note) => isAside(note) && onDisk.get(note.id) === note.time);
  for (const place of aside) {
    beyond.set(place.id, readTexts(place.id));
    for (const key of textKeys) lastingStorage.clearKey(key + place.id);
  }
  const saved = others.filter(({ work }) => work !== 'unsaved');
  for (const place of saved) lastingStorage.clearKey(textKeys[0] + place.id);
  return aside.length + saved.length > 0;
}

// In the browser's database.
const fileKey = (id: string) => `LastProjectFile${id}`;
const mediaKey = (id: string) => `LastProjectMedia${id}`;
const diskKey = (id: string) => `LastProjectCopy${id}`;
/** No text holds it. */
const between = '\0';

/** The places that have a copy in the browser's database. */
async function listOnDisk(): Promise<string[]> {
  // On a first visit there is none, and the first project would wait until it is made.
  const known = await globalThis.indexedDB?.databases?.();
  if (known?.every(({ name }) => name !== DB_NAME)) return [];
  const { files } = await database.listAllKeys();
  return files.filter((key) => key.startsWith(diskKey(''))).map((key) => key.slice(diskKey('').length));
}

/** Finds copies that are newer than the texts. One after the other, what a class leaves in some months would take too long. */
export async function readFromDisk(ids: string[]): Promise<void> {
  const read = async (id: string) => {
    const [text, path, note] = (await database.getFileAsString(diskKey(id)))?.split(between) ?? [];
    const texts: PlaceTexts = [text || undefined, path || undefined, note];
    onDisk.set(id, parseNote(note).time);
    if (keptAt(texts) > keptAt(readTexts(id))) beyond.set(id, texts);
  };
  const tell = (error: unknown) => log.warn('one copy cannot be read', error);
  await Promise.all(ids.map((id) => read(id).catch(tell)));
}

/**
 * Brings back what was kept after the last texts that have reached the disk. They do so only once a minute; what lies in the
 * browser's database is there at once, and outlasts an empty battery and a browser that is ended.
 */
export async function recoverFromDisk(): Promise<void> {
  beyond.clear();
  await readFromDisk(await listOnDisk());
  // Meanwhile another window may have gone on there.
  for (const id of beyond.keys()) if (writeTexts(id, readTexts(id))) beyond.delete(id);
}

/**
 * In a full browser, another window clears away texts that the database has, too. What has gone from there as well, nobody needs any
 * more.
 */
export async function findMoved(): Promise<void> {
  const known = [...onDisk.keys()];
  const ids = await listOnDisk();
  for (const id of known) if (!ids.includes(id) && onDisk.delete(id)) beyond.delete(id);
  // Somebody may have gone on there since this window looked last.
  await readFromDisk(ids.filter((id) => lastingStorage.readKey(noteKey(id)) === null));
}

/** Answers false when the browser has no room for all of them. */
function writeTexts(id: string, texts: PlaceTexts): boolean {
  return textKeys.every((key, index) => {
    const text = texts[index];
    const isThere = text !== undefined;
    if (isThere && lastingStorage.writeKey(key + id, text)) return true;
    // The text before it is better than none. An older note might call unsaved work saved; without one it counts as unsaved.
    if (!isThere || key + id === noteKey(id)) lastingStorage.clearKey(key + id);
    return !isThere;
  });
}

const lockPrefix = 'pelmora-last-project';

/** The places that windows have open. A browser without locks names none. */
export async function listHeld(locks: LockManager | undefined): Promise<string[]> {
  const { held = [] } = (await locks?.query().catch(() => null)) ?? {};
  return held.flatMap(({ name }) => (name?.startsWith(lockPrefix) ? [name.slice(lockPrefix.length)] : []));
}

/** Another try to hold a place comes this many milliseconds after the last one. */
const askAgainAfter = 100;

let hasAskedToPersist = false;

/** Browsers throw away what they keep when a disk fills up, unless a page has asked them not to. */
function askToPersist(): void {
  if (hasAskedToPersist) return;
  hasAskedToPersist = true;
  globalThis.navigator?.storage
    ?.persist?.()
    .catch((error: unknown) => log.info('nothing is persistent', error));
}

/** One place, as a window sees it that reads there, or has its own project there. */
export class ProjectPlace {
  /** Ends the hold, also when the browser grants it only afterwards. */
  leave = () => {};
  private readonly left = new Promise<void>((resolve) => {
    this.leave = resolve;
  });
  /** As this window has read or written it last. */
  private knownNote: string | null;
  private readonly file: FileRecord;
  private readonly mediaCopy = new MediaCopy();
  private media: MediaSlot[] = [];
  private isTextKept = true;
  private isMediaKept = true;

  constructor(readonly id: string) {
    this.knownNote = lastingStorage.readKey(noteKey(id));
    this.file = new FileRecord(fileKey(id));
  }

  /**
   * Keeps other windows out until `leave`, or until the page ends. Answers false when another one is there. A browser without
   * locks lets everybody in.
   */
  async hold(locks: LockManager | undefined, tries = 1): Promise<boolean> {
    const isHeld = await new Promise<boolean>((resolve) => {
      const use = (lock: Lock | null) => {
        resolve(lock !== null);
        return lock && this.left;
      };
      if (locks) locks.request(lockPrefix + this.id, { ifAvailable: true }, use).catch(() => resolve(true));
      else resolve(true);
    });
    if (isHeld || tries === 1) return isHeld;
    await waitms(askAgainAfter);
    return this.hold(locks, tries - 1);
  }

  /** Somebody who sat here before has made what lies here, and it is in no file. */
  isOthers(visit: string): boolean {
    const note = readNote(this.id);
    return note?.work === 'unsaved' && note.visit !== visit;
  }

  /**
   * Nothing has been made of the project since it was kept here. Whoever only looks at it may do so with a newer program, or without
   * the file that it was in.
   */
  holds({ text = '', path }: ProjectCopy, { name, work }: ProjectNote): boolean {
    const [knownText = '', knownPath] = readTexts(this.id);
    const known = readNote(this.id);
    const isAsKept = work === 'unsaved' ? known?.work !== 'none' : known?.work === work;
    return isAsKept && name === known?.name && path === knownPath && isSameWork(knownText, text);
  }

  holdsMedia = (media: MediaSlot[]): boolean => marksOf(media) === marksOf(this.media);

  /** Without locks, or after a long sleep, another window may have gone on here. */
  get isTaken(): boolean {
    const note = lastingStorage.readKey(noteKey(this.id));
    return note !== null && note !== this.knownNote;
  }

  /** What was kept last is there again at the next visit. */
  get isKept(): boolean {
    return this.isTextKept && this.isMediaKept;
  }

  /** The browser's database has the project's file. */
  get isFileKnown(): boolean {
    return this.file.isSettled;
  }

  /** Answers null when nothing is here. */
  async read(): Promise<StoredProject | null> {
    const [text = '', path = ''] = readTexts(this.id);
    const note = readNote(this.id);
    const { name = '', work = 'none', fileMark, fileId, hasMedia } = note ?? {};
    // Older programs only noted when the project was changed.
    const fileReference = await this.file.read(fileId, note?.usedAt ?? note?.time ?? 0);
    if (!text && !path && fileReference === null) return null;
    const media = await this.readMedia(hasMedia);
    this.media = media?.media ?? [];
    return { name, work, fileMark, text, path, fileReference, media };
  }

  private async readMedia(hasMedia = false): Promise<KeptMedia | undefined> {
    try {
      return hasMedia ? await this.mediaCopy.read(mediaKey(this.id)) : { media: [], isWhole: true };
    } catch (error) {
      log.warn('the pictures and sounds cannot be read', error);
      return undefined;
    }
  }

  /** Another project comes, and nothing of this one may be joined to it. */
  forget(): void {
    this.file.forget();
  }

  keepFile = (file: FileReference | null): Promise<void> => this.file.keep(file);

  /** Keeps the pictures and sounds, if the browser has room for them. */
  async keepMedia(media: MediaSlot[]): Promise<void> {
    this.media = media;
    this.isMediaKept = await this.mediaCopy.keep(mediaKey(this.id), media).catch((error: unknown) => {
      log.warn('the pictures and sounds cannot be kept', error);
      return media.length === 0;
    });
  }

  /** Keeps the project, if the browser has room for it. What its texts do not take is at least in its database soon. */
  keep({ text, path }: ProjectCopy, note: ProjectNote, visit: string, isUnchanged: boolean): void {
    const known = readNote(this.id);
    const stored = noteText({
      ...note,
      fileId: this.file.id,
      usedAt: this.file.file?.use?.time,
      line: currentTargetName,
      visit: this.isOthers(visit) ? known?.visit : visit,
      time: (isUnchanged && known?.time) || Date.now(),
      kept: Date.now(),
      ...(this.media.length > 0 && { hasMedia: true }),
    });
    const texts: PlaceTexts = [text, path, stored];
    this.isTextKept = this.write(texts, note.work === 'unsaved');
    this.knownNote = lastingStorage.readKey(noteKey(this.id));
    // A project that nobody has touched is worth no wait, least of all while the page starts. But what lay here must not come back.
    if (note.work !== 'none' || (known?.work ?? 'none') !== 'none') this.writeToDisk(texts);
  }

  private writeToDisk(texts: PlaceTexts): void {
    database
      .storeFile(diskKey(this.id), texts.join(between))
      .then(() => onDisk.set(this.id, parseNote(texts[2]).time))
      .catch((error: unknown) => log.warn('the copy is not on the disk yet', error));
  }

  private write(texts: PlaceTexts, isUnsaved: boolean): boolean {
    const { id } = this;
    beyond.delete(id);
    if (isUnsaved) askToPersist();
    if (writeTexts(id, texts) || (isUnsaved && makeRoom(id) && writeTexts(id, texts))) return true;
    // The copy before it would hide a newer file after a reload.
    const [, path, note] = texts;
    if (isUnsaved) beyond.set(id, texts);
    else writeTexts(id, [undefined, path, note]);
    return false;
  }

  /** What lies here stays as it is, and nobody begins with it. Whoever goes on with it makes a later version. */
  setAside(refusedBy = people): void {
    const note = readNote(this.id);
    if (!note) return;
    const [text, path] = readTexts(this.id);
    const texts: PlaceTexts = [text, path, noteText({ ...note, refusedBy, kept: Date.now() })];
    this.write(texts, true);
    this.writeToDisk(texts);
  }

  /** The project of another place goes on here. */
  takeOver({ file, media }: ProjectPlace): void {
    void this.file.store(file.file);
    if (media.length > 0) void this.keepMedia(media);
  }

  /** The place will be free for another project. */
  async clear(): Promise<void> {
    beyond.delete(this.id);
    onDisk.delete(this.id);
    for (const key of textKeys) lastingStorage.clearKey(key + this.id);
    await this.keepMedia([]);
    await database.deleteFile(diskKey(this.id));
    await database.deleteData(fileKey(this.id));
  }

  /** Puts a project where a tab that was just opened finds it. That tab's storage may be another than this page's. */
  static layInto(storage: Storage, id: string, text: string, note: ProjectNote, visit: string): void {
    storage.setItem(textKeys[0] + id, text);
    storage.setItem(noteKey(id), noteText({ ...note, visit, line: currentTargetName, time: Date.now() }));
  }
}
