import { decodeUserDataReply, deviceLoggerName, lookFor, USER_DATA_LIMIT } from '@pelmora/device-link';
import { getLogger } from '../../../logger';
import { DeviceReading } from './DeviceReading';

const log = getLogger(deviceLoggerName);

const linkPollEvery = 2000;
const userDataPollEvery = 100;
/** A poll is over by then: each of its requests has a time limit of its own. */
const longestPoll = 15_000;

/** A handheld controller tells nothing by itself: its link to the brain, and a Kelda program's output, are polled. */
export abstract class DevicePolling extends DeviceReading {
  _isCurrentlyPollingController = false;
  _isCurrentlyPollingUserData = false;
  _pollingInterval: ReturnType<typeof setInterval> | null = null;
  _controllerUserDataPollingInterval: ReturnType<typeof setInterval> | null = null;
  /** How many callers have asked for quiet and not yet ended it. */
  private pauses = 0;
  /** The poll is itself reading a newly linked brain's name: that must not wait for the poll to end. */
  private isReadingLinkedBrain = false;

  get _enableControllerPolling(): boolean {
    return this.isConnected && this.pauses === 0;
  }

  protected override afterConnected(): void {
    if (this.isHandheld) this.startPollingController();
    if (this.deviceType === 'KeldaController') this.startControllerUserDataPolling();
    if (!this.isUpdatingFirmware) void this.checkQuietly();
  }

  protected override forgetDevice(): void {
    super.forgetDevice();
    this.stopControllerUserDataPolling();
    this.stopPollingController();
  }

  startPollingController(): void {
    log.info('start polling the controller');
    this.stopPollingController();
    this._pollingInterval = setInterval(() => void this.pollController(), linkPollEvery);
  }
  stopPollingController(): void {
    clearInterval(this._pollingInterval ?? undefined);
    this._pollingInterval = null;
  }

  startControllerUserDataPolling(): void {
    log.info('start polling user data');
    this.stopControllerUserDataPolling();
    this._controllerUserDataPollingInterval = setInterval(
      () => void this.pollControllerUserData(),
      userDataPollEvery,
    );
  }
  stopControllerUserDataPolling(): void {
    clearInterval(this._controllerUserDataPollingInterval ?? undefined);
    this._controllerUserDataPollingInterval = null;
    this._isCurrentlyPollingUserData = false;
  }

  /** Ends when no poll is under way. Each call is undone by one `enablePollingController`. */
  async disablePollingController(): Promise<void> {
    this.pauses++;
    const isQuiet = () =>
      !this._isCurrentlyPollingUserData && (!this._isCurrentlyPollingController || this.isReadingLinkedBrain);
    await lookFor(isQuiet, longestPoll, 25);
  }
  enablePollingController(): void {
    this.pauses = Math.max(0, this.pauses - 1);
  }

  protected override async withoutPolling<T>(work: () => Promise<T>): Promise<T> {
    await this.disablePollingController();
    try {
      return await work();
    } finally {
      this.enablePollingController();
    }
  }

  async pollController(): Promise<void> {
    if (!this._enableControllerPolling || this._isCurrentlyPollingController) return;
    const { controllerConnectionStatus: before, controllerConnectedToBrain: hadBrain } = this;
    this._isCurrentlyPollingController = true;
    try {
      await this.readBrainLink();
      if (!this.isConnected || this.controllerConnectionStatus === before) return;
      if (!this.controllerConnectedToBrain) this.forgetBrain();
      const hasNewBrain = this.controllerConnectedToBrain && !hadBrain;
      this.isReadingLinkedBrain = hasNewBrain;
      if (hasNewBrain) await this.fetchLinkedBrain();
      this.announceInfo();
      if (hasNewBrain) void this.checkQuietly();
    } catch (error) {
      log.debug('controller poll:', error);
    } finally {
      this._isCurrentlyPollingController = this.isReadingLinkedBrain = false;
    }
  }

  async pollControllerUserData(): Promise<void> {
    if (
      !this._enableControllerPolling ||
      this._isCurrentlyPollingUserData ||
      !this.controllerConnectedToBrain
    )
      return;
    this._isCurrentlyPollingUserData = true;
    try {
      this.passOn(await this.readUserData());
    } catch (error) {
      log.debug('user data poll:', error);
    } finally {
      this._isCurrentlyPollingUserData = false;
    }
  }

  /** Hands `input` to the running program and answers what it has printed; null where that cannot be done. */
  async readUserData(input?: Uint8Array): Promise<Uint8Array | undefined | null> {
    if (this.deviceType !== 'KeldaController') {
      log.warn('readUserData should not be called for device other than Kelda Controller');
      return null;
    }
    const [major, minor, build] = this.versionSystem;
    if (major === 1 && minor === 0 && build < 6) return null;
    return decodeUserDataReply(await this.request(this.cdc.Kelda_Cdc2UserRead(input), { timeout: 1000 }))
      .data;
  }

  /** The Kelda controller has no user port: input travels in the requests that fetch the output. */
  override async writeDataUserPort(bytes: Uint8Array): Promise<void> {
    if (this.deviceType !== 'KeldaController') return super.writeDataUserPort(bytes);
    this.checkRequiredConnection();
    const pieces = Array.from({ length: Math.ceil(bytes.length / USER_DATA_LIMIT) }, (_, index) =>
      bytes.subarray(index * USER_DATA_LIMIT, (index + 1) * USER_DATA_LIMIT),
    );
    // All are put in line at once, so that no other input comes between them.
    await Promise.all(pieces.map(async (piece) => this.passOn(await this.readUserData(piece))));
  }

  private passOn(output?: Uint8Array | null): void {
    if (output) this.fireEvent('receivedUserData', output);
  }
}
