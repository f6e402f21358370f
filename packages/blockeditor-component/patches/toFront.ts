/**
 * A block that is pressed comes before the others. The library takes all later stacks out of the page and puts them back below it,
 * for which the browser lays out the program anew. Here only those go below it that cover it.
 */
import { Blockly } from '../library';

const { moveSvgRootToFront } = Blockly.BlockSvg.prototype;

function uncover(stack: Blockly.BlockSvg): void {
  if (stack.isDeadOrDying() || stack.isDragging()) return;
  const root = stack.getSvgRoot();
  const place = stack.getBoundingRectangle();
  const { workspace } = stack;
  for (const other of [...workspace.getTopBlocks(), ...workspace.getTopComments()]) {
    const cover = other.getSvgRoot();
    // The keyboard may have gone on to it meanwhile, and would be lost on the way.
    if (cover.contains(document.activeElement)) continue;
    const isLater = root.compareDocumentPosition(cover) & Node.DOCUMENT_POSITION_FOLLOWING;
    if (isLater && cover.parentNode === root.parentNode && other.getBoundingRectangle().intersects(place))
      root.before(cover);
  }
}

Blockly.BlockSvg.prototype.moveSvgRootToFront = function (this: Blockly.BlockSvg, blockOnly = false) {
  if (this.isDeadOrDying()) return;
  const parent = this.getParent();
  if (!parent) requestAnimationFrame(() => uncover(this));
  else {
    moveSvgRootToFront.call(this, true);
    if (!blockOnly) parent.moveSvgRootToFront();
  }
};
