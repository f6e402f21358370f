import { within } from '@pelmora/basics';
import { getLogger } from '../logger';
import { PelmoraIndexDBStorage as database } from '../StorageInterface/PelmoraIndexDBStorage';
import { generateUUID } from '../utils/uuid';
import type { FileReference } from './FileSystem/FileReference';

const log = getLogger('FileRecord');

/** "Saved" waits for the browser's database. One that never answers keeps nobody waiting for long. */
const longestAnswer = 2000;

const isSame = (one: FileReference | null, other: FileReference | null) =>
  one?.name === other?.name && one?.pathData === other?.pathData && one?.use?.visit === other?.use?.visit;

/**
 * Which file a kept project belongs to. File handles fit only into the browser's database. The note on the project names this record
 * by its id, so that no project is ever joined to the file of the one before it.
 */
export class FileRecord {
  file: FileReference | null = null;
  id: string | undefined;
  private storing: Promise<void> | undefined;

  constructor(private readonly key: string) {}

  /** Everything about the file is stored. */
  get isSettled(): boolean {
    return !this.storing;
  }

  /**
   * Takes what the note says: the record's id, and when the file was used last. Answers undefined when the database does not
   * answer: the record is still named then, and the next visit finds it.
   */
  async read(noted: string | undefined, time: number): Promise<FileReference | null | undefined> {
    this.id = noted;
    if (!noted) return null;
    try {
      const { id, fileReference } = Object(await database.getDataValue(this.key));
      if (id !== noted) this.forget();
      // Older programs did not note whose file it was.
      else this.file = { ...fileReference, use: { visit: '', ...fileReference.use, time } };
      return this.file;
    } catch (error) {
      log.warn('the last file cannot be found again', error);
      return undefined;
    }
  }

  /** Another project comes. */
  forget(): void {
    this.id = undefined;
    this.file = null;
  }

  async keep(file: FileReference | null): Promise<void> {
    // After a reload it is there already. If the page is closed at once, there would be no time to write it again. When it was used
    // last, the note tells.
    if (this.id !== undefined && isSame(this.file, file)) {
      this.file = file;
      return;
    }
    const storing = within(longestAnswer, this.store(file), () => {});
    this.storing = storing;
    await storing;
    if (this.storing === storing) this.storing = undefined;
  }

  /** Nobody is told to wait for this. */
  async store(fileReference: FileReference | null): Promise<void> {
    this.file = fileReference;
    this.id = fileReference ? generateUUID() : undefined;
    if (!fileReference) return;
    try {
      await database.storeData(this.key, { id: this.id, fileReference });
    } catch (error) {
      log.warn('the file cannot be remembered', error);
    }
  }
}
