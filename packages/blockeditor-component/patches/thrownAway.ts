/**
 * The library keeps a list of the blocks that are to be drawn, and forgets those on it that are thrown away before: each would stay
 * in memory, with its part of the page, as long as the page is open. So what is on the list is drawn first.
 */
import { Blockly } from '../library';

interface Going {
  disposing: boolean;
}

const { dispose, queueRender } = Blockly.BlockSvg.prototype;

Blockly.BlockSvg.prototype.dispose = function (this: Blockly.BlockSvg, ...how) {
  // Other blocks must not make room for one that is being deleted.
  (this as unknown as Going).disposing = true;
  // Typed-in values also go while a program is read, when the blocks around them cannot be drawn yet and would be left out.
  if (this.initialized && !this.isShadow()) Blockly.renderManagement.triggerQueuedRenders();
  dispose.apply(this, how);
};

Blockly.BlockSvg.prototype.queueRender = function (this: Blockly.BlockSvg) {
  return this.isDeadOrDying() ? Blockly.renderManagement.finishQueuedRenders() : queueRender.call(this);
};

interface Strategy extends Blockly.IDragStrategy {
  block: Blockly.BlockSvg;
  redisableAllDraggedBlocks(block: Blockly.BlockSvg): void;
}

const strategy = Blockly.dragging.BlockDragStrategy.prototype as unknown as Strategy;
const { endDrag } = strategy;

/** In the hand, blocks that are switched off look as if they were on. Undo would bring them back so, and they would run. */
strategy.endDrag = function (this: Strategy, event, disposition) {
  if (disposition === Blockly.DragDisposition.DELETE) this.redisableAllDraggedBlocks(this.block);
  endDrag.call(this, event, disposition);
};

const deleted = Blockly.BlockSvg.prototype as unknown as { getNearestNeighbour(): Blockly.BlockSvg | null };
const { getNearestNeighbour } = deleted;

/** The keyboard goes on to it. The library counts the numbers in blocks, too, and there Delete does nothing. */
deleted.getNearestNeighbour = function () {
  let nearest = getNearestNeighbour.call(this);
  while (nearest?.isShadow()) nearest = nearest.getParent();
  return nearest;
};
