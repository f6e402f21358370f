import { CDC2_ACK_TYPES, type ReconnectCallback, type UpdateProgress } from '@pelmora/device-link';
import { whyNoRobots } from '@pelmora/host-detection';
import { Mutex } from 'async-mutex';
import { appState } from '../../AppInfo';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger, type Logger } from '../../logger';
import { whyNoPort } from '../serialFailures';
import type { Answer } from '../types/Answer';
import type { DownloadProgress } from '../types/Download';
import type { AskReconnect, ReportUpdate } from '../types/FirmwareUpdate';
import {
  DeviceConnectionState,
  DownloadState,
  type NimbrelFirmwareChannelType,
  OrvaneConnectionMethod,
  OrvaneDeviceType,
  UpdateNeededOptions,
  UpdateResultCodes,
} from '../types/HWEnums';
import { ConnectionFailedError, OperationNotSupportedError } from '../types/HWErrors';
import { OrvaneVersion } from '../types/OrvaneVersion';
import type { RobotInfo } from '../types/RobotInfo';
import { OrvaneSerialDeviceConnectionStates as PortState } from '../types/SerialDeviceEnums';
import type { LineClass, ProgramTransfer } from './DownloadPlatformInterface';
import { type OrvaneSerialDevice, serialDeviceLog } from './OrvaneSerialDevices/OrvaneSerialDevice';
import { programInfo, slotFileName } from './programInfo';

const log = getLogger('OrvaneSerialPlatform');
log.setHistoryLogger('Hardware');

const { Connected, Disconnected } = DeviceConnectionState;
const { USB, BLE } = OrvaneConnectionMethod;
const { NeedsUpdate, UpToDate, Unsure } = UpdateNeededOptions;

/** By the serial device's own word for what is plugged in. Anything else counts as the line's brain. */
const deviceTypes: Record<string, OrvaneDeviceType> = {
  KeldaController: OrvaneDeviceType.OrvaneKelda_Controller,
  TorraController: OrvaneDeviceType.OrvaneTorra_Controller,
  Mibo: OrvaneDeviceType.ORVANEMIBO,
  Mibo2: OrvaneDeviceType.ORVANEMIBO2,
  Mibo2Controller: OrvaneDeviceType.OrvaneMibo2_Controller,
};

/** Back from the arm, the brain is shown again after so many milliseconds: the window has changed over by then. */
const returnFromArm = 250;

/** A device's two ports come onto the bus within so many milliseconds. */
const arrivalOfPorts = 200;

/** Passes on what a device's running program prints. A character may be cut in two between chunks. */
export function announceOutput(device: OrvaneSerialDevice, isHeard = () => true): void {
  const decoder = new TextDecoder();
  device.on('receivedUserData', (bytes) => {
    const text = decoder.decode(bytes, { stream: true });
    if (isHeard()) GlobalEventSystem.fireEvent('HWInterface.TerminalDataUpdate', text);
  });
}

/** Puts a serial device, in the browser or the desktop shell, under a line's platform. The port class must be loaded. */
export function overSerial<Line extends LineClass, Device extends OrvaneSerialDevice>(
  line: Line,
  createDevice: () => Device,
) {
  abstract class SerialPlatform extends line {
    override readonly connectionMethods: readonly OrvaneConnectionMethod[] = [USB];
    readonly _serial = createDevice();
    /** Requests that change the brain's settings run one at a time. Stop never waits for it. */
    protected readonly adminSemaphore = new Mutex();
    private returning: ReturnType<typeof setTimeout> | undefined;
    private arriving: ReturnType<typeof setTimeout> | undefined;

    // biome-ignore lint/suspicious/noExplicitAny: a class that is derived from a parameter must take any arguments
    constructor(...args: any[]) {
      super(...args);
      this._serial.on('connectionStateChange', (state) => this.onSerialStateChange(state));
      this._serial.on('connectionStateChangeUserPort', () => this.onSerialStateChangeUserPort());
      this._serial.on('deviceInfoUpdated', () => {
        if (!this.isUSBConnected) return;
        this.triggerRobotInfoUpdate();
        // A handheld controller has gained or lost its brain, and the console with it.
        this.onSerialStateChangeUserPort();
      });
      this._serial.serialConnection?.on('found', () => {
        clearTimeout(this.arriving);
        this.arriving = setTimeout(() => this.welcome(), arrivalOfPorts);
      });
      announceOutput(this._serial);
      this.bindLowLevelLogger();
    }

    protected override getLowLevelLogger(): Logger {
      return serialDeviceLog;
    }

    /** The device that programs and typed lines go to. */
    protected get device(): OrvaneSerialDevice {
      return this._serial;
    }

    override get connectionStateUSB(): DeviceConnectionState {
      return this._serial.connectionState === PortState.Connected ? Connected : Disconnected;
    }
    getConnectionState(): DeviceConnectionState {
      return this.connectionStateUSB;
    }
    isBrainConnected(): boolean {
      return this.isUSBConnected && this._serial.isBrainConnected;
    }
    override get isControllerConnected(): boolean {
      return this.isUSBConnected && this._serial.isDeviceController;
    }
    override get hasSerialPorts(): boolean {
      return this._serial.isSupported;
    }
    override get isInDFUMode(): boolean {
      return this._serial.getRobotInfo().isDFUMode;
    }
    override isHandheldWaiting(): Promise<boolean> {
      return this._serial.isHandheldWaiting();
    }
    override canUpdateFirmware(): boolean {
      return this.isUSBConnected && this._serial.isDeviceBrain;
    }

    override get connectionStateUserPortUSB(): DeviceConnectionState {
      const isOpen = this._serial.connectionStateUserPort === PortState.Connected;
      return this.isUSBConnected && this._serial.isBrainConnected && isOpen ? Connected : Disconnected;
    }
    /** A handheld controller without its brain has nothing to tell. */
    override get needsUserPort(): boolean {
      return this.isBrainConnected() && this.lacksUserPort;
    }
    private get lacksUserPort(): boolean {
      const isOpen = this._serial.connectionStateUserPort === PortState.Connected;
      return this.isUSBConnected && this.hasUserPort && !isOpen;
    }
    protected get hasUserPort(): boolean {
      return !this._serial.isDeviceArm;
    }

    protected onSerialStateChange(state: PortState): void {
      log.debug('serial state:', PortState[state]);
      if (!this.isNews('serialPort', state)) return;
      this.tellCamera();
      this.triggerUSBConnectionStateChange();
      this.onSerialStateChangeUserPort();
    }

    /** A built-in camera is reached over the same cable, and learns of its state first. */
    protected tellCamera(): void {}

    protected onSerialStateChangeUserPort(): void {
      if (this.isNews('console', this.connectionStateUserPortUSB)) this.triggerConnectionUpdateUserPort();
    }

    /** While the arm is the target the port stays open: the brain only looks disconnected. */
    protected override onHardwareTargetChange(newTarget: 'brain' | 'arm'): void {
      clearTimeout(this.returning);
      if (newTarget !== 'arm') {
        this.returning = setTimeout(() => this.showBrainAgain(), returnFromArm);
      } else if (this.isNews('serialPort', PortState.Disconnected)) {
        this.isNews('cable', Disconnected);
        this.isNews('overall', Disconnected);
        this.fireEvent('deviceDisconnected');
        GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', Disconnected);
      }
    }

    private showBrainAgain(): void {
      this.onSerialStateChange(this._serial.connectionState);
      if (this.isBrainConnected()) this.triggerRobotInfoUpdate();
    }

    getRobotInfo(): RobotInfo {
      return this.getRobotInfoUSB();
    }

    /** Built from what the device has told; asks it nothing. */
    getRobotInfoUSB(): RobotInfo {
      const info = this._serial.getRobotInfo();
      const robotFirmwareVersion = OrvaneVersion.fromString(info.brainVersion?.toInternalString() ?? '0.0.0');
      const hasVersion = robotFirmwareVersion.toInternalString() !== '0.0.0.b0';
      const verdict = (isBehind: boolean) => (isBehind ? NeedsUpdate : UpToDate);
      const withoutVersion = info.isDFUMode ? NeedsUpdate : Unsure;
      return {
        serial: info.serial,
        robotFirmwareVersion,
        name: info.name,
        team: info.team,
        deviceType: deviceTypes[info.deviceType ?? ''] ?? this.kind.deviceType,
        connectionMethod: info.connectionType,
        brainConnected: info.isBrainConnected,
        robotNeedsFirmwareUpdate: hasVersion ? verdict(info.updateNeededBrain) : withoutVersion,
        robotNeedsBootloaderUpdate: Unsure,
        canUpdate: this.canUpdateFirmware(),
        battery: info.battery,
        batteryLow: false,
        ...(this._serial.isDeviceControllerWithFirmware && {
          controllerFirmwareVersion: {
            atmel: info.atmelVersion ?? undefined,
            radio: info.radioVersion ?? undefined,
          },
          controllerNeedsFirmwareUpdate: verdict(info.updateNeededController),
        }),
      };
    }

    /** Whether the method is the cable's, on a host that has serial ports. */
    protected takesMethod(method = USB): boolean {
      if (method === BLE)
        throw new OperationNotSupportedError(
          `BLE connection is not supported for ${this.kind.catalog} Orvane Serial`,
        );
      if (method === USB && !this._serial.isSupported) log.error('WebSerial is not supported on this system');
      return method === USB && this._serial.isSupported;
    }

    /** Lets the person choose a port. Must be called inside a click. */
    override async openConnection(connectionType?: OrvaneConnectionMethod): Promise<boolean> {
      if (!this.takesMethod(connectionType))
        throw new ConnectionFailedError(whyNoRobots('controller.noSerial'));
      if (!(await this.choosePort(() => this._serial.openConnection()))) return false;
      if (!this.isUSBConnected) throw new ConnectionFailedError('controller.notRecognised');
      await this.reopenUserPort();
      return true;
    }

    private async choosePort(open: () => Promise<unknown>): Promise<boolean> {
      const shown = Date.now();
      try {
        await open();
        return true;
      } catch (error) {
        const reason = whyNoPort(error, shown, 'controller.portBusy');
        if (!reason) return false;
        log.warn('the port did not open:', error);
        throw new ConnectionFailedError(reason);
      }
    }

    /** A robot that is plugged in again is there without a question: it may be driving, and only Stop ends that. */
    private welcome(): void {
      if (this.connectionState !== Disconnected || appState.getAppState().hardwareTarget !== 'brain') return;
      this.openEstablishedConnection().catch((error: unknown) => log.info('no known controller:', error));
    }

    private async reopenUserPort(): Promise<void> {
      if (!this.lacksUserPort) return;
      await this._serial.openEstablishedConnectionUserPort().catch((error: unknown) => log.info(error));
    }

    override async openEstablishedConnection(
      connectionType?: OrvaneConnectionMethod,
    ): Promise<true | undefined> {
      if (!this.takesMethod(connectionType)) return undefined;
      await this._serial.openEstablishedConnection();
      await this.reopenUserPort();
      return true;
    }

    override async closeConnection(connectionType?: OrvaneConnectionMethod): Promise<true | undefined> {
      if (!this.takesMethod(connectionType)) return undefined;
      await this._serial.closeConnection();
      return true;
    }

    /** Answers false when the person chose no port. Must be called inside a click. */
    override openConnectionUserPort(_connectionType?: OrvaneConnectionMethod): Promise<boolean> {
      if (!this.isUSBConnected) return this._serial.openConnectionUserPort().then(() => false);
      return this.choosePort(() => this._serial.openConnectionUserPort());
    }
    override async closeConnectionUserPort(_connectionType?: OrvaneConnectionMethod): Promise<true> {
      await this._serial.closeConnectionUserPort();
      return true;
    }
    override async sendDataUserPort(text: string): Promise<void> {
      await this.device.writeDataUserPort(new TextEncoder().encode(text));
    }

    override setBrainName(name: string): Promise<void> {
      return this.changeSetting('setBrainName', () => this._serial.setBrainName(name));
    }
    override setTeamNumber(team: string): Promise<void> {
      return this.changeSetting('setTeamNumber', () => this._serial.setBrainTeamNumber(team));
    }
    private changeSetting(operation: string, change: () => Promise<unknown>): Promise<void> {
      return this.adminSemaphore.runExclusive(async () => {
        if (!this.isUSBConnected) throw new OperationNotSupportedError(operation);
        await change();
        this.triggerRobotInfoUpdate();
      });
    }

    override async play(slot: number): Promise<boolean> {
      return this.device.play(slot);
    }
    override async stop(): Promise<boolean> {
      await this.device.stop();
      return true;
    }
    override async isProgramRunning(): Promise<Answer | undefined> {
      const { device } = this;
      // A download or an update has the link for itself: until it is over, what the brain said last stands.
      const isLent = device.isConnected && !device._enableControllerPolling;
      const { battery } = device;
      if (!isLent && !(await device.brainGetSystemFlags())) return 'unknown';
      // The battery is in the same answer.
      if (device.battery !== battery) this.triggerRobotInfoUpdate();
      return device.currentProgram === 0 ? 'no' : 'yes';
    }
    override async readSlot(slot: number): Promise<number | null | undefined> {
      const { device } = this;
      const program = await device.getProgramMetadata(`${slotFileName(slot)}.bin`);
      if (program) return program.crc32;
      return device.lastStatus === CDC2_ACK_TYPES.CDC2_NACK_NO_FILE ? null : undefined;
    }

    protected override get isStorageFull(): boolean {
      return this.device.isFull;
    }

    protected override downloadProgram(...[slot, projectName, language, data, progress]: ProgramTransfer) {
      const info = { ...programInfo(slot, projectName, language), signal: this.download.signal };
      return this.device.downloadProgram(data, info, progress);
    }

    override updateFirmware(report?: ReportUpdate, ask?: AskReconnect): Promise<UpdateResultCodes> {
      return this.runUpdate(report, ask, (progress, reconnect) =>
        this._serial.updateFirmware(progress, reconnect),
      );
    }
    override updateControllerFirmware(report?: ReportUpdate, ask?: AskReconnect, force = false) {
      return this.runUpdate(report, ask, (progress, reconnect) =>
        this._serial.controllerUpdate(progress, force, reconnect),
      );
    }
    private runUpdate(
      report: ReportUpdate | undefined,
      ask: AskReconnect | undefined,
      update: (progress: UpdateProgress, reconnect?: ReconnectCallback) => Promise<void>,
    ): Promise<UpdateResultCodes> {
      return this.adminSemaphore.runExclusive(async () => {
        // A second try finds the device whose cable was pulled in the first.
        if (!this.isUSBConnected) await this.openEstablishedConnection();
        await update(
          (state, percent, msg) => report?.({ state, percent, msg }),
          ask && ((isFirstConnect, isDfu) => ask({ isFirstConnect, isDfu })),
        );
        return UpdateResultCodes.SUCCESS;
      });
    }

    override async forcePythonVMDownload(
      progressCallback?: (record: DownloadProgress) => void,
    ): Promise<boolean> {
      const report = ({ progress }: DownloadProgress) =>
        progressCallback?.({ progress, step: DownloadState.DownloadingVM });
      return (await this.device.checkAndInstallPythonVm(0, 0, report, true))?.err === 0;
    }

    override async setFirmwareChannel(
      channel: NimbrelFirmwareChannelType,
      skipChecks?: boolean,
    ): Promise<void> {
      await this._serial.setFirmwareChannel(channel, skipChecks);
      if (!skipChecks) this.triggerBrainInfoUpdate();
    }
  }
  return SerialPlatform;
}
