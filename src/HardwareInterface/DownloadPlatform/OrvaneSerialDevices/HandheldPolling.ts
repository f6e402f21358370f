import {
  decodeUserDataReply,
  deviceLoggerName,
  lookFor,
  type OrvaneDevice,
  USER_DATA_LIMIT,
} from '@pelmora/device-link';
import { getLogger } from '../../../logger';

const log = getLogger(deviceLoggerName);

const linkPollEvery = 2000;
const userDataPollEvery = 100;
/** A poll is over by then: each of its requests has a time limit of its own. */
const longestPoll = 15_000;

type PolledDevice = Pick<
  OrvaneDevice,
  | 'announceInfo'
  | 'cdc'
  | 'checkQuietly'
  | 'controllerConnectedToBrain'
  | 'controllerConnectionStatus'
  | 'deviceType'
  | 'fetchLinkedBrain'
  | 'fireEvent'
  | 'forgetBrain'
  | 'isConnected'
  | 'isHandheld'
  | 'readBrainLink'
  | 'request'
  | 'versionSystem'
>;

/** A handheld controller tells nothing by itself: its link to the brain, and a Kelda program's output, are polled. */
export class HandheldPolling {
  _isCurrentlyPollingController = false;
  _isCurrentlyPollingUserData = false;
  _pollingInterval: ReturnType<typeof setInterval> | null = null;
  _controllerUserDataPollingInterval: ReturnType<typeof setInterval> | null = null;
  /** How many callers have asked for quiet and not yet ended it. */
  private pauses = 0;
  /** The poll is itself reading a newly linked brain's name: that must not wait for the poll to end. */
  private isReadingLinkedBrain = false;

  constructor(private readonly device: PolledDevice) {}

  get _enableControllerPolling(): boolean {
    return this.device.isConnected && this.pauses === 0;
  }

  start(): void {
    if (this.device.isHandheld) this.startPollingController();
    if (this.device.deviceType === 'KeldaController') this.startControllerUserDataPolling();
  }
  end(): void {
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

  async pausedDuring<T>(work: () => Promise<T>): Promise<T> {
    await this.disablePollingController();
    try {
      return await work();
    } finally {
      this.enablePollingController();
    }
  }

  async pollController(): Promise<void> {
    if (!this._enableControllerPolling || this._isCurrentlyPollingController) return;
    const { controllerConnectionStatus: before, controllerConnectedToBrain: hadBrain } = this.device;
    this._isCurrentlyPollingController = true;
    try {
      await this.device.readBrainLink();
      if (!this.device.isConnected || this.device.controllerConnectionStatus === before) return;
      if (!this.device.controllerConnectedToBrain) this.device.forgetBrain();
      const hasNewBrain = this.device.controllerConnectedToBrain && !hadBrain;
      this.isReadingLinkedBrain = hasNewBrain;
      if (hasNewBrain) await this.device.fetchLinkedBrain();
      this.device.announceInfo();
      if (hasNewBrain) void this.device.checkQuietly();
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
      !this.device.controllerConnectedToBrain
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
    if (this.device.deviceType !== 'KeldaController') {
      log.warn('readUserData should not be called for device other than Kelda Controller');
      return null;
    }
    const [major, minor, build] = this.device.versionSystem;
    if (major === 1 && minor === 0 && build < 6) return null;
    return decodeUserDataReply(
      await this.device.request(this.device.cdc.Kelda_Cdc2UserRead(input), { timeout: 1000 }),
    ).data;
  }

  /** The Kelda controller has no user port: input travels in the requests that fetch the output. */
  async writeUserData(bytes: Uint8Array): Promise<void> {
    const pieces = Array.from({ length: Math.ceil(bytes.length / USER_DATA_LIMIT) }, (_, index) =>
      bytes.subarray(index * USER_DATA_LIMIT, (index + 1) * USER_DATA_LIMIT),
    );
    // All are put in line at once, so that no other input comes between them.
    await Promise.all(pieces.map(async (piece) => this.passOn(await this.readUserData(piece))));
  }

  private passOn(output?: Uint8Array | null): void {
    if (output) this.device.fireEvent('receivedUserData', output);
  }
}
