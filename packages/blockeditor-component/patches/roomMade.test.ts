// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

const statement = { previousStatement: null, nextStatement: null };

test('a block goes where it is let go, also when the place had just made room for one above it', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  Blockly.common.defineBlocksWithJsonArray([
    { type: 'step', message0: 'step', ...statement },
    { type: 'if', message0: 'if %1', args0: [{ type: 'input_statement', name: 'DO' }], ...statement },
  ]);
  const open = (state: Blockly.serialization.blocks.State) =>
    Blockly.serialization.blocks.append(state, controller.blockEditorWorkspace!) as Blockly.BlockSvg;
  // Two places lie close together here: the one between `above` and the `if` below it, and the
  // mouth inside that `if`.
  const above = open({
    type: 'step',
    id: 'above',
    x: 100,
    y: 100,
    next: { block: { type: 'if', id: 'if' } },
  });
  const dragged = open({ type: 'step', id: 'dragged', x: 400, y: 400 });
  await settled();

  const mouth = above.getNextBlock()!.getInput('DO')!.connection as Blockly.RenderedConnection;
  const [start, held] = [dragged.getRelativeToSurfaceXY(), dragged.previousConnection!];
  const moveTo = async (x: number, y: number) => {
    // `drag` wants a position for the block, while the test thinks in places for its upper
    // connection; the distance between the two is taken off. No event is passed, so this does not
    // count as a move by keys.
    dragged.drag(new Blockly.utils.Coordinate(x - held.x + start.x, y - held.y + start.y));
    await settled();
  };
  // `x` and `y` are copied before the drag begins. They keep the mouth's place from before any
  // room was made, which is where it lies again once that room is taken back.
  const [{ x, y }, between] = [mouth, above.nextConnection!];
  dragged.startDrag();
  // The wait inside lets the `if` really move down before the next step.
  await moveTo(between.x, between.y);
  // Slightly off the mouth, yet near enough to join it. The place has to be found within this one
  // call of `drag`, since no further move follows before the block is let go.
  await moveTo(x + 30, y - 4);
  dragged.endDrag(undefined, Blockly.DragDisposition.COMMIT);
  expect(dragged.getParent()?.type).toBe('if');
  expect(mouth.targetBlock()).toBe(dragged);
});
