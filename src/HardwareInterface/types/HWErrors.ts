/** Errors that the platform interfaces and the phone transports raise: one class for each condition. */
import type { TextKey } from '../../textKeys';

class HardwareError extends Error {
  constructor(message = '') {
    super(message);
    this.name = 'HardwareError';
  }
}

const hardwareError = <Name extends string>(className: Name) =>
  class extends HardwareError {
    override readonly name: Name = className;
  };

export class ErrorLowDeviceBattery extends hardwareError('ErrorLowDeviceBattery') {}
export class ErrorStartingFWUpdate extends hardwareError('ErrorStartingFWUpdate') {}
export class ErrorStartingBLUpdate extends hardwareError('ErrorStartingBLUpdate') {}
export class ErrorUpdatingFW extends hardwareError('ErrorUpdatingFW') {}
export class ErrorUpdatingBL extends hardwareError('ErrorUpdatingBL') {}
export class ErrorFWUpdateNotSupported extends hardwareError('ErrorFWUpdateNotSupported') {}
export class ErrorBLUpdateNotSupported extends hardwareError('ErrorBLUpdateNotSupported') {}
export class ErrorConnectionDuringFW extends hardwareError('ErrorConnectionDuringFW') {}
export class ErrorConnectionDuringBL extends hardwareError('ErrorConnectionDuringBL') {}
export class ErrorSuspendDuringUpdate extends hardwareError('ErrorSuspendDuringUpdate') {}
export class ErrorModeChangeConnectionLost extends hardwareError('ErrorModeChangeConnectionLost') {}
/** The product, host or connection method cannot do the operation. The message names it. */
export class OperationNotSupportedError extends hardwareError('OperationNotSupportedError') {}
export class NoBrainConnectedError extends hardwareError('NoBrainConnectedError') {}
export class NoControllerConnectedError extends hardwareError('NoControllerConnectedError') {}
export class NoUserPortConnectedError extends hardwareError('NoUserPortConnectedError') {}

/** A robot, or the app before it, has not taken a command. */
export class CommandRefusedError extends hardwareError('CommandRefusedError') {}

/** No connection came about, for a reason that a person can do something about: `messageKey` is the text that says it. */
export class ConnectionFailedError extends hardwareError('ConnectionFailedError') {
  constructor(readonly messageKey: TextKey) {
    super(messageKey);
  }
}
