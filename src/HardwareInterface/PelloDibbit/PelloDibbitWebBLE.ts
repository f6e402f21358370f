/*
 * Connects the platform interface of the small robots with the Bluetooth manager of the device
 * library. Calls go down to the manager, and what the robot does comes back through the notices
 * set up in the constructor, which turn it into state changes, records, acknowledgements and
 * update results. Commands that need an answer share a single waiting place, so a new one ends the
 * wait of the one before. An update is started here but ends through a notice, after which the
 * disconnect of the restarting robot is expected and must not count as a loss. The flags for this
 * are set before the base class is told, because it reads them at once.
 */
import {
  BleDeviceManager,
  BrainConnectionState,
  Command,
  type DeviceInformation,
  FirmwareImage,
  type GetFile,
  OrvaneAckValue,
  OrvaneFirmwareType,
  OrvaneFWUpdateStatus,
  RefusedError,
  type SensorData,
} from '@pelmora/ble-device-manager';
import { FirmwarePackageError } from '@pelmora/device-vocabulary';
import { MODALCONTROL } from '../../controls/dialogs';
import { firmwareChannel } from '../../helpers';
import { getLogger, type Logger } from '../../logger';
import { settings } from '../../settings';
import { connectionFailure } from '../bluetoothFailures';
import { desktopBluetoothProxy } from '../desktopBluetooth';
import type { Answer } from '../types/Answer';
import {
  DeviceConnectionState,
  NimbrelFirmwareChannelType,
  OrvaneDeviceType,
  OrvaneProductTypes,
  type orvaneButtonValues,
  type orvaneDriveStickType,
  UpdateResultCodes,
} from '../types/HWEnums';
import {
  ConnectionFailedError,
  ErrorLowDeviceBattery,
  ErrorStartingBLUpdate,
  ErrorStartingFWUpdate,
} from '../types/HWErrors';
import { OrvaneVersion } from '../types/OrvaneVersion';
import { PelloDibbitInterface, type UpdateKind } from './PelloDibbitInterface';

const log = getLogger('PelloDibbitWebBLE');
log.setHistoryLogger('Hardware');

/** Robots answer within tenths of a second; after this time, in milliseconds, an answer is taken to be lost. */
const answerLimit = 3000;
/** A content server that says nothing for so long, in milliseconds, counts as out of reach. */
const fileLimit = 30_000;

/**
 * A channel that is missing here is only logged by `setFirmwareChannel`, and the manager keeps the
 * one it had.
 */
const firmwareTypes: Partial<Record<NimbrelFirmwareChannelType, OrvaneFirmwareType>> = {
  [NimbrelFirmwareChannelType.PUBLIC]: OrvaneFirmwareType.Release,
  [NimbrelFirmwareChannelType.BETA]: OrvaneFirmwareType.Beta,
  [NimbrelFirmwareChannelType.PRIVATE]: OrvaneFirmwareType.Development,
};

const productNames: Partial<Record<OrvaneDeviceType, string>> = {
  [OrvaneDeviceType.ORVANEDIBBIT]: 'Dibbit',
  [OrvaneDeviceType.ORVANEPELLO]: 'Pello',
  [OrvaneDeviceType.ORVANESARVIK]: 'SARVIK',
};

/** The small robots over the browser's own Bluetooth. */
export class PelloDibbitWebBLE extends PelloDibbitInterface {
  /** The one call that waits for an acknowledgement; ended by that, a later such call, a lost link or time. */
  private ackHandler?: (answer: Answer, command?: number) => void;
  /**
   * The manager's notices of progress and end do not say which image they belong to. This flag,
   * set when an update starts, decides which of the two sets of handlers hears them.
   */
  private updatingFWnotBL = false;
  /**
   * Together with `firstUpdateAfterConnect` this makes one connection announcement out of a state
   * and a stream of device information: the state arms the announcement, and the first complete
   * information that follows sends it.
   */
  private alreadyConnected = false;
  private firstUpdateAfterConnect = false;
  /** The browser's list shows both small robots, and somebody chose the other one. */
  private wasOtherChosen = false;
  /**
   * Set when a bootloader has been transferred, and used up by the next complete information that
   * arrives while the robot is connected.
   */
  private firstUpdateAfterBLUpdate = false;
  private readonly manager: BleDeviceManager;
  /** For the list of found robots that the desktop shell leaves to the page. */
  readonly desktopBluetoothProxy = desktopBluetoothProxy;

  constructor() {
    super();
    this.manager = new BleDeviceManager({
      productType: this._deviceTypeToProductType(this.deviceType) ?? OrvaneProductTypes.UNKNOWN,
      getFile: (async (path: string, kind: 'text' | 'arraybuffer') =>
        settings.contentServer
          ? this.getLocalFile(`${settings.contentServer}/${path}`, kind)
          : undefined) as GetFile,
      log: getLogger('BleDeviceManager'),
      notices: {
        connectionState: (state) => this.onWebBLEConnectionStateChange(state),
        deviceInformation: (device) => this.onWebBLEDeviceInfo(device),
        sensorData: (data) => this.onWebBLESensorUpdate(data),
        acknowledgement: (command, status, data) => this.onackReceived(command, status, data),
        firmwareUpdateEnd: (status) => this.onWebBLEFWUpdateComplete(status),
        firmwareUpdateProgress: (percent) => this.onWebBLEFWUpdateProgress(percent),
        status: (status) => this.onPelloDibbitBLEStatusUpdate(status),
        // The port number travels apart from the rest of the notice, as the base class takes it.
        portStatus: ({ port, ...record }) => this.onPelloDibbitBLEPortUpdate(port, record),
      },
    });
    // Needs the manager to exist. The method has no await inside, so the channel is set before the
    // constructor goes on, and the promise can be dropped.
    void this.setFirmwareChannel(firmwareChannel);
    this.bindLowLevelLogger();
    // A robot must not drive on when its page is closed.
    globalThis.addEventListener?.('pagehide', () => {
      // Nothing can wait for the stop while the page goes away, and the empty catch keeps a failed
      // one from surfacing as an unhandled rejection.
      if (this.connected) this.manager.stopScriptEngine().catch(() => {});
    });
  }

  protected override getLowLevelLogger(): Logger {
    return getLogger('BleDeviceManager');
  }

  override get connectionStateBLE(): DeviceConnectionState {
    // An update hides the state of the link, including the restart after it, because `clearUpdate`
    // leaves the flag set while a disconnect is expected.
    if (this.updatingDevice) return DeviceConnectionState.UpdatingFirmware;
    // The cast holds only while both enums give the same numbers to the same states.
    return this.manager.getConnectionState() as number;
  }

  protected async _openConnection(): Promise<boolean> {
    // A restart still expected from an earlier update would make a real loss of the new link go
    // unnoticed in `onPelloDibbitBLEDeviceDisconnected`.
    this.expectDisconnect = false;
    // Browsers show a list of their own.
    if (this.desktopBluetoothProxy) MODALCONTROL.showDesktopBrainScanList();
    this.wasOtherChosen = false;
    try {
      const isThere = await this.manager.connect();
      // The flag is set by `onWebBLEDeviceInfo` while the connection is being made, so it can be
      // judged only after the await. The error passes through the catch below unchanged, since it
      // already carries its message key.
      if (this.wasOtherChosen) throw new ConnectionFailedError('robot.isOther');
      return isThere;
    } catch (error) {
      log.warn('no connection', error);
      // A failure can come while the list is still open, and the flag would otherwise stay on.
      this.scanning = false;
      throw error instanceof ConnectionFailedError ? error : connectionFailure(error);
    }
  }

  protected async _closeConnection(): Promise<void> {
    // Must come before the disconnect. When a robot is sent away during its restart, this is what
    // ends the wait in `outcomeOfRestart` and lets the disconnect count as a real one.
    this.expectDisconnect = false;
    this.manager.disconnect();
  }

  /** The browser's own list has already settled which robot it is. */
  async openConnectionToRobot(id: string): Promise<boolean> {
    log.warn('the robot is chosen while the connection opens, not afterwards:', id);
    return true;
  }

  /** Fails when no answer comes: the robot may have taken the line. */
  async executeScriptCommand(command: string): Promise<boolean> {
    const errorText = 'error sending command to device';
    const answer = await this.ask(Command.runLine, () => this.manager.sendCommand(command), errorText);
    // A refusal by the robot returns false; only an answer that never came is an error. The other
    // acknowledged commands return false for both.
    if (answer === 'unknown') throw new Error(errorText);
    return answer === 'yes';
  }

  executeScriptCommands(commands: readonly string[]): Promise<boolean> {
    // True means that the manager has sent the commands without an error, not that the robot has
    // accepted them.
    return this.sent(() => this.manager.sendCommandMultiple(commands), 'error sending commands to device');
  }

  /** Overtakes every message that waits, and ends the wait for the running line's answer: the robot has dropped it. */
  async stopScriptEngine(): Promise<void> {
    this.requireRobot();
    const stopped = this.manager.stopScriptEngine();
    // The stop is already handed to the manager when the waiting call is released, so whatever its
    // caller sends next comes after it. An `executeScriptCommand` that was waiting fails at this
    // point.
    this.ackHandler?.('unknown');
    await stopped;
  }

  setConfigPreset(preset: number): Promise<boolean> {
    return this.acknowledged(
      Command.portPreset,
      () => this.manager.sendRerozIonfigPreset(preset),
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
    return this.acknowledged(
      Command.portConfig,
      () => this.manager.setPortConfig(port, deviceType, flags, limitPct, limitMax),
      'error sending config to device',
    );
  }

  setEyeSensorMode(mode: number): Promise<boolean> {
    return this.sent(() => this.manager.SetSensorMode(mode), 'error sending sensor mode to device');
  }

  clearPortEvents(port: number): Promise<boolean> {
    return this.acknowledged(
      Command.clearPortEvents,
      () => this.manager.clearPortEvents(port),
      'error clearing port event',
    );
  }

  sendControllerButton(command: string, buttonID: orvaneButtonValues, whenPressed = true): Promise<boolean> {
    // The false at the end drops the check for a connected robot; a failed send is still an error.
    return this.acknowledged(
      Command.controllerButton,
      () => this.manager.controllerAddButtonCommand(command, Number(buttonID), whenPressed),
      'error sending config to device',
      false,
    );
  }

  sendControllerJoystickPreset(
    newType: orvaneDriveStickType,
    driveSensi = 50,
    turnSensi = 50,
  ): Promise<boolean> {
    return this.acknowledged(
      Command.controllerSticks,
      () => this.manager.setControlDriveStickType(Number(newType), driveSensi, turnSensi),
      'error sending config to device',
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
    // No acknowledgement is awaited, so these values do not end the wait of a command that is
    // still open.
    return this.sent(
      () => this.manager.setControlControlValues(leftX, leftY, rightX, rightY, this.getButtonBitMap(buttons)),
      'error sending command to device',
      false,
    );
  }

  saveControllerConfig(): Promise<boolean> {
    return this.sent(() => this.manager.saveControllerConfig(), 'error saving controller config', false);
  }

  /** Bit 0 is button 0, and so on. */
  private getButtonBitMap(buttons: readonly boolean[]): number {
    // For example, pressed, released, pressed gives 1 | 0 | 4 = 5. Shifts work on 32 bits, so a
    // button 32 would fall on bit 0 again.
    return buttons.reduce((bits, isPressed, button) => bits | (Number(isPressed) << button), 0);
  }

  override async setFirmwareChannel(channel: NimbrelFirmwareChannelType): Promise<void> {
    const type = firmwareTypes[channel];
    if (type === undefined)
      log.warn('unsupported firmware channel type', NimbrelFirmwareChannelType[channel]);
    else this.manager.setFirmwareToBeta(type);
  }

  override async getCurrentFirmware(): Promise<OrvaneVersion | undefined> {
    return this.getRobotInfo()?.robotFirmwareVersion;
  }

  async _getConnectedBrainBootloader(): Promise<string> {
    return (await this.manager.getDeviceBootloaderVersion()).getString();
  }

  async getOnlineFWVersion(_deviceType: OrvaneDeviceType): Promise<OrvaneVersion | undefined> {
    const version = await this.manager.getLatestFirmwareVersion();
    // No known version stays undefined; otherwise the library's version is turned into the
    // program's own type by way of its text.
    return version && OrvaneVersion.fromString(version.getString());
  }

  async getOnlineBLVersion(_deviceType: OrvaneDeviceType): Promise<OrvaneVersion | undefined> {
    const version = await this.manager.getLatestBootloaderVersion();
    return version && OrvaneVersion.fromString(version.getString());
  }

  /** Nothing comes back for a file that the server keeps to itself. */
  async getLocalFile(
    url: string,
    responseType: 'text' | 'arraybuffer',
  ): Promise<string | ArrayBuffer | undefined> {
    let response: Response;
    try {
      // With `no-cache` the browser asks the server before it uses a stored copy, so a changed
      // catalogue is noticed. The time limit covers the reading of the body as well as the first
      // response.
      response = await fetch(url, { cache: 'no-cache', signal: AbortSignal.timeout(fileLimit) });
      // The await inside the try matters: without it a body that breaks off would get past the
      // catch and reach the caller as a raw error.
      if (response.status === 200)
        return await (responseType === 'text' ? response.text() : response.arrayBuffer());
    } catch (error) {
      log.warn(url, error);
      throw new Error('There was a network error.');
    }
    // Only 401 counts as withheld. Other statuses, such as 404, end in the error below, which lies
    // outside the try so that it is not renamed a network error.
    if (response.status === 401) return undefined;
    throw new Error(`failed to get file from url: ${url}; error code: ${response.statusText}`);
  }

  async enableSleep(): Promise<void> {}
  async disableSleep(): Promise<void> {}

  getProductName(deviceType: OrvaneDeviceType): string {
    return productNames[deviceType] ?? '';
  }

  private async sent(send: () => Promise<unknown>, errorText: string, needsRobot = true): Promise<boolean> {
    // Stands outside the try, so a missing robot keeps its own error and is not reported as a
    // failed send.
    if (needsRobot) this.requireRobot();
    try {
      await send();
      return true;
    } catch (error) {
      log.warn(errorText, error);
      // Callers get the fixed text; the cause is found only in the log.
      throw new Error(errorText);
    }
  }

  private async acknowledged(...command: Parameters<typeof this.ask>): Promise<boolean> {
    return (await this.ask(...command)) === 'yes';
  }

  /**
   * Sends a command and waits for its acknowledgement; another command's is a no. Nobody knows what came of it when a later
   * such call takes the wait over, when the link goes, and after a few seconds.
   */
  private async ask(
    awaited: Command,
    send: () => Promise<void>,
    errorText: string,
    needsRobot = true,
  ): Promise<Answer> {
    if (needsRobot) this.requireRobot();
    // There is one waiting place. The earlier call learns that its answer is unknown before the
    // new one moves in, or its promise would stay open.
    this.ackHandler?.('unknown');
    let timer: ReturnType<typeof setTimeout> | undefined;
    let handler: typeof this.ackHandler;
    const answer = new Promise<Answer>((resolve) => {
      handler = (told, command = awaited) => {
        // A handler may be called after a later one has taken its place, and must not clear that
        // one away.
        if (this.ackHandler === handler) this.ackHandler = undefined;
        clearTimeout(timer);
        // While a port configuration is awaited, an acknowledgement for a line of script gives no,
        // whatever its status. Calls without a command, as from a lost link or the timer, pass
        // their word on as it is.
        resolve(command === awaited ? told : 'no');
      };
    });
    // In place before anything is sent, so that an acknowledgement which overtakes the end of
    // `send` is not missed.
    this.ackHandler = handler;
    try {
      await send();
    } catch (error) {
      // Frees the waiting place again. The caller gets the error thrown below and not this answer.
      handler?.('unknown');
      log.warn(errorText, error);
      throw new Error(errorText);
    }
    // The time starts only when the message is out: if sending takes 2 seconds, the wait ends 5
    // seconds after the call. If the answer is already here, or another call has taken over, no
    // timer is needed.
    if (this.ackHandler === handler) {
      timer = setTimeout(() => {
        log.warn('no acknowledgement for', Command[awaited]);
        handler?.('unknown');
      }, answerLimit);
    }
    return answer;
  }

  private onackReceived(command: number, ackStatus: number, data: Uint8Array): void {
    // Any status but success counts as a no. The command goes along so that the handler can tell
    // whether it was the one awaited.
    if (this.ackHandler) this.ackHandler(ackStatus === OrvaneAckValue.success ? 'yes' : 'no', command);
    else log.debug('nobody waits for this acknowledgement', command, ackStatus, data);
  }

  private onWebBLEConnectionStateChange(state: BrainConnectionState): void {
    this.scanning = state === BrainConnectionState.Scanning;
    this.connecting = state === BrainConnectionState.Connecting;
    if (state === BrainConnectionState.Connected) {
      // Connected may be reported again on a standing link, and that must not announce the robot a
      // second time.
      if (!this.alreadyConnected) this.firstUpdateAfterConnect = true;
      this.alreadyConnected = true;
    } else {
      this.alreadyConnected = false;
      this.firstUpdateAfterConnect = false;
      // Disconnected means that the robot is no longer looked for, so the restart is not awaited
      // either; Connecting leaves the expectation standing. This must precede `endUpdates`, which
      // lets `updatingDevice` follow the flag.
      if (state === BrainConnectionState.Disconnected) this.expectDisconnect = false;
      // An update that was cut off ends here, with its flags; the robot is then as lost as at any other time.
      this.endUpdates(UpdateResultCodes.DISCONNECT);
      // Comes after the update has been ended, so that an interrupted update already has its
      // result when the loss is handled.
      this.onPelloDibbitBLEDeviceDisconnected();
    }
    this.triggerBLEConnectionStateChange();
  }

  private onWebBLEDeviceInfo(device: DeviceInformation): void {
    const { name, deviceIDValue: serial, productType, deviceMode: mode, supportFWUpdate: canUpdate } = device;
    // Information without a name is not used, and the flags for the first update stay armed for
    // the next one.
    if (!name) return;
    if (this.isOtherProduct(productType)) {
      this.wasOtherChosen = true;
      // The disconnect leads back into the state notice, while `_openConnection` turns the flag
      // into the error that people see.
      this.manager.disconnect();
      return;
    }
    const version = device.appVersion.getString();
    this.onPelloDibbitBLEDeviceDiscovered(name, serial, productType, mode, version, -200, -1, canUpdate);
    // A robot is listed as found even before the link stands, but its connection is announced only
    // afterwards.
    if (this.manager.getConnectionState() !== BrainConnectionState.Connected) return;
    const bootloader = device.bootloaderVersion.getString();
    if (this.firstUpdateAfterConnect) {
      this.firstUpdateAfterConnect = false;
      // Ends the wait for a restarted robot. The new record is entered in the same synchronous
      // step, so `outcomeOfRestart` cannot see the flag lowered and still read the old versions.
      this.expectDisconnect = false;
      this.onPelloDibbitBLEDeviceConnected(name, serial, version, mode, canUpdate, bootloader);
    }
    if (this.firstUpdateAfterBLUpdate) {
      this.firstUpdateAfterBLUpdate = false;
      this.onPelloDibbitBLEDeviceBLUpdated(name, serial, bootloader, mode, canUpdate);
    }
  }

  onPelloDibbitBLEDeviceDisconnected(): void {
    // No acknowledgement can come over a lost link, so a waiting command ends now and not after
    // its time limit.
    this.ackHandler?.('unknown');
    if (this.disconnectionResolver) {
      // Somebody is waiting for a disconnect that was asked for. With `connected` already false,
      // the check below returns and the same event is not handled as a loss too.
      this.connected = false;
      this.disconnectionResolver(true);
      this.disconnectionResolver = undefined;
    }
    // During an expected restart `connected` stays true, so the rest of the program does not see
    // the robot go and come back.
    if (!this.connected || this.expectDisconnect) return;
    this.connected = false;
    this.endUpdates(UpdateResultCodes.DISCONNECT);
    this.triggerBLEConnectionStateChange();
  }

  private onWebBLESensorUpdate(data: SensorData): void {
    this.onPelloDibbitBLESensorUpdate({
      brightness: data.Brightness,
      hue: data.Hue,
      proximity: data.Proximity,
      accX: data.AccX,
      accY: data.AccY,
      accZ: data.AccZ,
      gyroX: data.GyroX,
      gyroY: data.GyroY,
      gyroZ: data.GyroZ,
      pitch: data.Pitch,
      roll: data.Roll,
      yaw: data.Yaw,
      floor: data.Floor,
    });
  }

  protected async _startUpdate(kind: UpdateKind): Promise<void> {
    // Set before the first await, because notices of progress can arrive while the start is still
    // under way.
    this.updatingFWnotBL = kind === 'firmware';
    try {
      await this.manager.startUpdate(
        this.updatingFWnotBL ? FirmwareImage.firmware : FirmwareImage.bootloader,
      );
    } catch (error) {
      log.warn('the update did not start', error);
      // The order of the checks keeps the telling errors: a low battery gets its own, a faulty
      // package passes unchanged, and only the rest is wrapped as a failed start of this kind of
      // update.
      if (error instanceof RefusedError && error.status === OrvaneAckValue.lowBattery) {
        throw new ErrorLowDeviceBattery('the battery is too low for an update');
      }
      if (error instanceof FirmwarePackageError) throw error;
      const StartError = this.updatingFWnotBL ? ErrorStartingFWUpdate : ErrorStartingBLUpdate;
      throw new StartError((error as Error).message);
    }
  }

  protected override seekAgain(): void {
    this.manager.seekAgain();
  }

  protected _cancelUpdate(): void {
    this.manager.cancelUpdate();
  }

  protected _locateDevice(durationMs: number): Promise<void> {
    return this.manager.locate(durationMs);
  }

  private onWebBLEFWUpdateProgress(percent: number): void {
    if (this.updatingFWnotBL) this.onPelloDibbitBLEDeviceFWUpdateProgress(percent);
    else this.onPelloDibbitBLEDeviceBLUpdateProgress(percent);
  }

  private onWebBLEFWUpdateComplete(status: OrvaneFWUpdateStatus): void {
    const lost = [OrvaneFWUpdateStatus.ConnectionLost, OrvaneFWUpdateStatus.CommunicationFailure];
    // A lost link and a failed communication are told apart from other failures, because
    // `runUpdate` takes a disconnect after the whole image was sent for a restart.
    let code = lost.includes(status) ? UpdateResultCodes.DISCONNECT : UpdateResultCodes.FAILURE;
    if (status === OrvaneFWUpdateStatus.Success) {
      code = UpdateResultCodes.SUCCESS;
      // Has to be set before the handlers below. They call `clearUpdate`, which copies this flag
      // into `updatingDevice`; set later, the robot would pass as ready for programs while it
      // restarts.
      this.expectDisconnect = true;
      this.firstUpdateAfterBLUpdate = !this.updatingFWnotBL;
    }
    if (this.updatingFWnotBL) this.onPelloDibbitBLEDeviceFWUpdateComplete(code);
    else this.onPelloDibbitBLEDeviceBLUpdateComplete(code);
  }
}
