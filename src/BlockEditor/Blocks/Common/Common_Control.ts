/*
 * Defines the blocks that steer a program: waiting, loops, conditions, leaving a loop and
 * stopping. `createCommonControlBlocks` first registers the mutator for branches and then hands
 * over all rows in one call. Loops are made by `loop`, which puts the arrow under their body,
 * while the conditions are written out because their lines differ.
 */
import { getPathToMedia } from '../../BlockEditorAccess';
import { type BlockLine, type BlockRow, defineBlocks, numberInput, row, slot, value } from '../defineBlocks';
import { registerBranchMutator } from './branches';
import { branchButtons } from './growing';

const condition = value('CONDITION', 'Boolean');

/** The last line of every loop: an arrow that leads back to its top. */
const loopIcon: BlockLine = {
  args: [
    () => ({
      type: 'field_image',
      src: `${getPathToMedia()}repeat.svg`,
      width: 24,
      height: 24,
      alt: '*',
      flip_rtl: true,
    }),
  ],
  align: 'RIGHT',
};

/**
 * The body has to come before the icon, as `below` lists the lines from top to bottom.
 */
const loop = (type: string, ...args: BlockRow['args']): BlockRow => ({
  type,
  shape: 'branch',
  args,
  below: [slot('SUBSTACK'), loopIcon],
});

export function createCommonControlBlocks(): void {
  // The row `control_if_elseif_else` refers to its mutator by name, so that name must be known
  // before such a block is made.
  registerBranchMutator();
  defineBlocks(
    'control',
    [
      row.statement('control_wait', numberInput('DURATION')),
      loop('control_forever'),
      {
        type: 'control_if',
        shape: 'branch',
        args: [condition],
        textKey: 'com_control_if_then',
        below: [slot('SUBSTACK')],
      },
      {
        type: 'control_if_else',
        shape: 'twoBranches',
        args: [condition],
        textKey: 'com_control_if_then',
        below: [slot('SUBSTACK'), { textKey: 'com_control_if_then_else', args: [] }, slot('SUBSTACK2')],
      },
      {
        type: 'control_if_elseif_else',
        shape: 'manyBranches',
        args: branchButtons.args,
        align: branchButtons.align,
        textKey: '',
        mutator: 'control_if_elseif_else_mutator',
      },
      loop('control_repeat', numberInput('TIMES')),
      loop('control_while', condition),
      row.statement('control_wait_until', condition),
      loop('control_repeat_until', condition),
      row.statement('control_break'),
      { ...row.cap('control_stop_project'), textKey: 'pg_control_stop_project' },
    ],
    'com_',
  );
}
