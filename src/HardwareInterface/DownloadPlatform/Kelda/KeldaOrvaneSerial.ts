import { DeviceConnectionState } from '../../types/HWEnums';
import { OrvaneSerialDeviceKelda } from '../OrvaneSerialDevices/OrvaneSerialDeviceKelda';
import { overSerial } from '../overSerial';
import { KeldaInterface } from './KeldaInterface';

/** The competition controller on a cable, itself or through its handheld controller. */
export class KeldaOrvaneSerial extends overSerial(KeldaInterface, () => new OrvaneSerialDeviceKelda()) {
  /** The handheld controller has one port only, and is asked for the program's output there. */
  protected override get hasUserPort(): boolean {
    return !this.isControllerConnected;
  }
  override get connectionStateUserPortUSB(): DeviceConnectionState {
    const isPolled = this.isControllerConnected && this.isBrainConnected();
    return isPolled ? DeviceConnectionState.Connected : super.connectionStateUserPortUSB;
  }
}
