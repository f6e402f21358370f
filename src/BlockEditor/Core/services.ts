/** What the block editor does for projects, the robot configuration and the live robot. Connected when this module loads. */
import { blockEditorPort, generationBlocksPort } from '../../controls/blockEditor';
import { rebuildToolbox, refreshToolboxDebounced } from '../../toolboxController';
import { BlockEditor } from '../BlockEditorAccess';
import {
  clearUndoStack,
  disableMiboGen2Blocks,
  disableWhenStarteds,
  getCurrentMainController,
  hasMiboGen2Blocks,
  undo,
  variableExists,
} from '../BlockEditorController';
import { createBlockSet } from '../blockSet';
import { blockEditorCoreBehaviors } from './blockEditorCoreBehaviors';
import { blockEditorCoreBlockEvents } from './blockEditorCoreBlockEvents';
import { keptProgram } from './keptProgram';
import { onProgramChange } from './programListeners';
import { getStackPictures } from './stackPictures';

blockEditorCoreBehaviors();
blockEditorCoreBlockEvents();
// Programs are read and checked before there is a workspace.
createBlockSet();
generationBlocksPort.connect({ hasMiboGen2Blocks, disableMiboGen2Blocks, disableWhenStarteds });

blockEditorPort.connect({
  async loadProgram(xmlText) {
    const program = BlockEditor.Xml.textToProgram(xmlText);
    const controller = getCurrentMainController();
    if (controller?.isWorkspaceReady) {
      controller.showProgram(program);
      clearUndoStack();
    } else {
      BlockEditor.Xml.tryProgram(program);
      keptProgram.set(program);
    }
  },
  getWorkspaceContents: () => getCurrentMainController()?.getWorkspaceContents(),
  checkProgram: (xmlText) => BlockEditor.Xml.tryProgram(BlockEditor.Xml.textToProgram(xmlText)),
  clearUndoStack,
  undo,
  getBlockCount: (countDisabled) => getCurrentMainController()?.getBlockCount(countDisabled) ?? {},
  variableExists,
  updateMyBlockArgumentVariableBlock: (blockId) =>
    getCurrentMainController()?.updateMyBlockArgumentVariableBlock(blockId),
  // A My Block changes together with all its calls: one look at the palette does for all.
  updateToolboxAfterMyBlockUpdate: refreshToolboxDebounced,
  rebuildToolbox,
  rebuildWorkspaceBlocks: () => getCurrentMainController()?.rebuildWorkspaceBlocks(),
  setSoundsEnabled: (enabled) => keptProgram.setSoundsEnabled(enabled, getCurrentMainController()),
  onProgramChange,
  getStackPictures,
});
