import { whyNoDevice } from '@pelmora/host-detection';

/** Why no connection came about, as far as people can do something about it. */
export type ConnectFailure = 'unsupported' | 'switchedOff' | 'notAllowed' | 'unreachable';

export class ConnectError extends Error {
  override readonly name = 'ConnectError';
  constructor(
    readonly reason: ConnectFailure,
    options?: ErrorOptions,
  ) {
    super(`no connection: ${reason}`, options);
  }
}

/** Shows the browser's list of the devices that offer the service. Answers nothing when the person closes it. */
export async function chooseDevice(
  bluetooth: Bluetooth | undefined,
  service: string,
): Promise<BluetoothDevice | undefined> {
  if (!bluetooth) throw new ConnectError('unsupported');
  const shown = Date.now();
  try {
    return await bluetooth.requestDevice({ filters: [{ services: [service] }] });
  } catch (cause) {
    const reason = whyNoDevice(cause, shown);
    // A closed list and a missing or switched-off adapter are told by the same error.
    if (Object(cause).name === 'NotFoundError' && (await bluetooth.getAvailability?.()) === false)
      throw new ConnectError('switchedOff', { cause });
    if (reason !== 'notChosen') throw new ConnectError('notAllowed', { cause });
    return undefined;
  }
}
