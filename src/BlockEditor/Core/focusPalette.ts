import { getMainWorkspace } from './registry';

/** Gives the keyboard to the palette. From there the arrow keys choose a block and Enter takes it. */
export function focusPalette(): void {
  const toolbox = getMainWorkspace()?.getToolbox();
  const category = toolbox?.getSelectedItem() ?? toolbox?.getRestoredFocusableNode(null);
  category?.getFocusableElement().focus();
}

/** In a narrow window the blocks of a group come out only when the group is pressed. */
export const showsPalette = (): boolean => getMainWorkspace()?.getToolbox()?.getFlyout()?.isVisible() ?? true;
