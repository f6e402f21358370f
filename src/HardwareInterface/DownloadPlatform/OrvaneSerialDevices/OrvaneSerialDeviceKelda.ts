import { type DeviceType, OrvaneSerialDevice } from './OrvaneSerialDevice';

export class OrvaneSerialDeviceKelda extends OrvaneSerialDevice {
  protected knownTypes(): DeviceType[] {
    return ['Kelda', 'KeldaController'];
  }
}
