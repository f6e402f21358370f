import { createStore } from '../../store';

export const undoStore = createStore({ canUndo: false, canRedo: false });

/** What the block workspace has noted of its changes. */
export interface ChangeHistory {
  getUndoStack(): readonly unknown[];
  getRedoStack(): readonly unknown[];
}

/** Undo and Redo are offered as far as there is something to take back or to do again. */
export const manageUndoRedo = (history: ChangeHistory | undefined): void =>
  undoStore.set({
    canUndo: Boolean(history?.getUndoStack().length),
    canRedo: Boolean(history?.getRedoStack().length),
  });
