/**
 * What a block stands for when it is cut, copied, deleted or counted: itself with all that stands in it. Blocks below it close the
 * gap and stay. Those below a start would have nothing to hang on: the whole script goes, so the whole script is copied.
 */
import { Blockly } from './library';

const { prototype } = Blockly.BlockSvg;

const { toCopyData } = prototype;
prototype.toCopyData = function (this: Blockly.BlockSvg, withFollowing = this.isHatBlock()) {
  return toCopyData.call(this, withFollowing);
};

/** Counts as a child would: without typed-in values and the words in the hat of a My Block. */
export const countOf = (blocks: readonly Blockly.Block[]): number =>
  blocks.filter((block) => block.isDeletable()).length;

export function countGoing(block: Blockly.Block): number {
  const staying = block.isHatBlock() ? undefined : block.getNextBlock();
  return countOf(block.getDescendants(false)) - countOf(staying?.getDescendants(false) ?? []);
}

/** Where a program is emptied: the uppermost blocks that may go, each with all that hangs on it. */
export const deletableStacks = (blocks: readonly Blockly.BlockSvg[]): Blockly.BlockSvg[] =>
  blocks.flatMap((block) => (block.isDeletable() ? [block] : deletableStacks(block.getChildren(false))));

// Screen readers hear how many blocks are on the move. The library leaves out those that stand inside others.
const { getStackBlocksCountLabel: describe } = prototype;
prototype.getStackBlocksCountLabel = function (this: Blockly.BlockSvg) {
  if (!this.getNextBlock()) return describe.call(this);
  return (
    Blockly.Msg.BLOCK_LABEL_STACK_BLOCKS?.replace('%1', String(countOf(this.getDescendants(false)))) ?? ''
  );
};
