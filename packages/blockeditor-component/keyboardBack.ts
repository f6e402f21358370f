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

/** A new block that Redo makes again, or what Undo brings back. */
const idOfWhatComes = (event: Blockly.Events.Abstract, isRedo: boolean): string | undefined =>
  isRedo
    ? arrivals.get(event)?.made
    : event instanceof Blockly.Events.BlockDelete
      ? event.blockId
      : undefined;

/** For a step that was taken back or done again. From elsewhere, the next block would push the one that is back down. */
export function bringKeyboardAlong(workspace: Blockly.WorkspaceSvg, step: Step, isRedo: boolean): void {
  const ids = step.map((event) => idOfWhatComes(event, isRedo) ?? '');
  const block = ids.map((id) => workspace.getBlockById(id)).findLast((each) => !!each);
  if (!block) return;
  const focus = Blockly.getFocusManager();
  if (focus.getFocusedTree() !== workspace) {
    // It is on the button for Undo, and stays there. The library marks to what it will return.
    const mark = Blockly.FocusManager.PASSIVE_FOCUS_NODE_CSS_CLASS_NAME;
    const latest = Blockly.FocusableTreeTraverser.findFocusedNode(workspace);
    latest?.getFocusableElement().classList.remove(mark);
    block.getFocusableElement().classList.add(mark);
  } else if (isRedo || Blockly.keyboardNavigationController.getIsActive()) focus.focusNode(block);
}
