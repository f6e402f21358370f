import type { DetectedObject } from '@pelmora/device-vocabulary';
import type { AIVisionSerialInterface } from '@pelmora/robot-config/AIVisionUtility';
import { EventTable } from '../eventTable';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { asText, getLogger, type Logger, type LoggerLevel, LoggerLevels, type LoggerMethod } from '../logger';
import type { TextKey } from '../textKeys';
import type {
  CompileResult,
  DownloadArguments,
  DownloadProgress,
  DownloadResult,
  ProgramArguments,
  ProgramOptions,
} from './types/Download';
import type { AskReconnect, ReportUpdate } from './types/FirmwareUpdate';
import {
  DeviceConnectionState,
  type NimbrelFirmwareChannelType,
  type OrvaneConnectionMethod,
  type UpdateResultCodes,
} from './types/HWEnums';
import { OperationNotSupportedError } from './types/HWErrors';
import type { OrvaneVersion } from './types/OrvaneVersion';
import type { RobotInfo } from './types/RobotInfo';
import type { OrvaneSerialDeviceConnectionStates } from './types/SerialDeviceEnums';

const log = getLogger('HWInterfaceBase');

export type HWInterfaceEvents = {
  connectionStateChange: [state: DeviceConnectionState];
  connectionStateChangeUserPort: [state: DeviceConnectionState];
  deviceConnected: [];
  deviceDisconnected: [];
};

/** `overall` is made of the others; `serialPort` tells more of a cable than `cable` does. */
type ToldState = 'overall' | 'cable' | 'bluetooth' | 'serialPort' | 'console';

export const notSupported = (operation: string): Promise<never> =>
  Promise.reject(new OperationNotSupportedError(operation));

/**
 * The one object through which the program reaches its robot. This base turns the states of the links into one overall
 * state and announces it. Each product line overrides what its robot can do; everything else is refused.
 */
export abstract class HWInterfaceBase {
  /** The camera that is built into the robot, where this link reaches it. */
  readonly AIVisionPort?: AIVisionSerialInterface;
  protected readonly eventCallbacks = new EventTable<HWInterfaceEvents>(log);
  /** What was last told of each link. */
  private readonly told = new Map<ToldState, number>();

  /** Recent lines of the device layer's logger, oldest first, for support reports. */
  readonly lowLevelLogLines: string[] = [];
  protected lowLevelLogMaxLineLimit = 1000;
  protected lowLevelLogLevel: LoggerLevel = LoggerLevels.WARN;
  protected isLowLevelLoggerBound = false;

  /** The word for this line's device: a translation key. */
  readonly deviceName: TextKey = 'Brain';

  abstract get connectionState(): DeviceConnectionState;
  get connectionStateUSB(): DeviceConnectionState {
    return DeviceConnectionState.Disconnected;
  }
  get connectionStateBLE(): DeviceConnectionState {
    return DeviceConnectionState.Disconnected;
  }
  get connectionStateUserPort(): DeviceConnectionState {
    return DeviceConnectionState.Disconnected;
  }
  /** The controller has a second port for its console, and a person has to choose that one too. */
  get needsUserPort(): boolean {
    return false;
  }
  getConnectionStateUserPort(): DeviceConnectionState {
    return this.connectionStateUserPort;
  }

  abstract getRobotInfo(): RobotInfo | undefined;
  abstract isBrainConnected(): boolean;
  canUpdateFirmware(): boolean {
    return false;
  }
  getHardwareInfo(): Promise<object | null> {
    return Promise.resolve(null);
  }

  /** Answers false when the person chose no device. */
  openConnection(_method?: OrvaneConnectionMethod): Promise<boolean> {
    return notSupported('openConnection');
  }
  closeConnection(_method?: OrvaneConnectionMethod): Promise<boolean | undefined> {
    return notSupported('closeConnection');
  }
  /** Opens a port that was granted earlier, without asking. */
  openEstablishedConnection(_method?: OrvaneConnectionMethod): Promise<true | undefined> {
    return notSupported('openEstablishedConnection');
  }
  openConnectionUserPort(_method?: OrvaneConnectionMethod): Promise<boolean> {
    return notSupported('openConnectionUserPort');
  }
  closeConnectionUserPort(_method?: OrvaneConnectionMethod): Promise<boolean> {
    return notSupported('closeConnectionUserPort');
  }
  sendDataUserPort(_text: string): Promise<void> {
    return notSupported('sendDataUserPort');
  }
  /** The four digits that a locked brain shows on its screen. False is a refusal; a host app may answer anything else. */
  unlockBrain(_lockCode: string): Promise<unknown> {
    return notSupported('unlockBrain');
  }
  setBrainName(_name: string): Promise<void> {
    return notSupported('setBrainName');
  }
  setTeamNumber(_team: string): Promise<void> {
    return notSupported('setTeamNumber');
  }
  runInitialCheck(_language: string): Promise<null> {
    return notSupported('runInitialCheck');
  }
  /** False says that nothing has started; a host app may answer anything else. */
  play(_slot: number): Promise<unknown> {
    return notSupported('play');
  }
  stop(): Promise<boolean> {
    return notSupported('stop');
  }
  /** What the robot's own camera sees just now; null when it does not tell. */
  grabDetectedObjects(): Promise<DetectedObject[] | null> {
    return notSupported('grabDetectedObjects');
  }

  compileProject(
    ..._program: [...ProgramArguments, options?: ProgramOptions]
  ): Promise<CompileResult | undefined> {
    return notSupported('compileProject');
  }
  downloadProject(..._program: DownloadArguments): Promise<DownloadResult> {
    return notSupported('downloadProject');
  }
  downloadProjectAndRun(..._program: DownloadArguments): Promise<DownloadResult> {
    return notSupported('downloadProjectAndRun');
  }

  setFirmwareChannel(_channel: NimbrelFirmwareChannelType, _skipChecks?: boolean): Promise<void> {
    return notSupported('setFirmwareChannel');
  }
  /** The newest version that the content server has; nothing when that is not known. */
  getServerFirmwareVersion(): Promise<OrvaneVersion | null> {
    return notSupported('getServerFirmwareVersion');
  }
  /** Installs the newest firmware. It has gone well only when it answers SUCCESS. */
  updateFirmware(_report?: ReportUpdate, _ask?: AskReconnect): Promise<UpdateResultCodes> {
    return notSupported('updateFirmware');
  }
  /** The same for a handheld controller. `force` also installs what it has already. */
  updateControllerFirmware(
    _report?: ReportUpdate,
    _ask?: AskReconnect,
    _force?: boolean,
  ): Promise<UpdateResultCodes> {
    return notSupported('updateControllerFirmware');
  }
  forcePythonVMDownload(_progress?: (record: DownloadProgress) => void): Promise<boolean> {
    return notSupported('forcePythonVMDownload');
  }

  on<Name extends keyof HWInterfaceEvents>(
    name: Name,
    callback: (...args: HWInterfaceEvents[Name]) => void,
  ): void {
    this.eventCallbacks.on(name, callback);
  }
  off<Name extends keyof HWInterfaceEvents>(
    name: Name,
    callback: (...args: HWInterfaceEvents[Name]) => void,
  ): void {
    this.eventCallbacks.off(name, callback);
  }
  fireEvent<Name extends keyof HWInterfaceEvents>(name: Name, ...args: HWInterfaceEvents[Name]): void {
    log.debug('fire event', name, ...args);
    this.eventCallbacks.fireEvent(name, ...args);
  }

  /** Whether this differs from what was last told of the link. It counts as told from now on. */
  protected isNews(
    of: ToldState,
    state: DeviceConnectionState | OrvaneSerialDeviceConnectionStates,
  ): boolean {
    const isNew = state !== (this.told.get(of) ?? DeviceConnectionState.Disconnected);
    this.told.set(of, state);
    return isNew;
  }

  /** Announces the overall state each time; the hooks run only when it has become another. */
  triggerConnectionStateChange(): void {
    const state = this.connectionState;
    log.debug('connection state:', DeviceConnectionState[state]);
    const isNew = this.isNews('overall', state);
    this.fireEvent('connectionStateChange', state);
    GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', state);
    if (isNew && state === DeviceConnectionState.Connected) this.onDeviceConnected();
    if (isNew && state === DeviceConnectionState.Disconnected) this.onDeviceDisconnected();
  }

  triggerUSBConnectionStateChange(): void {
    if (!this.isNews('cable', this.connectionStateUSB)) return;
    this.triggerConnectionStateChange();
    this.triggerRobotInfoUpdate();
  }

  triggerBLEConnectionStateChange(): void {
    if (this.isNews('bluetooth', this.connectionStateBLE)) this.onBluetoothNews();
  }
  protected onBluetoothNews(): void {
    this.triggerConnectionStateChange();
  }

  triggerConnectionUpdateUserPort(): void {
    const state = this.connectionStateUserPort;
    this.fireEvent('connectionStateChangeUserPort', state);
    GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChangeUserPort', state);
  }

  triggerRobotInfoUpdate(): void {
    let info: RobotInfo | undefined;
    try {
      info = this.getRobotInfo();
    } catch {
      // A link that is just going down may not be able to tell any more.
    }
    if (info) this.announceRobotInfo(info);
    else log.debug('no robot information to announce');
  }

  protected announceRobotInfo(info: RobotInfo): void {
    GlobalEventSystem.fireEvent('HWInterface.BrainInfoUpdated', info);
  }

  protected onDeviceConnected(): void {
    this.fireEvent('deviceConnected');
  }
  protected onDeviceDisconnected(): void {
    this.fireEvent('deviceDisconnected');
  }

  /** The device layer's own logger, if it has one. */
  protected getLowLevelLogger(): Logger | undefined {
    return undefined;
  }

  /** The lowest level that the bound logger still prints to the browser's console, by name or number. */
  setLowLevelLogLevel(level: keyof typeof LoggerLevels | number): void {
    const value = typeof level === 'string' ? LoggerLevels[level] : level;
    if (!Object.values(LoggerLevels).includes(value as LoggerLevel)) {
      throw new RangeError(`setLowLevelLogLevel() called with invalid level: ${level}`);
    }
    this.lowLevelLogLevel = value as LoggerLevel;
  }

  addToLowLevelLog(
    methodName: string,
    loggerName: string,
    _logLevel: LoggerLevel,
    logEntry?: readonly unknown[],
  ): void {
    if (!logEntry) return;
    try {
      const text = logEntry.map(asText).join(' ');
      if (this.lowLevelLogLines.length >= this.lowLevelLogMaxLineLimit) this.lowLevelLogLines.shift();
      this.lowLevelLogLines.push(`[${new Date().toISOString()}] ${methodName} (${loggerName}): ${text}`);
    } catch (error) {
      log.error('error collecting logs', error);
    }
  }

  /** From now on every message of the device layer reaches the ring, whatever the console shows. */
  protected bindLowLevelLogger(): void {
    if (this.isLowLevelLoggerBound) {
      log.warn('the low-level logger has already been bound');
      return;
    }
    const logger = this.getLowLevelLogger();
    if (!logger) {
      log.warn('no logger to bind');
      return;
    }
    const print = logger.methodFactory;
    logger.methodFactory = (method, level, name) => {
      const output = print(method, level, name);
      return (...values) => {
        this.addToLowLevelLog(method, name, level, values);
        if (LoggerLevels[method.toUpperCase() as Uppercase<LoggerMethod>] < this.lowLevelLogLevel) return;
        try {
          output(...values);
        } catch {
          // A line that cannot be printed must not break the request that wrote it.
        }
      };
    };
    logger.setLevel(LoggerLevels.DEBUG);
    this.isLowLevelLoggerBound = true;
  }
}
