/** The block editor: the public block library with what this program adds to it, and the controllers of its workspaces. */
export {
  BlockEditor,
  /** @public */ BlockEditor as BlockEditorAccessWrapper,
  type ToolboxBuilder,
} from './BlockEditor';
export type { BlockDefinition, EditorBlock, FieldTextCorrector } from './block';
export * from './controllers';
export type {
  Alignment,
  BlockArgument,
  BlockDescriptor,
  Naming,
  OptionLabel,
  OptionRow,
  ValueCheck,
} from './descriptor';
export type { Mutator } from './extensions';
export { type CodeFieldEditor, setCodeFieldColours, setCodeFieldEditor } from './fields/multilineField';
export {
  type BlockToCode,
  type DeveloperVariable,
  escapeText,
  type Generator,
  type Handler,
  type Order,
  type ProgramParts,
  type TracedProgram,
} from './generators';
export { type Blockly, fetchLibraryTexts } from './library';
export {
  type ArgumentBlock,
  type DeclarationBlock,
  inputsOf,
  isSigned,
  type MyBlockInput,
  prototypesIn,
  type SignedBlock,
  toProcCode,
  wordsOf,
} from './myBlocks';
export { setTabletFlag } from './patches/tablets';
export { ProgramTextError, textToProgram, tryProgram } from './programXml';
export { type EditorQuestions, setQuestions } from './questions';
export { getPathToMedia, setSurroundings } from './texts';
export type { BlockColours, ThemeDefinition } from './themes';
export {
  addWatchTarget,
  setWatching,
  type ToolboxDefinition,
  toToolboxDefinition,
  type Watchable,
  type Watching,
} from './toolbox';
export type { EditorVariable } from './variables';
