import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { type DuplicateVariable, DuplicateVariablesError } from '../codeGenErrors';
import type { TextKey } from '../textKeys';

/** What people call the kinds of variable, by variable type. */
const kinds: Record<string, TextKey> = {
  [BlockEditor.SCALAR_VARIABLE_TYPE]: 'Variable',
  [BlockEditor.BOOL_VARIABLE_TYPE]: 'True/false variable',
  [BlockEditor.LIST_VARIABLE_TYPE]: 'List',
  [BlockEditor.ARRAY2D_VARIABLE_TYPE]: 'Table',
  [BlockEditor.BROADCAST_MESSAGE_VARIABLE_TYPE]: 'Message',
};

/** The names that more than one kind of variable has: in a program text they would be one. */
export function checkForDuplicateVariables(): DuplicateVariable[] | undefined {
  const found = new Map<string, DuplicateVariable>();
  for (const variable of getMainWorkspace()?.getAllVariables() ?? []) {
    const name = variable.getName();
    const record = found.get(name.toLowerCase()) ?? { name, sources: [] };
    record.sources.push(kinds[variable.getType()] ?? 'Variable');
    found.set(name.toLowerCase(), record);
  }
  const duplicates = [...found.values()].filter(({ sources }) => sources.length > 1);
  return duplicates.length ? duplicates : undefined;
}

export function refuseDuplicateVariables(): void {
  const duplicates = checkForDuplicateVariables();
  if (duplicates) throw new DuplicateVariablesError('Found Duplicate Variables', duplicates);
}
