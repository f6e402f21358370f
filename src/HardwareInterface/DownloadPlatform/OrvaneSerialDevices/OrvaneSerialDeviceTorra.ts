import { filtersFor, type PortFilter, USB_PRODUCT } from '@pelmora/device-link';
import { PlatformIsDesktop } from '../../../platformInfo';
import { type DeviceType, OrvaneSerialDevice } from './OrvaneSerialDevice';

export class OrvaneSerialDeviceTorra extends OrvaneSerialDevice {
  knownTypes(): DeviceType[] {
    return ['Torra', 'TorraController', 'Wendal'];
  }

  /** A browser offers the arm too, so that a brain project notices it. The desktop shell leaves it to the arm's own device. */
  override getBasePortFilters(): PortFilter[] {
    return PlatformIsDesktop
      ? filtersFor(USB_PRODUCT.Torra, USB_PRODUCT.TorraController)
      : super.getBasePortFilters();
  }

  override getUserPortFilters(): PortFilter[] {
    return filtersFor(USB_PRODUCT.Torra, USB_PRODUCT.TorraController);
  }
}
