import { USB_PRODUCT } from '@pelmora/device-link';
import type { Answer } from '../../types/Answer';
import { OrvaneSerialDeviceMibo } from '../OrvaneSerialDevices/OrvaneSerialDeviceMibo';
import { overSerial } from '../overSerial';
import { overWebBluetooth } from '../overWebBluetooth';
import { MiboInterface } from './MiboInterface';

const MiboOnCable = overSerial(MiboInterface, () => new OrvaneSerialDeviceMibo());

/** The classroom controller on a cable, and its second generation also over the browser's Bluetooth. */
export class MiboOrvaneSerial extends overWebBluetooth(MiboOnCable, {
  usbProductId: USB_PRODUCT.Mibo2,
  createDevice: (createPort) => new OrvaneSerialDeviceMibo(createPort),
}) {
  /** A first-generation brain has no request that takes firmware, and none that tells of its programs. */
  override canUpdateFirmware(): boolean {
    return super.canUpdateFirmware() && !this._serial.isGen1;
  }
  override async isProgramRunning(): Promise<Answer | undefined> {
    return this.targetIsMibo2 ? super.isProgramRunning() : undefined;
  }
  override async readSlot(slot: number): Promise<number | null | undefined> {
    return this.targetIsMibo2 ? super.readSlot(slot) : undefined;
  }
}
