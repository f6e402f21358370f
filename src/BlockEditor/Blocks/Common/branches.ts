/** The block that decides between several conditions: if, else if ..., else. */
import { i18n } from '../../../i18n';
import { BlockEditor } from '../../BlockEditorAccess';
import { type GrowingBlock, growingMutator } from './growing';

const fewest = 2;

const inputsOf = (position: number) => [`CONDITION${position}`, `LABEL${position}`, `SUBSTACK${position}`];

/** The words around the condition: "if ... then". */
const wordsAround = (textKey: string) => {
  const [before = '', after = ''] = i18n.t(`blockeditor:${textKey}`).split('%1');
  return { before: before.trim(), after: after.trim() };
};

const mutator = growingMutator({
  fewest,
  most: 7,
  prefix: 'com_control',
  inputsOf,
  /** Before the else branch. */
  append(block, position) {
    const { before, after } = wordsAround(position === 1 ? 'com_control_if_then' : 'com_control_elseif_then');
    const [condition = '', label = '', substack = ''] = inputsOf(position);
    block.appendValueInput(condition).setCheck('Boolean').appendField(before);
    block.appendDummyInput(label).appendField(after);
    block.appendStatementInput(substack);
    for (const name of [condition, label, substack]) block.moveInputBefore(name, 'ELSE');
  },
});

/** Gives a new block its two conditions and the else branch, above the buttons. */
function setUp(block: GrowingBlock): void {
  block.branchCount = 0;
  block.appendDummyInput('ELSE').appendField(i18n.t('blockeditor:com_control_if_then_else'));
  block.appendStatementInput('SUBSTACK_ELSE');
  const buttons = block.getField('BRANCH_ADD')?.getParentInput();
  if (buttons) buttons.name = 'BUTTONS';
  block.moveInputBefore('BUTTONS', null);
  block.setBranchCount(fewest, true);
}

export function registerBranchMutator(): void {
  BlockEditor.Extensions.registerMutator('control_if_elseif_else_mutator', mutator, function () {
    setUp(this as GrowingBlock);
  });
}
