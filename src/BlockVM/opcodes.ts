/** Which operation of the block machine runs each type of block. Types of a palette are named "line_category_action". */
import { type LinePrefix, lineTypeOf } from '../BlockEditor/Blocks/aliases';

/** My Blocks have the same types on every line. */
const procedureOpcodes: Record<string, string> = {
  procedures_definition: 'procedures_definition',
  procedures_prototype: 'procedures_prototype',
  procedures_call: 'procedures_call',
  argument_reporter_string_number: 'argument_reporter_string_number',
  argument_reporter_boolean: 'argument_reporter_boolean',
};

/** Operators that the machine knows by another name. */
const operatorOpcodes: Record<string, string> = {
  operator_find: 'operator_letter_of',
  operator_function: 'operator_mathop',
  operator_function_atan2: 'operator_atan2',
  operator_remainder: 'operator_mod',
  operator_remainder_image: 'operator_mod',
};

const variableOpcodes: Record<string, string> = {
  variable: 'data_variable',
  set_variable: 'data_setvariableto',
  change_variable: 'data_changevariableby',
  boolean_variable: 'data_boolean_variable',
  set_boolean_variable: 'data_boolean_setvariableto',
  item_of_array: 'data_itemoflist',
  set_item_of_array: 'data_replaceitemoflist',
  size_of_array: 'data_lengthoflist',
  set_array_to: 'data_setlistto',
  item_of_2d_array: 'data_itemof2dlist',
  set_item_of_2d_array: 'data_replaceitemof2dlist',
  set_2d_array_to: 'data_set2dlistto',
  length_of_2d_array: 'data_lengthof2dlistdimension',
};

/** By the type without its line. */
const generalOpcodes: Record<string, string> = {
  other_comment: 'comment_singleline',
  events_when_broadcasted: 'event_whenbroadcastreceived',
  events_broadcast: 'event_broadcast',
  events_broadcast_and_wait: 'event_broadcastandwait',
  control_stop_project: 'control_stop',
  logic_when_broadcasted: 'event_whenbroadcastreceived',
  logic_broadcast: 'event_broadcast',
  logic_broadcast_and_wait: 'event_broadcastandwait',
  logic_random: 'operator_random',
  ...Object.fromEntries(
    // Some lines file their variables under "logic".
    ['variables', 'logic'].flatMap((category) =>
      Object.entries(variableOpcodes).map(([action, opcode]) => [`${category}_${action}`, opcode]),
    ),
  ),
};

/** Control blocks that only the line's extension can run: it alone may reach into the loops of a script. */
const extensionControls = ['control_break'];

/** How the blocks that an extension runs name the common ones. */
const prefixes: Record<string, LinePrefix> = {
  orvaneDibbitBlocks: 'dibbit',
  pelloBlocks: 'pello',
  sarvikBlocks: 'sarvik',
  wendalBlocks: 'torra',
};

const own = (table: Record<string, string>, key: string): string | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined;

/** The operation that runs a type of block. What the machine itself cannot run belongs to the line's extension. */
export function blockToOpcode(blockType: string, extensionId: string): string {
  // A common block may stand in a program under its own name.
  const type = lineTypeOf(prefixes[extensionId] ?? 'dibbit', blockType);
  const known = own(procedureOpcodes, type);
  if (known) return known;
  if (type === 'data_2darrayrow' || type === 'event_broadcast_menu') return type;
  const [start, category = ''] = type.split('_');
  const rest = type.slice((start ?? '').length + 1);
  if (start === 'operator' || category === 'operator') {
    const name = start === 'operator' ? type : rest;
    return own(operatorOpcodes, name) ?? name;
  }
  if (rest === 'logic_when_started') return `${extensionId}_${start}_events_when_started`;
  if (extensionControls.includes(rest)) return `${extensionId}_${rest}`;
  return own(generalOpcodes, rest) ?? (category === 'control' ? rest : `${extensionId}_${type}`);
}
