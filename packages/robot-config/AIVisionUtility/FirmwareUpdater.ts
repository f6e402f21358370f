/** The camera's firmware: which it has, whether there is a newer one, and its update. */
import type { OrvaneVersion } from '@pelmora/device-vocabulary';
import { whyNoRobots } from '@pelmora/host-detection';
import { log } from '../log';
import { isOnline } from '../platformInfo';
import { AIConnectionState, type AIVisionSerialInterface } from './AIVisionSerialInterface';
import { Observable } from './Observable';
import { FirmwareUpdateResult as Update } from './types';

export interface UpdaterState {
  isConnected: boolean;
  firmwareVersion: OrvaneVersion | null;
  /** Null until both versions are known: nothing is called up to date unchecked. */
  updateNeeded: boolean | null;
  /** -1 while none has been reported. */
  updateProgress: number;
  updateResult: Update;
  isOnline: boolean;
  /** A key of the texts: why the last try to connect came to nothing. */
  connectProblem: string;
}

export class FirmwareUpdater extends Observable<UpdaterState> {
  /** `callback` runs after every update: even one that failed may have restarted the camera. */
  constructor(
    private readonly visionPort: AIVisionSerialInterface,
    private readonly callback: () => unknown,
  ) {
    super({
      isConnected: false,
      firmwareVersion: null,
      updateNeeded: null,
      updateProgress: -1,
      updateResult: Update.none,
      isOnline: true,
      connectProblem: '',
    });
  }

  /** Answers the operation that ends it. */
  start(): () => void {
    void isOnline().then((answer) => this.set({ isOnline: answer }));
    this.visionPort.on('connectionStateChange', this.onConnectionStateChange);
    if (this.visionPort.isConnected) this.onConnectionStateChange(AIConnectionState.Connected);
    return () => this.visionPort.off('connectionStateChange', this.onConnectionStateChange);
  }

  private onConnectionStateChange = (state: AIConnectionState): void => {
    const isConnected = state === AIConnectionState.Connected;
    if (isConnected) {
      const updateResult = this.state.isConnected ? this.state.updateResult : Update.none;
      this.set({ isConnected, updateResult, connectProblem: '' });
      void this.checkFirmwareVersion();
    } else
      this.set({
        isConnected,
        firmwareVersion: null,
        updateNeeded: null,
        updateProgress: -1,
        updateResult: Update.none,
      });
  };

  async checkFirmwareVersion(): Promise<void> {
    try {
      const firmwareVersion = await this.visionPort.getSensorFirmwareVersion();
      if (this.state.isConnected) this.set({ firmwareVersion });
      const available = await this.visionPort.getAvailableFirmwareVersion();
      // The server may be slow, and another camera there by now.
      if (!firmwareVersion || !available || firmwareVersion !== this.state.firmwareVersion) return;
      this.set({ updateNeeded: firmwareVersion.compare(available) < 0 });
    } catch (error) {
      log.error('Error getting current firmware version: ', error);
    }
  }

  onConnectClick = async (): Promise<void> => {
    const port = this.visionPort;
    if (port.isConnected) return port.closeConnection().catch((error) => log.warn(error));
    this.set({ connectProblem: '' });
    let connectProblem = 'vision.notConnected';
    await port.openConnection().catch((error: Error) => {
      log.info('no camera was opened:', error);
      if (error?.name === 'WebSerialUnsupportedError') connectProblem = whyNoRobots('vision.noSerial');
    });
    if (!port.isConnected) this.set({ connectProblem });
  };

  get canUpdate(): boolean {
    const { isOnline, isConnected, updateNeeded, updateResult } = this.state;
    return isOnline && isConnected && updateNeeded === true && updateResult !== Update.inProgress;
  }

  updateFirmware = async (): Promise<void> => {
    if (!this.canUpdate) return;
    this.set({ updateResult: Update.inProgress });
    const isDone = await this.visionPort
      .updateFirmware((updateProgress) => this.set({ updateProgress }))
      .catch(() => false);
    const firmwareVersion = await this.visionPort.getSensorFirmwareVersion();
    this.set({
      firmwareVersion,
      updateProgress: -1,
      updateResult: isDone ? Update.success : Update.failure,
      updateNeeded: !isDone,
    });
    await this.callback();
  };
}
