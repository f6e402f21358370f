/** What a name in a descriptor's `extensions` does to the block: its connections, and the marks that menus read. */
import type { Blockly } from './library';
import { Blockly as library } from './library';

type Apply = (block: Blockly.Block) => void;

const extensions: Record<string, Apply> = {
  shape_statement: (block) => {
    block.setPreviousStatement(true);
    block.setNextStatement(true);
  },
  shape_hat: (block) => block.setNextStatement(true),
  shape_end: (block) => block.setPreviousStatement(true),
  output_number: (block) => block.setOutput(true, 'Number'),
  output_boolean: (block) => block.setOutput(true, 'Boolean'),
  output_string: (block) => block.setOutput(true, 'String'),
  output_number_string: (block) => block.setOutput(true, ['Number', 'String']),
  enable_monitor: (block) => {
    block.canMonitor = true;
  },
  contextMenu_getVariableBlock: (block) => {
    block.isVariableGetter = true;
  },
  context_menu_convert: (block) => {
    block.canConvertBlock = true;
    block.canConvertStack = true;
  },
  context_menu_convert_output_number: (block) => {
    block.canConvertBlock = true;
    block.convertToOutput = 'number';
  },
  context_menu_convert_output_boolean: (block) => {
    block.canConvertBlock = true;
    block.convertToOutput = 'boolean';
  },
  context_menu_convert_dummy: (block) => {
    block.isConvertDummy = true;
  },
  context_menu_convert_group_c: (block) => convertsWithBranches(block, 'isCShape'),
  context_menu_convert_group_e: (block) => convertsWithBranches(block, 'isEShape'),
  context_menu_convert_group_ce: (block) => convertsWithBranches(block, 'isCEShape'),
};

function convertsWithBranches(block: Blockly.Block, shape: 'isCShape' | 'isEShape' | 'isCEShape'): void {
  block.canConvertBlock = true;
  block.canConvertStack = true;
  block.canConvertSubBlocks = true;
  block[shape] = true;
}

/** Registering a name again replaces what it does: a line's block set is created anew when the palette's layout changes. */
export function registerExtension(name: string, apply: (this: Blockly.Block) => void): void {
  if (library.Extensions.isRegistered(name)) library.Extensions.unregister(name);
  library.Extensions.register(name, apply);
}

/** What a mutator adds to a block. The library calls the first two when it writes and reads the block. */
export interface Mutator {
  mutationToDom(this: Blockly.Block): Element | null;
  domToMutation(this: Blockly.Block, element: Element): void;
  [member: string]: unknown;
}

export function registerMutator(name: string, mixin: Mutator, setUp?: (this: Blockly.Block) => void): void {
  if (library.Extensions.isRegistered(name)) library.Extensions.unregister(name);
  library.Extensions.registerMutator(name, mixin, setUp as (() => void) | undefined);
}

for (const [name, apply] of Object.entries(extensions)) {
  registerExtension(name, function () {
    apply(this);
  });
}
