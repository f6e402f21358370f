/** The files that the user worked with last, on hosts that know files by their path; most recent first. */
import { getLogger } from '../logger';
import { PlatformIsAndroid, PlatformIsDesktop } from '../platformInfo';
import { storageInterface } from '../StorageInterface';
import { type FileUse, newReference } from './FileSystem/FileReference';
import { getInterface } from './FileSystem/FileSystem';
import type { FileSystemBase } from './FileSystem/FileSystemBase';

const log = getLogger('RecentProjects');

export const recentFilesMax = 10;
const keyOf = (index: number) => `RecentFile${index}`;
const usesKey = 'RecentFileUses';

function readUses(): Record<string, FileUse> {
  try {
    return { ...JSON.parse(storageInterface.readKey(usesKey) ?? '{}') };
  } catch (error) {
    log.warn('nobody knows when the recent files were used', error);
    return {};
  }
}

export class RecentProjects {
  private files: string[] = [];
  private uses: Record<string, FileUse> = {};

  constructor(
    /** Whether this host keeps the list. A browser keeps file handles instead. */
    readonly hasRecentProjects: boolean,
    private readonly loadFileSystem: () => Promise<FileSystemBase | undefined> = getInterface,
  ) {}

  /** Reads the list; the check for files that are gone goes on behind it. */
  init(): Promise<void> {
    if (!this.hasRecentProjects) return Promise.resolve();
    this.files = [];
    for (let index = 0; index < recentFilesMax; index++) {
      const path = storageInterface.readKey(keyOf(index));
      if (path === null) break;
      this.files.push(path);
    }
    this.uses = readUses();
    return this.checkValidRecentProject();
  }

  getRecentFiles = (): readonly string[] => this.files;
  /** When the file was used last, and by whom. Older programs did not note it. */
  useOf = (path: string): FileUse | undefined => this.uses[path];

  async checkValidRecentProject(): Promise<void> {
    try {
      const fileSystem = await this.loadFileSystem();
      for (const path of [...this.files]) {
        const exists = await fileSystem?.checkFileExists(newReference('', '', path, true));
        if (exists === false) this.files = this.files.filter((each) => each !== path);
      }
    } catch (error) {
      log.warn('error checking files for recent projects list', error);
    }
    this.store();
  }

  updateRecentFiles(path: string, use?: FileUse): void {
    if (use) this.uses[path] = use;
    this.files = [path, ...this.files.filter((each) => each !== path)].slice(0, recentFilesMax);
    this.store();
  }

  removeRecentFile(path: string): void {
    if (!this.files.includes(path)) {
      log.error(`${path} Never exists, and cannot be taken out`);
      return;
    }
    this.files = this.files.filter((each) => each !== path);
    this.store();
  }

  private store(): void {
    for (let index = 0; index < recentFilesMax; index++) {
      const path = this.files[index];
      if (path === undefined) storageInterface.clearKey(keyOf(index));
      else storageInterface.writeKey(keyOf(index), path);
    }
    const uses = Object.entries(this.uses).filter(([path]) => this.files.includes(path));
    storageInterface.writeKey(usesKey, JSON.stringify(Object.fromEntries(uses)));
  }
}

/** The iOS app cannot make a file reference of a path from an earlier run. */
export const recentProjects = new RecentProjects(PlatformIsDesktop || PlatformIsAndroid);
