/** Versions and change notes, as the update notices compare and fetch them. */
import type { ChangeLogEntry } from '../../controls/dialogs';
import { getLogger } from '../../logger';
import { isOnline } from '../../online';
import { PlatformIsDesktop } from '../../platformInfo';

const log = getLogger('UpdateNotification');

/** Major, minor and patch decide: -1 when the first version is the older one, 1 when it is the newer. */
export function compareVersionStrings(first: string, second: string): -1 | 0 | 1 {
  const numbers = (version: string) =>
    (version.split('-')[0] ?? '').split('.').map((part) => Number.parseInt(part, 10));
  const [a, b] = [numbers(first), numbers(second)];
  for (const index of [0, 1, 2]) {
    const [left, right] = [a[index] ?? Number.NaN, b[index] ?? Number.NaN];
    if (left < right) return -1;
    if (left > right) return 1;
  }
  return 0;
}

/** The change notes at an address. Only the desktop shell has updates of its own to tell about. */
export async function getChangeLog(url: string): Promise<unknown> {
  if (!PlatformIsDesktop) throw new Error('Unsupported platform');
  if (!(await isOnline())) {
    throw new Error('Unable to fetch change log while not connected to the internet');
  }
  try {
    const response = await fetch(url, { cache: 'no-store' });
    if (!response.ok) throw new Error('fetch response not ok');
    return await response.json();
  } catch (error) {
    log.warn('isUpdateAvailable error', error);
    throw error;
  }
}

export const changeText = ({ content }: ChangeLogEntry, language: string): string =>
  content[language] ?? content.en ?? '';
