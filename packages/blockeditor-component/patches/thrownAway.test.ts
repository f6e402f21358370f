// @vitest-environment jsdom
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc') as () => void;

test('a block that is thrown away before it was drawn does not stay in memory', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const throwAway = () => {
    const block = controller.blockEditorWorkspace?.newBlock('math_number');
    block?.initSvg();
    void block?.queueRender();
    block?.dispose();
    return new WeakRef(block ?? {});
  };
  const gone = [throwAway(), throwAway(), throwAway()];
  await settled();
  collectGarbage();
  expect(gone.map((each) => each.deref())).toEqual([undefined, undefined, undefined]);
});

test('Undo brings a block that was pulled away back as it was: switched off', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  const block = Blockly.serialization.blocks.append({ type: 'math_number' }, workspace) as Blockly.BlockSvg;
  block.setEnabled(false);
  await settled();
  block.startDrag();
  block.endDrag(undefined, Blockly.DragDisposition.DELETE);
  block.dispose();
  await settled();
  workspace.undo(false);
  await settled();
  expect(workspace.getBlockById(block.id)?.isEnabled()).toBe(false);
});
