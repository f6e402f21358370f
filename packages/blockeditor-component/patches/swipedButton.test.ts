// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';

test('a finger that pulls the palette along by a button does not press it', async () => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  const workspace = controller.blockEditorWorkspace!;
  const press = vi.fn();
  workspace.registerButtonCallback('make', press);
  workspace.getFlyout()?.show([{ kind: 'button', text: 'Make', callbackkey: 'make' }]);
  await settled();
  const button = document.querySelector('.blocklyFlyoutButton')!;
  // Each event carries the same pointerId, so they count as one finger, and bubbles, so listeners
  // further out hear it too.
  const touch = (type: string, clientY: number) =>
    button.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        cancelable: true,
        pointerId: 1,
        pointerType: 'touch',
        clientY,
      }),
    );
  touch('pointerdown', 0);
  // The gesture must already be a drag when the finger lifts, because the replaced onMouseUp asks
  // isDragging only then.
  for (const y of [20, 60]) touch('pointermove', y);
  touch('pointerup', 60);
  expect(press).not.toHaveBeenCalled();

  touch('pointerdown', 0);
  // It may slip.
  touch('pointermove', 14);
  touch('pointerup', 14);
  // Calls are counted over the whole test, so this one must come from the second touch alone.
  expect(press).toHaveBeenCalledOnce();
});
