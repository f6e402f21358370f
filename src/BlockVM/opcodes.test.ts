// @vitest-environment jsdom
import { VirtualMachine } from '@pelmora/blockvm';
import { expect, it } from 'vitest';
import { paletteTypes } from '../../tests/blocks/everyBlock';
import { aliasesOf } from '../BlockEditor/Blocks/aliases';
import { dibbitToolbox } from '../BlockEditor/Blocks/Dibbit/Dibbit_Toolbox';
import { OrvaneDibbitBlocks } from '../BlockEditor/Extensions/OrvaneDibbitBlocks';
import { blockToOpcode } from './opcodes';

/**
 * Stands for the extension in every call below, and is also the prefix expected of operations that
 * fall to the extension.
 */
const id = 'orvaneDibbitBlocks';

it('knows what runs each block of the Dibbit palette', async () => {
  const { runtime, extensionManager } = new VirtualMachine();
  await extensionManager.loadExtension({ id, load: async () => OrvaneDibbitBlocks });
  const types = [
    ...paletteTypes(dibbitToolbox()),
    ...Object.keys(aliasesOf('dibbit')).filter((type) => type.includes('_variables_')),
    'data_2darrayrow',
    'procedures_definition',
    'procedures_call',
    'argument_reporter_string_number',
    'argument_reporter_boolean',
  ];
  // An empty list would leave nothing idle, and the check at the end would pass without having
  // tested a block.
  expect(types.length).toBeGreaterThan(80);
  // A type counts as run when its operation is a primitive or a hat of the runtime. The rest are
  // collected, so a failure names them all at once.
  const idle = types.filter((type) => {
    const opcode = blockToOpcode(type, id);
    return !runtime.getPrimitive(opcode) && !runtime.getIsHat(opcode);
  });
  expect(idle).toEqual([]);
});

// With pello_control_repeat the category is "control" and the table of general operations has no
// entry, so the part after the line, control_repeat, is the result. control_break has the same
// form but is checked earlier and goes to the extension.
it.each([
  ['torra_events_broadcast', 'event_broadcast'],
  ['torra_events_broadcast_and_wait', 'event_broadcastandwait'],
  ['torra_other_comment', 'comment_singleline'],
  ['pello_control_repeat', 'control_repeat'],
  ['control_repeat', 'control_repeat'],
  ['control_break', `${id}_control_break`],
  ['events_broadcast', 'event_broadcast'],
  ['console_print', `${id}_dibbit_console_print`],
  ['operator_join', 'operator_join'],
  ['sarvik_operator_find', 'operator_letter_of'],
  ['sarvik_logic_variable', 'data_variable'],
  ['wendal_arm_move_to_position', `${id}_wendal_arm_move_to_position`],
  ['math_number', `${id}_math_number`],
])('%s runs as %s', (type, opcode) => {
  expect(blockToOpcode(type, id)).toBe(opcode);
});
