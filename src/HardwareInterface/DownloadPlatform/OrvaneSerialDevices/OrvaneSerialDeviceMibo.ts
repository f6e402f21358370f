import { withMibo } from '@pelmora/device-link';
import { OrvaneSerialDevice } from './OrvaneSerialDevice';

/** @public */
export { BinFileHeaderMibo, MiboDeviceID } from '@pelmora/device-link';

export class OrvaneSerialDeviceMibo extends withMibo(OrvaneSerialDevice) {}
