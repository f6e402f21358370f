import { type PortFilter, withArm } from '@pelmora/device-link';
import { PlatformIsDesktop } from '../../../platformInfo';
import { OrvaneSerialDevice } from './OrvaneSerialDevice';

export { OrvaneWendalConnectionState } from '@pelmora/device-link';

export class OrvaneSerialDeviceWendal extends withArm(OrvaneSerialDevice) {
  /** The desktop shell opens whatever matches, and the arm's device would close a brain's user port again. */
  override getUserPortFilters(): PortFilter[] {
    return PlatformIsDesktop ? this.getBasePortFilters() : super.getUserPortFilters();
  }
}
