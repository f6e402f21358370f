import { ConnectError, type ConnectFailure } from '@pelmora/ble-device-manager';
import { whyNoRobots, whyNotAllowed } from '@pelmora/host-detection';
import type { TextKey } from '../textKeys';
import { ConnectionFailedError } from './types/HWErrors';

const connectMessages: Record<ConnectFailure, TextKey> = {
  unsupported: whyNoRobots('Browser without Bluetooth'),
  switchedOff: 'Bluetooth is switched off',
  notAllowed: whyNotAllowed('Bluetooth is not allowed'),
  unreachable: 'Robot does not answer',
};

/** Why the browser's Bluetooth brought no robot, with the key of a text for people. */
export const connectionFailure = (error: unknown): ConnectionFailedError =>
  new ConnectionFailedError(connectMessages[error instanceof ConnectError ? error.reason : 'unreachable']);
