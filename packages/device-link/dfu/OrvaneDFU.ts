import { DFUNoDeviceError, WebUSBUnsupportedError } from '@pelmora/device-vocabulary';
import { getLog } from '../log';
import { asBytes, type Bytes } from '../protocol/bytes';
import { USB_PRODUCT, usbMaker } from '../protocol/values';
import { type DFUProperties, dfuPropertiesOf, parseConfigurationDescriptor } from './descriptors';
import { type DFUProgress, DFUState, OrvaneDFUDevice } from './OrvaneDFUDevice';
import type { DFUInterfaceSettings } from './UsbInterface';

const log = getLog('OrvaneDFU');

export enum DFUTargetDevice {
  Mibo2Controller = 0,
  TorraController = 1,
  None = 2,
}

const productIds = {
  [DFUTargetDevice.Mibo2Controller]: [USB_PRODUCT.Mibo2ControllerDFU],
  [DFUTargetDevice.TorraController]: [USB_PRODUCT.TorraControllerDFU],
  [DFUTargetDevice.None]: [],
};

const defaultTransferSize = 1024;

/** One update of a handheld controller's main processor. */
export class OrvaneDFU {
  readonly isSupported = Boolean(globalThis.navigator?.usb);
  readonly _filters: { vendorId: number; productId: number }[];
  transferSize = defaultTransferSize;
  /** The device stays on the bus while it takes an image into use. */
  manifestationTolerant = true;
  private _device: OrvaneDFUDevice | null = null;

  constructor(target: DFUTargetDevice) {
    if (this.isSupported) log.info('Web USB is supported');
    else log.error('Web USB is not supported!');
    this._filters = productIds[target].map((productId) => ({ vendorId: usbMaker.vendorId, productId }));
  }

  get device(): OrvaneDFUDevice | null {
    return this._device;
  }

  /** Lets the person choose the device, which a browser allows only within their click. */
  async openConnection(): Promise<boolean> {
    if (!this.isSupported) throw new WebUSBUnsupportedError();
    const chosen = await navigator.usb.requestDevice({ filters: this._filters });
    const interfaces = OrvaneDFUDevice.findDeviceDfuInterfaces(chosen);
    if (!interfaces[0]) return false;
    await this.fixInterfaceNames(chosen, interfaces);
    await this.connectToDevice(new OrvaneDFUDevice(chosen, interfaces[0]));
    return true;
  }

  /** A device that was granted before, if it is the target: another line's controller must not get this image. */
  async findGrantedDevice(): Promise<OrvaneDFUDevice | undefined> {
    const isTarget = ({ device_: { vendorId, productId } }: OrvaneDFUDevice) =>
      this._filters.some((filter) => filter.vendorId === vendorId && filter.productId === productId);
    return (await OrvaneDFUDevice.findAllDfuInterfaces()).find(isTarget);
  }

  async connectToGrantedDevice(): Promise<boolean> {
    const found = await this.findGrantedDevice();
    return Boolean(found && (await this.connectToDevice(found).catch(() => false)));
  }

  async connectToDevice(device: OrvaneDFUDevice): Promise<OrvaneDFUDevice> {
    try {
      await device.open();
      const properties = await this.getDFUDescriptorProperties(device);
      if (properties?.TransferSize !== undefined)
        this.transferSize = properties.TransferSize || defaultTransferSize;
      if (properties?.CanDnload) this.manifestationTolerant = Boolean(properties.ManifestationTolerant);
    } catch (error) {
      log.error(error);
      throw error;
    }
    log.debug('transfer size', this.transferSize, 'manifestation tolerant', this.manifestationTolerant);
    this._device = device;
    return device;
  }

  /** Empty when the device has no functional descriptor; nothing when it could not be read. */
  async getDFUDescriptorProperties(device: OrvaneDFUDevice): Promise<Partial<DFUProperties> | undefined> {
    const bytes = await device.readConfigurationDescriptor(0).catch(() => undefined);
    if (!bytes) return undefined;
    const { bConfigurationValue, descriptors } = parseConfigurationDescriptor(bytes);
    if (bConfigurationValue !== device.settings.configuration.configurationValue) return {};
    const functional = descriptors.find((each) => 'bcdDFUVersion' in each);
    return functional ? dfuPropertiesOf(functional) : {};
  }

  async fixInterfaceNames(usbDevice: USBDevice, interfaces: DFUInterfaceSettings[]): Promise<void> {
    if (interfaces.every(({ name }) => name !== null)) return;
    const reader = new OrvaneDFUDevice(usbDevice, interfaces[0]!);
    await usbDevice.open();
    try {
      await usbDevice.selectConfiguration(1);
      const names = await reader.readInterfaceNames();
      for (const each of interfaces) {
        const ofInterface = names[each.configuration.configurationValue]?.[each.interface.interfaceNumber];
        each.name ??= ofInterface?.[each.alternate.alternateSetting] ?? null;
      }
    } finally {
      await reader.close();
    }
  }

  async updateDevice(image: Bytes, progress?: DFUProgress): Promise<void> {
    if (!this.isSupported) throw new WebUSBUnsupportedError();
    const { device } = this;
    if (!device) throw new DFUNoDeviceError();
    try {
      const state = await device.getState();
      if (state === DFUState.dfuERROR) await device.clearStatus();
      // A page that was closed in the middle of an update has left the device waiting for the next block.
      else if (state !== DFUState.dfuIDLE) await device.abortToIdle();
    } catch {
      log.warn('Failed to clear status');
    }
    await device.do_download(this.transferSize, asBytes(image), this.manifestationTolerant, progress);
  }

  async closeConnection(): Promise<void> {
    if (!this._device?.disconnected) void this._device?.close();
    this._device = null;
  }
}
