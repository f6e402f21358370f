/**
 * The blocks below make room where the dragged one would go. Once it is lowered to a place among these, the library takes that room
 * back, and looks for the place only when the hand moves on: a block that was let go just then stayed loose.
 */
import { Blockly } from '../library';

interface Strategy extends Blockly.IDragStrategy {
  connectionCandidate: object | null;
}

const strategy = Blockly.dragging.BlockDragStrategy.prototype as unknown as Strategy;
const { drag } = strategy;

strategy.drag = function (this: Strategy, to, event) {
  const hadPlace = Boolean(this.connectionCandidate);
  drag.call(this, to, event);
  if (!hadPlace || this.connectionCandidate || event instanceof KeyboardEvent) return;
  Blockly.renderManagement.triggerQueuedRenders();
  drag.call(this, to, event);
};
