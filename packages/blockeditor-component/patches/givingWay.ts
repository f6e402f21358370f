/**
 * Blocks give way to one that comes too near. That is a change of its own, and where changes are not recorded, nobody could take it
 * back: a copy is drawn on top of its original before it gets its place, and Undo lays a block beside its stack before it joins it.
 */
import { Blockly } from '../library';

const { Coordinate } = Blockly.utils;
/** A script that still lies here as it is drawn has only grown. It sends nobody away: `growingScripts.ts` makes room for it. */
const places = new WeakMap<Blockly.BlockSvg, Blockly.utils.Coordinate>();
export const notePlace = (script: Blockly.BlockSvg) => places.set(script, script.getRelativeToSurfaceXY());

const { bumpNeighbours } = Blockly.BlockSvg.prototype;
Blockly.BlockSvg.prototype.bumpNeighbours = function (this: Blockly.BlockSvg) {
  const root = this.getRootBlock();
  const isStill = Coordinate.equals(places.get(root), root.getRelativeToSurfaceXY());
  if (!isStill && Blockly.Events.isEnabled() && Blockly.Events.getRecordUndo()) bumpNeighbours.call(this);
  // The library goes on to each block in it.
  if (root === this) notePlace(root);
};

const { bumpAwayFrom } = Blockly.RenderedConnection.prototype;
const isInProgram = (connection: Blockly.Connection) =>
  connection.getSourceBlock().getRootBlock().isHatBlock();

/**
 * The library moves whole programs out of the way of one loose block. Here it is the loose one that goes. Of two programs none goes
 * aside: `growingScripts.ts` makes room where one has grown.
 */
Blockly.RenderedConnection.prototype.bumpAwayFrom = function (
  this: Blockly.RenderedConnection,
  other,
  isOwnMove,
) {
  if (!isInProgram(this)) bumpAwayFrom.call(this, other, isOwnMove);
  else if (!isInProgram(other)) bumpAwayFrom.call(other, this);
};
