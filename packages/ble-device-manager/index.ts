export { BrainChannel, BrainDeviceManager, ErrorGATT } from './brainManager';
export { ConnectError, type ConnectFailure } from './chooser';
export { type GetFile, OrvaneFirmwareType } from './firmware';
export * from './manager';
export {
  Command,
  type DeviceInformation,
  FirmwareImage,
  OrvaneAckValue,
  type PortStatus,
  type RobotStatus,
} from './protocol';
