import { failAfter } from '@pelmora/basics';
import type { DBSchema, IDBPDatabase } from 'idb';

/**
 * Some browsers never answer when they are asked for a database. Nobody shall wait for their project because of that, and
 * only the first who ask wait at all. An old computer that is busy with the page itself needs seconds.
 */
const longestOpening = 10_000;

/**
 * Opens a browser database on first use and keeps it open. An opening that failed is tried again at the next use; one that
 * took too long serves whoever asks after it is done. Browsers close databases, too: tablets that of a page behind another app,
 * and every browser when somebody deletes what it has kept. The next use opens it again.
 */
export function databaseOpener<Schema extends DBSchema>(
  name: string,
  version: number,
  upgrade: (database: IDBPDatabase<Schema>) => void,
): () => Promise<IDBPDatabase<Schema>> {
  const forget = () => {
    opening = undefined;
  };
  const open = async () => {
    const { openDB } = await import('idb');
    return openDB<Schema>(name, version, { upgrade, terminated: forget });
  };
  const start = () => {
    const database = open();
    database.catch(forget);
    const tooLate = () => new Error('The browser does not open its database.');
    return { database, inTime: failAfter(longestOpening, database, tooLate) };
  };
  let opening: ReturnType<typeof start> | undefined;
  return () => {
    opening ??= start();
    const { database, inTime } = opening;
    return inTime.catch((error) => Promise.race([database, Promise.reject(error)]));
  };
}
