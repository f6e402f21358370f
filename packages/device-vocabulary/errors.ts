/**
 * Errors of the serial device endpoint. Four class names also stand in `HWErrors`: those are other types, raised by the
 * platform interfaces, so a caller imports the one that the layer below it raises.
 */
class SerialDeviceError extends Error {
  constructor(message = '') {
    super(message);
    this.name = 'SerialDeviceError';
  }
}

const serialDeviceError = <Name extends string>(className: Name) =>
  class extends SerialDeviceError {
    override readonly name: Name = className;
  };

export class WebSerialUnsupportedError extends serialDeviceError('WebSerialUnsupportedError') {}
export class NoBrainConnectedError extends serialDeviceError('NoBrainConnectedError') {}
export class NoControllerConnectedError extends serialDeviceError('NoControllerConnectedError') {}
export class NoAdminPortConnectedError extends serialDeviceError('NoAdminPortConnectedError') {}
export class NoUserPortConnectedError extends serialDeviceError('NoUserPortConnectedError') {}
export class OperationNotSupportedError extends serialDeviceError('OperationNotSupportedError') {}
export class NoPythonVMError extends serialDeviceError('NoPythonVMError') {}
export class UpdateCanceled extends serialDeviceError('UpdateCanceled') {}
export class ErrorUpdatingBrainGolden extends serialDeviceError('ErrorUpdatingBrainGolden') {}
export class ErrorUpdatingBrainBoot extends serialDeviceError('ErrorUpdatingBrainBoot') {}
export class ErrorUpdatingBrainAssets extends serialDeviceError('ErrorUpdatingBrainAssets') {}
export class ErrorUpdatingSarvikRadioApplication extends serialDeviceError(
  'ErrorUpdatingSarvikRadioApplication',
) {}
export class ErrorUpdatingSarvikRadioBootloader extends serialDeviceError(
  'ErrorUpdatingSarvikRadioBootloader',
) {}
export class ErrorUpdatingSarvikRadioPartitionTable extends serialDeviceError(
  'ErrorUpdatingSarvikRadioPartitionTable',
) {}
export class ErrorWriteResponseTimeout extends serialDeviceError('ErrorWriteResponseTimeout') {}
/** The device refused a request, or its port went away while the reply was awaited. */
export class RequestFailedError extends serialDeviceError('RequestFailedError') {}
/** The device has answered: it does not do what it was asked. */
export class RequestRefusedError extends RequestFailedError {}
/** A firmware package cannot be had, or lacks what an update needs. Nothing has been written to the device. */
export class FirmwarePackageError extends serialDeviceError<'FirmwarePackageError' | 'NoTrialVersionError'>(
  'FirmwarePackageError',
) {}
/** The server has releases, but no trial version. */
export class NoTrialVersionError extends FirmwarePackageError {
  override readonly name = 'NoTrialVersionError';
}
export class WebUSBUnsupportedError extends serialDeviceError('WebUSBUnsupportedError') {}
export class DFUNoDeviceError extends serialDeviceError('DFUNoDeviceError') {}
export class DFUNonOrvaneDeviceError extends serialDeviceError('DFUNonOrvaneDeviceError') {}
