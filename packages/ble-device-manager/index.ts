export { BrainChannel, BrainDeviceManager, ErrorGATT } from './brainManager';
export { ConnectError, type ConnectFailure } from './chooser';
export { type GetFile, OrvaneFirmwareType } from './firmware';
export * from './manager';
export {
  type DeviceInformation,
  FirmwareImage,
  type GattIds,
  OrvaneAckValue,
  type PortStatus,
  type RobotStatus,
  type SlotStatus,
} from './protocol';
