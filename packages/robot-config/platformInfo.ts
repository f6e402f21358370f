/** The host, the system and the browser that the page runs in, worked out once when this module loads. */
import { detect, type HostWindow } from '@pelmora/host-detection';

export { /** @public */ isDesktop, Platform } from '@pelmora/host-detection';

import { log } from './log';
import { RCSettings } from './settings';

const current = detect(globalThis as HostWindow);
/** @public */
export const currentOS = current.os;
export const currentPlatform = current.platform;
/** @public */
export const currentBrowser = current.browser;

/** In milliseconds. */
const answerLimit = 10_000;

/** Whether the address answers well. Every failure counts as no. */
export async function canAccess(url: string): Promise<boolean> {
  try {
    return (await fetch(url, { signal: AbortSignal.timeout(answerLimit) })).ok;
  } catch (error) {
    log.debug('no access to', url, error);
    return false;
  }
}

/** Whether the internet can be reached. Without an address to try, the browser's own answer counts. */
export async function isOnline(useBackup = false): Promise<boolean> {
  if (navigator.onLine === false) return false;
  log.info('passed network connection check. checking for outside internet access');
  const { reference, backup } = RCSettings.onlineCheckUrls;
  if (!reference || (await canAccess(reference))) return true;
  return useBackup && backup !== '' && canAccess(backup);
}
