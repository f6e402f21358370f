import { DispatcherEvent } from '../dispatcher';
import { createStore } from '../store';
import { createPort } from './port';

/** One of the commands that a word may mean. */
export interface CommandCandidate {
  key: string;
  name: string;
}

export interface HelpState {
  /** The help text on show; empty while nothing is chosen. */
  markdown: string;
  /** They are shown in place of a text, while there are any. */
  commandCandidates: readonly CommandCandidate[];
  /** While the person keeps a page of the help site, other blocks do not replace it. */
  pinned: boolean;
}

export const helpStore = createStore<HelpState>({ markdown: '', commandCandidates: [], pinned: false });

export const HELPFUNCTION = {
  /** Shows a help text. The empty text brings back the hint to pick a block. */
  updateMarkdown(markdown: string): void {
    helpStore.set({ markdown, commandCandidates: [] });
  },
  showCandidates(commandCandidates: readonly CommandCandidate[]): void {
    helpStore.set({ markdown: '', commandCandidates });
  },
  setPinnedStatus(pinned: boolean): void {
    helpStore.set({ pinned });
  },
};

/** Asks for the help of the command that a word of the code editor names. */
export const displayTextHelpEvent = new DispatcherEvent<string>();

/** The index of the help site, which the code editor loads for its own help on commands. */
export interface HelpIndex {
  getAPIFile(): Promise<{ supported_languages?: unknown }>;
  hasValidAPIFile(): boolean;
}
export const helpIndexPort = createPort<HelpIndex>();
