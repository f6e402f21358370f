import { withMibo } from '@pelmora/device-link';
import { OrvaneSerialDevice } from './OrvaneSerialDevice';

export { BinFileHeaderMibo, MiboDeviceID } from '@pelmora/device-link';

export class OrvaneSerialDeviceMibo extends withMibo(OrvaneSerialDevice) {}
