/** Versions and change notes, as the update notices compare and fetch them. */
import type { ChangeLogEntry } from '../../controls/dialogs';
import { getLogger } from '../../logger';
import { isOnline } from '../../online';
import { PlatformIsDesktop } from '../../platformInfo';
import { compareVersionStrings as compare, fetchJson } from '../../updater/changelogs';

const log = getLogger('UpdateNotification');

/** Major, minor and patch decide. */
export const compareVersionStrings = (first: string, second: string) => compare(first, second, 3);

/** The change notes at an address. Only the desktop shell has updates of its own to tell about. @public */
export async function getChangeLog(url: string): Promise<unknown> {
  if (!PlatformIsDesktop) throw new Error('Unsupported platform');
  if (!(await isOnline())) {
    throw new Error('Unable to fetch change log while not connected to the internet');
  }
  try {
    return await fetchJson(url);
  } catch (error) {
    log.warn('isUpdateAvailable error', error);
    throw error;
  }
}

export const changeText = ({ content }: ChangeLogEntry, language: string): string =>
  content[language] ?? content.en ?? '';
