/**
 * The browser's own copies of projects. They bring work back that is in no file: after a reload, or on another day. Each
 * lies in a place of its own. A window writes into one place only; the others hold what is open in other windows, and what
 * they have left behind.
 */

import { waitms, within } from '@pelmora/basics';
import { appVersionString } from '../appVersionInfo';
import type { MediaSlot } from '../controls/projectMedia';
import { getLogger } from '../logger';
import { lastingStorage } from '../StorageInterface';
import { PelmoraIndexDBStorage } from '../StorageInterface/PelmoraIndexDBStorage';
import { currentTargetName } from '../targetPlatform';
import { generateUUID } from '../utils/uuid';
import type { FileReference } from './FileSystem/FileReference';
import { type KeptMedia, MediaCopy } from './MediaCopy';
import {
  type CopyKey,
  clearDisk,
  clearTexts,
  hold,
  keepOnDisk,
  listHeld,
  makeRoom,
  noteKey,
  noteText,
  type ProjectNote,
  type Release,
  readNote,
  readOurs,
  recoverFromDisk,
  type StoredNote,
} from './projectPlaces';

const log = getLogger('LastProject');

const mediaKey = (place: string) => `LastProjectMedia${place}`;
/** Where a tab remembers its place over a reload. */
const ownPlaceKey = 'LastProjectPlace';
/** The place in which this tab's project is one that somebody has asked for. */
const chosenPlaceKey = 'LastProjectChosen';
/** When this tab's page was there last, with a project of whoever sits there. */
const leftAtKey = 'LastProjectLeft';

/**
 * Whoever loads a page again still sits there. A browser that brings back closed tabs, or those of yesterday, may do it for the
 * next child.
 */
const longestReload = 60_000;

/**
 * A page that is left holds its place for a moment longer. In Firefox and WebKit the next one is there before that, and
 * asks again. It counts the answers and not the time: on a slow computer the first one can take seconds.
 */
const mostAnswers = 20;
const askAgainAfter = 100;

/** The first project and "Saved" wait for the browser's database. One that never answers keeps nobody waiting for long. */
const longestAnswer = 2000;

/** Where the browser had no room for the text, a saved project still has its path or file reference. */
export interface StoredProject extends ProjectNote, KeptMedia {
  text: string | null;
  /** On hosts that know files by their path, when everything is in the file. */
  path: string | null;
  /** Undefined when the project has a file, and the browser's database does not tell which. */
  fileReference: FileReference | null | undefined;
  /** Nobody has left since the window showed it. */
  isReload?: boolean;
}

/** Unsaved work that no window has open. */
export interface LeftWork {
  place: string;
  name: string;
  /** When it was last changed, in milliseconds since 1970. */
  time: number;
}

const thisProgram = `${currentTargetName} ${appVersionString()}`;

const pageSession = (): Storage | undefined => {
  try {
    return globalThis.sessionStorage;
  } catch {
    return undefined;
  }
};

export class LastProject {
  private place = '';
  private release: Release = () => {};
  /** The note in this window's place, as this window has read or written it last. */
  private knownNote: string | null = null;
  private file: FileReference | null = null;
  private fileId: string | undefined;
  private storing: Promise<void> | undefined;
  private mediaSlots: MediaSlot[] = [];
  private readonly media = new MediaCopy();
  private claimed: Promise<StoredProject | null> | undefined;
  private hasAskedToPersist = false;
  private isTextKept = true;
  private isMediaKept = true;

  constructor(
    private readonly session = pageSession(),
    private readonly locks: LockManager | undefined = globalThis.navigator?.locks,
  ) {}

  /** What this window has kept last is there again at the next visit. */
  get isKept(): boolean {
    return this.isTextKept && this.isMediaKept;
  }

  /**
   * Finds this window's place and answers the project that it shall show, of those that no other window has open: its own
   * after a reload, else any with unsaved work, else the first that is left. Further calls answer the same.
   */
  claim(): Promise<StoredProject | null> {
    this.claimed ??= this.findPlace();
    return this.claimed;
  }

  private async findPlace(): Promise<StoredProject | null> {
    const own = this.session?.getItem(ownPlaceKey);
    const isReload = Date.now() - Number(this.session?.getItem(leftAtKey)) < longestReload;
    await within(longestAnswer, recoverFromDisk(), () => {}).catch((error: unknown) =>
      log.warn('what the browser had no time to store is not found', error),
    );
    const isChosen = this.session?.getItem(chosenPlaceKey) === own;
    // What a window began with makes way for work that would be lost, until somebody makes something in it.
    const turnOf = ({ place, work }: StoredNote & { place: string }) => {
      if (place === own) return work === 'none' && !isChosen ? 2 : 0;
      return { unsaved: 1, inFile: 3, unread: 3, none: 4 }[work];
    };
    const wanted = readOurs()
      .filter(({ refusedBy }) => refusedBy !== thisProgram)
      .sort((a, b) => turnOf(a) - turnOf(b))
      .filter((each, index) => index === 0 || turnOf(each) < 3);
    for (const { place } of wanted) {
      if (await this.take(place, place === own ? mostAnswers : 1))
        return this.begin(place === own && isReload);
    }
    await this.moveOn();
    return null;
  }

  private async begin(isReload: boolean): Promise<StoredProject | null> {
    const { place } = this;
    const project = await this.readProject(place);
    if (project && !project.text && !project.path && project.fileReference === undefined) {
      // Its file is all there is of it, and another visit may find that.
      await this.moveOn();
      return null;
    }
    if (project && project.fileReference !== null) {
      this.file = project.fileReference ?? null;
      this.fileId = readNote(place)?.fileId;
    }
    try {
      return project && { ...project, ...(await this.readMedia(place)), isReload };
    } catch (error) {
      log.warn('the pictures and sounds cannot be read', error);
      // They may still be stored. This window's project lacks them, and must not overwrite that copy.
      await this.moveOn();
      return project && { ...project, media: [], isWhole: false, isReload };
    }
  }

  private async take(place: string, answers = 1): Promise<boolean> {
    const release = await hold(this.locks, place);
    if (release) this.settle(place, release);
    if (release || answers === 1) return release !== null;
    await waitms(askAgainAfter);
    return this.take(place, answers - 1);
  }

  private settle(place: string, release: Release): void {
    this.release();
    this.release = release;
    this.place = place;
    this.knownNote = lastingStorage.readKey(noteKey(place));
    this.remember(ownPlaceKey, place);
  }

  private remember(key: string, value: string): void {
    try {
      this.session?.setItem(key, value);
    } catch (error) {
      log.info('the tab remembers nothing', error);
    }
  }

  /**
   * Somebody has asked for the project that this window shows now. After a reload it is there again, even if it is empty. The
   * file of the one before is not its own.
   */
  rememberChoice(): void {
    this.fileId = undefined;
    this.remember(chosenPlaceKey, this.place);
  }

  /** Goes on in a free place, or in that of an older project of which nothing is unsaved. */
  async moveOn(): Promise<void> {
    const before = this.place;
    const saved = readOurs().filter(
      ({ work, place }, index) => index > 0 && work !== 'unsaved' && place !== before,
    );
    const places = [...(readNote('') ? [] : ['']), ...saved.map(({ place }) => place).reverse()];
    for (const place of places) if (await this.take(place)) return;
    await this.take(generateUUID());
  }

  /** What lies here was read and cannot be shown by this program. It stays as it is, and this window goes on elsewhere. */
  async leave(): Promise<void> {
    const note = { ...readNote(this.place), refusedBy: thisProgram };
    lastingStorage.writeKey(noteKey(this.place), JSON.stringify(note));
    await this.moveOn();
  }

  /** Where the browser has no locks, this also names what other windows have open. */
  async findLeftWork(): Promise<LeftWork[]> {
    const open = [this.place, ...(await listHeld(this.locks))];
    return readOurs().filter(({ work, place }) => work === 'unsaved' && !open.includes(place));
  }

  /** Reads what another window has left. Fails when the database does not give the pictures and sounds. */
  async readLeftWork(place: string): Promise<StoredProject | null> {
    const project = await this.readProject(place);
    return project && { ...project, ...(await this.readMedia(place)) };
  }

  /** This window goes on with the project of that place. If another window already holds the place, this one keeps a copy. */
  async moveTo(place: string): Promise<void> {
    const release = await hold(this.locks, place);
    if (!release) return;
    const before = this.isTaken() ? null : this.place;
    if (before !== null) {
      await this.keepMediaIn(before, []);
      await clearDisk(before);
    }
    this.settle(place, release);
    if (before !== null) clearTexts(before);
    this.bringAlong();
  }

  /** The file and the pictures lie under the keys of the place before. */
  private bringAlong(): void {
    void this.storeFile();
    void this.keepMedia(this.mediaSlots);
  }

  private async readProject(place: string): Promise<Omit<StoredProject, keyof KeptMedia> | null> {
    const text = lastingStorage.readKey(`LastProjectData${place}`);
    const path = lastingStorage.readKey(`LastProjectFile${place}`);
    const { fileId, name = '', work = 'none', fileMark } = readNote(place) ?? {};
    const fileReference = fileId ? await this.readFile(place, fileId) : null;
    const isThere = text || path || fileReference !== null;
    return isThere ? { name, work, fileMark, text, path, fileReference } : null;
  }

  private async readMedia(place: string): Promise<KeptMedia> {
    return readNote(place)?.hasMedia ? this.media.read(mediaKey(place)) : { media: [], isWhole: true };
  }

  /** Keeps the open project's pictures and sounds, if the browser has room for them. */
  async keepMedia(media: MediaSlot[]): Promise<void> {
    this.mediaSlots = media;
    this.isMediaKept = await this.keepMediaIn(this.place, media);
  }

  private async keepMediaIn(place: string, media: MediaSlot[]): Promise<boolean> {
    try {
      return await this.media.keep(mediaKey(place), media);
    } catch (error) {
      log.warn('the pictures and sounds cannot be kept', error);
      return media.length === 0;
    }
  }

  /** Answers undefined when the database does not answer. */
  private async readFile(place: string, id: string): Promise<FileReference | null | undefined> {
    try {
      const record = Object(await PelmoraIndexDBStorage.getDataValue(`LastProjectFile${place}`));
      return record.id === id ? record.fileReference : null;
    } catch (error) {
      log.warn('the last file cannot be found again', error);
      return undefined;
    }
  }

  /**
   * Remembers which file the open project belongs to. File handles fit only into the browser's database; the note names
   * the record, so that a project is never joined to the file of the one before it.
   */
  async rememberFile(file: FileReference | null): Promise<void> {
    const { name, pathData } = this.file ?? {};
    // After a reload the record is there already. If the page is closed at once, there would be no time to write it again.
    const isStored = this.fileId !== undefined && file?.name === name && file?.pathData === pathData;
    this.file = file;
    if (isStored) return;
    const storing = within(longestAnswer, this.storeFile(), () => {});
    this.storing = storing;
    await storing;
    if (this.storing === storing) this.storing = undefined;
  }

  /** The browser's database has the open project's file. */
  get isFileKnown(): boolean {
    return !this.storing;
  }

  private async storeFile(): Promise<void> {
    const { file: fileReference, place } = this;
    this.fileId = fileReference ? generateUUID() : undefined;
    if (!fileReference) return;
    try {
      await PelmoraIndexDBStorage.storeData(`LastProjectFile${place}`, { id: this.fileId, fileReference });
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

  /** Without locks, or after a long sleep, another window may have gone on here. */
  isTaken(): boolean {
    const note = lastingStorage.readKey(noteKey(this.place));
    return note !== null && note !== this.knownNote;
  }

  private keep(key: CopyKey, value: string, otherKey: CopyKey, note: ProjectNote): boolean {
    this.isTextKept = this.write(key, value, otherKey, note);
    this.remember(leftAtKey, note.isFromBefore ? '' : String(Date.now()));
    // A project that nobody has touched is worth no wait, least of all while the page starts.
    if (note.work !== 'none')
      keepOnDisk(this.place).catch((error: unknown) => log.warn('the copy is not on the disk yet', error));
    return this.isTextKept;
  }

  private write(key: CopyKey, value: string, otherKey: CopyKey, note: ProjectNote): boolean {
    if (this.isTaken()) {
      const place = generateUUID();
      this.settle(place, () => {});
      void this.take(place);
      this.bringAlong();
    }
    const { place, fileId } = this;
    const isUnsaved = note.work === 'unsaved';
    // Looking at a project makes it no newer.
    const known = lastingStorage.readKey(key + place) === value ? readNote(place) : null;
    const time = known?.name === note.name ? known.time : 0;
    if (isUnsaved) this.askToPersist();
    const write = () => lastingStorage.writeKey(key + place, value);
    const isKept = write() || (isUnsaved && makeRoom(place) && write());
    // The copy before it is better than none for unsaved work, but would hide a newer file after a reload.
    if (!isKept && isUnsaved) return false;
    if (!isKept) lastingStorage.clearKey(key + place);
    lastingStorage.clearKey(otherKey + place);
    const stored: StoredNote = {
      ...note,
      fileId,
      line: currentTargetName,
      time: time || Date.now(),
      kept: Date.now(),
      ...(this.mediaSlots.length > 0 && { hasMedia: true }),
    };
    const isNoteKept = lastingStorage.writeKey(noteKey(place), noteText(stored));
    // An older note might call unsaved work saved. Without one it counts as unsaved.
    if (!isNoteKept) lastingStorage.clearKey(noteKey(place));
    this.knownNote = lastingStorage.readKey(noteKey(place));
    return isKept && isNoteKept;
  }

  /** Puts the project's text, or its archive as base64, where a tab finds it. A tab may keep texts where this page may not. */
  takeAlong(tab: Window, text: string, note: ProjectNote): void {
    const place = generateUUID();
    const stored: StoredNote = { ...note, line: currentTargetName, time: Date.now() };
    try {
      tab.localStorage.setItem(`LastProjectData${place}`, text);
      tab.localStorage.setItem(noteKey(place), noteText(stored));
      for (const key of [ownPlaceKey, chosenPlaceKey]) tab.sessionStorage.setItem(key, place);
      tab.sessionStorage.setItem(leftAtKey, String(Date.now()));
    } catch (error) {
      log.warn('the project stays behind', error);
    }
  }

  /** Browsers throw away what they keep when a disk fills up, unless a page has asked them not to. */
  private askToPersist(): void {
    if (this.hasAskedToPersist) return;
    this.hasAskedToPersist = true;
    globalThis.navigator?.storage
      ?.persist?.()
      .catch((error: unknown) => log.info('nothing is persistent', error));
  }
}

/** What this window showed last. */
export const lastProject = new LastProject();
