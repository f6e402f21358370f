import { OrvaneSerialDeviceMibo } from '../OrvaneSerialDevices/OrvaneSerialDeviceMibo';
import { overSerial } from '../overSerial';
import { overWebBluetooth } from '../overWebBluetooth';
import { MiboInterface } from './MiboInterface';
import { USB_PRODUCT } from '@pelmora/device-link';

const MiboOnCable = overSerial(MiboInterface, () => new OrvaneSerialDeviceMibo());

/** The classroom controller on a cable, and its second generation also over the browser's Bluetooth. */
export class MiboOrvaneSerial extends overWebBluetooth(MiboOnCable, {
  usbProductId: USB_PRODUCT.Mibo2,
  createDevice: (createPort) => new OrvaneSerialDeviceMibo(createPort),
}) {}
