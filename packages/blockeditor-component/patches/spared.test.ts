// @vitest-environment jsdom
/** Work that the library would do for every press and every word. Where an update brings it back, nothing looks wrong: all is slow. */
import { expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

/**
 * The second stack is appended after the first and lies the given distance below it, so it starts
 * out later in the page and is painted on top.
 */
async function twoStacks(distance: number, words = 'a step of the robot') {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  Blockly.common.defineBlocksWithJsonArray([{ type: 'step', message0: words }]);
  const open = (y: number) =>
    Blockly.serialization.blocks.append({ type: 'step', x: 40, y }, workspace) as Blockly.BlockSvg;
  const stacks = [open(40), open(40 + distance)] as const;
  await settled();
  return { workspace, stacks };
}

// At 10 the other block starts at y 50, within the pressed one's rectangle from y 40, so uncover
// moves it; at 200 it starts at y 240 and keeps its place.
test.each([
  ['covers it', 10, true],
  ['lies elsewhere', 200, false],
])('a pressed block comes to the front where another one %s: %d lower, %s', async (_, distance, moves) => {
  const { stacks } = await twoStacks(distance);
  const [pressed, other] = stacks;
  pressed.bringToFront();
  // For a block without a parent the order changes only in the next animation frame.
  await settled();
  // The 4 is DOCUMENT_POSITION_FOLLOWING: set when the pressed root comes after the other.
  const isBehind = other.getSvgRoot().compareDocumentPosition(pressed.getSvgRoot()) & 4;
  expect(Boolean(isBehind)).toBe(moves);
});

test('the block that has the keyboard is found without a look at all others', async () => {
  const { workspace, stacks } = await twoStacks(200);
  const look = vi.spyOn(workspace, 'getAllBlocks');
  expect(workspace.lookUpFocusableNode(stacks[1].getFocusableElement().id)).toBe(stacks[1]);
  expect(look).not.toHaveBeenCalled();
});

test('words are measured without a look at the style of what is drawn', async () => {
  const style = vi.spyOn(globalThis, 'getComputedStyle');
  // The words must be new, since widths stay cached between tests and a remembered one would be
  // found without measuring.
  await twoStacks(200, 'words that nobody has measured yet');
  expect(style.mock.calls.filter(([element]) => element instanceof SVGElement)).toEqual([]);
});
