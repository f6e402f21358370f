/**
 * The browser's own copy of the open project, which brings it back after a reload, with changes that are in no file.
 * Each window of the program keeps its copy in a place of its own, so that none overwrites another's work.
 */
import type { MediaSlot } from '../controls/projectMedia';
import { getLogger } from '../logger';
import { storageInterface } from '../StorageInterface';
import { PelmoraIndexDBStorage } from '../StorageInterface/PelmoraIndexDBStorage';
import { currentTargetName } from '../targetPlatform';
import { generateUUID } from '../utils/uuid';
import type { FileReference } from './FileSystem/FileReference';
import { type KeptMedia, MediaCopy } from './MediaCopy';

const log = getLogger('LastProject');

/** The endings of the storage keys; the first window uses the plain keys. More windows than these keep no copy. */
const places = ['', '2', '3', '4', '5', '6', '7', '8'];
const placeKey = 'LastProjectPlace';
const mediaKey = (place: string) => `LastProjectMedia${place}`;

export interface ProjectNote {
  name: string;
  /** The copy holds changes that are in no file. */
  unsaved: boolean;
  /** When the project's file was last changed, as far as this window knows. */
  fileChanged?: number;
}

interface StoredNote extends ProjectNote {
  /** Milliseconds since 1970. */
  time: number;
  /** Names the record in the browser's database that holds the project's file; missing when it has none. */
  fileId?: string;
  /** The programs of all product lines share one storage where they come from one address. */
  line?: string;
  /** The project has pictures or sounds. They fit only into the browser's database. */
  hasMedia?: boolean;
}

/** Where the browser had no room for the text, a saved project still has its path or file reference. */
export interface StoredProject extends ProjectNote, KeptMedia {
  text: string | null;
  /** On hosts that know files by their path, when everything is in the file. */
  path: string | null;
  fileReference: FileReference | null;
}

function parseNote(text: string | null): Partial<Record<keyof StoredNote, unknown>> {
  try {
    return Object(JSON.parse(text ?? 'null'));
  } catch (error) {
    log.warn('the note on the last project is damaged', error);
    return {};
  }
}

/** Answers null for a free place. A project without a legible note, as older programs kept it, is still somebody's work. */
function readNote(place: string): StoredNote | null {
  const { name, unsaved, time, fileChanged, fileId, line, hasMedia } = parseNote(
    storageInterface.readKey(`LastProjectNote${place}`),
  );
  const isUsed =
    fileId || ['LastProjectData', 'LastProjectFile'].some((key) => storageInterface.readKey(key + place));
  if (!isUsed) return null;
  return {
    name: typeof name === 'string' ? name : '',
    unsaved: unsaved !== false,
    time: Number(time) || 0,
    ...(typeof fileChanged === 'number' && { fileChanged }),
    ...(typeof fileId === 'string' && { fileId }),
    ...(typeof line === 'string' && { line }),
    ...(hasMedia === true && { hasMedia }),
  };
}

const isOurs = (place: string): boolean => (readNote(place)?.line ?? currentTargetName) === currentTargetName;

/** Holds the place as long as this page lives. Answers false when another window holds it. */
const hold = (locks: LockManager, place: string): Promise<boolean> =>
  new Promise((resolve) => {
    locks
      .request(`pelmora-last-project${place}`, { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        return lock ? new Promise<void>(() => {}) : undefined;
      })
      .catch(() => resolve(false));
  });

const pageSession = (): Storage | undefined => {
  try {
    return globalThis.sessionStorage;
  } catch {
    return undefined;
  }
};

export class LastProject {
  /** None until it is claimed, or when every place is taken. */
  private place: string | null = '';
  private fileId: string | undefined;
  private hasMedia = false;
  private readonly media = new MediaCopy();
  private claimed: Promise<StoredProject | null> | undefined;

  constructor(
    private readonly session = pageSession(),
    private readonly locks: LockManager | undefined = globalThis.navigator?.locks,
  ) {}

  /**
   * Finds this window's place and answers the project that it shall show: its own after a reload; in a new window the
   * newest one, or any that holds unsaved work, that no other window has open. Further calls answer the same.
   */
  claim(): Promise<StoredProject | null> {
    this.claimed ??= this.findPlace();
    return this.claimed;
  }

  private async findPlace(): Promise<StoredProject | null> {
    const ours = places.filter(isOurs);
    const own = ours.find((place) => place === this.session?.getItem(placeKey));
    const time = (place: string) => readNote(place)?.time ?? 0;
    const used = ours.filter(readNote).sort((a, b) => time(b) - time(a));
    const free = ours.filter((place) => !used.includes(place));
    const wanted = used.filter((place, index) => index === 0 || readNote(place)?.unsaved);
    if (own !== undefined) wanted.unshift(own);
    if (!this.locks) {
      // Nothing tells whether another window is open: show the newest project, but keep the copy apart.
      this.take(own ?? free[0] ?? used.at(-1) ?? '');
      return wanted[0] === undefined ? null : this.read(wanted[0]);
    }
    for (const place of [...wanted, ...free, ...used]) {
      if (!(await hold(this.locks, place))) continue;
      this.take(place);
      return wanted.includes(place) ? this.read(place) : null;
    }
    this.place = null;
    return null;
  }

  /** Moves on to another place: what lies in this one cannot be opened now, and may be by a later program. */
  async leave(): Promise<void> {
    const others = places.filter((place) => place !== this.place);
    const free = others.filter((place) => !readNote(place));
    const saved = others.filter((place) => isOurs(place) && readNote(place)?.unsaved === false);
    for (const place of [...free, ...saved]) {
      if (this.locks && !(await hold(this.locks, place))) continue;
      this.take(place);
      return;
    }
    this.place = null;
  }

  private take(place: string): void {
    this.place = place;
    try {
      this.session?.setItem(placeKey, place);
    } catch (error) {
      log.info('the place cannot be remembered', error);
    }
  }

  private async read(place: string): Promise<StoredProject | null> {
    const text = storageInterface.readKey(`LastProjectData${place}`);
    const path = storageInterface.readKey(`LastProjectFile${place}`);
    const { fileId, name = '', unsaved = false, fileChanged, hasMedia } = readNote(place) ?? {};
    const fileReference = fileId ? await this.readFile(place, fileId) : null;
    if (!text && !path && !fileReference) return null;
    const kept = hasMedia ? await this.readMedia(place) : { media: [], isWhole: true };
    return { name, unsaved, fileChanged, text, path, fileReference, ...kept };
  }

  private async readMedia(place: string): Promise<KeptMedia> {
    try {
      return await this.media.read(mediaKey(place));
    } catch (error) {
      log.warn('the pictures and sounds cannot be read', error);
      // They may be there all the same. What this window shows without them must not replace them.
      await this.leave();
      return { media: [], isWhole: false };
    }
  }

  /** Keeps the open project's pictures and sounds. Answers false when the browser has no room for them. */
  async keepMedia(media: MediaSlot[]): Promise<boolean> {
    this.hasMedia = media.length > 0;
    if (this.place === null) return !this.hasMedia;
    try {
      return await this.media.keep(mediaKey(this.place), media);
    } catch (error) {
      log.warn('the pictures and sounds cannot be kept', error);
      return media.length === 0;
    }
  }

  private async readFile(place: string, id: string): Promise<FileReference | null> {
    try {
      const record = Object(await PelmoraIndexDBStorage.getDataValue(`LastProjectFile${place}`));
      if (record.id !== id) return null;
      this.fileId = id;
      return record.fileReference;
    } catch (error) {
      log.warn('the last file cannot be found again', error);
      return null;
    }
  }

  /**
   * Remembers which file the open project belongs to. File handles fit only into the browser's database; the note names
   * the record, so that a project is never joined to the file of the one before it.
   */
  async rememberFile(fileReference: FileReference | null): Promise<void> {
    this.fileId = fileReference ? generateUUID() : undefined;
    if (!fileReference || this.place === null) return;
    try {
      await PelmoraIndexDBStorage.storeData(`LastProjectFile${this.place}`, {
        id: this.fileId,
        fileReference,
      });
    } catch (error) {
      log.warn('the file cannot be remembered', error);
    }
  }

  /** Keeps the whole text. Answers false when the browser has no room for it. */
  keepData(text: string, note: ProjectNote): boolean {
    return this.keep('LastProjectData', text, 'LastProjectFile', note);
  }

  /** Keeps the path alone, because everything is in the file. */
  keepFile(path: string, note: ProjectNote): boolean {
    return this.keep('LastProjectFile', path, 'LastProjectData', note);
  }

  private keep(key: string, value: string, otherKey: string, note: ProjectNote): boolean {
    const { place, fileId } = this;
    if (place === null) return false;
    const isKept = storageInterface.writeKey(key + place, value);
    // The copy before it is better than none for unsaved work, but would hide a newer file after a reload.
    if (!isKept && note.unsaved) return false;
    if (!isKept) storageInterface.clearKey(key + place);
    storageInterface.clearKey(otherKey + place);
    const stored: StoredNote = {
      ...note,
      fileId,
      line: currentTargetName,
      time: Date.now(),
      ...(this.hasMedia && { hasMedia: true }),
    };
    return storageInterface.writeKey(`LastProjectNote${place}`, JSON.stringify(stored)) && isKept;
  }
}

/** What this window showed last. */
export const lastProject = new LastProject();
