import type { DetectedObject } from '@pelmora/device-vocabulary';
import type { SmallRobotStatus } from '../HardwareInterface/PelloDibbit/status';
import type { DeviceConnectionState } from '../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../HardwareInterface/types/RobotInfo';
import type { FoundBrain } from '../layout/robot/scanLists/scanList';

/** Robots, their links, and the host apps that lend them. */
export interface HWInterfaceEvents {
  'HWInterface.ConnectionStateChange': [state: DeviceConnectionState];
  'HWInterface.ConnectionStateChangeUserPort': [state: DeviceConnectionState];
  'HWInterface.BrainInfoUpdated': [info: RobotInfo];
  'HWInterface.BLEBrainInfoUpdate': [info: RobotInfo];
  'HWInterface.BLEBLUpdateProgress': [fraction: number];
  'HWInterface.DeviceListUpdate': [devices: readonly FoundBrain[]];
  'HWInterface.TerminalDataUpdate': [text: string];
  /** The program on the robot wants the computer to play the project's sound of this name. */
  'HWInterface.SoundRequested': [name: string];
  /** Around every download, however it ends. */
  'HWInterface.StartDownload': [];
  'HWInterface.FinishDownload': [];
  'HWInterface.PelloStatusUpdate': [status: SmallRobotStatus];
  'HWInterface.SarvikVisionObjectsUpdate': [objects: DetectedObject[]];
  /** A live robot refused a command, or never answered it. */
  'HWInterface.CommandRefused': [];
  /** The phone or tablet app goes to the background. */
  'NATIVE.appSuspend': [];
}
