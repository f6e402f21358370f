import { createStore } from '../store';

export interface HelpState {
  /** What help is shown for: a block type, a command name, or nothing yet. */
  topic: string;
  /** The pinned topic stays while other blocks are selected. */
  pinned: boolean;
}

export const helpStore = createStore<HelpState>({ topic: '', pinned: false });

export const HELPFUNCTION = {
  /** Shows help for a block type or command; the empty text brings back the hint to pick a block. */
  updateMarkdown(topic: string): void {
    if (!helpStore.get().pinned) helpStore.set({ topic });
  },
  setPinnedStatus(pinned: boolean): void {
    helpStore.set({ pinned });
  },
};
