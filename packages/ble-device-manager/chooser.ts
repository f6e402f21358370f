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
  try {
    return await bluetooth.requestDevice({ filters: [{ services: [service] }] });
  } catch (error) {
    // A closed list and a missing or switched-off adapter are told by the same error.
    if ((error as Error).name !== 'NotFoundError') throw new ConnectError('notAllowed', { cause: error });
    if ((await bluetooth.getAvailability?.()) === false)
      throw new ConnectError('switchedOff', { cause: error });
    return undefined;
  }
}
