// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';

test('a short pull of the mouse moves a block, where a finger may only have slipped', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  const block = Blockly.serialization.blocks.append({ type: 'math_number' }, workspace) as Blockly.BlockSvg;
  await settled();
  // Each press sets the drag radius anew for its kind of pointer. The same 12 pixels exceed the 10
  // of `mouseSlip`, but must stay within `fingerSlip`.
  for (const pointerType of ['touch', 'mouse']) {
    const pull = (type: string, clientX: number) => {
      // `buttons` has to be set: `letGo.ts` ends a mouse pull whose move reports no pressed
      // button.
      const any = { bubbles: true, cancelable: true, isPrimary: true, buttons: 1 };
      block.getSvgRoot().dispatchEvent(new PointerEvent(type, { ...any, pointerType, clientX }));
    };
    pull('pointerdown', 0);
    pull('pointermove', 12);
    expect(workspace.isDragging(), pointerType).toBe(pointerType === 'mouse');
    // Ends the round, so that the mouse does not begin with the finger's gesture still open.
    pull('pointerup', 12);
  }
});
