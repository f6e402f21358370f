/**
 * What the program's own device layer and the packaged library `webserial` have in common: the controllers' protocol,
 * ports, requests, transfers, firmware and its three ways onto a device.
 */
export {
  chunkSizeFor,
  type DeviceFiles,
  type DeviceLink,
  type Placement,
  type TransferProgress,
} from './device/DeviceFiles';
export type { DownloadProgressCallback } from './device/DevicePrograms';
export * from './device/deviceTypes';
export { brainParts } from './device/FirmwareUpdate';
export { OrvaneDevice } from './device/OrvaneDevice';
export { withArm } from './device/withArm';
export { withMibo } from './device/withMibo';
export { DFUTargetDevice, OrvaneDFU } from './dfu/OrvaneDFU';
export { DFURequest, DFUState, OrvaneDFUDevice } from './dfu/OrvaneDFUDevice';
export * from './firmware/catalog';
export * from './firmware/FirmwareSource';
export * from './firmware/manifest';
export * from './firmware/products';
export * from './firmware/progress';
export * from './link/BrowserSerialPort';
export * from './link/OrvaneSerialPort';
export * from './link/RequestChannel';
export { deviceLoggerName, getLog, setLoggers } from './log';
export * from './protocol/BinFileHeaderMibo';
export * from './protocol/bytes';
export * from './protocol/cameraPackets';
export { OrvaneCDCMessage } from './protocol/frames';
export { OrvaneCDC } from './protocol/OrvaneCDC';
export * from './protocol/OrvaneCRC';
export * from './protocol/OrvaneINI';
export * from './protocol/replies';
export * from './protocol/values';
export { cc264xdfu } from './radio/cc264xdfu';
export { cc2640_access, cc2640_cmds, cc2640_errors, cc2640_status } from './radio/values';
export { lookFor } from './waits';
