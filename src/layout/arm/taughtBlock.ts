import { BlockEditor, type Blockly } from '../../BlockEditor/BlockEditorAccess';
import { toolbox_wendal_move_to } from '../../BlockEditor/Blocks/Wendal/Wendal_Toolbox';
import { appendBlockFromXML } from '../../BlockEditor/Core/programEdits';
import { getMainWorkspace } from '../../BlockEditor/Core/registry';
import { log } from '../../HardwareInterface/Wendal/log';
import type { PendantState } from './pendantState';

/** Pixels between the taught block and the edge of the view, or a block above it: nearer, the editor would push it aside. */
const GAP = 32;

/** The blocks that the pendant has made, oldest first. Some may be gone again. */
const taught: string[] = [];

/** A place follows the one that was taught before it. The first goes under the hat, if nothing is there yet. */
function blockBefore(workspace: Blockly.WorkspaceSvg) {
  const last = taught.findLast((id) => workspace.getBlockById(id));
  if (last) return workspace.getBlockById(last);
  return workspace
    .getTopBlocks(true)
    .find((top) => top.type.endsWith('_events_when_started') && !top.getNextBlock());
}

/** Puts the block where it can be seen and covers no other. */
function placeLoose(block: Blockly.BlockSvg, workspace: Blockly.WorkspaceSvg): void {
  const view = workspace.getMetricsManager().getViewMetrics(true);
  const beginning = workspace.RTL ? view.left + view.width - GAP : view.left + GAP;
  block.moveBy(beginning - block.getRelativeToSurfaceXY().x, 0);
  const others = workspace.getTopBlocks(false).filter((each) => each !== block);
  for (const other of others.map((each) => each.getBoundingRectangle()).sort((a, b) => a.top - b.top)) {
    const own = block.getBoundingRectangle();
    if (own.intersects(other)) block.moveBy(0, other.bottom + GAP - own.top);
  }
}

/** Adds a move to the place that the pendant shows, in its unit, to the program. */
export function generateBlock({ X, Y, Z, units }: PendantState): boolean {
  const workspace = getMainWorkspace();
  return BlockEditor.Events.inOneStep(() => {
    const block = workspace?.getBlockById(
      appendBlockFromXML(toolbox_wendal_move_to(X, Y, Z), workspace) ?? '',
    );
    if (!workspace || !block) return false;
    try {
      block.setFieldValue(units, 'UNITS');
    } catch (error) {
      log.error('Failed to change dropdown value of injected block using Teach Pendant', error);
    }
    // Its size is known only once it is drawn.
    block.render();
    const socket = blockBefore(workspace)?.nextConnection;
    if (socket && block.previousConnection) socket.connect(block.previousConnection);
    else placeLoose(block, workspace);
    taught.push(block.id);
    // It may be wider than the view. Its beginning must be seen, since people drag it there.
    const view = workspace.getMetricsManager().getViewMetrics(true);
    const bounds = block.getBoundingRectangleWithoutChildren();
    if (workspace.RTL) bounds.left = Math.max(bounds.left, bounds.right - view.width / 2);
    else bounds.right = Math.min(bounds.right, bounds.left + view.width / 2);
    workspace.scrollBoundsIntoView(bounds);
    return true;
  });
}
