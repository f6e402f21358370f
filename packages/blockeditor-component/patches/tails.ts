/**
 * The tail of a note comes out of the side that is nearer to its block. The library's own comes out of the middle, and would lie
 * over the words of the note above.
 */
import { Blockly } from '../library';

interface Bubble {
  size: Blockly.utils.Size;
  /** How far the note begins after what it points to, in the direction of reading. */
  relativeLeft: number;
  workspace: Blockly.WorkspaceSvg;
  tail?: SVGElement;
  renderTail(): void;
}

/** The tail is drawn for the first part of a note that stands beside its block, as if there were no more of it. */
const firstPart = 40;

const bubble = Blockly.bubbles.Bubble.prototype as unknown as Bubble;
const { renderTail } = bubble;

bubble.renderTail = function (this: Bubble) {
  const { size, relativeLeft, workspace, tail } = this;
  const width = relativeLeft > 0 ? Math.min(size.width, firstPart) : size.width;
  this.size = new Blockly.utils.Size(width, size.height);
  renderTail.call(this);
  this.size = size;
  tail?.setAttribute('transform', `translate(${workspace.RTL ? size.width - width : 0})`);
};
