/** Closes the block editor's open menus and its self-closing palette when somebody presses elsewhere in the window. */
import { BlockEditor } from '../BlockEditorAccess';

/** The editor itself knows what a press on it means, and whoever presses Stop goes on with what is open. */
const closesNothing = '.injectionDiv, .blocklyWidgetDiv, .blocklyDropDownDiv, .always_in_reach';

function closeMenusOnPress(event: MouseEvent): void {
  // Keys click too, and count no clicks.
  if (event.type === 'click' && event.detail === 0) return;
  const workspace = BlockEditor.getMainWorkspace();
  if (!workspace || workspace.isReadOnly() || !(event.target instanceof Element)) return;
  if (event.target.closest(closesNothing)) return;
  workspace.hideChaff();
}

export function closeMenusOnPresses(): void {
  // A finger that only comes down may hold the tablet.
  for (const press of ['mousedown', 'click'] as const)
    document.addEventListener(press, closeMenusOnPress, true);
}
