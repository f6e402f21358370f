import { failAfter } from '@pelmora/basics';
import type { DBSchema, IDBPDatabase } from 'idb';

/** Some browsers never answer when they are asked for a database. Nobody shall wait for their project because of that. */
const longestOpening = 3000;

/**
 * Opens a browser database on first use and keeps it open. An opening that failed is tried again at the next use; one that
 * is only slow, as on an old computer, serves whoever asks later.
 */
export function databaseOpener<Schema extends DBSchema>(
  name: string,
  version: number,
  upgrade: (database: IDBPDatabase<Schema>) => void,
): () => Promise<IDBPDatabase<Schema>> {
  const open = async () => {
    const { openDB } = await import('idb');
    return openDB<Schema>(name, version, { upgrade });
  };
  let opening: Promise<IDBPDatabase<Schema>> | undefined;
  return () => {
    opening ??= open().catch((error) => {
      opening = undefined;
      throw error;
    });
    return failAfter(longestOpening, opening, () => new Error('The browser does not open its database.'));
  };
}
