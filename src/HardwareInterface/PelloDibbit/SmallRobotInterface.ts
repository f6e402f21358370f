import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import { settings } from '../../settings';
import { targetIsPello } from '../../targetPlatform';
import { HWInterfaceBase } from '../HWInterfaceBase';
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
import { ConnectionFailedError, NoBrainConnectedError, OperationNotSupportedError } from '../types/HWErrors';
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

/** A robot reports many times a second. One that is silent for so many seconds is lost, whatever its link says. */
const silentSeconds = 4;

const productTypes: Partial<Record<OrvaneDeviceType, OrvaneProductTypes>> = {
  [OrvaneDeviceType.ORVANEDIBBIT]: OrvaneProductTypes.Orvane_Dibbit_Nubbin,
  [OrvaneDeviceType.ORVANEPELLO]: OrvaneProductTypes.ORVANE_PELLO,
};

/** Whether the robot has an older version than the newest one known. A version of zeros is unknown. */
const updateNeed = (newest: OrvaneVersion | undefined, installed: OrvaneVersion | undefined) => {
  if (!newest || !installed || installed.toInternalString() === '0.0.0.b0') return UpdateNeededOptions.Unsure;
  return newest.compare(installed) > 0 ? UpdateNeededOptions.NeedsUpdate : UpdateNeededOptions.UpToDate;
};

/** The link to a small robot, its record and its reports. Every change is announced. */
export abstract class SmallRobotInterface extends HWInterfaceBase {
  /** A robot is connected and usable. */
  connected = false;
  connecting = false;
  scanning = false;
  updatingDevice = false;
  locatingDevice = false;

  /** Over when the robot has been told to rest, since the app goes into the background. The link closes after that. */
  lastWords?: Promise<unknown>;

  connectionResolver?: (connected: boolean) => void;
  disconnectionResolver?: (disconnected: boolean) => void;

  discoveredDevices: DiscoveredRobot[] = [];
  connectionTargetDevice?: DiscoveredRobot;
  targetDevice?: TargetDevice;

  private newestFirmware?: OrvaneVersion;
  private newestBootloader?: OrvaneVersion;
  private status?: SmallRobotStatus;
  private sensors?: SensorRecord;
  private ports: PortRecord[] = [];
  private silenceTimer?: ReturnType<typeof setTimeout>;

  override readonly deviceName = 'Robot';
  /** Which robots this line looks for. */
  protected readonly deviceType = targetIsPello
    ? OrvaneDeviceType.ORVANEPELLO
    : OrvaneDeviceType.ORVANEDIBBIT;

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
    buttons: readonly boolean[],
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

  protected abstract _openConnection(): Promise<boolean>;
  protected abstract _closeConnection(): Promise<void>;
  protected abstract endUpdates(code: UpdateResultCodes): void;
  protected abstract _locateDevice(durationMs: number): Promise<void>;

  /** In a browser this shows the list of robots, which works only inside a click: await nothing before it. */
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
    this.isNews('bluetooth', this.connectionStateBLE);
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
      robotNeedsFirmwareUpdate: this.isBootloadMode
        ? UpdateNeededOptions.NeedsUpdate
        : updateNeed(this.newestFirmware, device.robotFirmwareVersion),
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
    return isFree && this.targetDevice?.canUpdate === true && settings.contentServer !== '';
  }

  protected override announceRobotInfo(info: RobotInfo): void {
    super.announceRobotInfo(info);
    GlobalEventSystem.fireEvent('HWInterface.BLEBrainInfoUpdate', info);
  }

  protected _deviceTypeToProductType(deviceType: OrvaneDeviceType): OrvaneProductTypes | undefined {
    return productTypes[deviceType];
  }

  /** The other small robot speaks the same language, but has other parts. */
  protected isOtherProduct(productType: OrvaneProductTypes): boolean {
    const isSmallRobot = Object.values(productTypes).includes(productType);
    return isSmallRobot && productType !== this._deviceTypeToProductType(this.deviceType);
  }

  protected requireRobot(): void {
    if (!this.connected) throw new NoBrainConnectedError();
  }

  /** Updating and locating exclude one another. */
  canDoWork(requireConnected = true): boolean {
    const obstacles: [boolean, string][] = [
      [requireConnected && !this.connected, 'not connected to device'],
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
    if (this.isOtherProduct(productType)) return;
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
    this.isNews('bluetooth', this.connectionStateBLE);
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
