/**
 * An open note or warning belongs to its block. The library takes it for a part of its sign and for nobody's, and so looked for ever
 * for the end of a block that was moved with the keyboard. The keyboard was lost with a note that Undo took away.
 */
import { Blockly } from '../library';

const { BubbleNavigationPolicy, Navigator } = Blockly;
const { getSourceBlockFromNode } = Navigator.prototype;

function blockOf(bubble: Blockly.bubbles.Bubble): Blockly.BlockSvg | null {
  const sign = bubble.getOwner();
  return sign instanceof Blockly.icons.Icon ? (sign.getSourceBlock() as Blockly.BlockSvg) : null;
}

BubbleNavigationPolicy.prototype.getParent = blockOf;
Navigator.prototype.getSourceBlockFromNode = function (node) {
  return node instanceof Blockly.bubbles.Bubble ? blockOf(node) : getSourceBlockFromNode.call(this, node);
};

const { dispose } = Blockly.bubbles.Bubble.prototype;

Blockly.bubbles.Bubble.prototype.dispose = function (this: Blockly.bubbles.Bubble) {
  const block = this.getSvgRoot().contains(document.activeElement) ? blockOf(this) : null;
  if (block && !block.isDeadOrDying()) Blockly.getFocusManager().focusNode(block);
  dispose.call(this);
};
