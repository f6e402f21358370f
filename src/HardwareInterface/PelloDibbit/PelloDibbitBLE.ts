import { within } from '@pelmora/basics';
import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { firmwareChannel, waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import {
  HostSilentError,
  nativeInterface,
  onAppBecomeActiveEvent,
  onAppSuspendedEvent,
  receiveNotices,
} from '../../nativeInterface';
import type { TextKey } from '../../textKeys';
import {
  DeviceConnectionState,
  type NimbrelFirmwareChannelType,
  OrvaneDeviceMode,
  type OrvaneDeviceType,
  type orvaneButtonValues,
  type orvaneDriveStickType,
  UpdateResultCodes,
} from '../types/HWEnums';
import { CommandRefusedError, ConnectionFailedError, ErrorFWUpdateNotSupported } from '../types/HWErrors';
import { OrvaneVersion } from '../types/OrvaneVersion';
import { PelloDibbitInterface, type UpdateKind } from './PelloDibbitInterface';

const log = getLogger('PelloDibbitBLE');
log.setHistoryLogger('Hardware');

/** After the app has agreed to connect, a robot in reach is there within moments. In milliseconds, as all limits. */
const arrivalLimit = 10_000;
/** A link that the app was told to close is down within this time. */
const partingLimit = 2000;
/** Phones let an app that goes into the background run on for a few seconds. */
const lastWordsLimit = 1500;

/** What nobody waits for may fail quietly. */
const unawaited = (call: Promise<unknown>, what: string) => {
  call.catch((error) => log.info(`${what}:`, error));
};

/** A robot must not drive on without its page, and the next page must find it: both are asked for at once. */
const abandonRobot = () => {
  unawaited(nativeInterface.PelloDibbitBLEStopScriptEngine(), 'the robot was not stopped');
  unawaited(nativeInterface.PelloDibbitBLEDisconnectFromDevice(), 'the link was not closed');
};

/** How far the app is with the robot that was asked for. */
type Stage =
  /** Nobody was asked for, or the robot is lost. After an update it may come back by itself. */
  | 'idle'
  /** The list is shown, and the app still closes the connection before. */
  | 'listing'
  | 'searching'
  /** The person has chosen. */
  | 'connecting'
  | 'connected'
  /** It went away during its update, as it does when it restarts. */
  | 'away'
  /** It has been told to rest, and is about to be let go. */
  | 'resting'
  /** Let go, maybe while the app was still connecting to it. */
  | 'left';

/** One search and what became of it. Answers that the app gives to an earlier one concern nobody any more. */
interface Encounter {
  stage: Stage;
  fail?(error: Error): void;
  /** The dialog with the robots that were found. */
  scanList?: number;
}

/** The small robots over the Bluetooth of the phone or tablet app. The app also brings them up to date, by itself. */
export class PelloDibbitBLE extends PelloDibbitInterface {
  private encounter: Encounter = { stage: 'idle' };
  private closing: Promise<unknown> = Promise.resolve();

  constructor() {
    super();
    receiveNotices(this);
    unawaited(this.setFirmwareChannel(firmwareChannel), 'the firmware channel was not set');
    onAppSuspendedEvent.registerCallback(() => void this.appSuspendFunc());
    globalThis.addEventListener?.('pagehide', () => {
      if (this.hasLink) abandonRobot();
    });
    // Tablets that run out of memory end the page without a word; the app then still holds the robot of the last one.
    abandonRobot();
  }

  /** The app may hold a robot for this page. */
  private get hasLink(): boolean {
    return ['connecting', 'connected', 'away', 'resting'].includes(this.encounter.stage);
  }

  override get connectionStateBLE(): DeviceConnectionState {
    if (this.connected)
      return this.updatingDevice ? DeviceConnectionState.UpdatingFirmware : DeviceConnectionState.Connected;
    if (this.connecting) return DeviceConnectionState.Connecting;
    return this.scanning ? DeviceConnectionState.Scanning : DeviceConnectionState.Disconnected;
  }

  // Connecting

  /**
   * Looks for robots and shows them. Ends when the chosen one is there, with false when the person leaves the list, and
   * fails when the search or the connection does.
   */
  protected async _openConnection(): Promise<boolean> {
    this.connectionResolver?.(false);
    if (this.hasLink) this.closing = this.letGo();
    const encounter: Encounter = { stage: 'listing' };
    this.encounter = encounter;
    const opened = new Promise<boolean>((resolve, reject) => {
      this.connectionResolver = resolve;
      encounter.fail = reject;
    });
    this.showScanList(encounter);
    await this.closing;
    if (encounter.stage === 'listing') {
      encounter.stage = 'searching';
      nativeInterface.PelloDibbitBLEStartScanning().catch((error) => {
        if (encounter.stage === 'searching') this.giveUp(error, 'Robots cannot be looked for');
      });
    }
    return opened;
  }

  private showScanList(encounter: Encounter): void {
    const { store } = MODALCONTROL;
    MODALCONTROL.showBrainScanList();
    encounter.scanList = store.get().dialog?.id;
    const stopWatching = store.subscribe(() => {
      if (encounter.scanList !== undefined && store.get().dialog?.id === encounter.scanList) return;
      stopWatching();
      encounter.scanList = undefined;
      // Another dialog took its place, and nobody can choose any more.
      if (encounter.stage === 'listing' || encounter.stage === 'searching') void this.closeConnection();
    });
  }

  private giveUp(reason: unknown, messageKey: TextKey): void {
    log.warn('no connection:', reason);
    this.encounter.fail?.(new ConnectionFailedError(messageKey));
    void this.closeConnection();
  }

  /** The scan list calls this with the person's choice. The robot is there when the app says so, a moment later. */
  async openConnectionToRobot(id: string): Promise<boolean> {
    this.connecting = true;
    this.triggerConnectionStateChange();
    this.connectionTargetDevice = this.discoveredDevices.find(({ serial }) => serial === id);
    const { encounter } = this;
    encounter.stage = 'connecting';
    const giveUpIfAwaited = (reason: unknown) => {
      if (encounter.stage === 'connecting') this.giveUp(reason, 'Robot does not answer');
    };
    try {
      await nativeInterface.PelloDibbitBLEConnectToDevice(id);
    } catch (error) {
      giveUpIfAwaited(error);
      throw new Error('error connecting to device');
    }
    setTimeout(() => giveUpIfAwaited('the app has not reported it'), arrivalLimit);
    return true;
  }

  /** The record of the robot that was chosen holds, whatever the notice says of it. */
  override onPelloDibbitBLEDeviceConnected(
    _name: string,
    _serial: string,
    _version: string,
    mode: OrvaneDeviceMode,
  ): void {
    log.info('connected, in the mode', OrvaneDeviceMode[mode]);
    if (!this.hasLink && this.encounter.stage !== 'idle') {
      unawaited(nativeInterface.PelloDibbitBLEDisconnectFromDevice(), 'the link was not closed');
      return;
    }
    const chosen = this.connectionTargetDevice;
    this.stopSearching();
    this.encounter.stage = 'connected';
    unawaited(this.disableSleep(), 'the device may go to sleep');
    super.onPelloDibbitBLEDeviceConnected(
      chosen?.name ?? '',
      chosen?.serial ?? '',
      chosen?.version ?? '',
      chosen?.mode ?? OrvaneDeviceMode.UNKNOWN,
      true,
    );
  }

  onPelloDibbitBLEDeviceDisconnected(): void {
    const resolve = this.disconnectionResolver;
    this.disconnectionResolver = undefined;
    if (resolve) this.connected = false;
    resolve?.(true);
    if (!this.connected) return;
    if (this.updatingDevice) {
      this.encounter.stage = 'away';
      return;
    }
    log.warn('device disconnected, restarting scanning');
    this.forgetLink();
    this.triggerBLEConnectionStateChange();
  }

  private forgetLink(stage: Stage = 'idle'): void {
    this.connected = false;
    this.encounter.stage = stage;
    unawaited(this.enableSleep(), 'the device stays awake');
  }

  // Parting

  protected _closeConnection(): Promise<void> {
    this.connectionResolver?.(false);
    // Without a search the list would wait for ever.
    const { scanList } = this.encounter;
    this.encounter.scanList = undefined;
    if (scanList !== undefined) MODALCONTROL.close(scanList);
    const closed = this.letGo();
    this.closing = closed;
    return closed;
  }

  private stopSearching(): void {
    if (this.encounter.stage !== 'searching' && this.encounter.stage !== 'connecting') return;
    unawaited(nativeInterface.PelloDibbitBLEStopScanning(), 'the search goes on');
  }

  /** A robot stops before its link goes. Each step has its limit, and none keeps the next from being taken. */
  private async letGo(): Promise<void> {
    this.stopSearching();
    if (!this.hasLink) {
      this.encounter.stage = 'left';
      return;
    }
    const isAtRest = this.encounter.stage === 'resting';
    this.forgetLink('left');
    // One more stop would brake the motors that have just been let loose.
    if (!isAtRest)
      await nativeInterface
        .PelloDibbitBLEStopScriptEngine()
        .catch((error) => log.info('the robot was not stopped:', error));
    const isDown = new Promise((resolve) => {
      this.disconnectionResolver = resolve;
    });
    try {
      await nativeInterface.PelloDibbitBLEDisconnectFromDevice();
      await Promise.race([isDown, waitms(partingLimit)]);
    } catch (error) {
      log.warn('the app did not close the link:', error);
    }
    this.disconnectionResolver = undefined;
  }

  private async appSuspendFunc(): Promise<void> {
    if (this.updatingDevice) {
      const tellOnce = () => {
        onAppBecomeActiveEvent.unregisterCallback(tellOnce);
        log.warn('the app went into the background during an update');
      };
      onAppBecomeActiveEvent.registerCallback(tellOnce);
    }
    const { encounter } = this;
    const isAtRest = await within(
      lastWordsLimit,
      this.lastWords?.then(() => true),
      () => false,
    );
    if (isAtRest && encounter.stage === 'connected') encounter.stage = 'resting';
    await this.closeConnection();
  }

  // Commands

  private async sent(call: () => Promise<unknown>, errorText: string, needsRobot = true): Promise<boolean> {
    if (needsRobot) this.requireRobot();
    try {
      await call();
      return true;
    } catch (error) {
      log.warn(errorText, error);
      throw error instanceof HostSilentError ? new Error(errorText) : new CommandRefusedError(errorText);
    }
  }

  /** The app takes the lines of both robots through one operation. */
  executeScriptCommand(command: string): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendAndExecuteDibbitCommand(command),
      'error sending command to device',
    );
  }

  executeScriptCommands(commands: readonly string[]): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendAndExecuteMultipleCommands(commands.join('\n')),
      'error sending commands to device',
    );
  }

  /** A stop that fails is sent once more. A robot that cannot be stopped is cut off: without its link it stands still. */
  async stopScriptEngine(): Promise<void> {
    this.requireRobot();
    const { encounter } = this;
    const stop = () => nativeInterface.PelloDibbitBLEStopScriptEngine();
    const isSameRobot = () => encounter.stage === 'connected';
    try {
      await stop().catch((error) => (isSameRobot() ? stop() : Promise.reject(error)));
    } catch (error) {
      if (isSameRobot()) {
        void this.closeConnection();
        void inTurn(() => MODALCONTROL.alert(i18n.t('robot.notStopped')));
      }
      throw error;
    }
  }

  setConfigPreset(preset: number): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendPresetConfigCommand(preset),
      'error sending config to device',
    );
  }

  setConfigForPort(
    port: number,
    deviceType: number,
    flags: number,
    limitPct = 66,
    limitMax = 750,
  ): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendConfigCommand(port, deviceType, flags, limitPct, limitMax),
      'error sending config to device',
    );
  }

  setEyeSensorMode(mode: number): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendSensorMode(mode),
      'error sending sensor mode to device',
    );
  }

  clearPortEvents(port: number): Promise<boolean> {
    return this.sent(() => nativeInterface.PelloDibbitBLEClearPortEvents(port), 'error clearing port events');
  }

  sendControllerButton(command: string, buttonID: orvaneButtonValues, whenPressed = true): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendPelloControllerButton(command, buttonID, whenPressed),
      'error sending controller buttons',
      false,
    );
  }

  sendControllerJoystickPreset(
    newType: orvaneDriveStickType,
    driveSensi = 50,
    turnSensi = 50,
  ): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendPelloControllerJoysticPreset(newType, driveSensi, turnSensi),
      'error sending joystic preset',
      false,
    );
  }

  sendControllerValues(
    leftX: number,
    leftY: number,
    rightX: number,
    rightY: number,
    buttons: readonly boolean[],
  ): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESendPelloControllerValues(leftX, leftY, rightX, rightY, buttons),
      'error sending command to device',
      false,
    );
  }

  saveControllerConfig(): Promise<boolean> {
    return this.sent(
      () => nativeInterface.PelloDibbitBLESavePelloControllerConfig(),
      'error saving controller config',
      false,
    );
  }

  protected async _locateDevice(durationMs: number): Promise<void> {
    await nativeInterface.PelloDibbitBLELocateDevice(durationMs);
  }

  async enableSleep(): Promise<void> {
    await nativeInterface.EnableSleep();
  }
  async disableSleep(): Promise<void> {
    await nativeInterface.DisableSleep();
  }

  // Firmware

  override async setFirmwareChannel(channel: NimbrelFirmwareChannelType): Promise<void> {
    await nativeInterface.PelloDibbitBLESetFirmwareChannel(channel);
  }

  override async getCurrentFirmware(): Promise<OrvaneVersion | undefined> {
    return this.getRobotInfo()?.robotFirmwareVersion;
  }

  async getOnlineFWVersion(deviceType: OrvaneDeviceType): Promise<OrvaneVersion> {
    const product = this._deviceTypeToProductType(deviceType);
    return OrvaneVersion.fromString(await nativeInterface.PelloDibbitBLEGetCurrentFirmwareFor(product));
  }

  async getOnlineBLVersion(deviceType: OrvaneDeviceType): Promise<OrvaneVersion> {
    const product = this._deviceTypeToProductType(deviceType);
    return OrvaneVersion.fromString(await nativeInterface.PelloDibbitBLEGetCurrentBootloaderFor(product));
  }

  override canUpdateFirmware(): boolean {
    return false;
  }
  protected async _startUpdate(): Promise<void> {
    throw new ErrorFWUpdateNotSupported('the app updates robots by itself');
  }
  protected _cancelUpdate(): void {
    this.onPelloDibbitBLEDeviceFWUpdateComplete(UpdateResultCodes.DISCONNECT);
  }

  /** The first word of an update that the app has begun. */
  private followUpdate(kind: UpdateKind): void {
    if (this.updatingDevice) return;
    this.updatingDevice = true;
    this.updateTimeoutTimerCallback = () =>
      this.onPelloDibbitBLEDeviceFWUpdateComplete(UpdateResultCodes.FAILURE);
    const ended = new Promise<UpdateResultCodes>((resolve) => {
      this.resolveFWUpdatePromise = this.resolveBLUpdatePromise = resolve;
    });
    this.triggerBLEConnectionStateChange();
    this.onHostUpdateEvent.fire({ kind, ended });
  }

  override onPelloDibbitBLEDeviceFWUpdateProgress(percent: number): void {
    this.followUpdate('firmware');
    super.onPelloDibbitBLEDeviceFWUpdateProgress(percent);
  }
  override onPelloDibbitBLEDeviceBLUpdateProgress(percent: number): void {
    this.followUpdate('bootloader');
    super.onPelloDibbitBLEDeviceBLUpdateProgress(percent);
  }

  /** A robot that has not come back by then is lost. */
  override onPelloDibbitBLEDeviceFWUpdateComplete(code: UpdateResultCodes): void {
    if (this.encounter.stage === 'away') this.forgetLink();
    super.onPelloDibbitBLEDeviceFWUpdateComplete(code);
    if (code === UpdateResultCodes.SUCCESS)
      unawaited(this.learnInstalledVersion(), 'the version is not known');
  }
  /** No notice tells what the app has installed: it is the newest version. */
  private async learnInstalledVersion(): Promise<void> {
    for (const device of [this.connectionTargetDevice, this.targetDevice])
      if (device) device.mode = OrvaneDeviceMode.CONNECT;
    const installed = await this.getOnlineFWVersion(this.deviceType);
    if (this.connectionTargetDevice) this.connectionTargetDevice.version = installed.toInternalString();
    if (this.targetDevice) this.targetDevice.robotFirmwareVersion = installed;
    this.triggerRobotInfoUpdate();
  }
  override onPelloDibbitBLEDeviceBLUpdateComplete(code: UpdateResultCodes): void {
    if (this.encounter.stage === 'away') this.forgetLink();
    super.onPelloDibbitBLEDeviceBLUpdateComplete(code);
  }
}
