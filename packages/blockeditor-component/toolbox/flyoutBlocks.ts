/** The blocks of the palette, and what happens when one is dragged out. */
import { Blockly } from '../library';
import { makeInPlace } from '../pasting';
import { placeTakenBlock } from './takenByKeys';

const { blocks } = Blockly.serialization;

/**
 * Drags a copy into the program, and leaves the block where it is. The library gives a copy from the palette the palette
 * block's id when that is free: the first block of each type would share its id with the palette, and marks would land on
 * the wrong one.
 */
export class CopyDragStrategy extends Blockly.dragging.BlockDragStrategy {
  protected override getTargetBlock(): Blockly.BlockSvg {
    const program = this.block.workspace.targetWorkspace ?? this.block.workspace;
    const state = blocks.save(this.block.isInFlyout ? this.block.getRootBlock() : this.block, {
      saveIds: false,
    });
    if (!state) return super.getTargetBlock();
    // The copy begins far outside the program. Until it is let go, the scroll bars must not make room for it there: the program
    // would move away from under the hand.
    program.setResizesEnabled(false);
    return makeInPlace(state, program, (copy) => {
      this.positionNewBlock(this.block, copy);
      copy.setDragging(true);
    });
  }
}

/** Over the palette a block is thrown away, and looks like it. One that is just being taken has to leave the palette first. */
function looksKeptUntilOutside(block: Blockly.BlockSvg): void {
  const show = block.setDeleteStyle.bind(block);
  block.setDeleteStyle = (isThrownAway) => {
    if (!isThrownAway) block.setDeleteStyle = show;
  };
}

class PaletteDragStrategy extends CopyDragStrategy {
  private isByKeys = false;

  override startDrag(event?: PointerEvent | KeyboardEvent) {
    this.isByKeys = event instanceof KeyboardEvent;
    return super.startDrag(event);
  }

  protected override positionNewBlock(original: Blockly.BlockSvg, copy: Blockly.BlockSvg): void {
    super.positionNewBlock(original, copy);
    if (this.isByKeys) placeTakenBlock(copy);
  }

  protected override getTargetBlock(): Blockly.BlockSvg {
    const copy = super.getTargetBlock();
    looksKeptUntilOutside(copy);
    return copy;
  }
}

class PaletteBlockInflater extends Blockly.BlockFlyoutInflater {
  override load(state: object, flyout: Blockly.IFlyout): Blockly.FlyoutItem {
    const item = super.load(state, flyout);
    const block = item.getElement();
    if (block instanceof Blockly.BlockSvg) block.setDragStrategy(new PaletteDragStrategy(block));
    return item;
  }

  /** Where a block is pulled across another, the library would leave the frame of the one under the mouse on it. */
  protected override addBlockListeners(block: Blockly.BlockSvg): void {
    super.addBlockListeners(block);
    block.getSvgRoot().addEventListener('pointerleave', () => block.removeSelect());
  }
}

Blockly.registry.register(Blockly.registry.Type.FLYOUT_INFLATER, 'block', PaletteBlockInflater, true);
