/**
 * Where something that is pulled can be let go. The library measures these places after each change of the window and the palette, and
 * the browser has to lay out the page for the answer. Only a pull wants to know it: it begins with the question, and nothing has moved
 * by then.
 */
import { Blockly } from '../library';

const workspace = Blockly.WorkspaceSvg.prototype;
const { getDragTarget, recordDragTargets } = workspace;

const changed = new WeakSet<Blockly.WorkspaceSvg>();
const measure = (each: Blockly.WorkspaceSvg) => changed.delete(each) && recordDragTargets.call(each);

workspace.recordDragTargets = function (this: Blockly.WorkspaceSvg) {
  changed.add(this);
  if (this.currentGesture_?.getCurrentDragger()) measure(this);
};

/** Where keys move a block, nothing is pulled. */
workspace.getDragTarget = function (this: Blockly.WorkspaceSvg, place) {
  measure(this);
  return getDragTarget.call(this, place);
};
