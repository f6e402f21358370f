/** Whether the services on the internet can be reached. Every call asks the network again. */
import { getLogger } from './logger';
import { settings } from './settings';

const log = getLogger('internet checker');

/** A service that says nothing for so long, in milliseconds, cannot be reached. */
const answerLimit = 10_000;

export async function canAccessWithError(url: string): Promise<boolean> {
  const response = await fetch(url, { cache: 'no-cache', signal: AbortSignal.timeout(answerLimit) });
  return response.ok;
}

export async function canAccess(url: string): Promise<boolean> {
  try {
    return await canAccessWithError(url);
  } catch (error) {
    log.debug('no access to', url, error);
    return false;
  }
}

/** Without the address of a service there is nothing to reach: the answer is then the browser's own word. */
export async function isOnline(useBackup = false): Promise<boolean> {
  if (!navigator.onLine) return false;
  if (!settings.contentServer) return true;
  if (await canAccess(`${settings.contentServer}/nimbrel/public/Kelda/catalog.txt`)) return true;
  return useBackup && settings.statusService !== '' && canAccess(`${settings.statusService}/`);
}
