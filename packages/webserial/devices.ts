/*
 * Fits the common serial device class to single products. A subclass says which device types it
 * accepts as its own, or takes its behaviour from `withMibo` or `withArm`. The camera class also
 * brings its own USB filters and follows its own connection events.
 */
import {
  type DeviceType,
  filtersFor,
  type PortFilter,
  USB_PRODUCT,
  withArm,
  withMibo,
} from '@pelmora/device-link';
import { OrvaneDeviceWebSerial } from './OrvaneDeviceWebSerial';

/** @public */
export class OrvaneKeldaWebSerial extends OrvaneDeviceWebSerial {
  knownTypes(): DeviceType[] {
    return ['Kelda', 'KeldaController'];
  }
}

/** @public */
export class OrvaneTorraWebSerial extends OrvaneDeviceWebSerial {
  readonly classIdent = 'Orvane Torra serial';

  /** An arm that is chosen for a Torra project is recognised, not refused. */
  knownTypes(): DeviceType[] {
    return ['Torra', 'TorraController', 'Wendal'];
  }
}

/** @public */
export class OrvaneMiboWebSerial extends withMibo(OrvaneDeviceWebSerial) {}

export class OrvaneWendalWebSerial extends withArm(OrvaneDeviceWebSerial) {
  get isPortConnectedUser(): boolean {
    return this.isConnectedUser;
  }
}

/** @public */
export class OrvaneAIVisionWebSerial extends OrvaneDeviceWebSerial {
  constructor() {
    super();
    // The handler gets no state from the event, so it has to look up the state by itself.
    this.on('connectionStateChange', () => this.onAIConnectionStateChange());
  }

  knownTypes(): DeviceType[] {
    return ['AIVision'];
  }
  override getBasePortFilters(): PortFilter[] {
    return filtersFor(USB_PRODUCT.AIVision, USB_PRODUCT.AIVisionEarly);
  }
  /** Its filters let only cameras through. */
  override processPortInformation(): void {
    // The type is set without a question to the device, because the filters above have already
    // settled it.
    this.deviceType = 'AIVision';
  }
}
