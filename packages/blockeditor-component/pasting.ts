/** Where pasted blocks come to lie: at the place they are wanted, or beside what is there already. Notes give way in the same way. */
import { inOneStep, withoutEvents } from './events';
import { Blockly } from './library';

/** Blocks that are nearer to one another than they join from give way, with the next picture or much later. */
const gap = Blockly.config.snapRadius + 12;

export function giveFreePlace(piece: Blockly.BlockSvg | Blockly.comments.RenderedWorkspaceComment): void {
  const { workspace } = piece;
  const others = workspace.getTopBoundedElements().filter((each) => each !== piece);
  for (;;) {
    const { top, bottom, left, right } = piece.getBoundingRectangle();
    const near = new Blockly.utils.Rect(top - gap, bottom + gap, left - gap, right + gap);
    const inTheWay = others.map((each) => each.getBoundingRectangle()).find((each) => each.intersects(near));
    if (!inTheWay) return;
    // One more than the gap, else it would still count as near.
    piece.moveBy(workspace.RTL ? inTheWay.left - gap - 1 - right : inTheWay.right + gap + 1 - left, 0);
  }
}

type Copied = Blockly.clipboard.BlockCopyData;

const paster: Blockly.IPaster<Copied, Blockly.BlockSvg> = {
  paste({ blockState }, workspace, place) {
    const variables = workspace.getAllVariables();
    const block = withoutEvents(() => {
      const made = Blockly.serialization.blocks.append(blockState, workspace) as Blockly.BlockSvg;
      if (place) made.moveTo(place);
      giveFreePlace(made);
      return made;
    });
    // Listeners may change the copy, such as a My Block's name. That belongs to the same undo step.
    inOneStep(() => {
      // Blocks of another project bring their variables along: the palette offers them, and undo takes them back.
      for (const variable of workspace.getAllVariables().filter((each) => !variables.includes(each)))
        Blockly.Events.fire(new Blockly.Events.VarCreate(variable));
      Blockly.Events.fire(new Blockly.Events.BlockCreate(block));
    });
    void Blockly.renderManagement.finishQueuedRenders().then(() => {
      if (!block.isDeadOrDying()) Blockly.getFocusManager().focusNode(block);
    });
    return block;
  },
};

const { registry, clipboard } = Blockly;
registry.register(registry.Type.PASTER, clipboard.BlockPaster.TYPE, paster, true);
