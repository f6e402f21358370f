/** What the block editor does for projects, the robot configuration and the live robot. */

import { setTabletFlag } from '@pelmora/blockeditor-component';
import { appState } from '../../AppInfo';
import { type BlockEditorServices, blockEditorPort, generationBlocksPort } from '../../controls/blockEditor';
import { OSisAndroid, PlatformIsIOS } from '../../platformInfo';
import {
  categoryWith,
  firstCategory,
  rebuildToolbox,
  refreshToolboxDebounced,
} from '../../toolboxController';
import { BlockEditor, updateLibraryTexts } from '../BlockEditorAccess';
import {
  clearUndoStack,
  disableMiboGen2Blocks,
  disableWhenStarteds,
  getCurrentMainController,
  getWhenStartedName,
  hasMiboGen2Blocks,
  hasMultipleOfBlock,
  hasMultipleWhenStarteds,
  undo,
} from '../BlockEditorController';
import { createThemes } from '../Blocks/theme';
import { createBlockSet, loadBlockSets } from '../blockSet';
import { closeMenusOnPresses } from './BlockEditorFocusManager';
import { blockEditorCoreBehaviors } from './blockEditorCoreBehaviors';
import { blockEditorCoreBlockEvents } from './blockEditorCoreBlockEvents';
import { addBlockMenuEntries } from './blockEditorMixedMode';
import { keptProgram } from './keptProgram';
import { watchNames } from './namesInUse';
import { hasAttachedBlocks } from './programChecks';
import { onProgramChange } from './programListeners';
import { getNotes, getStackPictures } from './stackPictures';

/**
 * Each entry asks for the current controller when it is called, not when this table is made, so
 * the same table keeps working while main workspaces come and go.
 */
const services: BlockEditorServices = {
  async loadProgram(xmlText) {
    const program = BlockEditor.Xml.textToProgram(xmlText);
    const controller = getCurrentMainController();
    // A ready workspace shows the program at once. Without one, the program is tried first and
    // then kept, so if the trial throws, the program kept before stays in place.
    if (controller?.isWorkspaceReady) {
      controller.showProgram(program);
      // Undo must not lead back from the loaded program into the one it replaced. This also fires
      // the emptyUndoStack notice.
      clearUndoStack();
    } else {
      BlockEditor.Xml.tryProgram(program);
      keptProgram.set(program);
    }
  },
  getWorkspaceContents: () => getCurrentMainController()?.getWorkspaceContents(),
  getStackContents: (blockId) => getCurrentMainController()?.getStackContents(blockId),
  readContents: async () => getCurrentMainController()?.readContents(),
  checkProgram: (xmlText) => BlockEditor.Xml.tryProgram(BlockEditor.Xml.textToProgram(xmlText)),
  clearUndoStack,
  undo,
  // Without a controller the answer is an empty record, where the neighbouring entries answer
  // undefined.
  getBlockCount: (countDisabled) => getCurrentMainController()?.getBlockCount(countDisabled) ?? {},
  hasAttachedBlocks,
  // More than 0 start hats means at least one, and switched-off ones count: with one disabled hat,
  // 1 > 0 holds and the answer is undefined. With none, it is what categoryWith finds for the
  // hat's type.
  lacksStart: () => (hasMultipleWhenStarteds(0, true) ? undefined : categoryWith(getWhenStartedName())),
  firstCategory,
  updateMyBlockArgumentVariableBlock: (blockId) =>
    getCurrentMainController()?.updateMyBlockArgumentVariableBlock(blockId),
  // A My Block changes together with all its calls: one look at the palette does for all.
  updateToolboxAfterMyBlockUpdate: refreshToolboxDebounced,
  rebuildToolbox,
  rebuildWorkspaceBlocks: () => getCurrentMainController()?.rebuildWorkspaceBlocks(),
  setSoundsEnabled: (enabled) => keptProgram.setSoundsEnabled(enabled, getCurrentMainController()),
  onProgramChange,
  getStackPictures,
  getNotes,
};

/** A line's second robot has blocks and a palette of its own. */
function followHardwareTarget(): void {
  // Holds the last target seen, since the listener may also hear of states in which the target is
  // the same. Only a real change costs a new block set and palette.
  let { hardwareTarget } = appState.getAppState();
  appState.registerEventListener((state) => {
    if (state.hardwareTarget === hardwareTarget) return;
    hardwareTarget = state.hardwareTarget;
    createBlockSet();
    rebuildToolbox();
  });
}

/** Called once, before there is a workspace: programs are read and checked without one. */
export async function startBlockEditor(devicesKnown?: Promise<void>): Promise<void> {
  // The three run side by side, and a missing devicesKnown counts as done. If one rejects, nothing
  // below runs and neither port is connected.
  await Promise.all([loadBlockSets(), updateLibraryTexts(), devicesKnown]);
  if (OSisAndroid) setTabletFlag('ANDROID');
  if (PlatformIsIOS) setTabletFlag('IPAD');
  blockEditorCoreBehaviors();
  blockEditorCoreBlockEvents();
  addBlockMenuEntries();
  closeMenusOnPresses();
  createThemes();
  createBlockSet();
  // The target is first read here, after the wait and right after the block set is made, so a
  // change during loading needs no second set.
  followHardwareTarget();
  watchNames();
  generationBlocksPort.connect({
    hasMultipleOfBlock,
    hasMultipleWhenStarteds,
    hasMiboGen2Blocks,
    disableMiboGen2Blocks,
    disableWhenStarteds,
  });
  // Comes last, so the services are handed out only after the block sets, behaviors and themes
  // have been set up.
  blockEditorPort.connect(services);
}
