/** The program while there is no workspace to show it in. */
import { BlockEditor, type BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';
import { getLogger } from '../../logger';

const log = getLogger('BlockEditor');
let program: Element | undefined;
let soundsEnabled = true;

export const keptProgram = {
  /** For the next workspace. */
  set(given: Element): void {
    program = given;
  },

  keep(controller: BlockEditorWorkspaceController): void {
    const workspace = controller.blockEditorWorkspace;
    if (workspace) program = BlockEditor.Xml.workspaceToDom(workspace);
  },

  showIn(controller: BlockEditorWorkspaceController): void {
    controller.blockEditorWorkspace?.getAudioManager().setMuted(!soundsEnabled);
    if (!program) return;
    try {
      controller.showProgram(program.cloneNode(true) as Element);
      program = undefined;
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
