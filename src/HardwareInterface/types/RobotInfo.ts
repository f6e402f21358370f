import type {
  OrvaneConnectionMethod,
  OrvaneDeviceMode,
  OrvaneDeviceType,
  UpdateNeededOptions,
} from './HWEnums';
import type { OrvaneVersion } from './OrvaneVersion';

/** What a platform interface knows of the connected robot. */
export interface RobotInfo {
  /** 0 until the robot has told it. */
  serial: string | number;
  name: string;
  team: string;
  deviceType: OrvaneDeviceType;
  connectionMethod: OrvaneConnectionMethod;
  brainConnected: boolean;
  robotFirmwareVersion: OrvaneVersion;
  robotNeedsFirmwareUpdate: UpdateNeededOptions;
  robotNeedsBootloaderUpdate: UpdateNeededOptions;
  /** The robot takes an update over this connection. */
  canUpdate: boolean;
  /** Percent; -1 while it is not known. */
  battery: number;
  batteryLow: boolean;
  /** Only robots reached over Bluetooth report these two. */
  robotBootloaderVersion?: OrvaneVersion;
  mode?: OrvaneDeviceMode;
  /** Of the camera robot's two processors, over Bluetooth. */
  robotFirmwareVersionCPU0?: OrvaneVersion;
  robotFirmwareVersionCPU1?: OrvaneVersion;
  /** Only while a handheld controller is plugged in. */
  controllerFirmwareVersion?: { atmel?: OrvaneVersion; radio?: OrvaneVersion };
  controllerNeedsFirmwareUpdate?: UpdateNeededOptions;
}
