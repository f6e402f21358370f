// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

// One case fills a value input, the other a statement input. Neither new block offers the old one
// a place: `pressed` has no input, and `forever` has no next connection, so what was there must
// end up loose.
test.each([
  ['a condition', 'if', 'IF', 'pressed'],
  ['the blocks in a loop', 'if', 'DO', 'forever'],
])('%s that another one pushes out lies beside the program, in sight', async (_, type, input, pushing) => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  // jsdom lays nothing out, so the visible size has to be given. Its width of 1000 is the right
  // edge that the pushed out block must not cross.
  vi.spyOn(workspace.getMetricsManager(), 'getSvgMetrics').mockReturnValue({ width: 1000, height: 600 });
  const mouth = { type: 'input_statement', name: 'DO' };
  Blockly.common.defineBlocksWithJsonArray([
    { type: 'pressed', message0: 'bumper pressed?', output: 'Boolean' },
    { type: 'step', message0: 'step', previousStatement: null, nextStatement: null },
    { type: 'forever', message0: 'forever %1', args0: [mouth], previousStatement: null },
    {
      type: 'if',
      message0: 'if %1 %2',
      args0: [{ type: 'input_value', name: 'IF' }, mouth],
      nextStatement: null,
    },
  ]);
  const open = (state: Blockly.serialization.blocks.State) =>
    Blockly.serialization.blocks.append(state, workspace) as Blockly.BlockSvg;
  const program = open({
    type,
    x: 40,
    y: 40,
    inputs: {
      IF: { block: { type: 'pressed' } },
      DO: { block: { type: 'step', next: { block: { type: 'step' } } } },
    },
  });
  const dropped = open({ type: pushing, x: 40, y: 400 });
  await settled();
  // Taken before the connection is made, to compare with what Undo leaves.
  const before = controller.getWorkspaceContents();

  const place = program.getInput(input)!.connection!;
  const old = place.targetBlock() as Blockly.BlockSvg;
  // `pressed` is held by its output, `forever` by its previous connection. The place is still
  // taken here, so connecting pushes the old block out; `onFailedConnect` moves it only in a
  // microtask, hence the wait.
  place.connect((dropped.outputConnection ?? dropped.previousConnection)!);
  await settled();
  expect(place.targetBlock()).toBe(dropped);
  const [lies, stands] = [old.getBoundingRectangle(), program.getBoundingRectangle()];
  expect(lies.left).toBeGreaterThan(stands.right);
  expect(lies.right).toBeLessThan(1000);
  // The library also moves blocks apart after a delay. These 300 milliseconds give such a late
  // move time to show: the free place must be one that lasts.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(old.getBoundingRectangle()).toEqual(lies);

  // One step has to take back both the connection and the move aside. That works because the move
  // is recorded in the event group that was current when the block was pushed out.
  workspace.undo(false);
  await settled();
  expect(controller.getWorkspaceContents()).toBe(before);
});
