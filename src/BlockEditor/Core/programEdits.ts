/** Changes that other parts of the program make in the user's blocks. */
import type { Blockly } from '@pelmora/blockeditor-component';
import { appState } from '../../AppInfo';
import { EventTable } from '../../eventTable';
import { robotFor } from '../../lines';
import { getLogger } from '../../logger';
import { BlockEditor } from '../BlockEditorAccess';
import { getCurrentMainController, getMainWorkspace } from './registry';

const log = getLogger('BlockEditorController');

/** The id that the start hat has in every stored program. */
const whenStartedId = '.NsXwU_L.OuU1l7Sho$F';

export const getWhenStartedName = (): string => robotFor(appState.getAppState()).startHat;

/** Puts the start hat into the program. It can't be deleted, and undo doesn't take it away. */
export function addWhenStarted(): void {
  const controller = getCurrentMainController();
  const workspace = controller?.blockEditorWorkspace;
  if (!workspace) return;
  BlockEditor.Events.withoutEvents(() => {
    const hat = workspace.newBlock(getWhenStartedName(), whenStartedId);
    hat.setDeletable(false);
    hat.moveBy(70, 110);
    controller.rebuildWorkspaceBlocks();
  });
}

/** Adds the blocks in the middle of what is seen and answers the id of the first. */
export function appendBlockFromXML(
  xml: string | undefined,
  workspace: Blockly.WorkspaceSvg | undefined,
): string | undefined {
  if (!xml || !workspace) return undefined;
  const { Events, Xml } = BlockEditor;
  return Events.inOneStep(() => {
    const [id] = Xml.appendDomToWorkspace(Xml.textToProgram(`<xml>${xml}</xml>`), workspace);
    const block = id === undefined ? null : workspace.getBlockById(id);
    if (!block) return undefined;
    const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics();
    const scale = workspace.scale || 1;
    const place = block.getRelativeToSurfaceXY();
    block.moveBy((left + width / 2) / scale - place.x, (top + height / 2) / scale - place.y);
    return block.id;
  });
}

export const notices = new EventTable<{ emptyUndoStack: [] }>(log);

export function undo(): void {
  getMainWorkspace()?.undo(false);
}

export function redo(): void {
  getMainWorkspace()?.undo(true);
}

export function clearUndoStack(): void {
  getMainWorkspace()?.clearUndo();
  notices.fireEvent('emptyUndoStack');
}
