// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

test('a block does not hang on a mouse that was let go outside of the page', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  const block = Blockly.serialization.blocks.append({ type: 'math_number' }, workspace) as Blockly.BlockSvg;
  await settled();
  // `buttons` is what tells the two later moves apart: 1 while the mouse is held, 0 once it has
  // come back released.
  const mouse = (type: string, place: Element, clientX: number, buttons: number) =>
    place.dispatchEvent(
      new PointerEvent(type, {
        ...{ bubbles: true, cancelable: true, pointerId: 1 },
        ...{ pointerType: 'mouse', clientX, buttons },
      }),
    );
  mouse('pointerdown', block.getSvgRoot(), 0, 1);
  mouse('pointermove', document.body, 60, 1);
  expect(workspace.isDragging()).toBe(true);
  // No `pointerup` comes first, as when the button is let go outside the frame. The move itself
  // has to end the pull.
  mouse('pointermove', document.body, 300, 0);
  expect(workspace.isDragging()).toBe(false);
  // A precision of -1 allows a difference of less than 5, so about 60 passes and 300 does not: the
  // block stays where the last move with a pressed button took it, and does not jump to where the
  // mouse came back.
  expect(block.getRelativeToSurfaceXY().x).toBeCloseTo(60, -1);
});
