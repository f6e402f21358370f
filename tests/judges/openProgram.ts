/** Makes a workspace without a view the one that programs are generated from. */
import type { BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';
import { BlockEditor, type Blockly } from '../../src/BlockEditor/BlockEditorAccess';
import { addMainController, removeMainController } from '../../src/BlockEditor/Core/registry';

let open: BlockEditorWorkspaceController | undefined;

/** Answers the workspace, with the blocks of the XML text in it. The one before is thrown away. */
export function openProgram(xml = '<xml/>'): Blockly.Workspace {
  if (open) removeMainController(open);
  open?.blockEditorWorkspace?.dispose();
  const workspace = new BlockEditor.Workspace();
  BlockEditor.Events.disable();
  try {
    BlockEditor.Xml.domToWorkspace(BlockEditor.Xml.textToProgram(xml), workspace);
  } finally {
    BlockEditor.Events.enable();
  }
  open = {
    blockEditorWorkspace: workspace,
    blockEditorWorkspaceID: workspace.id,
    hasOrphanBlocks: () => workspace.getTopBlocks(false).some((block) => !block.isHatBlock()),
  } as BlockEditorWorkspaceController;
  addMainController(open);
  return workspace;
}
