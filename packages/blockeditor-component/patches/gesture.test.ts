// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

/**
 * Sends pointer and key events to a real workspace in jsdom and checks what comes of them: a menu,
 * a pull, or a block that is dropped or put back. Before each test a new workspace gets one number
 * block in the program and one in the palette, and the shared variables point to these.
 */
let workspace: Blockly.WorkspaceSvg;
/** In the palette and in the program. */
let offered: Element;
let block: Blockly.BlockSvg;

beforeEach(async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  workspace = controller.blockEditorWorkspace!;
  workspace.getFlyout()?.show([{ kind: 'block', type: 'math_number' }]);
  block = Blockly.serialization.blocks.append({ type: 'math_number' }, workspace) as Blockly.BlockSvg;
  await settled();
  offered = workspace.getFlyout()!.getWorkspace().getCanvas().querySelector('.blocklyDraggable')!;
});

/**
 * Only x changes, so no pull here counts as steep and scrolls the palette. A button counts as held
 * unless 0 is passed.
 */
const point = (pointerType: string) => (type: string, place: Element, clientX: number, buttons?: number) =>
  place.dispatchEvent(
    new PointerEvent(type, {
      ...{ bubbles: true, cancelable: true, isPrimary: true, pointerId: 1 },
      ...{ pointerType, clientX, buttons: buttons ?? 1 },
    }),
  );
const [mouse, touch] = [point('mouse'), point('touch')];

test('a finger that has rested on a block of the palette may yet pull it out, and gets its menu where it does not', () => {
  const rest = () => {
    // The clock is replaced before the press, so that the timer which the press starts can be run
    // forward.
    vi.useFakeTimers();
    touch('pointerdown', offered, 0);
    vi.advanceTimersByTime(1000);
    vi.useRealTimers();
  };
  const menu = vi.spyOn(Blockly.BlockSvg.prototype, 'showContextMenu');

  rest();
  touch('pointermove', offered, 60);
  touch('pointerup', offered, 60);
  // One block was there already, and the other has come out of the palette.
  expect(workspace.getAllBlocks()).toHaveLength(2);

  // Also at the window's edge, where a hand may only hold the tablet.
  rest();
  touch('pointermove', offered, 9);
  // The long rest has only been noted so far. The menu waits for the finger to lift.
  expect(menu).not.toHaveBeenCalled();
  touch('pointerup', offered, 9);
  expect(menu).toHaveBeenCalledOnce();
  expect(workspace.getAllBlocks()).toHaveLength(2);
});

test('a short pull of the mouse moves a block, where a finger may only have slipped', () => {
  for (const [hand, isPull] of [
    [touch, false],
    [mouse, true],
  ] as const) {
    hand('pointerdown', block.getSvgRoot(), 0);
    // 12 is more than the 10 pixels that a mouse may slip, but still within what a finger may.
    hand('pointermove', block.getSvgRoot(), 12);
    expect(workspace.isDragging()).toBe(isPull);
    hand('pointerup', block.getSvgRoot(), 12);
  }
});

test('a block does not hang on a mouse that was let go outside of the page', () => {
  mouse('pointerdown', block.getSvgRoot(), 0);
  mouse('pointermove', document.body, 60);
  expect(workspace.isDragging()).toBe(true);
  // No button is held any more, which ends the pull.
  mouse('pointermove', document.body, 300, 0);
  expect(workspace.isDragging()).toBe(false);
  // It stays near 60, where the mouse last held it, and not at 300. The -1 allows a difference of
  // less than 5.
  expect(block.getRelativeToSurfaceXY().x).toBeCloseTo(60, -1);
});

test('Escape puts back the block in the hand, into the palette or to its place', () => {
  const before = block.getRelativeToSurfaceXY();
  for (const place of [offered, block.getSvgRoot()]) {
    mouse('pointerdown', place, 0);
    for (const x of [60, 120]) mouse('pointermove', document.body, x);
    expect(workspace.isDragging()).toBe(true);
    // No pointerup follows: Escape has to end the pull by itself.
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    expect(workspace.isDragging()).toBe(false);
    // The copy from the palette must be gone, while the program's own block remains.
    expect(workspace.getTopBlocks()).toEqual([block]);
    expect(block.getRelativeToSurfaceXY()).toEqual(before);
  }
});
