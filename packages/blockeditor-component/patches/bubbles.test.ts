// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

/**
 * Opens a note or a warning on the middle one of three stacked blocks, walks the navigator into it
 * and on to the block below, then begins a move by keys. Both cases take the same steps and differ
 * only in the call that writes the text.
 */
const type = 'crashed';
Blockly.common.defineBlocksWithJsonArray([{ type, message0: 'when crashed', nextStatement: null }]);

test.each([
  ['note', (block: Blockly.BlockSvg) => block.setCommentText('Turn here')],
  ['warning', (block: Blockly.BlockSvg) => block.setWarningText('Nothing is plugged in')],
])(
  'a block with an open %s can be moved by keys, and the next one is reached from there',
  async (_, write) => {
    stubWorkspacePage();
    const controller = new BlockEditorWorkspaceController('media/', 1, false);
    controller.injectBlockEditor(createHost(), false);
    const workspace = controller.blockEditorWorkspace!;
    const [, block, below] = [40, 200, 360].map(
      (y) => Blockly.serialization.blocks.append({ type, x: 40, y }, workspace) as Blockly.BlockSvg,
    );
    write(block!);
    const icon = block!.getIcons()[0] as Blockly.icons.CommentIcon;
    await icon.setBubbleVisible(true);
    await settled();

    // The library takes these steps until there is no next one. It would never end, and this test neither.
    const navigator = workspace.getNavigator();
    const parts: Blockly.IFocusableNode[] = [block!];
    // Nine parts are the limit, so a walk that goes round in a circle fails the count below
    // instead of hanging.
    for (let next = navigator.getInNode(block!); next && parts.length < 9; next = navigator.getInNode(next))
      parts.push(next);
    // Block, sign and open bubble make three, and each must name the same block. A bubble that
    // belonged to nobody would give undefined here.
    expect(parts.map((part) => navigator.getSourceBlockFromNode(part)?.id)).toEqual(Array(3).fill(block!.id));
    // Compared beforehand, so a failure prints a boolean and not two whole blocks.
    expect(navigator.getNextNode(icon.getBubble()!) === below).toBe(true);

    Blockly.KeyboardMover.mover.startMove(block!);
    await settled();
    const { right, top } = block!.getBoundingRectangle();
    const sign = document.querySelector('.blocklyMoveIndicator');
    expect(sign?.getAttribute('transform')).toBe(`translate(${right - 20}, ${top - 20})`);
    Blockly.KeyboardMover.mover.finishMove();
  },
);
