/**
 * Undo takes a new block away, and the keyboard goes to what that hung on, or back to where it was before. The library gives it to whatever
 * lies near the place from which the block came: the next one would land in another script. Redo brings both back.
 */
import { Blockly } from './library';

type Step = readonly Blockly.Events.Abstract[];

/** By the event that tells of the new block. */
const arrivals = new WeakMap<Blockly.Events.Abstract, { made: string; before: string | undefined }>();

export function noteKeyboard(event: Blockly.Events.BlockCreate, workspace: Blockly.WorkspaceSvg): void {
  // The program would scroll to what a mouse has pressed last, out of sight by now.
  if (!Blockly.keyboardNavigationController.getIsActive()) return;
  const focused = Blockly.FocusableTreeTraverser.findFocusedNode(workspace);
  arrivals.set(event, { made: event.blockId!, before: focused?.getFocusableElement().id });
}

/** For a step that is about to be taken back. Whoever has gone on from the new block stays there. */
export function giveKeyboardBack(workspace: Blockly.WorkspaceSvg, step: Step): void {
  for (const { made, before = '' } of step.flatMap((event) => arrivals.get(event) ?? [])) {
    const block = workspace.getBlockById(made);
    if (!block?.getSvgRoot().contains(document.activeElement)) continue;
    Blockly.getFocusManager().focusNode(
      block.getParent() ?? workspace.lookUpFocusableNode(before) ?? workspace,
    );
  }
}

/** For a step that was done again. From elsewhere, the next block would push the one that is back down. */
export function bringKeyboardAlong(workspace: Blockly.WorkspaceSvg, step: Step): void {
  const focus = Blockly.getFocusManager();
  if (focus.getFocusedTree() !== workspace) return;
  for (const { made } of step.flatMap((event) => arrivals.get(event) ?? [])) {
    const block = workspace.getBlockById(made);
    if (block) focus.focusNode(block);
  }
}
