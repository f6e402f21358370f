/** The block that decides between several conditions: if, else if ..., else. Its two buttons add and remove a condition. */

import { clamp } from '@pelmora/basics';
import { i18n } from '../../../i18n';
import { type BlockArgument, BlockEditor, type Blockly } from '../../BlockEditorAccess';
import type { BlockLine } from '../defineBlocks';
import { uiPictures } from '../pictures';
import { changeShape, type ShapedBlock } from './shape';

const fewest = 2;
const most = 7;

const icons = {
  add: `${uiPictures}elseif_add.png`,
  remove: `${uiPictures}elseif_remove.png`,
  blank: `${uiPictures}elseif_blank.png`,
};

/** A block with buttons that add a branch and take the last one away. */
export interface BranchButtons extends Blockly.Block {
  /** Of a decision: its conditions, without the else branch. */
  branchCount: number;
  addBranch(): void;
  removeBranch(position: number): void;
  updateBranchButtons(): void;
}

type BranchBlock = ShapedBlock & BranchButtons;

/** A button that can do nothing is blank. The keys of their words begin with the prefix. */
export function showBranchButtons(block: BranchButtons, least: number, limit: number, prefix: string): void {
  const show = (name: string, action: 'add' | 'remove', allowed: boolean, press: () => void) => {
    const field = BlockEditor.asImage(block.getField(name));
    // No change of the program: nothing to undo.
    field?.setValue(allowed ? icons[action] : icons.blank, false);
    field?.setAlt(allowed ? i18n.t(`blockeditor:${prefix}_${action}_branch`) : '');
    field?.setOnClickHandler(() => {
      press();
      block.updateBranchButtons();
    });
  };
  show('BRANCH_ADD', 'add', block.branchCount < limit, () => block.addBranch());
  show('BRANCH_REMOVE', 'remove', block.branchCount > least, () => block.removeBranch(block.branchCount));
}

const button = (name: string) => (): BlockArgument => ({
  type: 'field_image',
  name,
  src: icons.blank,
  width: 32,
  height: 32,
  alt: '',
});

/** The block's last line. */
export const branchButtons: BlockLine = {
  args: [button('BRANCH_REMOVE'), button('BRANCH_ADD')],
  align: 'RIGHT',
};

const inputsOf = (position: number) => [`CONDITION${position}`, `LABEL${position}`, `SUBSTACK${position}`];

/** The words around the condition: "if ... then". */
const wordsAround = (textKey: string) => {
  const [before = '', after = ''] = i18n.t(`blockeditor:${textKey}`).split('%1');
  return { before: before.trim(), after: after.trim() };
};

/** Adds the inputs of the next condition before the else branch. */
function appendBranch(block: BranchBlock): void {
  const position = ++block.branchCount;
  const { before, after } = wordsAround(position === 1 ? 'com_control_if_then' : 'com_control_elseif_then');
  const [condition = '', label = '', substack = ''] = inputsOf(position);
  block.appendValueInput(condition).setCheck('Boolean').appendField(before);
  block.appendDummyInput(label).appendField(after);
  block.appendStatementInput(substack);
  for (const name of [condition, label, substack]) block.moveInputBefore(name, 'ELSE');
}

function dropLastBranch(block: BranchBlock): void {
  for (const name of inputsOf(block.branchCount)) block.removeInput(name, true);
  block.branchCount -= 1;
}

/**
 * Takes out what stands in the branches after the position, and answers how to put it one branch further up: only the last
 * branch is ever taken away.
 */
function liftLaterBranches(block: BranchBlock, position: number): () => void {
  const lifted: [input: string, plug: Blockly.Connection][] = [];
  for (let later = position + 1; later <= block.branchCount; later += 1) {
    for (const name of ['CONDITION', 'SUBSTACK']) {
      const inner = block.getInputTargetBlock(`${name}${later}`);
      const plug = inner?.outputConnection ?? inner?.previousConnection;
      if (!plug) continue;
      inner?.unplug(false);
      lifted.push([`${name}${later - 1}`, plug]);
    }
  }
  return () => {
    for (const [input, plug] of lifted) block.getInput(input)?.connection?.connect(plug);
  };
}

const mutator = {
  mutationToDom(this: BranchBlock): Element {
    const element = BlockEditor.Xml.createElement('mutation');
    element.setAttribute('branches', String(this.branchCount));
    return element;
  },

  domToMutation(this: BranchBlock, element?: Element): void {
    const wanted = Number.parseInt(element?.getAttribute('branches') || String(fewest), 10);
    if (Number.isNaN(wanted)) return;
    const count = clamp(wanted, fewest, most);
    while (this.branchCount < count) appendBranch(this);
    while (this.branchCount > count) dropLastBranch(this);
    this.updateBranchButtons();
  },

  addBranch(this: BranchBlock): void {
    if (this.branchCount >= most) return;
    changeShape(this, [], () => appendBranch(this));
  },

  removeBranch(this: BranchBlock, position: number): void {
    if (position > this.branchCount || this.branchCount <= fewest) return;
    BlockEditor.Events.inOneStep(() => {
      const putBack = liftLaterBranches(this, position);
      changeShape(this, inputsOf(position), () => dropLastBranch(this));
      putBack();
    });
  },

  updateBranchButtons(this: BranchBlock): void {
    showBranchButtons(this, fewest, most, 'com_control');
  },
};

/** Gives a new block its two conditions and the else branch, above the buttons. */
function setUp(block: BranchBlock): void {
  block.branchCount = 0;
  block.appendDummyInput('ELSE').appendField(i18n.t('blockeditor:com_control_if_then_else'));
  block.appendStatementInput('SUBSTACK_ELSE');
  const buttons = block.getField('BRANCH_ADD')?.getParentInput();
  if (buttons) buttons.name = 'BUTTONS';
  block.moveInputBefore('BUTTONS', null);
  while (block.branchCount < fewest) appendBranch(block);
  block.updateBranchButtons();
}

export function registerBranchMutator(): void {
  BlockEditor.Extensions.registerMutator('control_if_elseif_else_mutator', mutator, function () {
    setUp(this as BranchBlock);
  });
}
