/**
 * The gap that shows where a block would go pushes the blocks below it down. When the hand leaves that gap, the library looks for
 * the next place while they are still down there. Whoever lets go then gets none: the block jumps away from the loop below it.
 */
import { Blockly } from '../library';

type Strategy = Omit<Blockly.dragging.BlockDragStrategy, 'connectionCandidate'> & {
  connectionCandidate: object | null;
};

const strategy = Blockly.dragging.BlockDragStrategy.prototype as unknown as Strategy;
const { drag } = strategy;

strategy.drag = function (this: Strategy, place, event) {
  const hadGap = !!this.connectionCandidate;
  drag.call(this, place, event);
  if (!hadGap || this.connectionCandidate || event instanceof KeyboardEvent) return;
  Blockly.renderManagement.triggerQueuedRenders();
  drag.call(this, place, event);
};
