import type { RobotApi } from '@pelmora/robot-api';
import { DispatcherEvent } from '../dispatcher';
import { MissingFileError } from '../lateFiles';
import type { TextLanguage } from '../lines/types';
import { createStore } from '../store';
import { createPort } from './port';

/** What text projects use of the code editor's files. */
export interface TextEditorFiles {
  /** Fetches the editor. Answers the operation that shows a project's text in it, with nothing to undo. */
  open(): Promise<(source: string, language: TextLanguage) => void>;
  getValue(): string;
  save(): void;
  /** The lines that the system writes into a source; nothing before the editor was first opened. */
  getGeneratedCode(language: TextLanguage): string | undefined;
  /** What the open project's robot can do; nothing before the editor was first opened. */
  getLibrary(): RobotApi;
}

/** The editor did not arrive. Nothing is wrong with the project that needs it. */
export class EditorNotLoadedError extends MissingFileError {
  constructor(
    /** Fetches the editor anew, and shows the project's text in it. */
    readonly showText: () => Promise<void>,
    cause: unknown,
  ) {
    super('the code editor could not be fetched', { cause });
  }
}

export const textEditorPort = createPort<TextEditorFiles>();

export const textHistoryStore = createStore({ canUndo: false, canRedo: false });

/** Lines and columns count from 1. Without an end it is a place for the cursor. */
export interface Selection {
  startLineNumber: number;
  startColumn: number;
  endLineNumber?: number;
  endColumn?: number;
}

export type EditCommand =
  | 'cut'
  | 'copy'
  | 'paste'
  | 'undo'
  | 'redo'
  | 'find'
  | 'findNext'
  | 'findPrevious'
  | 'findAndReplace'
  | 'format'
  | 'openCommandPalette'
  | `editorZoom${'In' | 'Out' | 'Reset'}`
  | `${'add' | 'remove' | 'toggle'}LineComment`
  | 'toggleBlockComment';

/** The editor of a text project carries these out. */
export const editCommandEvent = new DispatcherEvent<EditCommand>();
