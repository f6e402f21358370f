// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

/**
 * A null check lets any statement block join above or below, so steps can stack on each other and
 * under a start.
 */
const statement = { previousStatement: null, nextStatement: null };

// `start` has no previous or output connection, which makes its stack a program to `isHatBlock`; a
// stack headed by `step` is loose. The first half brings a loose stack to a program, the second
// half one program to another.
test('a program stays where it is when loose blocks are let go on it, or another program reaches it', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  Blockly.common.defineBlocksWithJsonArray([
    { type: 'start', message0: 'start', nextStatement: null },
    { type: 'step', message0: 'step', ...statement },
  ]);
  const open = (state: Blockly.serialization.blocks.State) =>
    Blockly.serialization.blocks.append(state, controller.blockEditorWorkspace!) as Blockly.BlockSvg;
  const program = open({ type: 'start', x: 100, y: 400, next: { block: { type: 'step' } } });
  const last = { block: { type: 'step' } };
  const loose = open({ type: 'step', x: 400, y: 100, next: { block: { type: 'step', next: last } } });
  await settled();

  const place = program.getRelativeToSurfaceXY();
  const step = program.getNextBlock()!.previousConnection!;
  const tail = loose.lastConnectionInStack(false) as Blockly.RenderedConnection;
  // The free end of the loose stack lands 5 units right of and below the top of the program's
  // step: within reach, but not joined.
  loose.moveBy(step.x - tail.x + 5, step.y - tail.y + 5);
  const letGo = loose.getRelativeToSurfaceXY();
  // The move before this is needed: a root that still lies where it was last noted sends nobody
  // away.
  loose.bumpNeighbours();
  expect(program.getRelativeToSurfaceXY()).toEqual(place);
  expect(loose.getRelativeToSurfaceXY()).not.toEqual(letGo);

  const end = program.lastConnectionInStack(false) as Blockly.RenderedConnection;
  const other = open({ type: 'start', x: 100, y: 700, next: { block: { type: 'step' } } });
  await settled();
  const inside = other.nextConnection!;
  // The joint between the start and the step of the second program comes to lie 5 units below the
  // free end of the first.
  other.moveBy(end.x - inside.x, end.y + 5 - inside.y);
  const reached = other.getRelativeToSurfaceXY();
  program.bumpNeighbours();
  expect(other.getRelativeToSurfaceXY()).toEqual(reached);
});
