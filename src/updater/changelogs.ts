/** What changed in each version: a list on the content server, and one file for each version beside it. */
import { getLogger } from '../logger';
import { isOnline } from '../online';
import { PlatformIsDesktop } from '../platformInfo';
import { settings } from '../settings';
import { currentTargetName } from '../targetPlatform';

const log = getLogger('DesktopUpdater');

/** A server that says nothing for so long, in milliseconds, counts as out of reach. */
const answerLimit = 30_000;
/** People read the latest notes, if any. */
const mostEntries = 10;

export interface ChangeLogEntry {
  version: string;
  /** A markdown text for each UI language. */
  content: Record<string, string>;
}

const numbersOf = (version: string) =>
  (version.split('-')[0] ?? '').split('.').map((part) => Number.parseInt(part, 10));

/** 1 when the first version is the newer one, -1 when it is the older. As many numbers count as both have, up to `most`. */
export function compareVersionStrings(a: string, b: string, most = Infinity): -1 | 0 | 1 {
  const [first, second] = [numbersOf(a), numbersOf(b)];
  for (let index = 0; index < Math.min(first.length, second.length, most); index++) {
    const [left, right] = [first[index] ?? Number.NaN, second[index] ?? Number.NaN];
    if (left !== right && !Number.isNaN(left + right)) return left > right ? 1 : -1;
  }
  return 0;
}

export async function fetchJson(url: string): Promise<unknown> {
  const response = await fetch(url, { cache: 'no-cache', signal: AbortSignal.timeout(answerLimit) });
  if (!response.ok) throw new Error('fetch response not ok');
  return response.json();
}

/** Answers nothing when the list cannot be had. */
export async function fetchChangelogList(url: string): Promise<unknown> {
  try {
    return (await isOnline()) ? await fetchJson(url) : null;
  } catch (error) {
    log.warn('isUpdateAvailable error', error);
    return null;
  }
}

/** Where the content server keeps the change logs of this product line; empty without such a server. */
export const changeLogFolder = (): string =>
  settings.contentServer &&
  `${settings.contentServer}/pelmora/5/changelogs/${currentTargetName.toLowerCase()}`;

/** The versions that have change logs, for the desktop shell; null whenever they cannot be had. */
export const getAvailableVersion = async (): Promise<unknown> =>
  PlatformIsDesktop && changeLogFolder() ? fetchChangelogList(`${changeLogFolder()}/changelogs.json`) : null;

export async function requestSingleChangeLog(version: string, url: string): Promise<ChangeLogEntry> {
  const texts = Object.entries(Object(await fetchJson(url)));
  return {
    version,
    content: Object.fromEntries(
      texts.filter((each): each is [string, string] => typeof each[1] === 'string'),
    ),
  };
}

/** The notes of the versions that are newer than the running one, newest first. What cannot be had is left out. */
export async function fetchNewerChangeLogs(runningVersion: string): Promise<ChangeLogEntry[]> {
  const list = await getAvailableVersion();
  const newer = (Array.isArray(list) ? list : [])
    .filter((version): version is string => typeof version === 'string')
    .filter((version) => compareVersionStrings(version, runningVersion) > 0)
    .sort((a, b) => compareVersionStrings(b, a))
    .slice(0, mostEntries);
  const entries = await Promise.allSettled(
    newer.map((version) =>
      requestSingleChangeLog(version, `${changeLogFolder()}/${encodeURIComponent(version)}.json`),
    ),
  );
  return entries.flatMap((entry) => (entry.status === 'fulfilled' ? [entry.value] : []));
}
