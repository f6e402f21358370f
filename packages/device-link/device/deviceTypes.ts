import type { OrvaneConnectionMethod, OrvaneVersion } from '@pelmora/device-vocabulary';
import type { FirmwareProduct } from '../firmware/products';
import { PRODUCT, USB_PRODUCT } from '../protocol/values';

interface DeviceRow {
  kind: 'brain' | 'controller' | 'arm' | 'camera';
  /** Whose firmware package serves it. */
  product: FirmwareProduct;
  /** A handheld controller: it passes requests on to its brain. */
  handheld?: {
    id: number /** Its id while it waits for new firmware, if it takes any. */;
    dfuProductId?: number;
  };
  /** It erases flash before it answers the beginning of a transfer. */
  erasesSlowly?: boolean;
}

const rows = {
  Kelda: { kind: 'brain', product: 'Kelda' },
  KeldaController: { kind: 'controller', product: 'Kelda', handheld: { id: PRODUCT.KELDA_CONTROLLER } },
  Torra: { kind: 'brain', product: 'Torra', erasesSlowly: true },
  TorraController: {
    kind: 'controller',
    product: 'Torra',
    handheld: { id: PRODUCT.TORRA_CONTROLLER, dfuProductId: USB_PRODUCT.TorraControllerDFU },
    erasesSlowly: true,
  },
  Wendal: { kind: 'arm', product: 'Wendal', erasesSlowly: true },
  Mibo: { kind: 'brain', product: 'Mibo' },
  Mibo2: { kind: 'brain', product: 'Mibo2', erasesSlowly: true },
  Mibo2Controller: {
    kind: 'controller',
    product: 'Mibo2',
    handheld: { id: PRODUCT.MIBO2_CONTROLLER, dfuProductId: USB_PRODUCT.Mibo2ControllerDFU },
    erasesSlowly: true,
  },
  AIVision: { kind: 'camera', product: 'AIVision' },
  Sarvik: { kind: 'brain', product: 'Sarvik', erasesSlowly: true },
  /** The drone's controller runs the programs itself. */
  FlennController: { kind: 'controller', product: 'Flenn', erasesSlowly: true },
} satisfies Record<string, DeviceRow>;

export type DeviceType = keyof typeof rows;
export const deviceTypes: Record<DeviceType, DeviceRow> = rows;

/** Where a brain started from: its firmware, the golden one that it falls back on, a card, or a bootloader. */
export enum OrvaneDeviceBootSource {
  PRIMARY = 0,
  GOLDEN = 1,
  SDCARD = 2,
  UNKNOWN = 3,
  RAM_BL = 4,
  ROM_BL = 5,
}

export enum OrvaneWendalConnectionState {
  Disconnected = 0,
  Connecting = 1,
  Connected = 2,
}

/** What is known of the device on the admin port. */
export interface SerialDeviceInfo {
  serial: number;
  deviceType: DeviceType | null;
  isConnected: boolean;
  isBrainConnected: boolean;
  connectionType: OrvaneConnectionMethod;
  updateNeededBrain: boolean;
  updateNeededController: boolean;
  brainVersion: OrvaneVersion | null;
  cpu0Version: OrvaneVersion | null;
  cpu1Version: OrvaneVersion | null;
  atmelVersion: OrvaneVersion | null;
  radioVersion: OrvaneVersion | null;
  isDFUMode: boolean;
  name: string;
  team: string;
  /** Percent; -1 while it is not known. */
  battery: number;
  hardwareRevision: '0';
}
