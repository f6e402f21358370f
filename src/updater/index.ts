/** Two requests to the desktop shell that need none of its updater's upkeep. */
import { getLogger } from '../logger';

const log = getLogger('updater');

const isSecure = (address: string): boolean => /^https:\/\/./i.test(address);

/** Lets the shell fetch and run an installer. Only one that nobody could have exchanged on its way is asked for. */
export async function installUpdate(
  url: string | undefined,
  progressCallback: (message: unknown) => void,
): Promise<void> {
  log.warn('installUpdate:', url);
  if (!url) {
    log.warn('no url provided...');
    return;
  }
  if (!isSecure(url)) {
    log.error('this address is not installed from:', url);
    return;
  }
  globalThis.desktopAPI?.updater.onDownloadProgressUpdate(progressCallback);
  await globalThis.desktopAPI?.updater.startUpdate(url);
}

export const getCPUArchitecture = async (): Promise<string> =>
  (await globalThis.desktopAPI?.updater.getCPUArchitecture()) ?? '';
