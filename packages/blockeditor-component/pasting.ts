/** Where pasted blocks come to lie: at the place they are wanted, or beside what is there already. Notes give way in the same way. */
import { inOneStep, withoutEvents } from './events';
import { noteKeyboard } from './keyboardBack';
import { Blockly } from './library';
import { fitToVariables } from './variables';

/** Blocks that are nearer to one another than they join from give way, with the next picture or much later. */
export const gap = Blockly.config.snapRadius + 12;

/** Goes beside what is in the way, or below it where the window ends: a copy stays in sight of its original. */
export function giveFreePlace(piece: Blockly.BlockSvg | Blockly.comments.RenderedWorkspaceComment): void {
  const { workspace } = piece;
  const { RTL } = workspace;
  const { top, bottom, left, right } = piece.getBoundingRectangle();
  const view = workspace.getMetricsManager().getViewMetrics(true);
  const others = workspace
    .getTopBoundedElements()
    .filter((each) => each !== piece)
    .map((each) => each.getBoundingRectangle());
  // One more than the gap, else it would still count as near.
  const along = others.map((each) => (RTL ? right - each.left : each.right - left) + gap + 1);
  const down = others.map((each) => each.bottom - top + gap + 1);
  const inOrder = (steps: number[]) => [0, ...steps.filter((step) => step > 0).sort((a, b) => a - b)];
  const places = inOrder(down).flatMap((y) => inOrder(along).map((x) => ({ x: RTL ? -x : x, y })));
  const isFree = ({ x, y }: { x: number; y: number }) => {
    const near = new Blockly.utils.Rect(top + y - gap, bottom + y + gap, left + x - gap, right + x + gap);
    return !others.some((each) => each.intersects(near));
  };
  const isInSight = ({ x, y }: { x: number; y: number }) =>
    (RTL ? left + x >= view.left : right + x <= view.left + view.width) &&
    top + y + gap <= view.top + view.height;
  if (isFree({ x: 0, y: 0 })) return;
  const place = places.find((each) => isInSight(each) && isFree(each)) ?? places.find(isFree);
  if (place) piece.moveBy(place.x, place.y);
}

/** Typed values come with their ids. Two that lie hidden may have the same one, and Undo would look for the wrong one, or for none. */
const withoutIds = (state: Blockly.serialization.blocks.State): Blockly.serialization.blocks.State =>
  JSON.parse(JSON.stringify(state, (key, part) => (key === 'shadow' ? { ...part, id: undefined } : part)));

/**
 * Makes blocks and puts them in place. All that is one change, which begins there: Redo would bring the blocks back to the corner in
 * which the library makes them.
 */
export function makeInPlace(
  state: Blockly.serialization.blocks.State,
  workspace: Blockly.WorkspaceSvg,
  putInPlace: (made: Blockly.BlockSvg) => void,
): Blockly.BlockSvg {
  const variables = workspace.getAllVariables();
  const block = withoutEvents(() => {
    const made = Blockly.serialization.blocks.append(withoutIds(state), workspace) as Blockly.BlockSvg;
    putInPlace(made);
    return made;
  });
  // Listeners may change the copy, such as a My Block's name. That belongs to the same undo step.
  inOneStep(() => {
    // Blocks of another project bring their variables along: the palette offers them, and undo takes them back.
    for (const variable of workspace.getAllVariables().filter((each) => !variables.includes(each)))
      Blockly.Events.fire(new Blockly.Events.VarCreate(variable));
    const making = new Blockly.Events.BlockCreate(block);
    noteKeyboard(making, workspace);
    Blockly.Events.fire(making);
  });
  return block;
}

type Copied = Blockly.clipboard.BlockCopyData;

const paster: Blockly.IPaster<Copied, Blockly.BlockSvg> = {
  paste({ blockState }, workspace, place) {
    return inOneStep(() => {
      const block = makeInPlace(blockState, workspace, (made) => {
        if (place) made.moveTo(place);
        giveFreePlace(made);
      });
      fitToVariables(block.getDescendants(false));
      void Blockly.renderManagement.finishQueuedRenders().then(() => {
        if (!block.isDeadOrDying()) Blockly.getFocusManager().focusNode(block);
      });
      return block;
    });
  },
};

const { registry, clipboard } = Blockly;
registry.register(registry.Type.PASTER, clipboard.BlockPaster.TYPE, paster, true);
