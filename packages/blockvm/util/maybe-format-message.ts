/** A text in the language of the page, given by its key and its English words. */
export interface MessageDescriptor {
  id: string;
  default: string;
  description?: string;
}

type Formatter = (message: MessageDescriptor, args?: Record<string, unknown>, locale?: string) => string;

let format: Formatter = (message) => message.default;

/** The host puts its own translations in place. */
export const setMessageFormatter = (formatter: Formatter): void => {
  format = formatter;
};

const isMessage = (value: unknown): value is MessageDescriptor => {
  const { id, default: text } = (value ?? {}) as Partial<MessageDescriptor>;
  return Boolean(id && text);
};

/** Translates a message; anything else passes unchanged. */
export const maybeFormatMessage = <Value>(
  value: Value,
  args?: Record<string, unknown>,
  locale?: string,
): Exclude<Value, MessageDescriptor> | string =>
  isMessage(value) ? format(value, args, locale) : (value as Exclude<Value, MessageDescriptor>);
