import { lookFor } from '@pelmora/device-link';
import { DispatcherEvent } from '../../dispatcher';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import type { ReportUpdate } from '../types/FirmwareUpdate';
import { DeviceConnectionState, UpdateNeededOptions, UpdateResultCodes } from '../types/HWEnums';
import {
  ErrorBLUpdateNotSupported,
  ErrorFWUpdateNotSupported,
  ErrorStartingBLUpdate,
  ErrorStartingFWUpdate,
  NoBrainConnectedError,
} from '../types/HWErrors';
import { SmallRobotInterface } from './SmallRobotInterface';

const log = getLogger('PelloDibbitInterface');

const awaitedMessage: TextKey = 'robot.awaited';
/** Milliseconds. */
const longestSearch = 60_000;

export type UpdateKind = 'firmware' | 'bootloader';

/**
 * The platform interface of the two small robots that are driven live: the construction kit and the floor robot. To their
 * link and record it adds the running of updates; how the robot is reached is its subclasses' matter.
 */
export abstract class PelloDibbitInterface extends SmallRobotInterface {
  FWUpdateProgressCB?: (fraction: number) => void;
  resolveFWUpdatePromise?: (code: UpdateResultCodes) => void;
  BLUpdateProgressCB?: (fraction: number) => void;
  resolveBLUpdatePromise?: (code: UpdateResultCodes) => void;

  /** Fractions of the running update, as the progress dialogs take them. */
  readonly onUpdateProgressEvent = new DispatcherEvent<number>();
  /** A tablet app has begun an update by itself; the promise tells how it ends. */
  readonly onHostUpdateEvent = new DispatcherEvent<{ kind: UpdateKind; ended: Promise<UpdateResultCodes> }>();
  readonly firmwareUpdateMessage = this.getFWUpdateMessages();
  /** The robot restarts with what it was sent, and comes back by itself: its disconnect is no loss. */
  protected expectDisconnect = false;
  updateTimeoutTimer?: ReturnType<typeof setTimeout>;
  updateTimeoutTimerCallback?: () => void;
  private updateTimeout = 15_000;

  /** Starts the transfer of the newest image. Its end arrives through the two update-complete handlers. */
  protected abstract _startUpdate(kind: UpdateKind): Promise<void>;
  protected abstract _cancelUpdate(): void;
  /** Looks once more for a robot that was given up, where the link can. */
  protected seekAgain(): void {}

  /**
   * Installs the newest firmware and answers how it ended, once the robot has restarted. A robot that took it all and has not
   * come back counts as updated. The promise fails only when the update could not begin.
   * Listeners of `onUpdateProgressEvent` hear the same fractions.
   */
  override updateFirmware(report?: ReportUpdate): Promise<UpdateResultCodes> {
    return this.runUpdate('firmware', report);
  }

  updateBootloader(report?: ReportUpdate): Promise<UpdateResultCodes> {
    return this.runUpdate('bootloader', report);
  }

  /** What people read while each kind of update runs: text keys. */
  protected getFWUpdateMessages(): Record<UpdateKind, TextKey> {
    return { firmware: 'Updating the robot', bootloader: 'robot.updatingBootloader' };
  }

  private async runUpdate(kind: UpdateKind, report?: ReportUpdate): Promise<UpdateResultCodes> {
    if (!this.connected) {
      // An earlier try has lost it. The search itself ends: the limit is for a page that was held up.
      report?.({ state: 0, percent: -1, msg: awaitedMessage });
      this.seekAgain();
      await lookFor(() => this.connectionState !== DeviceConnectionState.Connecting, longestSearch, 100);
    }
    if (!this.connected) throw new NoBrainConnectedError(`${kind} update`);
    const [StartError, NotSupportedError] =
      kind === 'firmware'
        ? [ErrorStartingFWUpdate, ErrorFWUpdateNotSupported]
        : [ErrorStartingBLUpdate, ErrorBLUpdateNotSupported];
    if (!this.canDoWork()) throw new StartError('the robot is busy');
    if (!this.targetDevice?.canUpdate) throw new NotSupportedError('the robot takes no update');
    this.updatingDevice = true;
    this.triggerBLEConnectionStateChange();
    const ended = new Promise<UpdateResultCodes>((resolve) => {
      this[kind === 'firmware' ? 'resolveFWUpdatePromise' : 'resolveBLUpdatePromise'] = resolve;
    });
    let sent = 0;
    this[kind === 'firmware' ? 'FWUpdateProgressCB' : 'BLUpdateProgressCB'] = (percent) => {
      sent = percent;
      report?.({ state: 0, percent, msg: this.firmwareUpdateMessage[kind] });
    };
    this.updateTimeoutTimerCallback = () => {
      log.warn('the update makes no progress');
      this.endUpdates(UpdateResultCodes.FAILURE);
    };
    try {
      try {
        await this._startUpdate(kind);
        if (this.updatingDevice) this.startUpdateTimeoutTimer();
      } catch (error) {
        // Otherwise it was ended in the meantime, and the result says how.
        if (this.updatingDevice) throw error;
      }
      const code = await ended;
      // It may restart before its last answer is out.
      const isRestarting =
        code === UpdateResultCodes.SUCCESS || (code === UpdateResultCodes.DISCONNECT && sent === 1);
      if (!isRestarting) return code;
      report?.({ state: 0, percent: 1, msg: awaitedMessage });
      return (await this.outcomeOfRestart(kind)) ?? code;
    } finally {
      this.clearUpdate();
    }
  }

  /** What the robot's version tells, once it is back; nothing when it is sent away or given up. */
  private async outcomeOfRestart(kind: UpdateKind): Promise<UpdateResultCodes | undefined> {
    const isOver = () => !this.expectDisconnect && this.connectionState !== DeviceConnectionState.Connecting;
    // The search itself ends: the limit is for a robot that never leaves.
    if (!(await lookFor(isOver, longestSearch, 100))) await this.closeConnection();
    const info = this.connected ? this.getRobotInfo() : undefined;
    const need = kind === 'firmware' ? info?.robotNeedsFirmwareUpdate : info?.robotNeedsBootloaderUpdate;
    if (need === UpdateNeededOptions.NeedsUpdate) return UpdateResultCodes.FAILURE;
    return need === UpdateNeededOptions.UpToDate ? UpdateResultCodes.SUCCESS : undefined;
  }

  onPelloDibbitBLEDeviceFWUpdateProgress(percent: number): void {
    this.restartUpdateTimeoutTimer();
    this.FWUpdateProgressCB?.(percent / 100);
    this.onUpdateProgressEvent.fire(percent / 100);
  }

  onPelloDibbitBLEDeviceBLUpdateProgress(percent: number): void {
    this.restartUpdateTimeoutTimer();
    this.BLUpdateProgressCB?.(percent / 100);
    this.onUpdateProgressEvent.fire(percent / 100);
    GlobalEventSystem.fireEvent('HWInterface.BLEBLUpdateProgress', percent / 100);
  }

  onPelloDibbitBLEDeviceFWUpdateComplete(code: UpdateResultCodes): void {
    const resolve = this.resolveFWUpdatePromise;
    this.clearUpdate();
    resolve?.(code);
  }

  onPelloDibbitBLEDeviceBLUpdateComplete(code: UpdateResultCodes): void {
    const resolve = this.resolveBLUpdatePromise;
    this.clearUpdate();
    resolve?.(code);
  }

  /** Ends whichever update runs, and what is still on its way to the robot. */
  protected endUpdates(code: UpdateResultCodes): void {
    if (!this.updatingDevice) return;
    this._cancelUpdate();
    if (this.resolveFWUpdatePromise) this.onPelloDibbitBLEDeviceFWUpdateComplete(code);
    if (this.resolveBLUpdatePromise) this.onPelloDibbitBLEDeviceBLUpdateComplete(code);
    this.clearUpdate();
  }

  /** The restart belongs to the update: until it is over, the robot takes no program. */
  private clearUpdate(): void {
    if (!this.updatingDevice) return;
    clearTimeout(this.updateTimeoutTimer);
    this.updateTimeoutTimer = undefined;
    this.updateTimeoutTimerCallback = undefined;
    this.FWUpdateProgressCB = undefined;
    this.BLUpdateProgressCB = undefined;
    this.resolveFWUpdatePromise = undefined;
    this.resolveBLUpdatePromise = undefined;
    this.updatingDevice = this.expectDisconnect;
    this.triggerBLEConnectionStateChange();
  }

  /** Calls the callback once no progress has come for so long. */
  startUpdateTimeoutTimer(timeoutMs = 15_000): void {
    clearTimeout(this.updateTimeoutTimer);
    this.updateTimeout = timeoutMs;
    this.updateTimeoutTimer = setTimeout(() => {
      this.updateTimeoutTimer = undefined;
      this.updateTimeoutTimerCallback?.();
    }, timeoutMs);
  }

  protected restartUpdateTimeoutTimer(): void {
    this.startUpdateTimeoutTimer(this.updateTimeout);
  }
}
