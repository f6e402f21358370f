// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

test('a finger that has rested on a block of the palette may yet pull it out, and gets its menu where it does not', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  workspace.getFlyout()?.show([{ kind: 'block', type: 'math_number' }]);
  await settled();
  const block = document.querySelector('.blocklyFlyout .blocklyDraggable')!;
  const touch = (type: string, clientX: number) =>
    block.dispatchEvent(
      new PointerEvent(type, {
        ...{ bubbles: true, cancelable: true, pointerId: 1 },
        ...{ pointerType: 'touch', clientX },
      }),
    );
  const rest = () => {
    vi.useFakeTimers();
    touch('pointerdown', 0);
    vi.advanceTimersByTime(1000);
    vi.useRealTimers();
  };
  const menu = vi.spyOn(Blockly.BlockSvg.prototype, 'showContextMenu');

  rest();
  touch('pointermove', 60);
  touch('pointerup', 60);
  expect(workspace.getAllBlocks()).toHaveLength(1);

  rest();
  touch('pointermove', 9);
  expect(menu).not.toHaveBeenCalled();
  touch('pointerup', 9);
  expect(menu).toHaveBeenCalledOnce();
  expect(workspace.getAllBlocks()).toHaveLength(1);
});

test('a block does not hang on a mouse that was let go outside of the page', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  const block = Blockly.serialization.blocks.append({ type: 'math_number' }, workspace) as Blockly.BlockSvg;
  await settled();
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
  mouse('pointermove', document.body, 300, 0);
  expect(workspace.isDragging()).toBe(false);
  expect(block.getRelativeToSurfaceXY().x).toBeCloseTo(60, -1);
});
