import { failAfter } from '@pelmora/basics';
import {
  type DesktopUpdater,
  type UpdateCheckResult,
  UpdaterDownloadResult,
} from '../../applications/desktop/UpdaterTypes';
import { appVersionString } from '../appVersionInfo';
import { EventTable } from '../eventTable';
import { waitms } from '../helpers';
import { getLogger } from '../logger';
import { type ChangeLogEntry, fetchNewerChangeLogs } from './changelogs';

/** @public */
export { compareVersionStrings, fetchChangelogList, requestSingleChangeLog } from './changelogs';

const log = getLogger('DesktopUpdater');

/** Within this time, in milliseconds, the shell's last answer holds. */
export const MIN_TIME_BETWEEN_CHECKS = 5 * 60_000;
const retryAfter = 1000;
/** The shell asks a server on the internet. */
const checkLimit = 60_000;

type UpdaterEvents = {
  /** The shell's own message, as it is. */
  downloadProgress: [message: unknown];
  downloadCompleted: [result: UpdaterDownloadResult];
};

/** The shell's updater: remembers its last answer for a while, and tries a failed download once more by itself. */
export class DesktopUpdaterProxy {
  lastUpdateResult?: UpdateCheckResult;
  lastCheckTime = 0;
  allowDownloadRetry = true;
  private readonly events = new EventTable<UpdaterEvents>(log);
  readonly on = this.events.on.bind(this.events);
  readonly off = this.events.off.bind(this.events);
  readonly fireEvent = this.events.fireEvent.bind(this.events);

  constructor(private readonly shell: DesktopUpdater) {
    shell.onDownloadProgressUpdate((message) => this.onDownloadProgressUpdateMessage(message));
    shell.onDownloadComplete((result) => void this.onDownloadCompletedMessage(result));
  }

  async checkForUpdate(): Promise<UpdateCheckResult> {
    const { lastUpdateResult, lastCheckTime } = this;
    if (lastUpdateResult && Date.now() - lastCheckTime < MIN_TIME_BETWEEN_CHECKS) return lastUpdateResult;
    const tooLate = () => new Error('the desktop shell does not say whether there is an update');
    this.lastUpdateResult = await failAfter(checkLimit, this.shell.checkForUpdate(), tooLate);
    this.lastCheckTime = Date.now();
    return this.lastUpdateResult;
  }

  async startDownload(): Promise<void> {
    await this.shell.startUpdateDownload();
  }
  async cancelDownload(): Promise<void> {
    await this.shell.cancelUpdateDownload();
  }
  /** Installs the downloaded update: at once with a restart, or when the program is closed. */
  startUpdate(restartNow: boolean): Promise<unknown> {
    return this.shell.startUpdate(restartNow);
  }

  getChangeLogs(): Promise<ChangeLogEntry[]> {
    return fetchNewerChangeLogs(appVersionString());
  }

  onDownloadProgressUpdateMessage(message: unknown): void {
    this.fireEvent('downloadProgress', message);
  }

  async onDownloadCompletedMessage(result: UpdaterDownloadResult): Promise<void> {
    log.info('download completed:', UpdaterDownloadResult[result]);
    if (result === UpdaterDownloadResult.downloadError && this.allowDownloadRetry) {
      this.allowDownloadRetry = false;
      await waitms(retryAfter);
      try {
        await this.startDownload();
        return;
      } catch (error) {
        log.warn('the download could not be tried again', error);
      }
    }
    this.fireEvent('downloadCompleted', result);
  }
}

/** Only the desktop shell has one. */
export const desktopUpdaterProxy: DesktopUpdaterProxy | undefined =
  globalThis.desktopAPI?.updater && new DesktopUpdaterProxy(globalThis.desktopAPI.updater);
