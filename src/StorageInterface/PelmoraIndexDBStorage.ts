/** The browser database for files and larger records, open to every part of the program. */
import { failAfter } from '@pelmora/basics';
import type { DBSchema, IDBPDatabase } from 'idb';
import { getLogger } from '../logger';
import { databaseOpener } from './openDatabase';

export const DB_NAME = 'pelmora-generic-storage';
export const DB_VERSION = 1;
export const FILES_STORE = 'files';
export const GENERAL_STORE = 'general';

export interface GeneralRecord {
  key: string;
  data: unknown;
  mimeType?: string;
  createdAt: number;
  updatedAt: number;
  metadata?: unknown;
}

export interface FileRecord {
  key: string;
  data: ArrayBuffer | Uint8Array | Blob | string;
  mimeType?: string;
  size: number;
  createdAt: number;
}

interface Schema extends DBSchema {
  files: { key: string; value: FileRecord };
  general: { key: string; value: GeneralRecord };
}

/**
 * The two dates are absent when both stores are empty.
 */
export interface StorageStats {
  totalItems: number;
  totalSize: number;
  fileItems: number;
  generalItems: number;
  oldestItem?: Date;
  newestItem?: Date;
}

const log = getLogger('PelmoraIndexDBStorage');

/** Another page can hold up a database that is open. Nobody waits for their project because of that. */
const longestAnswer = 10_000;

/**
 * Text counts in UTF-8 bytes, not characters: "é" has length 1 but size 2.
 */
const sizeOf = (data: FileRecord['data']): number => {
  if (typeof data === 'string') return new TextEncoder().encode(data).length;
  return data instanceof Blob ? data.size : data.byteLength;
};

const isBytes = (data: unknown): data is ArrayBuffer | Uint8Array =>
  data instanceof ArrayBuffer || ArrayBuffer.isView(data);
/**
 * A Uint8Array may show only part of a larger buffer. The slice copies just that part: a view of 4
 * bytes into a buffer of 100 gives 4 bytes, where its own buffer would give all 100. An
 * ArrayBuffer is passed on uncopied.
 */
const asBuffer = (data: ArrayBuffer | Uint8Array): ArrayBuffer =>
  data instanceof ArrayBuffer ? data : (data.slice().buffer as ArrayBuffer);

export class GenericStorage {
  /**
   * Stores can only be created while the database is being upgraded, and creating one that exists
   * throws. The key is read from the record itself, so a put takes no separate key and replaces
   * the record that has the same one.
   */
  private readonly database = databaseOpener<Schema>(DB_NAME, DB_VERSION, (database) => {
    database.createObjectStore(FILES_STORE, { keyPath: 'key' });
    database.createObjectStore(GENERAL_STORE, { keyPath: 'key' });
  });

  /**
   * The time limit covers the question, not the opening of the database before it. Nothing here
   * aborts a request that is too late, so a write that was reported as failed may still be stored.
   */
  private async ask<Answer>(question: (database: IDBPDatabase<Schema>) => Promise<Answer>): Promise<Answer> {
    const tooLate = () => new Error('The browser does not answer from its database.');
    return failAfter(longestAnswer, question(await this.database()), tooLate);
  }

  /** What is stored is on the disk when this settles, and on its way there even if the page goes away now. */
  private put<Store extends 'files' | 'general'>(
    store: Store,
    record: Schema[Store]['value'],
  ): Promise<void> {
    return this.ask(async (database) => {
      const transaction = database.transaction(store, 'readwrite', { durability: 'strict' });
      const isPut = transaction.store.put(record);
      // No further request can be placed on this transaction after the commit.
      transaction.commit();
      // A failed put makes the transaction fail too. Both promises are awaited together, so that
      // neither rejection is left unhandled.
      await Promise.all([isPut, transaction.done]);
    });
  }

  /**
   * Storing under a key again also renews the creation time, unlike storeData.
   */
  storeFile = (key: string, data: FileRecord['data'], mimeType?: string): Promise<void> =>
    this.put(FILES_STORE, { key, data, mimeType, size: sizeOf(data), createdAt: Date.now() });

  getFile = async (key: string): Promise<FileRecord | undefined> =>
    (await this.database()).get(FILES_STORE, key);

  async getFileAsArrayBuffer(key: string): Promise<ArrayBuffer | undefined> {
    const data = (await this.getFile(key))?.data;
    if (isBytes(data)) return asBuffer(data);
    if (data instanceof Blob) return data.arrayBuffer();
    return typeof data === 'string' ? asBuffer(new TextEncoder().encode(data)) : undefined;
  }

  /**
   * A stored Blob comes back with its own type; the record's type is used only for bytes and text.
   */
  async getFileAsBlob(key: string): Promise<Blob | undefined> {
    const file = await this.getFile(key);
    if (!file) return undefined;
    const { data, mimeType } = file;
    if (isBytes(data)) return new Blob([asBuffer(data)], { type: mimeType ?? 'application/octet-stream' });
    if (data instanceof Blob) return data;
    return typeof data === 'string' ? new Blob([data], { type: mimeType ?? 'text/plain' }) : undefined;
  }

  /**
   * Bytes are read as UTF-8, and invalid ones become replacement characters, so binary data does
   * not survive the way through a string.
   */
  async getFileAsString(key: string): Promise<string | undefined> {
    const data = (await this.getFile(key))?.data;
    if (isBytes(data)) return new TextDecoder().decode(data);
    if (data instanceof Blob) return data.text();
    return typeof data === 'string' ? data : undefined;
  }

  /**
   * Keeps the first creation time: a key stored at 1000 and again at 5000 has createdAt 1000 and
   * updatedAt 5000.
   */
  async storeData(key: string, data: unknown, mimeType?: string, metadata?: unknown): Promise<void> {
    const now = Date.now();
    const record: GeneralRecord = { key, data, mimeType, createdAt: now, updatedAt: now, metadata };
    // A failed read counts as no earlier record, so the new data is still written, with a fresh
    // creation time.
    const earlier = await this.getData(key).catch(() => undefined);
    if (earlier) record.createdAt = earlier.createdAt;
    await this.put(GENERAL_STORE, record);
  }

  getData = (key: string): Promise<GeneralRecord | undefined> =>
    this.ask((database) => database.get(GENERAL_STORE, key));
  /**
   * Gives undefined both for a missing key and for a stored undefined; hasKey tells them apart.
   */
  getDataValue = async (key: string): Promise<unknown> => (await this.getData(key))?.data;

  async listAllKeys(): Promise<{ files: string[]; data: string[] }> {
    const database = await this.database();
    return { files: await database.getAllKeys(FILES_STORE), data: await database.getAllKeys(GENERAL_STORE) };
  }

  /**
   * True means that the key is gone, even if it was never there, since deleting a missing key
   * succeeds. A failure is logged and gives false instead of a rejection.
   */
  private async remove(store: 'files' | 'general', key: string, failure: string): Promise<boolean> {
    try {
      await this.ask((database) => database.delete(store, key));
      return true;
    } catch (error) {
      log.error(failure, key, error);
      return false;
    }
  }
  deleteFile = (key: string): Promise<boolean> => this.remove(FILES_STORE, key, 'Failed to delete file:');
  deleteData = (key: string): Promise<boolean> => this.remove(GENERAL_STORE, key, 'Failed to delete data:');

  async hasKey(key: string): Promise<{ files: boolean; data: boolean }> {
    return { files: (await this.getFile(key)) !== undefined, data: (await this.getData(key)) !== undefined };
  }

  /**
   * Only files carry a size: two files of 100 and 50 bytes beside three general records give 5
   * items and a total size of 150. Whole records are loaded for this, contents included.
   */
  async getStorageStats(): Promise<StorageStats> {
    const database = await this.database();
    const files = await database.getAll(FILES_STORE);
    const general = await database.getAll(GENERAL_STORE);
    // The minimum of no dates would be Infinity, which makes an invalid Date, hence the length
    // check below.
    const dates = [...files, ...general].map((record) => record.createdAt);
    return {
      totalItems: dates.length,
      totalSize: files.reduce((sum, file) => sum + file.size, 0),
      fileItems: files.length,
      generalItems: general.length,
      ...(dates.length > 0 && {
        oldestItem: new Date(Math.min(...dates)),
        newestItem: new Date(Math.max(...dates)),
      }),
    };
  }

  /**
   * The stores are cleared one after the other, so if the second clearing fails, the files are
   * already gone.
   */
  async clearAll(): Promise<void> {
    const database = await this.database();
    await database.clear(FILES_STORE);
    await database.clear(GENERAL_STORE);
  }
}

export const PelmoraIndexDBStorage = new GenericStorage();
