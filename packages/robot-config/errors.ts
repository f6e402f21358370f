/**
 * Defines the package's two errors: one takes its message from a table by number, the other keeps
 * the type name that was not found.
 */
export const configErrorTypes = { none: 0, nullDispatcher: 1 } as const;

const messages: Record<number, string> = {
  [configErrorTypes.none]: 'Generic Robot Configuration Error',
  [configErrorTypes.nullDispatcher]: 'Event Dispatcher is null',
};

/** @public */
export class RerozIonfigErrors extends Error {
  override readonly name = 'Robot Configuration Error';
  constructor(readonly type: number = configErrorTypes.none) {
    // An unlisted number gets the generic message, but `type` still holds it.
    super(messages[type] ?? messages[configErrorTypes.none]);
  }
}

/** No device type of the product line has this name. */
export class UnknownDeviceTypeError extends Error {
  override readonly name = 'UnknownDeviceTypeError';
  constructor(readonly typeName: string) {
    super(`No device type is named "${typeName}".`);
  }
}
