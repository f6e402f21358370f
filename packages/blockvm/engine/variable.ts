import { uid } from '../util/uid';

/** Kinds of variable. A two-dimensional list is a list whose items are its rows. */
export const SCALAR_TYPE = '';
export const LIST_TYPE = 'list';
export const BROADCAST_MESSAGE_TYPE = 'broadcast_msg';
export type VariableType = typeof SCALAR_TYPE | typeof LIST_TYPE | typeof BROADCAST_MESSAGE_TYPE;

export class Variable {
  readonly id: string;
  value: unknown;

  constructor(
    id: string | undefined,
    public name: string,
    readonly type: VariableType,
  ) {
    this.id = id || uid();
    this.value = type === LIST_TYPE ? [] : type === BROADCAST_MESSAGE_TYPE ? name : 0;
  }
}

/** A list as blocks see it. What is no list, because a file says so, is treated as an empty one. */
export function itemsOf(variable: Variable): unknown[] {
  if (!Array.isArray(variable.value)) variable.value = [];
  return variable.value as unknown[];
}
