import { Blockly } from './library';

class WithParentStrategy extends Blockly.dragging.BlockDragStrategy {
  constructor(private readonly part: Blockly.BlockSvg) {
    super(part);
  }

  protected override getTargetBlock(): Blockly.BlockSvg {
    return this.part.getParent() ?? super.getTargetBlock();
  }
}

/** Makes the block a fixed part of the one that holds it: whoever takes hold of it takes hold of both. */
export function moveWithParent(block: object): void {
  if (block instanceof Blockly.BlockSvg) block.setDragStrategy(new WithParentStrategy(block));
}
