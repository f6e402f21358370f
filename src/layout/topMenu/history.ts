/** Undo and Redo, for whichever editor holds the program. */
import { appState } from '../../AppInfo';
import { redo as redoBlocks, undo as undoBlocks } from '../../BlockEditor/BlockEditorController';
import { editCommandEvent } from '../../controls/textEditor';

/**
 * The mode is read at each call, not when undo and redo are made, so the same two functions go on
 * working after a switch between blocks and text.
 */
const inOpenEditor = (command: 'undo' | 'redo', inBlocks: () => void) => (): void =>
  appState.getAppState().mode === 'Text' ? editCommandEvent.fire(command) : inBlocks();

export const undo = inOpenEditor('undo', undoBlocks);
export const redo = inOpenEditor('redo', redoBlocks);
