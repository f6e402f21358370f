/** Blocks that hold Python text: a line, several lines, a header around other blocks, a value, and a function. */
import { RerozIonfigManager, VirtualRCManager } from '@pelmora/robot-config';
import { currentLine, drivesRobot } from '../../../lines';
import { isSwitchSupportedOnDevice } from '../../../platformInfo';
import { BlockEditor, type Blockly, type EditorBlock } from '../../BlockEditorAccess';
import { obstacleTo } from '../../Core/blockLanguages';
import { type Argument, type BlockRow, defineAliases, defineBlocks, slot, value } from '../defineBlocks';
import {
  cameraVariableNames,
  type DeveloperVariable,
  isPythonPass,
  precisionVariable,
  variablesOfBlocks,
} from '../developerVariables';
import type { Category } from '../toolbox';
import { branchButtons, type GrowingBlock, growingMutator } from './growing';

const longestLine = 100;

const codeField = (name: string) =>
  ({ type: 'field_multilinetext', name, text: '', useCustomEditor: true, useMonospaceFont: true }) as const;
const code =
  (name: string): Argument =>
  () =>
    codeField(name);

/** All the Python that the block holds. */
const codeOf = (block: Blockly.Block): string =>
  [...(block.getInputTargetBlock('SINGLELINE_INPUT') ?? block).getFields()]
    .map((field) => field.getText())
    .join('\n');

/** The text may use any of the variables that the line's other blocks keep for themselves: it may have been such a block. */
function hiddenVariables(block: EditorBlock, always: string[] = []): DeveloperVariable[] {
  if (!isPythonPass()) return [];
  const words = new Set([...always, ...(codeOf(block as unknown as Blockly.Block).match(/\w+/g) ?? [])]);
  // The function that tells what a camera saw reads these two.
  if (words.has('seen_object')) words.add('vision_data').add('vision_index');
  const controllers = (RerozIonfigManager.getConfiguredControllers() ?? []).map((device) =>
    precisionVariable(['', '', device.getCodeName('python')]),
  );
  return [
    ...['screen_precision', 'console_precision'].map((name) => ({ name, type: '' })),
    ...controllers,
    ...[...variablesOfBlocks.values()].flatMap((provide) => provide()),
  ].filter(({ name }) => words.has(name));
}

/** What the AI vision sensors saw, and which of these objects is asked about. A camera of a line's own make has other names. */
function cameraNames(): string[] {
  const { pythonIndex, pythonObjects } = cameraVariableNames;
  const cameras = RerozIonfigManager.currentConfiguration
    .filter(({ deviceType }) => !currentLine.ownCamera && deviceType.class === 'aivision')
    .map((device) => device.getCodeName('python'));
  return [pythonIndex, pythonObjects].flatMap((nameOf) => cameras.map((name) => nameOf('aiVision', name)));
}

function ofCommands(block: EditorBlock): DeveloperVariable[] {
  const sees = currentLine.virtualOnly && VirtualRCManager.getDevicesOfType('aivision').length > 0;
  return hiddenVariables(block, [
    ...(drivesRobot ? [] : ['screen_precision']),
    'console_precision',
    ...cameraNames(),
    ...(sees ? ['ai_objects_index', 'ai_objects'] : []),
  ]);
}

const inputsOf = (position: number) => [`DUMMYINPUT${position}`, `LABEL${position}`, `SUBSTACK${position}`];

const mutator = growingMutator({
  fewest: 1,
  most: 8,
  prefix: 'mixed',
  inputsOf,
  append(block, position) {
    const [header = '', label = '', substack = ''] = inputsOf(position);
    block.appendDummyInput(header).appendField(BlockEditor.makeField(codeField('')), `INPUT${position}`);
    block.appendDummyInput(label).setVisible(false);
    block.appendStatementInput(substack);
    const buttons = block.getField('BRANCH_ADD')?.getParentInput();
    if (buttons) block.moveNumberedInputBefore(block.inputList.indexOf(buttons), block.inputList.length);
  },
  /** The last header is emptied as a change of its own, so that undo brings it back with its branch. */
  moveTextsUp(block, position) {
    for (let at = position; at <= block.branchCount; at++)
      block.setFieldValue(block.getFieldValue(`INPUT${at + 1}`) ?? '', `INPUT${at}`);
  },
});

const holding = (
  type: string,
  shape: BlockRow['shape'],
  argument: Argument,
  more: Partial<BlockRow> = {},
): BlockRow => ({
  type,
  shape,
  args: [argument],
  text: '%1',
  ownVariables: (block) => hiddenVariables(block),
  ...more,
});

export function createMixedModeBlocks(): void {
  BlockEditor.Extensions.registerMutator('mixed_c_expandable_mutator', mutator, function () {
    Object.assign(this, { branchCount: 1 });
    (this as GrowingBlock).updateBranchButtons();
  });
  const line: Argument = () => ({
    type: 'field_codeline',
    name: 'INPUT',
    maxLength: longestLine,
    spellcheck: false,
  });
  defineBlocks('mixed', [
    holding('mixed_singleline', 'plainStatement', value('SINGLELINE_INPUT', 'InputString'), {
      ownVariables: ofCommands,
    }),
    holding('mixed_singleline_text', 'plainText', line, {
      output: 'InputString',
      style: 'text_blocks',
      ownVariables: undefined,
    }),
    holding('mixed_multiline_command', 'plainStatement', code('MULTILINE_INPUT'), {
      ownVariables: ofCommands,
    }),
    holding('mixed_c', 'plainStatement', code('INPUT'), { below: [slot('SUBSTACK')] }),
    holding('mixed_c_expandable', 'plainStatement', code('INPUT1'), {
      below: [slot('SUBSTACK1'), branchButtons],
      mutator: 'mixed_c_expandable_mutator',
    }),
    holding('mixed_output_boolean', 'plainBoolean', code('SINGLELINE_INPUT'), {
      ownVariables: (block) => hiddenVariables(block, cameraNames()),
    }),
    // Blocks that give words become this one too.
    holding('mixed_output_number', 'plainValue', code('SINGLELINE_INPUT')),
    holding('mixed_definition', 'plainHat', code('MULTILINE_INPUT')),
  ]);
  defineAliases({
    pg_mixed_output_boolean: 'mixed_output_boolean',
    pg_mixed_output_number: 'mixed_output_number',
  });
}

/** The last category of a palette, where Python can be had. Each block comes with a text that runs as it is. */
export function mixedModeCategory(): Category[] {
  if (!isSwitchSupportedOnDevice || obstacleTo('python')) return [];
  const entries: Category['entries'] = [
    {
      block: 'mixed_singleline',
      values: {
        SINGLELINE_INPUT: { type: 'mixed_singleline_text', field: 'INPUT', value: 'print("Hello")' },
      },
    },
    { block: 'mixed_multiline_command', fields: { MULTILINE_INPUT: 'wait(1, SECONDS)\nprint("Hello")' } },
    { block: 'mixed_c', fields: { INPUT: 'for count in range(10):' } },
    { block: 'mixed_c_expandable', fields: { INPUT1: 'if True:' } },
    { block: 'mixed_output_boolean', fields: { SINGLELINE_INPUT: '1 < 2' } },
    { block: 'mixed_output_number', fields: { SINGLELINE_INPUT: '1 + 2' } },
    { block: 'mixed_definition', fields: { MULTILINE_INPUT: 'def my_function():' } },
  ];
  return [{ name: 'text.pythonCategory', id: 'mixed', style: 'mixed_category', entries }];
}
