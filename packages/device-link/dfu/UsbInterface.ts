import { DFUNonOrvaneDeviceError } from '@pelmora/device-vocabulary';
import { getLog } from '../log';
import { viewOf } from '../protocol/bytes';
import { usbMaker } from '../protocol/values';
import { DescriptorType, parseConfigurationDescriptor, parseDeviceDescriptor } from './descriptors';

const log = getLog('OrvaneDFU');

const GET_DESCRIPTOR = 0x06;
const englishUS = 0x0409;

export interface DFUInterfaceSettings {
  configuration: USBConfiguration;
  interface: USBInterface;
  alternate: USBAlternateInterface;
  /** Nothing when the host could not read it. */
  name: string | null;
}

/** Names by configuration value, interface number and alternate setting. */
export type InterfaceNames = Record<number, Record<number, Record<number, string | null>>>;

function bytesOf({ status, data }: USBInTransferResult): Uint8Array {
  if (status !== 'ok' || !data) throw new Error(status);
  return new Uint8Array(data.buffer, data.byteOffset, data.byteLength);
}

export const failWith =
  (beginning: string) =>
  (error: unknown): never => {
    throw new Error(`${beginning}${error instanceof Error ? error.message : error}`);
  };

/** One interface of one of the maker's USB devices: opening it, its descriptors, and class requests to it. */
export class UsbInterface {
  readonly interfaceNumber: number;
  disconnected = false;

  constructor(
    readonly device_: USBDevice,
    readonly settings: DFUInterfaceSettings,
  ) {
    if (device_.manufacturerName !== usbMaker.manufacturer) {
      log.error('selected device is not a ORVANE device');
      throw new DFUNonOrvaneDeviceError();
    }
    this.interfaceNumber = settings.interface.interfaceNumber;
  }

  async open(): Promise<void> {
    const { device_: device, interfaceNumber } = this;
    const { configurationValue } = this.settings.configuration;
    const wanted = this.settings.alternate.alternateSetting;
    await device.open();
    if (device.configuration?.configurationValue !== configurationValue) {
      await device.selectConfiguration(configurationValue);
    }
    const current = device.configuration?.interfaces.find((each) => each.interfaceNumber === interfaceNumber);
    if (!current?.claimed) await device.claimInterface(interfaceNumber);
    const isSelected = current?.alternate?.alternateSetting === wanted;
    if (isSelected && current.alternates.length === 1) return;
    await device.selectAlternateInterface(interfaceNumber, wanted).catch((error: Error) => {
      if (!isSelected || !error.message.endsWith('Unable to set device interface.')) throw error;
      log.warn(`Redundant SET_INTERFACE request to select altSetting ${wanted} failed`);
    });
  }

  async close(): Promise<void> {
    await this.device_.close().catch((error) => log.warn(error));
  }

  private async getDescriptor(type: number, number: number, length: number, index = 0): Promise<Uint8Array> {
    const setup = { request: GET_DESCRIPTOR, value: (type << 8) | number, index };
    return bytesOf(
      await this.device_.controlTransferIn(
        { requestType: 'standard', recipient: 'device', ...setup },
        length,
      ),
    );
  }

  readDeviceDescriptor(): Promise<Uint8Array> {
    return this.getDescriptor(DescriptorType.device, 0, 18);
  }

  async readConfigurationDescriptor(index: number): Promise<Uint8Array> {
    const head = await this.getDescriptor(DescriptorType.configuration, index, 4);
    return this.getDescriptor(DescriptorType.configuration, index, viewOf(head).getUint16(2, true));
  }

  /** In language 0, the list of the device's languages. */
  async readStringDescriptor(index: number, langID = 0): Promise<string | number[]> {
    const read = (length: number) =>
      this.getDescriptor(DescriptorType.string, index, length, langID).catch(
        failWith(`Failed to read string descriptor ${index}: `),
      );
    const bytes = await read((await read(1))[0]!);
    const units = Array.from({ length: (bytes.length - 2) / 2 }, (_, at) =>
      viewOf(bytes).getUint16(2 + at * 2, true),
    );
    return langID === 0 ? units : String.fromCharCode(...units);
  }

  async readInterfaceNames(): Promise<InterfaceNames> {
    const names: InterfaceNames = {};
    const { bNumConfigurations } = parseDeviceDescriptor(await this.readDeviceDescriptor());
    for (let index = 0; index < bNumConfigurations; index++) {
      const configuration = parseConfigurationDescriptor(await this.readConfigurationDescriptor(index));
      const interfaces: InterfaceNames[number] = {};
      names[configuration.bConfigurationValue] = interfaces;
      for (const each of configuration.descriptors) {
        if (!('iInterface' in each)) continue;
        const name =
          each.iInterface && (await this.readStringDescriptor(each.iInterface, englishUS).catch(() => null));
        interfaces[each.bInterfaceNumber] = {
          ...interfaces[each.bInterfaceNumber],
          [each.bAlternateSetting]: typeof name === 'string' ? name : null,
        };
      }
    }
    return names;
  }

  private classRequest(request: number, value: number): USBControlTransferParameters {
    return { requestType: 'class', recipient: 'interface', request, value, index: this.interfaceNumber };
  }

  /** Answers the number of bytes written. */
  async requestOut(request: number, data?: Uint8Array, value = 0): Promise<number> {
    const { status, bytesWritten } = await this.device_
      .controlTransferOut(this.classRequest(request, value), data?.slice())
      .catch(failWith('ControlTransferOut failed: '));
    if (status !== 'ok') throw new Error(status);
    return bytesWritten;
  }

  async requestIn(request: number, length: number, value = 0): Promise<Uint8Array> {
    const transfer = this.device_.controlTransferIn(this.classRequest(request, value), length);
    return bytesOf(await transfer.catch(failWith('ControlTransferIn failed: ')));
  }

  /** Ends when the host reports this device gone; with a time above 0 it fails after that. */
  waitDisconnected(timeout: number): Promise<this> {
    return new Promise((resolve, reject) => {
      const onDisconnect = (event: USBConnectionEvent) => {
        if (event.device !== this.device_) return;
        this.disconnected = true;
        stop();
        event.stopPropagation();
        resolve(this);
      };
      const onTimeout = () => {
        stop();
        reject(new Error('Disconnect timeout expired'));
      };
      const timer = timeout > 0 ? setTimeout(onTimeout, timeout) : undefined;
      const { usb } = navigator;
      const stop = () => {
        clearTimeout(timer);
        usb.removeEventListener('disconnect', onDisconnect as EventListener);
      };
      usb.addEventListener('disconnect', onDisconnect);
    });
  }
}
