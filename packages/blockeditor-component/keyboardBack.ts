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

/** On the button for Undo, the keyboard stays there. The library marks to what it will return. */
function goTo(workspace: Blockly.WorkspaceSvg, node: Blockly.IFocusableNode): void {
  const focus = Blockly.getFocusManager();
  if (focus.getFocusedTree() === workspace) {
    focus.focusNode(node);
    return;
  }
  const mark = Blockly.FocusManager.PASSIVE_FOCUS_NODE_CSS_CLASS_NAME;
  const latest = Blockly.FocusableTreeTraverser.findFocusedNode(workspace);
  latest?.getFocusableElement().classList.remove(mark);
  node.getFocusableElement().classList.add(mark);
}

const madeBy = (event: Blockly.Events.Abstract) => arrivals.get(event)?.made ?? '';
const deletedBy = (event: Blockly.Events.Abstract) =>
  (event instanceof Blockly.Events.BlockDelete && event.blockId) || '';

/** For what a step is about to take away. Whoever has gone on from there stays where they are. */
export function giveKeyboardBack(workspace: Blockly.WorkspaceSvg, step: Step, isRedo: boolean): void {
  for (const event of step) {
    const block = workspace.getBlockById(isRedo ? deletedBy(event) : madeBy(event));
    const latest = Blockly.FocusableTreeTraverser.findFocusedNode(workspace);
    if (!latest || !block?.getSvgRoot().contains(latest.getFocusableElement())) continue;
    const before = workspace.lookUpFocusableNode(arrivals.get(event)?.before ?? '');
    goTo(workspace, block.getParent() ?? before ?? workspace);
  }
}

/** For what a step has brought. From elsewhere, the next block would push it down. */
export function bringKeyboardAlong(workspace: Blockly.WorkspaceSvg, step: Step, isRedo: boolean): void {
  const ids = step.map(isRedo ? madeBy : deletedBy);
  const block = ids.map((id) => workspace.getBlockById(id)).findLast((each) => !!each);
  const isInProgram = Blockly.getFocusManager().getFocusedTree() === workspace;
  if (block && (isRedo || !isInProgram || Blockly.keyboardNavigationController.getIsActive()))
    goTo(workspace, block);
}
