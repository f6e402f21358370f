/** Which values the monitor shows, as the palette's check boxes show and change it. */
import { ARRAY2D_VARIABLE_TYPE, LIST_VARIABLE_TYPE } from '../constants';
import type { Blockly } from '../library';

export type Watchable =
  | { kind: 'sensor'; blockType: string; fields: Record<string, string> }
  | { kind: 'variable' | 'list'; variableId: string };

export interface Watching {
  isWatched(value: Watchable): boolean;
  setWatched(value: Watchable, watched: boolean): void;
  /** Calls the listener after every change of the choice, wherever it was made. Answers the end. */
  subscribe(listener: () => void): () => void;
}

let watching: Watching | undefined;

export function setWatching(given: Watching): void {
  watching = given;
}

export const getWatching = (): Watching | undefined => watching;

/** A reporter of a variable stands for the variable; any other is told by its type and fields. */
export function watchableOf(block: Blockly.Block): Watchable {
  const variable = block.getVarModels()[0];
  if (variable) {
    const isList = [LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE].includes(variable.getType());
    return { kind: isList ? 'list' : 'variable', variableId: variable.getId() };
  }
  const fields = [...block.getFields()].filter((field) => field.name && field.SERIALIZABLE);
  return {
    kind: 'sensor',
    blockType: block.type,
    fields: Object.fromEntries(fields.map((field) => [field.name, String(field.getValue())])),
  };
}
