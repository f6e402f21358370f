/*
 * Gives a platform that already works over a cable a second link through the browser's Bluetooth.
 * A device manager reports link states, device information and raw bytes; the bytes are fed into
 * ports on which a second serial device runs, so requests written for the cable work unchanged
 * over the air. The remembered target brain joins the parts: device information sets it, a lost
 * link clears it, and together with the cable's state it decides which of the two devices gets a
 * request. After the link comes up, the brain must still answer over its channels before a
 * connection counts as made.
 */
import {
  BrainChannel,
  BrainConnectionState,
  BrainDeviceManager,
  type DeviceInformation,
  ErrorGATT,
} from '@pelmora/ble-device-manager';
import { type CreatePort, SerialPortType } from '@pelmora/device-link';
import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { currentTargetName } from '../../targetPlatform';
import { connectionFailure } from '../bluetoothFailures';
import { DeviceConnectionState, OrvaneConnectionMethod, OrvaneDeviceType } from '../types/HWEnums';
import { ConnectionFailedError, OperationNotSupportedError } from '../types/HWErrors';
import { OrvaneVersion } from '../types/OrvaneVersion';
import type { RobotInfo } from '../types/RobotInfo';
import { OrvaneSerialDeviceConnectionStates as PortState } from '../types/SerialDeviceEnums';
import { BluetoothPort } from './BluetoothPort';
import type { LineClass } from './DownloadPlatformInterface';
import { askForLockCode } from './lockCode';
import type { OrvaneSerialDevice } from './OrvaneSerialDevices/OrvaneSerialDevice';
import { announceOutput, type overSerial } from './overSerial';

const log = getLogger('WebBLEPlatform');
log.setHistoryLogger('Hardware');

const { Connected, Disconnected } = DeviceConnectionState;
const { USB, BLE } = OrvaneConnectionMethod;

type SerialLine = ReturnType<typeof overSerial<LineClass, OrvaneSerialDevice>>;

interface BluetoothBrain<Device> {
  /** What the brain is on a cable: the serial device tells brains apart by it. */
  usbProductId: number;
  /** A second serial device of the line, whose ports are the channels of the Bluetooth link. */
  createDevice(createPort: CreatePort): Device;
}

/** Adds the browser's Bluetooth to a platform that has a cable. While a cable is plugged in, it carries the requests. */
export function overWebBluetooth<Line extends SerialLine, Device extends OrvaneSerialDevice>(
  line: Line,
  { usbProductId, createDevice }: BluetoothBrain<Device>,
) {
  abstract class WebBluetoothPlatform extends line {
    override readonly connectionMethods: readonly OrvaneConnectionMethod[] = [USB, BLE];
    protected readonly deviceManager: BrainDeviceManager = new BrainDeviceManager({
      connectionState: (state) => this.onWebBLEConnectionStateChange(state),
      deviceInformation: (device) => this.onWebBLEDeviceInfo(device),
      lockCodeRequest: () => this.onRequestLockCode(),
      deviceLost: (serial) => this.onBLEDeviceLost(serial),
      data: (channel, bytes) => this.onBluetoothData(channel, bytes),
    });
    /**
     * The order matters: createDevice below takes index 0 as the admin channel and index 1 as the
     * user channel. The fields are also set from top to bottom, so the manager must stand before
     * the ports and the ports before the radio device.
     */
    private readonly ports = [BrainChannel.admin, BrainChannel.user].map(
      (channel) => new BluetoothPort(this.deviceManager, channel, { usbProductId }),
    );
    protected readonly _radio = createDevice((_, type) => this.ports[type === SerialPortType.Admin ? 0 : 1]);
    /**
     * Null until a connected brain has sent its device information. The same object is kept and
     * changed in place for the whole connection, because a late failure is matched to its brain by
     * identity.
     */
    protected BLETargetDevice: RobotInfo | null = null;
    protected BLEDiscoveredDevices: { serial: string; name: string }[] = [];
    /** Over when the connected brain has told who it is over its channels, or has failed to. */
    private introduction = Promise.resolve();
    /** Takes the question for the lock code away when its brain goes. */
    private unlocking = new AbortController();

    // biome-ignore lint/suspicious/noExplicitAny: a class that is derived from a parameter must take any arguments
    constructor(...args: any[]) {
      super(...args);
      // While the cable's console is open, text from the radio is decoded but not passed on, so a
      // program that prints to both is not shown twice.
      announceOutput(this._radio, () => this.connectionStateUserPortUSB !== Connected);
      // It has fallen silent, though its link is still there.
      this._radio.on('connectionStateChange', (state) => {
        // On an ordinary disconnect the target is already null when the ports are closed, so this
        // does not ask for a second close.
        if (state === PortState.Disconnected && this.BLETargetDevice) this.closeBluetooth();
      });
    }

    protected onBluetoothData(channel: BrainChannel, bytes: Uint8Array): void {
      this.ports.find((port) => port.channel === channel)?.receive(bytes);
    }

    /**
     * Looked up anew for each request: once a cable is connected, the next play, stop or download
     * goes to it, even if Bluetooth is still linked.
     */
    protected override get device(): OrvaneSerialDevice {
      return this.usesBluetooth ? this._radio : this._serial;
    }
    private get usesBluetooth(): boolean {
      return !this.isUSBConnected && this.BLETargetDevice !== null;
    }

    /** The manager numbers its states as the platforms do. */
    override get connectionStateBLE(): DeviceConnectionState {
      return this.deviceManager.getConnectionState() as number;
    }
    override get connectionStateUserPortBLE(): DeviceConnectionState {
      return this.isBLEConnected ? Connected : Disconnected;
    }
    override isBrainConnected(): boolean {
      return this.usesBluetooth
        ? this._radio.connectionState === PortState.Connected
        : super.isBrainConnected();
    }

    /** A cable whose console port has not been chosen leaves the console to Bluetooth. */
    override async sendDataUserPort(text: string): Promise<void> {
      // Goes by the console, not by which device takes the requests. With a cable in, its console
      // shut and Bluetooth linked, programs go over the cable but typed text goes over the radio.
      if (!this.isBLEConnected || this.connectionStateUserPortUSB === Connected)
        return super.sendDataUserPort(text);
      await this._radio.writeDataUserPort(new TextEncoder().encode(text));
    }

    override getRobotInfo(): RobotInfo {
      return (this.usesBluetooth ? this.getRobotInfoBLE() : undefined) ?? this.getRobotInfoUSB();
    }
    /**
     * Answers with a copy whose battery is read afresh on each call. The inherited
     * canUpdateFirmware asks for a USB connection.
     */
    getRobotInfoBLE(): RobotInfo | undefined {
      return this.BLETargetDevice
        ? { ...this.BLETargetDevice, battery: this._radio.battery, canUpdate: this.canUpdateFirmware() }
        : undefined;
    }

    override async openConnection(method?: OrvaneConnectionMethod): Promise<boolean> {
      if (method !== BLE) return super.openConnection(method);
      const isThere = await this.deviceManager.connect().catch((error: unknown) => {
        throw connectionFailure(error);
      });
      if (!isThere) return false;
      // This wait cannot throw, since a failed introduction is caught where it starts. The failure
      // shows in the check that follows.
      await this.introduction;
      if (!this.isBrainConnected()) throw new ConnectionFailedError('Robot does not answer');
      return true;
    }

    override async openEstablishedConnection(method?: OrvaneConnectionMethod): Promise<true | undefined> {
      // Calls without a method, such as those overSerial makes itself, go on to the cable.
      if (method === BLE) throw new OperationNotSupportedError('openEstablishedConnection');
      return super.openEstablishedConnection(method);
    }

    /** Without a method only the cable's link is closed. */
    override async closeConnection(method?: OrvaneConnectionMethod): Promise<true | undefined> {
      if (method !== BLE) return super.closeConnection(method);
      await this.deviceManager.disconnect().catch((cause: unknown) => {
        throw new Error('error stopping scan', { cause });
      });
      return true;
    }

    /**
     * For event handlers that cannot wait: a failure is only logged. The target is not cleared
     * here but when the manager reports the new state.
     */
    private closeBluetooth(): void {
      this.closeConnection(BLE).catch((error: unknown) => log.warn(error));
    }

    /** Whether the Bluetooth link stays beside the cable that has just come. */
    protected get keepsBluetooth(): boolean {
      return false;
    }

    /** The Bluetooth brain is gone before the cable's is announced, so programs are built for the one that stays. */
    protected override onSerialStateChange(state: PortState): void {
      // Compared with Disconnected rather than Connected, so a link that is still being made is
      // closed as well.
      if (this.isUSBConnected && this.connectionStateBLE !== Disconnected && !this.keepsBluetooth) {
        log.info('USB connected. closing existing BLE connection');
        this.closeBluetooth();
      }
      super.onSerialStateChange(state);
    }

    protected onWebBLEConnectionStateChange(state: BrainConnectionState): void {
      // Cleared before the change is announced, so a listener that asks for the robot's data no
      // longer gets the Bluetooth brain.
      if (state !== BrainConnectionState.Connected) this.onBLEDeviceDisconnected();
      this.triggerBLEConnectionStateChange();
    }

    protected onWebBLEDeviceInfo(device: DeviceInformation): void {
      const { name, deviceIDValue: serial, deviceMode: mode, productType } = device;
      if (!name) return;
      this.onBLEDeviceDiscovered(name, serial);
      if (!this.isBLEConnected) return;
      const told = {
        name,
        mode,
        robotFirmwareVersion: OrvaneVersion.fromString(device.appVersion.getString()),
      };
      if (!this.BLETargetDevice) {
        // An unknown product type yields false, which spreads to nothing: the description then has
        // no deviceType key at all.
        const kind = productType in OrvaneDeviceType && { deviceType: productType };
        this.onBLEDeviceConnected(this.describeBluetoothBrain({ ...told, ...kind, serial }));
      }
      this.onBLEDeviceBLUpdated(told);
    }

    /**
     * A brain seen again replaces its old entry and moves to the end: A, B and then a renamed A
     * gives B, A. The array is built anew, so a list already handed out with an event does not
     * change.
     */
    protected onBLEDeviceDiscovered(name: string, serial: string): void {
      const others = this.BLEDiscoveredDevices.filter((seen) => seen.serial !== serial);
      this.BLEDiscoveredDevices = [...others, { serial, name }];
    }

    protected onBLEDeviceBLUpdated(told: Pick<RobotInfo, 'name' | 'mode' | 'robotFirmwareVersion'>): void {
      if (this.BLETargetDevice) Object.assign(this.BLETargetDevice, told);
      this.triggerRobotInfoUpdate();
    }

    protected onBLEDeviceConnected(brain: RobotInfo): void {
      this.BLETargetDevice = brain;
      this.introduction = this.introduce(brain).catch((error: unknown) => {
        log.warn('the brain does not answer over Bluetooth:', error);
        // By the time this fails another brain may be the target, and its link must stay.
        if (this.BLETargetDevice === brain) this.closeBluetooth();
      });
    }

    private async introduce(brain: RobotInfo): Promise<void> {
      await this._radio.openEstablishedConnection();
      // Fails where the brain was not recognised.
      await this._radio.openEstablishedConnectionUserPort();
      brain.team = this._radio.getRobotInfo().team;
      this.triggerRobotInfoUpdate();
      // Not awaited, so openConnection does not wait for the firmware check.
      void this.checkDeviceFirmware(brain);
    }

    protected onBLEDeviceDisconnected(): void {
      // Must come before the ports are closed: the radio's listener takes a silent device with a
      // target for a broken link.
      this.BLETargetDevice = null;
      this.unlocking.abort();
      for (const port of this.ports) void port.closePort();
    }

    protected onBLEDeviceLost(serial: string): void {
      this.BLEDiscoveredDevices = this.BLEDiscoveredDevices.filter((seen) => seen.serial !== serial);
      GlobalEventSystem.fireEvent('HWInterface.DeviceListUpdate', this.BLEDiscoveredDevices);
    }

    protected onRequestLockCode(): void {
      this.displayLockCodePrompt().catch((error: unknown) => {
        log.warn('the brain could not be unlocked:', error);
        this.closeBluetooth();
      });
    }

    /** Asks until the brain takes a code or is gone. When the person gives up, it is let go. */
    private async displayLockCodePrompt(): Promise<void> {
      this.unlocking = new AbortController();
      const { signal } = this.unlocking;
      for (let wasWrong = false; !signal.aborted; wasWrong = true) {
        const code = await askForLockCode(wasWrong, signal);
        // Checked before the code is looked at, so a question taken away because the brain left
        // does not count as the person giving up. After a refused code the loop asks again with
        // wasWrong set to true.
        if (signal.aborted) return;
        if (code === null) return this.closeBluetooth();
        if (await this.unlockBrain(code)) return;
      }
    }

    /** Answers whether the brain has taken the code. */
    override async unlockBrain(unlockCode: string): Promise<boolean> {
      try {
        // The code is sent as a number, so "0042" goes out as 42.
        return await this.deviceManager.SendLockCode(Number.parseInt(unlockCode, 10));
      } catch (error) {
        // A GATT error closes the link and answers false; anything else is thrown on, and the
        // prompt's caller then closes the link.
        if (!(error instanceof ErrorGATT)) throw error;
        log.error('GATT error occurred while unlocking brain:', error);
        this.handleGATTError();
        return false;
      }
    }

    protected handleGATTError(): void {
      log.info('handling GATT error');
      this.closeBluetooth();
      // Not awaited, so unlockBrain can answer before the person has dismissed the message.
      void inTurn(() =>
        MODALCONTROL.alert(i18n.t('GATT Error - connection closed', { platform: currentTargetName })),
      );
    }
  }
  return WebBluetoothPlatform;
}
