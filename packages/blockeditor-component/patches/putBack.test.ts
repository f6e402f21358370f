// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';

test('Escape puts back the block in the hand, into the palette or to its place', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  workspace.getFlyout()?.show([{ kind: 'block', type: 'math_number' }]);
  await settled();
  const pull = (type: string, place: Element, clientX: number) =>
    place.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, pointerId: 1, clientX }));
  // Leaves the pointer down at 120, so whoever calls this must end the pull, with Escape or with
  // `pointerup`.
  const take = (place: Element) => {
    pull('pointerdown', place, 0);
    for (const x of [60, 120]) pull('pointermove', document.body, x);
    expect(workspace.isDragging()).toBe(true);
  };
  // Found once and used for both pulls: what comes out of the palette is a new block, and this one
  // stays.
  const inPalette = document.querySelector('.blocklyFlyout .blocklyDraggable')!;

  const pressEscape = () =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));

  take(inPalette);
  pressEscape();
  // A block fresh from the palette has no earlier place in the program, so putting it back means
  // that none remains.
  expect(workspace.getTopBlocks()).toEqual([]);

  take(inPalette);
  // This time it is let go, which leaves a block in the program for the last pull.
  pull('pointerup', document.body, 120);
  await settled();
  const [block] = workspace.getTopBlocks();
  const before = block!.getRelativeToSurfaceXY();
  take(block!.getSvgRoot());
  pressEscape();
  expect(workspace.isDragging()).toBe(false);
  // `putBack` moves the pointer from 120 back to 0, where it was pressed, which undoes the whole
  // shift before the block is let go.
  expect(block!.getRelativeToSurfaceXY()).toEqual(before);
});
