import { type AppMode, appState } from '../AppInfo';
import { createStore } from '../store';

/** The save states that the top bar shows. */
export enum SaveStatusMessages {
  saved = 'saved',
  saving = 'saving',
  unsaved = 'unsaved',
  cannotSave = 'cannotSave',
}

/**
 * Where the work on the open project is: there is none yet, all of it is in a file, some of it is in no file, or it was in a file
 * that the browser lets nobody read yet, and may have changed there.
 */
export type Work = 'none' | 'inFile' | 'unsaved' | 'unread';

export interface TopMenuState {
  appMode: AppMode;
  saveStatus: SaveStatusMessages;
  work: Work;
  slot: number;
}

export const topMenuStore = createStore<TopMenuState>({
  appMode: 'Blocks',
  // Until a project is open, nothing is promised.
  saveStatus: SaveStatusMessages.cannotSave,
  work: 'none',
  slot: 0,
});

/** The drop-down of the top bar that is open, by its id; empty while all are closed. */
export const menuStore = createStore({ openMenu: '', isOnlyShown: false });

export const TOPMENU_FUNCS = {
  updateAppMode(): void {
    const { mode } = appState.getAppState();
    if (mode === 'Blocks' || mode === 'Text') topMenuStore.set({ appMode: mode });
  },
  updateSaveState(saveStatus: SaveStatusMessages): void {
    topMenuStore.set({ saveStatus });
  },
  updateWork(work: Work): void {
    topMenuStore.set({ work });
  },
  updateSlotNumber(slot: number): void {
    topMenuStore.set({ slot });
  },
  /** Opens or closes a drop-down of the top bar, such as "file_menu". One that is only shown cannot be used. */
  changeMenuState(id: string, state: 'open' | 'show' | 'close'): void {
    if (state !== 'close') menuStore.set({ openMenu: id, isOnlyShown: state === 'show' });
    else if (menuStore.get().openMenu === id) menuStore.set({ openMenu: '' });
  },
};
