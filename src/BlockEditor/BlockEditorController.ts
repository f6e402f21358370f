/** The registry of the main block workspaces, with the checks and changes that concern the whole program in the current one. */
import { notices } from './Core/programEdits';

export {
  disableMiboGen2Blocks,
  disableWhenStarteds,
  hasMiboGen2Blocks,
} from './Core/miboGenerations';
export {
  disableBrickwindPlusBlocks,
  disableNonBrickwindPlusBlocks,
  hasBrickwindPlusBlocks,
  hasEnhancedBlocks,
  hasNonBrickwindPlusBlocks,
} from './Core/playgroundBlocks';
export {
  checkBreakValidity,
  checkSurroundParent,
  hasMixedModeBlocks,
  hasMultipleOfBlock,
  hasMultipleWhenStarteds,
  hasOperatorBlocks,
  isActiveHighlightable,
  reservedWords,
  validBreaks,
  variableExists,
} from './Core/programChecks';
export {
  addWhenStarted,
  appendBlockFromXML,
  clearUndoStack,
  getWhenStartedName,
  redo,
  undo,
} from './Core/programEdits';
export {
  addMainController,
  findControllerByWorkspaceID,
  getCurrentMainController,
  getMainWorkspace,
  removeMainController,
} from './Core/registry';

/**
 * A further notice has to be added to this union before `on` and `off` accept its name.
 */
type Notice = 'emptyUndoStack';

/**
 * Listeners are kept by the `notices` object of programEdits and not here, so this module holds no
 * state of its own.
 */
export const on = (name: Notice, callback: () => void): void => notices.on(name, callback);
/**
 * Takes the name and the function again, because `on` returns nothing to unsubscribe with: a
 * caller that wants to stop listening has to keep its function.
 */
export const off = (name: Notice, callback: () => void): void => notices.off(name, callback);
