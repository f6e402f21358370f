/** Closes the block editor's open menus and its self-closing palette when somebody presses elsewhere in the window. */
import { BlockEditor } from '../BlockEditorAccess';

/** The palette's blocks are drawn beside its categories: a press on one begins a drag. */
const editorMenus = '.blocklyWidgetDiv, .blocklyDropDownDiv, .blocklyToolbox, .blocklyToolboxFlyout';

function closeMenusOnPress(event: Event): void {
  const workspace = BlockEditor.getMainWorkspace();
  if (!workspace || workspace.isReadOnly() || !(event.target instanceof Element)) return;
  if (event.target.closest(editorMenus)) return;
  workspace.hideChaff();
  const flyout = workspace.getToolbox()?.getFlyout();
  if (flyout?.autoClose) flyout.hide();
}

export function closeMenusOnPresses(): void {
  for (const press of ['mousedown', 'touchstart']) document.addEventListener(press, closeMenusOnPress);
}
