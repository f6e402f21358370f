/** The projects that were opened or saved last, with their writable file handles, kept across restarts. */
import type { DBSchema } from 'idb';
import { getLogger } from '../logger';
import { databaseOpener } from '../StorageInterface/openDatabase';
import type { FileReference } from './FileSystem/FileReference';
import { isSameFile, isSamePath } from './FileSystem/fileHandles';

/**
 * The stored list is found by these names and this key; with others, the lists people already have
 * would no longer be read.
 */
export const DB_NAME = 'project-storage-db';
export const RECENT_PROJECTS_STORE = 'recent-projects-store';
export const RECENT_PROJECTS_KEY = 'recent-projects-key';
export const MAX_RECENT_PROJECTS_SIZE = 5;

export interface RecentEntry {
  fileRef: FileReference;
  /** Milliseconds since 1970. */
  lastOpened: number;
}

interface Schema extends DBSchema {
  'recent-projects-store': { key: string; value: RecentEntry[] };
}

const log = getLogger('FileIndexDB');

/**
 * Object() turns null and plain values into objects, so that reading fileRef from a damaged entry
 * does not throw.
 */
const isEntry = (value: unknown): value is RecentEntry => typeof Object(value).fileRef?.name === 'string';

/**
 * Sorts a copy, because sort changes the array it is called on.
 */
const newestFirst = (list: RecentEntry[]) => [...list].sort((a, b) => b.lastOpened - a.lastOpened);

export class FileHandleDB {
  /** Each change reads the whole list and writes it back, so they run one after the other. */
  private lastChange: Promise<unknown> = Promise.resolve();

  readonly initDB = databaseOpener<Schema>(DB_NAME, 1, (database) => {
    if (!database.objectStoreNames.contains(RECENT_PROJECTS_STORE)) {
      // The store has no key path, so each get and put must pass the key itself.
      database.createObjectStore(RECENT_PROJECTS_STORE);
    }
  });

  /**
   * Anything that is not a list, also the undefined of a first start, reads as empty, and damaged
   * entries are left out. It does not wait for changes that are still queued.
   */
  async readProjects(): Promise<RecentEntry[]> {
    const list: unknown = await (await this.initDB()).get(RECENT_PROJECTS_STORE, RECENT_PROJECTS_KEY);
    return newestFirst(Array.isArray(list) ? list.filter(isEntry) : []);
  }

  async writeProjects(list: RecentEntry[]): Promise<void> {
    // Sorted before it is cut, so the oldest entries are the ones that go.
    const kept = newestFirst(list).slice(0, MAX_RECENT_PROJECTS_SIZE);
    await (await this.initDB()).put(RECENT_PROJECTS_STORE, kept, RECENT_PROJECTS_KEY);
  }

  /**
   * A first check that needs no waiting. It can be true for files of the same name in two folders,
   * which find then tells apart.
   */
  isSameProject({ fileRef }: RecentEntry, other: FileReference): boolean {
    return (
      isSamePath(fileRef.pathData, other.pathData) &&
      fileRef.name === other.name &&
      fileRef.fileExtension === other.fileExtension
    );
  }

  /**
   * Answers the very object from the list, since the callers take it out by comparing identity.
   */
  private async find(list: RecentEntry[], file: FileReference): Promise<RecentEntry | undefined> {
    for (const entry of list.filter((each) => this.isSameProject(each, file)))
      if (await isSameFile(entry.fileRef.pathData, file.pathData)) return entry;
    return undefined;
  }

  /**
   * Starts the action once the change before it has ended. The caller sees a failure through the
   * result, while lastChange holds a version that cannot reject, so later changes still run. An
   * action must not wait for another change: that one would be queued behind it and neither would
   * end.
   */
  private change<T>(action: () => Promise<T>): Promise<T> {
    const result = this.lastChange.then(action);
    this.lastChange = result.catch(() => {});
    return result;
  }

  addRecentProject(fileRef: FileReference): Promise<boolean> {
    return this.change(async () => {
      const list = await this.readProjects();
      // The time is taken when the change's turn comes, so it follows the order of the calls.
      const entry = { fileRef, lastOpened: Date.now() };
      const known = await this.find(list, fileRef);
      // An unknown file leaves known undefined, and the filter then keeps the whole list. The new
      // entry stands first, and as sorting is stable it stays ahead of an entry with the same
      // time.
      await this.writeProjects([entry, ...list.filter((each) => each !== known)]);
      return true;
    });
  }

  removeRecentProject(fileRef: FileReference): Promise<void> {
    return this.change(async () => {
      const list = await this.readProjects();
      const known = await this.find(list, fileRef);
      if (known) await this.writeProjects(list.filter((each) => each !== known));
      else log.warn('Project not found, nothing removed.');
    });
  }

  getRecentProjects = (): Promise<RecentEntry[]> => this.readProjects();
  /**
   * Queued like the others, so an addition begun earlier cannot write its list back after the
   * clearing.
   */
  clearRecentProjects = (): Promise<void> => this.change(() => this.writeProjects([]));

  /**
   * The list comes newest first, so the first entry is the last project, or undefined when the
   * list is empty.
   */
  getLastProject = async (): Promise<RecentEntry | undefined> => (await this.readProjects())[0];
  getLastProjectAsFileReference = async (): Promise<FileReference | undefined> =>
    (await this.getLastProject())?.fileRef;
}

export const fileHandleDB = new FileHandleDB();
