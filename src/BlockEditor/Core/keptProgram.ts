/** The program while there is no workspace to show it in. */
import { BlockEditor, type BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';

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
    if (program) controller.showProgram(program);
    program = undefined;
  },

  setSoundsEnabled(enabled: boolean, controller: BlockEditorWorkspaceController | undefined): void {
    soundsEnabled = enabled;
    controller?.blockEditorWorkspace?.getAudioManager().setMuted(!enabled);
  },
};
