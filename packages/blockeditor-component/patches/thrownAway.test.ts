// @vitest-environment jsdom
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

// The flag must come first: V8 puts gc among the globals of contexts made afterwards, so it is
// fetched from a new one.
setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc') as () => void;

test('a block that is thrown away before it was drawn does not stay in memory', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  // The block lives only in this function's local variable, so after the return nothing in the
  // test but a WeakRef points to it.
  const throwAway = () => {
    const block = controller.blockEditorWorkspace?.newBlock('math_number');
    // The replaced dispose draws the waiting list only for a block that is initialized.
    block?.initSvg();
    void block?.queueRender();
    block?.dispose();
    return new WeakRef(block ?? {});
  };
  const gone = [throwAway(), throwAway(), throwAway()];
  // A WeakRef's target is held until the job that made it ends, so collecting before this wait
  // would find the blocks alive.
  await settled();
  collectGarbage();
  expect(gone.map((each) => each.deref())).toEqual([undefined, undefined, undefined]);
});

test('Undo brings blocks that were pulled away back as they were, switched off or on', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  const statement = { previousStatement: null, nextStatement: null };
  Blockly.common.defineBlocksWithJsonArray([{ type: 'step', message0: 'step', ...statement }]);
  const steps = { type: 'step', next: { block: { type: 'step', next: { block: { type: 'step' } } } } };
  const block = Blockly.serialization.blocks.append(steps, workspace) as Blockly.BlockSvg;
  const areOn = () => workspace.getAllBlocks(true).map((each) => each.isEnabled());
  // Only the first and third are switched off, so a state given to the whole stack alike would
  // show.
  for (const each of [block, block.getNextBlock()!.getNextBlock()!]) each.setEnabled(false);
  await settled();
  // Dragging shows the blocks as on; endDrag with DELETE must switch them off again before dispose
  // records them for Undo.
  block.startDrag();
  block.endDrag(undefined, Blockly.DragDisposition.DELETE);
  block.dispose();
  await settled();
  expect(areOn()).toEqual([]);
  workspace.undo(false);
  await settled();
  expect(areOn()).toEqual([false, true, false]);
});
