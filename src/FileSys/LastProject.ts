/**
 * Finds the browser's own copies of projects, which bring work back that is in no file: after a reload, or on another day. Each lies
 * in a place of its own. A window writes into one place only; the others hold what is open in other windows, and what they have left
 * behind.
 */

import { within } from '@pelmora/basics';
import { appVersionString } from '../appVersionInfo';
import type { MediaSlot } from '../controls/projectMedia';
import { getLogger } from '../logger';
import { currentTargetName } from '../targetPlatform';
import { generateUUID } from '../utils/uuid';
import type { FileReference } from './FileSystem/FileReference';
import {
  findMoved,
  isAside,
  isFree,
  type ListedPlace,
  listHeld,
  listNeedless,
  listOurPlaces,
  type ProjectCopy,
  type ProjectNote,
  ProjectPlace,
  readFromDisk,
  recoverFromDisk,
  type StoredProject,
} from './ProjectPlace';
import { remember, Visit } from './Visit';

const log = getLogger('LastProject');

/** Where a tab remembers its place over a reload. */
const ownPlaceKey = 'LastProjectPlace';
/** The place in which this tab's project is one that somebody has asked for. */
const chosenPlaceKey = 'LastProjectChosen';

/**
 * A page that is left holds its place for a moment longer. In Firefox and WebKit the next one is there before that, and
 * asks again. It counts the answers and not the time: on a slow computer the first one can take seconds.
 */
const mostAnswers = 20;

/** The first project waits for the browser's database. One that never answers keeps nobody waiting for long. */
const longestAnswer = 2000;

/** Nor does the File menu. It has shown by then what it had before. */
const longestSearch = 500;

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
  /** Who sits at this window. */
  readonly visit: Visit;
  private place = new ProjectPlace('');
  private claimed: Promise<StoredProject | null> | undefined;

  constructor(
    private readonly session = pageSession(),
    private readonly locks: LockManager | undefined = globalThis.navigator?.locks,
  ) {
    this.visit = new Visit(session);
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
    await within(longestAnswer, recoverFromDisk(), () => {}).catch((error: unknown) =>
      log.warn('what the browser had no time to store is not found', error),
    );
    for (const { id } of listNeedless())
      new ProjectPlace(id).clear().catch((error: unknown) => log.warn('it still takes room', error));
    const own = this.session?.getItem(ownPlaceKey);
    const isChosen = this.session?.getItem(chosenPlaceKey) === own;
    // What a window began with makes way for work that would be lost, until somebody makes something in it.
    const turnOf = ({ id, work }: ListedPlace) => {
      if (id === own) return work === 'none' && !isChosen ? 2 : 0;
      return { unsaved: 1, inFile: 3, unread: 3, none: 4 }[work];
    };
    const wanted = listOurPlaces()
      .filter((each) => each.refusedBy !== thisProgram && !isAside(each))
      .sort((a, b) => turnOf(a) - turnOf(b))
      .filter((each, index) => index === 0 || turnOf(each) < 3);
    for (const { id } of wanted) if (await this.take(id, id === own ? mostAnswers : 1)) return this.begin();
    await this.moveOn();
    return null;
  }

  private async begin(): Promise<StoredProject | null> {
    const project = await this.place.read();
    const isThere = project?.text || project?.path || project?.fileReference;
    // What a silent database has not told may still be there for another visit, and must not be overwritten.
    if (project && !(isThere && project.media)) await this.moveOn();
    return isThere && project ? project : null;
  }

  private async take(id: string, tries = 1): Promise<boolean> {
    const place = new ProjectPlace(id);
    const isHeld = await place.hold(this.locks, tries);
    if (isHeld) this.goOnIn(place).leave();
    return isHeld;
  }

  /** Answers the place before. */
  private goOnIn(place: ProjectPlace): ProjectPlace {
    const before = this.place;
    this.place = place;
    remember(this.session, ownPlaceKey, place.id);
    return before;
  }

  /** What lies here stays as it is, and this window goes on in a new place. One that only looks free may be full in the database. */
  async moveOn(): Promise<void> {
    await this.take(generateUUID());
  }

  /** What lies here was read and cannot be shown by this program. */
  leave(): Promise<void> {
    this.place.setAside(thisProgram);
    return this.moveOn();
  }

  /** Somebody wants another project before the last one is there. That one stays where it lies, for the File menu. */
  async goWithout(): Promise<void> {
    await this.claim();
    if (isFree(this.place.id)) return;
    await this.moveOn();
    this.rememberChoice();
  }

  /** The window shows unsaved work as somebody who sat here before has left it. */
  get isOthers(): boolean {
    return this.place.isOthers(this.visit.id);
  }

  /** Another project comes. Nobody here needs this one, but whoever has made it may look for it in the File menu. */
  setAside(): Promise<void> {
    this.place.setAside();
    return this.moveOn();
  }

  /**
   * Somebody has asked for the project that this window shows now. After a reload it is there again, even if it is empty. It has
   * nothing of the one before.
   */
  rememberChoice(): void {
    this.place.forget();
    remember(this.session, chosenPlaceKey, this.place.id);
  }

  /** Where the browser has no locks, this also names what other windows have open. */
  async findLeftWork(): Promise<LeftWork[]> {
    await within(longestSearch, findMoved(), () => {}).catch((error: unknown) =>
      log.warn('what another window has cleared away is not found', error),
    );
    const open = [this.place.id, ...(await listHeld(this.locks))];
    return listOurPlaces()
      .filter(({ work, id }) => work === 'unsaved' && !open.includes(id))
      .map(({ id, name, time }) => ({ place: id, name, time }));
  }

  /** Reads what another window has left. In a full browser, only the database has the latest of it. */
  async readLeftWork(place: string): Promise<StoredProject | null> {
    await within(longestAnswer, readFromDisk([place]), () => {});
    return new ProjectPlace(place).read();
  }

  /** This window goes on with the project of that place. If another window already holds the place, this one keeps a copy. */
  async moveTo(id: string): Promise<void> {
    const place = new ProjectPlace(id);
    if (!(await place.hold(this.locks))) return;
    place.takeOver(this.place);
    const before = this.goOnIn(place);
    if (!before.isTaken) await before.clear();
    before.leave();
  }

  /** What this window has kept last is there again at the next visit. */
  get isKept(): boolean {
    return this.place.isKept;
  }

  get isFileKnown(): boolean {
    return this.place.isFileKnown;
  }

  get isTaken(): boolean {
    return this.place.isTaken;
  }

  /** Remembers which file the open project belongs to. */
  rememberFile = (file: FileReference | null): Promise<void> => this.place.keepFile(file);

  /** Keeps the open project's pictures and sounds, if the browser has room for them. */
  keepMedia(media: MediaSlot[]): Promise<void> {
    this.spareOthers(this.place.holdsMedia(media));
    return this.place.keepMedia(media);
  }

  keep(copy: ProjectCopy, note: ProjectNote): void {
    const isUnchanged = this.place.holds(copy, note);
    this.spareOthers(isUnchanged);
    this.place.keep(copy, note, this.visit.id, isUnchanged);
    this.visit.goOn();
  }

  /** Whoever sits down later works, from the first change on, in a place of their own. So does a window whose place another one took. */
  private spareOthers(isUnchanged: boolean): void {
    const { isTaken } = this.place;
    if (!isTaken && (isUnchanged || !this.isOthers)) return;
    if (!isTaken) this.place.setAside();
    const place = new ProjectPlace(generateUUID());
    void place.hold(this.locks);
    place.takeOver(this.place);
    this.goOnIn(place).leave();
  }

  /** Puts the project's text, or its archive as base64, where a tab finds it. A tab may keep texts where this page may not. */
  takeAlong(tab: Window, text: string, note: ProjectNote): void {
    const place = generateUUID();
    try {
      ProjectPlace.layInto(tab.localStorage, place, text, note, this.visit.id);
      for (const key of [ownPlaceKey, chosenPlaceKey]) tab.sessionStorage.setItem(key, place);
      this.visit.goOn(tab.sessionStorage);
    } catch (error) {
      log.warn('the project stays behind', error);
    }
  }
}

/** What this window showed last. */
export const lastProject = new LastProject();
