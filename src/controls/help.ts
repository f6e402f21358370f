import { createStore } from '../store';
import { createPort } from './port';

export interface HelpState {
  /** The help text on show; empty while nothing is chosen. */
  markdown: string;
  /** While the person keeps a page of the help site, other blocks do not replace it. */
  pinned: boolean;
}

export const helpStore = createStore<HelpState>({ markdown: '', pinned: false });

export const HELPFUNCTION = {
  /** Shows a help text. The empty text brings back the hint to pick a block. */
  updateMarkdown(markdown: string): void {
    helpStore.set({ markdown });
  },
  setPinnedStatus(pinned: boolean): void {
    helpStore.set({ pinned });
  },
};

/** The index of the help site, which the code editor loads for its own help on commands. */
export interface HelpIndex {
  getAPIFile(): Promise<{ supported_languages?: unknown }>;
  hasValidAPIFile(): boolean;
}
export const helpIndexPort = createPort<HelpIndex>();
