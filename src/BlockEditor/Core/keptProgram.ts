/** The program while there is no workspace to show it in. */
import {
  BlockEditor,
  type BlockEditorWorkspaceController,
  type Blockly,
} from '@pelmora/blockeditor-component';
import { getLogger } from '../../logger';

const log = getLogger('BlockEditor');
let program: Element | undefined;
let soundsEnabled = true;

interface History {
  undo: Blockly.Events.Abstract[];
  redo: Blockly.Events.Abstract[];
  /** Places are counted from this edge in a right-to-left workspace. */
  rightEdge?: number;
}

let history: History | undefined;

const rightEdgeOf = (workspace: Blockly.WorkspaceSvg) => (workspace.RTL ? workspace.getWidth() : undefined);

/** Blocks keep their ids in the new workspace, so its steps can be taken back there. Moves are mirrored with it. */
function continueHistory({ undo, redo, rightEdge }: History, workspace: Blockly.WorkspaceSvg): void {
  const newEdge = rightEdgeOf(workspace);
  const mirrored = (x: number, edge?: number) => (edge === undefined ? x : edge - x);
  for (const event of [...undo, ...redo]) {
    event.workspaceId = workspace.id;
    const move = event as Partial<Blockly.Events.BlockMove>;
    for (const place of [move.oldCoordinate, move.newCoordinate]) {
      if (place) place.x = mirrored(mirrored(place.x, rightEdge), newEdge);
    }
  }
  workspace.getUndoStack().push(...undo);
  workspace.getRedoStack().push(...redo);
}

export const keptProgram = {
  /** For the next workspace. */
  set(given: Element): void {
    program = given;
    history = undefined;
  },

  keep(controller: BlockEditorWorkspaceController): void {
    const workspace = controller.blockEditorWorkspace;
    if (!workspace) return;
    program = BlockEditor.Xml.workspaceToDom(workspace);
    history = {
      undo: [...workspace.getUndoStack()],
      redo: [...workspace.getRedoStack()],
      rightEdge: rightEdgeOf(workspace),
    };
  },

  showIn(controller: BlockEditorWorkspaceController): void {
    controller.blockEditorWorkspace?.getAudioManager().setMuted(!soundsEnabled);
    if (!program) return;
    try {
      controller.showProgram(program.cloneNode(true) as Element);
      program = undefined;
      if (history && controller.blockEditorWorkspace)
        continueHistory(history, controller.blockEditorWorkspace);
    } catch (error) {
      // It stays for the next workspace: an empty one is better than a window that fails.
      log.error('the program could not be shown', error);
    }
  },

  setSoundsEnabled(enabled: boolean, controller: BlockEditorWorkspaceController | undefined): void {
    soundsEnabled = enabled;
    controller?.blockEditorWorkspace?.getAudioManager().setMuted(!enabled);
  },
};
