import { type DeviceType, OrvaneSerialDevice } from './OrvaneSerialDevice';

export class OrvaneSerialDeviceKelda extends OrvaneSerialDevice {
  knownTypes(): DeviceType[] {
    return ['Kelda', 'KeldaController'];
  }
}
