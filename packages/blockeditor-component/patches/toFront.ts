/**
 * A block that is pressed comes before the others. The library takes all later stacks out of the page and puts them back below it,
 * for which the browser lays out the program anew. That is done only where one of them covers the block's stack.
 */
import { Blockly } from '../library';

const { moveSvgRootToFront } = Blockly.BlockSvg.prototype;

function isCovered(stack: Blockly.BlockSvg): boolean {
  const place = stack.getBoundingRectangle();
  return stack.workspace
    .getTopBoundedElements()
    .some((other) => other !== stack && other.getBoundingRectangle().intersects(place));
}

Blockly.BlockSvg.prototype.moveSvgRootToFront = function (this: Blockly.BlockSvg, blockOnly = false) {
  if (this.isDeadOrDying()) return;
  const parent = this.getParent();
  if (parent || isCovered(this)) moveSvgRootToFront.call(this, true);
  if (parent && !blockOnly) parent.moveSvgRootToFront();
};
