/** The block editor: the public block library with what this program adds to it, and the controllers of its workspaces. */
export {
  BlockEditor,
  /** @public */ BlockEditor as BlockEditorAccessWrapper,
  type ToolboxBuilder,
} from './BlockEditor';
export type { EditorBlock } from './block';
export * from './controllers';
export type {
  Alignment,
  BlockArgument,
  Naming,
  OptionLabel,
  OptionRow,
  ValueCheck,
} from './descriptor';
export { type CodeFieldEditor, setCodeFieldColours, setCodeFieldEditor } from './fields/multilineField';
export {
  escapeText,
  type Generator,
  type Handler,
  type Order,
  type ProgramParts,
} from './generators';
export { type Blockly, fetchLibraryTexts } from './library';
export {
  type ArgumentBlock,
  inputsOf,
  isSigned,
  type MyBlockInput,
  partPictures,
  prototypesIn,
  type SignedBlock,
  toProcCode,
  wordsOf,
} from './myBlocks';
export { loadSounds } from './patches/sounds';
export { setTabletFlag } from './patches/tablets';
export { setQuestions } from './questions';
export { getPathToMedia, setSurroundings } from './texts';
export type { BlockColours, ThemeDefinition } from './themes';
export {
  addWatchTarget,
  setWatching,
  type ToolboxDefinition,
  toToolboxDefinition,
} from './toolbox';
export type { EditorVariable } from './variables';
