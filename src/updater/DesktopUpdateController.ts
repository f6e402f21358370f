import {
  type DownloadProgressMessage,
  type UpdateCheckResult,
  UpdaterDownloadResult,
} from '../../applications/desktop/UpdaterTypes';
import { appVersionString } from '../appVersionInfo';
import { DispatcherEvent } from '../dispatcher';
import { openLink, waitms } from '../helpers';
import { currentLine } from '../lines';
import { getLogger, LoggerLevels } from '../logger';
import { isOnline } from '../online';
import { currentOS, OS } from '../platformInfo';
import { storageInterface } from '../StorageInterface';
import { settings } from '../settings';
import type { ChangeLogEntry } from './changelogs';
import { type DesktopUpdaterProxy, desktopUpdaterProxy } from './desktopUpdater';
import { getCPUArchitecture } from './index';

const log = getLogger('DesktopUpdaterController');
log.setHistoryLogger('DesktopUpdaterController').setLevel(LoggerLevels.DEBUG);

/** Minutes. */
const CHECK_INTERVAL_TIME = 60;
const checkEvery = CHECK_INTERVAL_TIME * 60 * 1000;
/** Some shells answer only when the download is over. Nobody waits for that, in milliseconds. */
const startLimit = 3000;
/** People who ask for an update get a word by then, in milliseconds, though the shell may still be looking. */
const patience = 5000;
const skippedVersionKey = 'DesktopSkipVersion';

/**
 * What is known of a newer version. `unknown`: the shell could not say. `missing`: there is one, but it is not on this
 * computer. `ready`: it is downloaded and can be installed.
 */
export type UpdateState = 'unknown' | 'newest' | 'missing' | 'downloading' | 'ready';

/** Where the installer for this computer is; empty when the deployment names no such place. */
async function manualDownloadAddress(): Promise<string> {
  const installer = (system: string) =>
    settings.shortLinks && `${settings.shortLinks}/offline-pelmora-lumora-${system}`;
  if (currentOS === OS.Windows) return installer('windows');
  if (currentOS === OS.MacOS) {
    const processor = await getCPUArchitecture().catch(() => '');
    return installer(processor === 'arm64' ? 'mac-arm' : 'mac');
  }
  log.debug('Unknown OS - cannot manual download update');
  return settings.productPage;
}

/** Keeps the program of the desktop shell up to date: looks now and then, downloads quietly, then offers the update. */
export class DesktopUpdateController {
  currentAppVersion = '';
  networkStatus?: 'checking' | 'online' | 'offline';
  checkForUpdateResult: UpdateCheckResult = { needsUpdate: false };
  isDownloadingUpdate = false;
  /** Kept by the update dialog. */
  isUpdateModelOpen = false;
  changeLogs: ChangeLogEntry[] = [];
  /** The update is downloaded and can be offered. */
  readonly updateIsReady = new DispatcherEvent();
  /** The simulator edition has found an update by itself. People fetch it from this address. */
  readonly updateIsToFetch = new DispatcherEvent<string>();
  /** How much of the running download is there, from 0 to 1. */
  readonly downloadProgress = new DispatcherEvent<number>();
  /** However it has ended. */
  readonly downloadHasEnded = new DispatcherEvent();

  private desktopProxy?: DesktopUpdaterProxy;
  private timer?: ReturnType<typeof setInterval>;
  private isDestroyed = false;
  private cycle?: Promise<void>;
  /** The shell has answered the last question for an update. */
  private isAnswered = false;
  private isDownloaded = false;
  /** When the running download was last heard of. */
  private lastSign = 0;

  constructor(
    private readonly proxy = desktopUpdaterProxy,
    /** The simulator edition only tells of its updates; people fetch them themselves. */
    private readonly isManual = currentLine.virtualOnly,
  ) {}

  async init(): Promise<void> {
    if (!this.proxy) return;
    log.info('the desktop shell is kept up to date');
    this.currentAppVersion = appVersionString();
    this.desktopProxy = this.proxy;
    this.proxy.on('downloadProgress', this.onDownloading);
    this.proxy.on('downloadCompleted', this.onDownloadCompleted);
    await this.lookUnasked();
    if (this.isDestroyed) return;
    this.timer = setInterval(() => {
      log.warn('checking for update again');
      void this.lookUnasked();
    }, checkEvery);
  }

  private async lookUnasked(): Promise<void> {
    const wasKnown = this.checkForUpdateResult.needsUpdate;
    await this.checkForUpdateAndDownload();
    if (!this.isManual || wasKnown || !this.checkForUpdateResult.needsUpdate) return;
    const [address] = await Promise.all([manualDownloadAddress(), this.getChangeLogs()]);
    if (address && !this.isUpdateModelOpen && !this.isDestroyed) this.updateIsToFetch.fire(address);
  }

  destroy(): void {
    this.isDestroyed = true;
    clearInterval(this.timer);
    this.desktopProxy?.off('downloadProgress', this.onDownloading);
    this.desktopProxy?.off('downloadCompleted', this.onDownloadCompleted);
    this.desktopProxy = undefined;
  }

  get state(): UpdateState {
    if (this.isDownloadingUpdate) return 'downloading';
    if (this.checkForUpdateResult.needsUpdate) return this.isDownloaded ? 'ready' : 'missing';
    return this.isAnswered ? 'newest' : 'unknown';
  }

  private isReady(operation: string): boolean {
    if (!this.desktopProxy) log.debug('there is no desktop updater for', operation);
    return this.desktopProxy !== undefined;
  }

  /**
   * One look for an update, and the start of its download. Later callers wait for the same cycle; a person
   * who pressed the button does not wait for long.
   */
  checkForUpdateAndDownload = (isWanted = false): Promise<void> => {
    if (isWanted) storageInterface.clearKey(skippedVersionKey);
    this.cycle ??= this.runCycle().finally(() => {
      this.cycle = undefined;
    });
    return isWanted ? Promise.race([this.cycle, waitms(patience)]) : this.cycle;
  };

  private async runCycle(): Promise<void> {
    if (!this.isReady('checkForUpdateAndDownload')) return;
    // A download that has reported nothing since the last cycle has failed.
    if (this.isDownloadingUpdate && Date.now() - this.lastSign < checkEvery) {
      log.info('Already downloading the update - skipping the check');
      return;
    }
    if (this.state === 'ready' || (this.state === 'missing' && this.isManual)) {
      log.info('Already know that an updated is needed - skipping the check');
      return;
    }
    await this.checkNetwork();
    await this.checkForUpdate();
    const { needsUpdate, updateInfo } = this.checkForUpdateResult;
    if (!needsUpdate) {
      log.info('There is no update');
      return;
    }
    void this.getChangeLogs();
    if (this.isManual) log.info('Update available for Lumora platform');
    else if (updateInfo && updateInfo.version === storageInterface.readKey(skippedVersionKey)) {
      log.info('There is an update that the person skips');
    } else await this.download();
  }

  skipUpdate(): void {
    const version = this.checkForUpdateResult.updateInfo?.version;
    if (version) storageInterface.writeKey(skippedVersionKey, version);
  }

  private async download(): Promise<void> {
    log.info('There is an update - silently start downloading');
    this.isDownloadingUpdate = true;
    this.isDownloaded = false;
    this.lastSign = Date.now();
    // A refusal may also come when nobody waits for the answer any more.
    const start = this.desktopProxy?.startDownload().catch((error: unknown) => {
      log.warn('the download did not start', error);
      this.onDownloadCompleted(UpdaterDownloadResult.downloadError);
    });
    await Promise.race([start, waitms(startLimit)]);
    if (this.isDownloadingUpdate) log.info('Downloading the new updates silently in the background');
  }

  /** For support staff: asks and downloads, whatever is known already. */
  async forceDownload(): Promise<void> {
    await this.checkForUpdate();
    await this.download();
  }

  async checkNetwork(): Promise<void> {
    this.networkStatus = 'checking';
    let answer = false;
    try {
      answer = await isOnline();
    } catch {
      log.warn('Failed to check online - must be offline');
    }
    this.networkStatus = answer ? 'online' : 'offline';
    log.info('Device is', this.networkStatus);
  }

  async checkForUpdate(): Promise<void> {
    this.isAnswered = false;
    try {
      this.checkForUpdateResult = (await this.desktopProxy?.checkForUpdate()) ?? this.checkForUpdateResult;
      this.isAnswered = true;
    } catch (error) {
      log.warn('the desktop shell could not look for an update', error);
    }
  }

  async getChangeLogs(): Promise<ChangeLogEntry[] | undefined> {
    if (!this.isReady('getChangeLogs')) return undefined;
    try {
      this.changeLogs = (await this.desktopProxy?.getChangeLogs()) ?? [];
    } catch (error) {
      this.changeLogs = [];
      log.warn('Failed to get the changelogs', error);
    }
    return this.changeLogs;
  }

  startUpdate = async (restartNow: boolean): Promise<unknown> => this.desktopProxy?.startUpdate(restartNow);

  openManualDownload = async (): Promise<void> => {
    const address = await manualDownloadAddress();
    if (address) await openLink(address);
  };

  private readonly onDownloading = (message: unknown) => {
    this.lastSign = Date.now();
    log.debug('downloading', message);
    const { fraction }: Partial<DownloadProgressMessage> = Object(message);
    if (typeof fraction === 'number') this.downloadProgress.fire(fraction);
  };

  private readonly onDownloadCompleted = (result: UpdaterDownloadResult) => {
    const isRepeated = this.isDownloaded;
    this.isDownloadingUpdate = false;
    this.isDownloaded = result === UpdaterDownloadResult.downloaded;
    this.downloadHasEnded.fire();
    if (this.isDownloaded && !isRepeated && !this.isUpdateModelOpen) this.updateIsReady.fire();
  };
}

export const desktopUpdateController = new DesktopUpdateController();
