/** The blocks of the palette, and what happens when one is dragged out. */
import { Blockly } from '../library';

const { blocks } = Blockly.serialization;

/**
 * Drags a copy of the palette's block into the program. The library gives the copy the palette block's id when that is
 * free: every first block of a type would share its id with the palette, and marks would land on the wrong one.
 */
class CopyDragStrategy extends Blockly.dragging.BlockDragStrategy {
  protected override getTargetBlock(): Blockly.BlockSvg {
    const program = this.block.workspace.targetWorkspace;
    const state = program && blocks.save(this.block.getRootBlock(), { saveIds: false });
    if (!state || !this.block.isInFlyout) return super.getTargetBlock();
    const copy = blocks.append(state, program, { recordUndo: true }) as Blockly.BlockSvg;
    const wasRecording = Blockly.Events.getRecordUndo();
    Blockly.Events.setRecordUndo(false);
    this.positionNewBlock(this.block, copy);
    copy.setDragging(true);
    Blockly.Events.setRecordUndo(wasRecording);
    return copy;
  }
}

class PaletteBlockInflater extends Blockly.BlockFlyoutInflater {
  override load(state: object, flyout: Blockly.IFlyout): Blockly.FlyoutItem {
    const item = super.load(state, flyout);
    const block = item.getElement();
    if (block instanceof Blockly.BlockSvg) {
      block.setDragStrategy(new CopyDragStrategy(block));
      // Programs of older versions hold blocks with the palette's ids. On the page the two must differ: the library finds
      // by this id what was clicked.
      block.getSvgRoot().id = `palette_${block.id}`;
    }
    return item;
  }
}

Blockly.registry.register(Blockly.registry.Type.FLYOUT_INFLATER, 'block', PaletteBlockInflater, true);
