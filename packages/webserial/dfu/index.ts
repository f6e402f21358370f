export { DFURequest, DFUState, DFUTargetDevice, OrvaneDFU, OrvaneDFUDevice } from '@pelmora/device-link';
export {
  DFUNoDeviceError,
  DFUNonOrvaneDeviceError,
  WebUSBUnsupportedError,
} from '@pelmora/device-vocabulary';
