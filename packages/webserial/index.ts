/**
 * The packaged web-serial device library: brains, handheld controllers, the arm and the AI camera over a browser's
 * serial ports, with no need of the program around it. What it has in common with the program's own device layer lies in
 * `device-link`; here are its own names and rules. Load it with `import()`.
 */
export {
  BinFileHeaderMibo,
  convertBufferToHexString,
  convertUint8ArrayToHexString,
  ERROR_DELETE,
  MiboDeviceID,
  OrvaneCDC,
  OrvaneCDCMessage,
  OrvaneDeviceBootSource,
  OrvaneINI,
  OrvaneWendalConnectionState,
  SUCCESS,
  setLoggers,
  usbMaker,
} from '@pelmora/device-link';
export {
  /** @public */ NimbrelFirmwareChannelType as NimbrelType,
  NoAdminPortConnectedError,
  NoBrainConnectedError,
  NoControllerConnectedError,
  NoUserPortConnectedError,
  OrvaneAIObjectTypes,
  OrvaneBrainUpdateStates,
  OrvaneControllerUpdateStates,
  /** @public */ OrvaneSerialDeviceConnectionStates as OrvaneWebSerialConnectionStates,
  /** @public */ OrvaneVersion as OrvaneFirmwareVersion,
  UpdateNeededOptions,
  WebSerialUnsupportedError,
} from '@pelmora/device-vocabulary';
export * from './devices';
export * from './dfu';
export * from './firmware';
export { appendArrayBuffer } from './helpers';
export * from './OrvaneDeviceWebSerial';
export { OrvaneWebSerial } from './OrvaneWebSerial';
export * from './radio';
