/**
 * The what's-new record of this product line: the newest of the built-in one and those that the content server has had.
 * It is kept in the browser, so that it can be read again without the internet.
 */
import { within } from '@pelmora/basics';
import type { DBSchema, IDBPDatabase } from 'idb';
import { appVersionString } from '../appVersionInfo';
import { EventTable } from '../eventTable';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import { isOnline } from '../online';
import { databaseOpener } from '../StorageInterface/openDatabase';
import { settings } from '../settings';
import { currentTargetName } from '../targetPlatform';
import { type Blurb, isWhatsNewRecord, lineNotices, type WhatsNewRecord } from './records';

export interface WhatsNewEntry {
  forVersion: string;
  blurbs: Blurb[];
}

const log = getLogger('WhatsNewData');
const store = 'whatsNew';
const current = 'current';

interface NewsSchema extends DBSchema {
  /** Checked when it is read. */
  whatsNew: { key: typeof current; value: unknown };
}

const line = lineNotices[currentLine.robots.brain.id];
/** The browser-storage key of the version whose news were shown last. */
export const VERSION_KEY = line.versionKey;

const events = new EventTable<{ dataLoaded: [] }>(log);
let running = 0;
let isLoaded = false;

export const getBaseData = (): WhatsNewRecord => line.record;
export const getDBName = (): string => line.database;

async function withDatabase<Answer>(
  work: (database: IDBPDatabase<NewsSchema>) => Promise<Answer>,
): Promise<Answer> {
  const open = databaseOpener<NewsSchema>(getDBName(), 2, (opened) => {
    if (!opened.objectStoreNames.contains(store)) opened.createObjectStore(store);
  });
  const database = await open();
  try {
    return await work(database);
  } finally {
    database.close();
  }
}

/** Keeps the record if it is newer than the kept one. Reading and writing are one step, so two updates cannot cross. */
export async function updateCachedData(record: WhatsNewRecord): Promise<void> {
  running += 1;
  try {
    await withDatabase(async (database) => {
      const transaction = database.transaction(store, 'readwrite');
      const cached: unknown = await transaction.store.get(current);
      if (!isWhatsNewRecord(cached) || cached.timestamp < record.timestamp) {
        await transaction.store.put(record, current);
      }
      await transaction.done;
    });
  } catch (error) {
    log.error("failed to update cached what's new data", error);
  } finally {
    running -= 1;
    isLoaded = true;
    events.fireEvent('dataLoaded');
  }
}

const isReady = () => isLoaded && running === 0;

/** The kept record, once no update is under way. */
export async function getCachedData(): Promise<WhatsNewRecord | null> {
  while (!isReady()) {
    await new Promise<void>((resolve) => {
      const onLoaded = () => {
        events.off('dataLoaded', onLoaded);
        resolve();
      };
      events.on('dataLoaded', onLoaded);
    });
  }
  const cached: unknown = await withDatabase((database) => database.get(store, current));
  return isWhatsNewRecord(cached) ? cached : null;
}

/** A content server that says nothing for so long, in milliseconds, has no news. */
const answerLimit = 30_000;

/** The content server's record for the running version. Only a successful answer of the right form counts. */
export async function getOnlineData(): Promise<WhatsNewRecord | null> {
  const version = appVersionString().split('-')[0];
  if (version === '0.0.0' || !settings.contentServer) return null;
  const path = `pelmora/whatsnew/${currentTargetName.toLowerCase()}/${version}.json`;
  const response = await fetch(`${settings.contentServer}/${path}`, {
    signal: AbortSignal.timeout(answerLimit),
  });
  const record: unknown = response.ok ? await response.json() : null;
  return isWhatsNewRecord(record) ? record : null;
}

/** Once at load. Readers wait for the built-in record only, never for the network. */
export async function startWhatsNew(): Promise<void> {
  const kept = updateCachedData(getBaseData());
  try {
    const online = (await isOnline()) ? await getOnlineData() : null;
    await kept;
    if (online) await updateCachedData(online);
  } catch (error) {
    log.info('no news from the content server:', error);
  }
}

/** WebKit may not open a database again that a page has just left. Nobody waits longer than this for their news, in milliseconds. */
const longestReading = 1000;

/** The news in the best language there is, or null. The last language of the list that has them wins. */
export async function getWhatsNewData(languages: readonly string[]): Promise<WhatsNewEntry | null> {
  const cached = getCachedData().catch(() => null);
  const record = (await within(longestReading, cached, () => null)) ?? line.record;
  const language = languages.filter((code) => code !== 'en' && code in record.data).at(-1) ?? 'en';
  const entry = record.data[language];
  return entry ? { forVersion: record.forVersion, blurbs: Object.values(entry) } : null;
}
