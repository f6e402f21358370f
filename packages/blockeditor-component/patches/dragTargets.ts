/**
 * Where something that is pulled can be let go. The library measures these places after each change of the window and the palette, and
 * the browser has to lay out the page for the answer. Only a pull wants to know it: it begins with the question, and nothing has moved
 * by then.
 */
import { Blockly } from '../library';

const workspace = Blockly.WorkspaceSvg.prototype;
const { getDragTarget, recordDragTargets } = workspace;

const changed = new WeakSet<Blockly.WorkspaceSvg>();

workspace.recordDragTargets = function (this: Blockly.WorkspaceSvg) {
  if (this.currentGesture_?.getCurrentDragger()) recordDragTargets.call(this);
  else changed.add(this);
};

/** Where keys move a block, nothing is pulled. */
workspace.getDragTarget = function (this: Blockly.WorkspaceSvg, place) {
  if (changed.delete(this)) recordDragTargets.call(this);
  return getDragTarget.call(this, place);
};
