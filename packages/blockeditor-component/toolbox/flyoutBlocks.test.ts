// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';

// Presses on one palette block, drags across its neighbour, and checks that the neighbour's
// selection frame goes once the pointer leaves it.
test('a block that another was pulled across does not keep the frame of the one under the mouse', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  const block = { kind: 'block', type: 'math_number' };
  workspace.getFlyout()?.show([block, block]);
  await settled();
  const [pulled, other] = document.querySelectorAll('.blocklyFlyout .blocklyDraggable');
  // As in a browser, pointerleave does not bubble, so only a listener on the block's own root
  // hears it.
  const move = (type: string, place: Element, clientX: number) =>
    place.dispatchEvent(
      new PointerEvent(type, { bubbles: type !== 'pointerleave', cancelable: true, pointerId: 1, clientX }),
    );
  move('pointerdown', pulled!, 0);
  move('pointermove', other!, 60);
  // The frame has to be there first, or its absence after pointerleave would prove nothing.
  expect(other!.classList).toContain('blocklySelected');
  expect(workspace.isDragging()).toBe(true);
  move('pointerleave', other!, 90);
  expect(other!.classList).not.toContain('blocklySelected');
  // Ends the drag that is still running.
  move('pointerup', document.body, 90);
});
