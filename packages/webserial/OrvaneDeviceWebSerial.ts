import {
  type OrvaneCDCMessage,
  OrvaneDevice,
  type RawWrite,
  type RequestOptions,
  type SerialDeviceInfo,
} from '@pelmora/device-link';
import { OrvaneFW, readPublicVersion } from './firmware';
import { OrvaneWebSerial } from './OrvaneWebSerial';

export type WebSerialDeviceInfo = Omit<
  SerialDeviceInfo,
  'isConnected' | 'connectionType' | 'cpu0Version' | 'cpu1Version'
>;

const lastSlot = 7;

/** The base of the library's devices. It polls nothing and checks for updates only when it is asked to. */
export abstract class OrvaneDeviceWebSerial extends OrvaneDevice {
  declare readonly serialConnection: OrvaneWebSerial;
  declare readonly serialConnectionUserPort: OrvaneWebSerial;
  override readonly padsRadioImage = true;

  constructor() {
    super((filters) => new OrvaneWebSerial(filters));
  }

  get connected(): boolean {
    return this.isConnected;
  }
  get sysflags(): Uint8Array {
    return this.sysFlags;
  }
  /** The library speaks to every handheld controller itself, Kelda's too. */
  override get isDeviceControllerWithFirmware(): boolean {
    return this.isDeviceController;
  }

  /** Asks the device, whatever type it was taken for. */
  override async isOrvaneControllerAdminPort(): Promise<boolean> {
    this.checkRequiredConnection(true);
    return Boolean(await this.controllerAtmelStatus(true, true));
  }

  /** The library grants the arm no time to erase: that is for the program's own arm updater. */
  protected override get erasesSlowly(): boolean {
    return !this.isDeviceArm && super.erasesSlowly;
  }

  checkForconnectedController(force?: boolean, canBeConnecting?: boolean): void {
    this.checkForConnectedController(force, canBeConnecting);
  }
  getControllerFirwareVersions() {
    return this.getControllerFirmwareVersions();
  }

  getBrainInfo(): WebSerialDeviceInfo {
    const {
      isConnected: _,
      connectionType: _type,
      cpu0Version: _0,
      cpu1Version: _1,
      ...info
    } = this.getRobotInfo();
    return info;
  }

  override play(slot: number): Promise<true> {
    return super.play(Math.min(Math.max(slot, 0), lastSlot));
  }

  /** The handler gets all that arrives, until the next request takes the port back. */
  readonly writeDataRaw: RawWrite = (bytes, onReceiveData) => {
    this.serialConnection.onRXData = (chunk) => chunk && onReceiveData(chunk);
    this.serialConnection.writeToSerial(bytes);
  };

  override writeData(message: OrvaneCDCMessage, options?: RequestOptions): Promise<Uint8Array | undefined> {
    this.serialConnection.onRXData = null;
    return super.writeData(message, options);
  }

  createOrvaneFWInstance(product = this.firmwareProduct): OrvaneFW {
    return new OrvaneFW(product);
  }

  /** Always of the public channel; nothing when its catalog cannot be read. */
  getCurrentFirmwareVersion() {
    return readPublicVersion(this.firmwareProduct);
  }
}
