import { BlockEditor, type Blockly } from '../../BlockEditor/BlockEditorAccess';
import { toolbox_wendal_move_to } from '../../BlockEditor/Blocks/Wendal/Wendal_Toolbox';
import { appendBlockFromXML } from '../../BlockEditor/Core/programEdits';
import { getMainWorkspace } from '../../BlockEditor/Core/registry';
import { log } from '../../HardwareInterface/Wendal/log';
import type { PendantState } from './pendantState';

/** Pixels between the taught block and the edge of the view. */
const MARGIN = 32;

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

/** Puts the block below all others, where it can be seen. */
function placeLoose(block: Blockly.BlockSvg, workspace: Blockly.WorkspaceSvg): void {
  const view = workspace.getMetricsManager().getViewMetrics(true);
  const beginning = workspace.RTL ? view.left + view.width - MARGIN : view.left + MARGIN;
  const others = workspace.getTopBlocks(false).filter((each) => each !== block);
  const end = Math.max(view.top, ...others.map((each) => each.getBoundingRectangle().bottom));
  const { x, y } = block.getRelativeToSurfaceXY();
  block.moveBy(beginning - x, end + BlockEditor.gap - y);
}

/** Adds a move to the place that the pendant shows, in its unit, to the program. */
export function generateBlock({ X, Y, Z, units }: PendantState): boolean {
  const workspace = getMainWorkspace();
  return BlockEditor.Events.inOneStep(() => {
    // The new block may get the name of one that is gone.
    const before = workspace && blockBefore(workspace);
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
    const socket = before?.nextConnection;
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
