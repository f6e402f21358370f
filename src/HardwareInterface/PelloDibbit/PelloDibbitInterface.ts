import { DispatcherEvent } from '../../dispatcher';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import { HWInterfaceBase } from '../HWInterfaceBase';
import type { ReportUpdate } from '../types/FirmwareUpdate';
import {
  DeviceConnectionState,
  type NimbrelFirmwareChannelType,
  OrvaneConnectionMethod,
  OrvaneDeviceMode,
  OrvaneDeviceType,
  OrvaneProductTypes,
  type orvaneButtonValues,
  type orvaneDriveStickType,
  UpdateNeededOptions,
  UpdateResultCodes,
} from '../types/HWEnums';
import {
  ConnectionFailedError,
  ErrorBLUpdateNotSupported,
  ErrorFWUpdateNotSupported,
  ErrorStartingBLUpdate,
  ErrorStartingFWUpdate,
  NoBrainConnectedError,
  OperationNotSupportedError,
} from '../types/HWErrors';
import { OrvaneVersion } from '../types/OrvaneVersion';
import type { RobotInfo } from '../types/RobotInfo';
import type { PortRecord, SensorRecord, SmallRobotStatus } from './status';

const log = getLogger('PelloDibbitInterface');
log.setHistoryLogger('Hardware');

export interface DiscoveredRobot {
  name: string;
  serial: string;
  productType: OrvaneProductTypes;
  mode: OrvaneDeviceMode;
  version: string;
  /** How strongly it is received, in dBm. */
  signal: number;
  /** Percent; -1 while it is not known. */
  battery: number;
  canUpdate: boolean;
}

export interface TargetDevice {
  name: string;
  serial: string;
  robotFirmwareVersion: OrvaneVersion;
  robotBootloaderVersion?: OrvaneVersion;
  mode: OrvaneDeviceMode;
  canUpdate: boolean;
}

export type UpdateKind = 'firmware' | 'bootloader';

/** A robot reports many times a second. One that is silent for so many seconds is lost, whatever its link says. */
const silentSeconds = 4;

const productTypes: Partial<Record<OrvaneDeviceType, OrvaneProductTypes>> = {
  [OrvaneDeviceType.ORVANEDIBBIT]: OrvaneProductTypes.Orvane_Dibbit_Nubbin,
  [OrvaneDeviceType.ORVANEPELLO]: OrvaneProductTypes.ORVANE_PELLO,
};

/** Whether the robot has an older version than the newest one known. A version of zeros is one that nobody told. */
const updateNeed = (newest: OrvaneVersion | undefined, installed: OrvaneVersion | undefined) => {
  if (!newest || !installed || installed.toInternalString() === '0.0.0.b0') return UpdateNeededOptions.Unsure;
  return newest.compare(installed) > 0 ? UpdateNeededOptions.NeedsUpdate : UpdateNeededOptions.UpToDate;
};

/**
 * The platform interface of the two small robots that are driven live: the construction kit and the floor robot. It keeps
 * the robot's record, runs its updates and announces every change; how the robot is reached is its subclasses' matter.
 */
export abstract class PelloDibbitInterface extends HWInterfaceBase {
  /** A robot is connected and usable. */
  connected = false;
  connecting = false;
  scanning = false;
  checkingDeviceFirmware = false;
  updatingDevice = false;
  gettingBootloader = false;
  locatingDevice = false;

  FWUpdateProgressCB?: (fraction: number) => void;
  resolveFWUpdatePromise?: (code: UpdateResultCodes) => void;
  BLUpdateProgressCB?: (fraction: number) => void;
  resolveBLUpdatePromise?: (code: UpdateResultCodes) => void;
  connectionResolver?: (connected: boolean) => void;
  disconnectionResolver?: (disconnected: boolean) => void;

  discoveredDevices: DiscoveredRobot[] = [];
  connectionTargetDevice?: DiscoveredRobot;
  targetDevice?: TargetDevice;

  /** Fractions of the running update, as the progress dialogs take them. */
  readonly onUpdateProgressEvent = new DispatcherEvent<number>();
  /** A tablet app has begun an update by itself; the promise tells how it ends. */
  readonly onHostUpdateEvent = new DispatcherEvent<{ kind: UpdateKind; ended: Promise<UpdateResultCodes> }>();
  readonly firmwareUpdateMessage = this.getFWUpdateMessages();
  updateTimeoutTimer?: ReturnType<typeof setTimeout>;
  updateTimeoutTimerCallback?: () => void;
  private updateTimeout = 15_000;

  private newestFirmware?: OrvaneVersion;
  private newestBootloader?: OrvaneVersion;
  private status?: SmallRobotStatus;
  private sensors?: SensorRecord;
  private ports: PortRecord[] = [];
  private silenceTimer?: ReturnType<typeof setTimeout>;

  override readonly deviceName = 'Robot';

  abstract executeScriptCommand(command: string): Promise<boolean>;
  abstract executeScriptCommands(commands: readonly string[]): Promise<boolean>;
  abstract stopScriptEngine(): Promise<void>;
  abstract setConfigPreset(preset: number): Promise<boolean>;
  abstract setConfigForPort(
    port: number,
    deviceType: number,
    flags: number,
    limitPct?: number,
    limitMax?: number,
  ): Promise<boolean>;
  abstract setEyeSensorMode(mode: number): Promise<boolean>;
  abstract clearPortEvents(port: number): Promise<boolean>;
  abstract sendControllerButton(
    command: string,
    buttonID: orvaneButtonValues,
    whenPressed?: boolean,
  ): Promise<boolean>;
  abstract sendControllerJoystickPreset(
    newType: orvaneDriveStickType,
    driveSensi?: number,
    turnSensi?: number,
  ): Promise<boolean>;
  abstract sendControllerValues(
    leftX: number,
    leftY: number,
    rightX: number,
    rightY: number,
    buttons: Partial<Record<orvaneButtonValues, boolean>>,
  ): Promise<boolean>;
  abstract saveControllerConfig(): Promise<boolean>;
  abstract override setFirmwareChannel(channel: NimbrelFirmwareChannelType): Promise<void>;
  /** The newest versions; nothing when they are not known. */
  abstract getOnlineFWVersion(deviceType: OrvaneDeviceType): Promise<OrvaneVersion | undefined>;
  abstract getOnlineBLVersion(deviceType: OrvaneDeviceType): Promise<OrvaneVersion | undefined>;
  abstract openConnectionToRobot(serial: string): Promise<boolean>;
  abstract enableSleep(): Promise<void>;
  abstract disableSleep(): Promise<void>;
  abstract override get connectionStateBLE(): DeviceConnectionState;

  protected abstract readonly deviceType: OrvaneDeviceType;
  protected abstract _openConnection(): Promise<boolean>;
  protected abstract _closeConnection(): Promise<void>;
  /** Starts the transfer of the newest image. Its end arrives through the two update-complete handlers. */
  protected abstract _startUpdate(kind: UpdateKind): Promise<void>;
  protected abstract _cancelUpdate(): void;
  protected abstract _locateDevice(durationMs: number): Promise<void>;

  /** In a browser this shows the list of robots, which works only inside a click: nothing may be waited for before it. */
  override async openConnection(method?: OrvaneConnectionMethod): Promise<boolean> {
    this.refuseOtherMethods(method);
    // A search ends with letting go of the robot, which its update would not survive.
    if (this.updatingDevice) throw new ConnectionFailedError('robot.isUpdating');
    this.discoveredDevices = [];
    this.targetDevice = undefined;
    this.connected = false;
    this.scanning = true;
    this.triggerConnectionStateChange();
    this.resetStatusValues();
    return this._openConnection();
  }

  override async closeConnection(method?: OrvaneConnectionMethod): Promise<undefined> {
    this.refuseOtherMethods(method);
    this.discoveredDevices = [];
    this.connectionTargetDevice = undefined;
    this.targetDevice = undefined;
    this.connected = false;
    this.connecting = false;
    this.scanning = false;
    // The link is let go first, so that the state which is announced already says so.
    const closed = this._closeConnection();
    this.endUpdates(UpdateResultCodes.DISCONNECT);
    // Remembered, so that the next connection counts as a change.
    this.lastBLEConnectionState = this.connectionStateBLE;
    this.triggerConnectionStateChange();
    await closed;
  }

  private refuseOtherMethods(method?: OrvaneConnectionMethod): void {
    if (method === undefined || method === OrvaneConnectionMethod.BLE) return;
    log.warn('unsupported connection method', OrvaneConnectionMethod[method]);
    throw new OperationNotSupportedError(`connection over ${OrvaneConnectionMethod[method]}`);
  }

  override get connectionState(): DeviceConnectionState {
    const state = this.connectionStateBLE;
    // The link is up a moment before the robot has said who it is.
    return state === DeviceConnectionState.Connected && !this.connected
      ? DeviceConnectionState.Connecting
      : state;
  }

  override isBrainConnected(): boolean {
    return this.connected;
  }

  override getRobotInfo(): RobotInfo | undefined {
    const device = this.targetDevice;
    if (!device) return undefined;
    return {
      ...device,
      team: '',
      deviceType: this.deviceType,
      connectionMethod: OrvaneConnectionMethod.BLE,
      brainConnected: this.connected,
      robotNeedsFirmwareUpdate: updateNeed(this.newestFirmware, device.robotFirmwareVersion),
      robotNeedsBootloaderUpdate: updateNeed(this.newestBootloader, device.robotBootloaderVersion),
      battery: this.status?.battery ?? -1,
      batteryLow: this.status?.batteryLow ?? false,
    };
  }

  getRobotScanList(): readonly DiscoveredRobot[] {
    return this.discoveredDevices;
  }

  /** The robot runs only the small program that takes updates. */
  get isBootloadMode(): boolean {
    const mode = this.targetDevice?.mode;
    return mode === OrvaneDeviceMode.UPDATE || mode === OrvaneDeviceMode.DFU;
  }

  async getCurrentFirmware(): Promise<OrvaneVersion | undefined> {
    const info = this.getRobotInfo();
    return this.isBootloadMode ? info?.robotBootloaderVersion : info?.robotFirmwareVersion;
  }

  override canUpdateFirmware(): boolean {
    const isFree = this.connected && !this.updatingDevice;
    return (
      isFree &&
      this.targetDevice?.canUpdate === true &&
      (this.newestFirmware ?? this.newestBootloader) !== undefined
    );
  }

  protected override announceRobotInfo(info: RobotInfo): void {
    super.announceRobotInfo(info);
    GlobalEventSystem.fireEvent('HWInterface.BLEBrainInfoUpdate', info);
  }

  protected _deviceTypeToProductType(deviceType: OrvaneDeviceType): OrvaneProductTypes | undefined {
    return productTypes[deviceType];
  }

  /** Checking, updating and locating exclude one another. */
  canDoWork(requireConnected = true): boolean {
    const obstacles: [boolean, string][] = [
      [requireConnected && !this.connected, 'not connected to device'],
      [this.checkingDeviceFirmware, 'already checking a device'],
      [this.updatingDevice, 'already updating a device'],
      [this.locatingDevice, 'already locating a device'],
    ];
    const obstacle = obstacles.find(([isThere]) => isThere);
    if (obstacle) log.warn(obstacle[1]);
    return !obstacle;
  }

  onPelloDibbitBLEDeviceDiscovered(
    name: string,
    serial: string,
    productType: OrvaneProductTypes,
    mode: OrvaneDeviceMode,
    version: string,
    signal: number,
    battery: number,
    canUpdate: boolean,
  ): void {
    const found = { name, serial, productType, mode, version, signal, battery, canUpdate };
    const index = this.discoveredDevices.findIndex((device) => device.serial === serial);
    if (index < 0) this.discoveredDevices.push(found);
    else this.discoveredDevices[index] = found;
    this.announceDeviceList();
  }

  onPelloDibbitBLEDeviceLost(serial: string): void {
    const index = this.discoveredDevices.findIndex((device) => device.serial === serial);
    if (index >= 0) this.discoveredDevices.splice(index, 1);
    this.announceDeviceList();
  }

  private announceDeviceList(): void {
    GlobalEventSystem.fireEvent('HWInterface.DeviceListUpdate', this.discoveredDevices);
  }

  onPelloDibbitBLEDeviceConnected(
    name: string,
    serial: string,
    version: string,
    mode: OrvaneDeviceMode,
    canUpdate = true,
    bootloaderVersion?: string,
  ): void {
    this.connected = true;
    this.connecting = false;
    this.scanning = false;
    this.resetStatusValues();
    this.targetDevice = {
      name,
      serial,
      mode,
      canUpdate,
      robotFirmwareVersion: OrvaneVersion.fromString(version),
      robotBootloaderVersion: bootloaderVersion ? OrvaneVersion.fromString(bootloaderVersion) : undefined,
    };
    this.connectionResolver?.(true);
    this.connectionResolver = undefined;
    this.lastBLEConnectionState = this.connectionStateBLE;
    this.triggerConnectionStateChange();
    this.triggerRobotInfoUpdate();
    void this.checkAndUpdateDevice();
  }

  /** The robot runs again after an update of its bootloader. */
  onPelloDibbitBLEDeviceBLUpdated(
    name: string,
    _serial: string,
    version: string,
    mode: OrvaneDeviceMode,
    _canUpdate: boolean,
  ): void {
    this.resetStatusValues();
    if (this.targetDevice) {
      this.targetDevice = {
        ...this.targetDevice,
        name,
        mode,
        robotBootloaderVersion: OrvaneVersion.fromString(version),
      };
    }
    this.triggerBLEConnectionStateChange();
    this.triggerRobotInfoUpdate();
  }

  /**
   * Compares the robot with the newest versions and announces the result, on which the window offers the update; a
   * tablet app begins it by itself. It asks in the background: a slow content server never keeps a robot from being used.
   */
  async checkAndUpdateDevice(): Promise<void> {
    const device = this.targetDevice;
    const [firmware, bootloader] = await Promise.allSettled([
      this.getOnlineFWVersion(this.deviceType),
      this.getOnlineBLVersion(this.deviceType),
    ]);
    if (device !== this.targetDevice) return;
    this.newestFirmware = firmware.status === 'fulfilled' ? firmware.value : undefined;
    this.newestBootloader = bootloader.status === 'fulfilled' ? bootloader.value : undefined;
    if (this.newestFirmware ?? this.newestBootloader) this.triggerRobotInfoUpdate();
  }

  /** The robot's report, from either link. */
  onPelloDibbitBLEStatusUpdate(status: Omit<SmallRobotStatus, 'ports' | 'sensors'>): void {
    this.status = { ...status, ports: this.ports, sensors: this.sensors };
    this.awaitReport();
    GlobalEventSystem.fireEvent('HWInterface.PelloStatusUpdate', this.status);
    for (const port of this.ports) if (port) port.bumperPressed = false;
  }

  /** Counts second by second: a page that was held up for a while has not heard the reports that wait for it. */
  private awaitReport(secondsLeft = silentSeconds): void {
    clearTimeout(this.silenceTimer);
    if (this.connectionState !== DeviceConnectionState.Connected || this.isBootloadMode) return;
    if (secondsLeft > 0) {
      this.silenceTimer = setTimeout(() => this.awaitReport(secondsLeft - 1), 1000);
      return;
    }
    log.warn('the robot has fallen silent');
    // It may still hear.
    this.stopScriptEngine().catch((error) => log.info('the silent robot was not stopped', error));
    void this.closeConnection();
  }

  /** Readings go out with the status report that follows them. */
  onPelloDibbitBLESensorUpdate(record: SensorRecord): void {
    this.sensors = record;
  }

  onPelloDibbitBLEPortUpdate(port: number, record: PortRecord): void {
    const wasPressed = this.ports[port]?.bumperPressed ?? false;
    this.ports[port] = { ...record, bumperPressed: record.bumperPressed || wasPressed };
  }

  protected resetStatusValues(): void {
    clearTimeout(this.silenceTimer);
    this.status = undefined;
    this.sensors = undefined;
    this.ports = [];
  }

  /**
   * Installs the newest firmware and answers how it ended. The promise fails only when the update could not begin.
   * Listeners of `onUpdateProgressEvent` hear the same fractions.
   */
  override updateFirmware(report?: ReportUpdate): Promise<UpdateResultCodes> {
    return this.runUpdate('firmware', report);
  }

  updateBootloader(report?: ReportUpdate): Promise<UpdateResultCodes> {
    return this.runUpdate('bootloader', report);
  }

  /** What people read while each kind of update runs: text keys. */
  protected getFWUpdateMessages(): Record<UpdateKind, string> {
    return { firmware: 'Updating the robot', bootloader: 'robot.updatingBootloader' };
  }

  private async runUpdate(kind: UpdateKind, report?: ReportUpdate): Promise<UpdateResultCodes> {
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
    this[kind === 'firmware' ? 'FWUpdateProgressCB' : 'BLUpdateProgressCB'] = (percent) =>
      report?.({ state: 0, percent, msg: this.firmwareUpdateMessage[kind] });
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
      return await ended;
    } finally {
      this.clearUpdate();
    }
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
  }

  private clearUpdate(): void {
    if (!this.updatingDevice) return;
    clearTimeout(this.updateTimeoutTimer);
    this.updateTimeoutTimer = undefined;
    this.updateTimeoutTimerCallback = undefined;
    this.FWUpdateProgressCB = undefined;
    this.BLUpdateProgressCB = undefined;
    this.resolveFWUpdatePromise = undefined;
    this.resolveBLUpdatePromise = undefined;
    this.updatingDevice = false;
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

  /** Makes the robot show itself, so that people see which one is connected. */
  async locateDevice(durationMs = 3000): Promise<void> {
    if (!this.canDoWork()) return;
    this.locatingDevice = true;
    try {
      await this._locateDevice(durationMs);
    } finally {
      this.locatingDevice = false;
    }
  }
}
