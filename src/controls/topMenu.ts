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
};
