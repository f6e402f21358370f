import { createPort } from './port';

/** What projects, the robot configuration and the live robot use of the block editor, which stands above them. */
export interface BlockEditorServices {
  /**
   * Shows the program in the main workspace, once there is one, and empties the undo history. A text that is not a
   * program fails the call before anything on the screen has changed.
   */
  loadProgram(xmlText: string): Promise<void>;
  /** The main workspace as XML text; undefined while there is no main workspace. */
  getWorkspaceContents(): string | undefined;
  /** The part of that text that holds the block; undefined when the block is gone. */
  getStackContents(blockId: string): string | undefined;
  /** The same as `getWorkspaceContents`, without holding the page. Undefined when it has to be read at once. */
  readContents(): Promise<string | undefined>;
  /**
   * Fails with the parser's message when the text is not a block program. Answers false when some of its typed values would be
   * lost. Needs no workspace.
   */
  checkProgram(xmlText: string): boolean;
  clearUndoStack(): void;
  undo(): void;
  /** Number of blocks of each type, nested ones included. */
  getBlockCount(countDisabled?: boolean): Record<string, number>;
  /** Some block that is switched on, of this type if one is named, hangs under a hat: the program would do something. */
  hasAttachedBlocks(type?: string): boolean;
  /** The category that offers the block “when started” again; undefined while the program has one. */
  lacksStart(): string | undefined;
  /** The name at the top of the palette. */
  firstCategory(): string;
  updateMyBlockArgumentVariableBlock(blockId: string): void;
  updateToolboxAfterMyBlockUpdate(): void;
  rebuildToolbox(): void;
  rebuildWorkspaceBlocks(): void;
  setSoundsEnabled(enabled: boolean): void;
  /** Calls the listener for every change of the main workspace, also after a new one took its place. Answers the end. */
  onProgramChange(listener: (event: ProgramChangeEvent) => void): () => void;
  /** The program as pictures, one for each stack in reading order, for the PDF export. */
  getStackPictures(): Promise<StackPicture[]>;
  /** What people wrote beside their blocks, each with the words of its block, and the notes that stand alone. */
  getNotes(): string[];
}

/** A change of the main workspace, as far as lower layers look at it. */
export interface ProgramChangeEvent {
  type: string;
  blockId?: string;
  /** The type of the block concerned; undefined when the block is gone. */
  blockType?: string;
  element?: string;
  /** False for selecting, scrolling and other changes that leave the program as it was. */
  changesProgram: boolean;
}

/** A stack with its styles and fonts inside, so that it can be drawn anywhere. */
export interface StackPicture {
  svg: string;
  width: number;
  height: number;
}

export const blockEditorPort = createPort<BlockEditorServices>();

/** What a change of the Mibo controller generation needs of the blocks. Connected where the Mibo blocks are defined. */
export interface GenerationBlocks {
  /** The program has more than `most` blocks of the type. */
  hasMultipleOfBlock(type: string, most: number, countDisabled: boolean): boolean;
  hasMultipleWhenStarteds(most: number, countDisabled: boolean): boolean;
  /** The program holds a block that only the second generation can run. */
  hasMiboGen2Blocks(): boolean;
  /** Switches those blocks off for the first generation. Answers whether there were any. */
  disableMiboGen2Blocks(generation: 'First' | 'Second'): boolean;
  /** Switches all start hats after the third off for the first generation. Answers whether there were any. */
  disableWhenStarteds(generation: 'First' | 'Second'): boolean;
}

export const generationBlocksPort = createPort<GenerationBlocks>();
