/**
 * Blocks give way to one that comes too near. That is a change of its own, and where changes are not recorded, nobody could take it
 * back: a copy is drawn on top of its original before it gets its place, and Undo lays a block beside its stack before it joins it.
 */
import { Blockly } from '../library';

const { bumpNeighbours } = Blockly.BlockSvg.prototype;
Blockly.BlockSvg.prototype.bumpNeighbours = function (this: Blockly.BlockSvg) {
  if (Blockly.Events.isEnabled() && Blockly.Events.getRecordUndo()) bumpNeighbours.call(this);
};
