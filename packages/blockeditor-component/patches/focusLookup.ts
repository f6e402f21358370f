/**
 * Which part of the program has the keyboard. The library goes through all blocks for the answer, several times with each press:
 * for the element itself, and for each that it lies in.
 */
import { Blockly } from '../library';

const { lookUpFocusableNode } = Blockly.WorkspaceSvg.prototype;

Blockly.WorkspaceSvg.prototype.lookUpFocusableNode = function (this: Blockly.WorkspaceSvg, id) {
  const element = document.getElementById(id);
  // The box in which a value is typed lies beside the drawing.
  if (element && !element.closest('svg')) return null;
  const block = this.getBlockById(element?.closest('[data-id]')?.getAttribute('data-id') ?? '');
  return block?.getFocusableElement() === element ? block : lookUpFocusableNode.call(this, id);
};
