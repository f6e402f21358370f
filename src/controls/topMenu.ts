import { type AppMode, appState } from '../AppInfo';
import { createStore } from '../store';

/** The save states that the top bar shows. */
export enum SaveStatusMessages {
  saved = 'saved',
  saving = 'saving',
  unsaved = 'unsaved',
  cannotSave = 'cannotSave',
}

export interface TopMenuState {
  appMode: AppMode;
  saveStatus: SaveStatusMessages;
  slot: number;
}

export const topMenuStore = createStore<TopMenuState>({
  appMode: 'Blocks',
  saveStatus: SaveStatusMessages.saved,
  slot: 0,
});

/** The drop-down of the top bar that is open, by its id; empty while all are closed. */
export const menuStore = createStore({ openMenu: '' });

export const TOPMENU_FUNCS = {
  updateAppMode(): void {
    const { mode } = appState.getAppState();
    if (mode === 'Blocks' || mode === 'Text') topMenuStore.set({ appMode: mode });
  },
  updateSaveState(saveStatus: SaveStatusMessages): void {
    topMenuStore.set({ saveStatus });
  },
  updateSlotNumber(slot: number): void {
    topMenuStore.set({ slot });
  },
  /** Opens or closes a drop-down of the top bar, such as "file_menu". */
  changeMenuState(id: string, state: 'open' | 'close'): void {
    if (state === 'open') menuStore.set({ openMenu: id });
    else if (menuStore.get().openMenu === id) menuStore.set({ openMenu: '' });
  },
};
