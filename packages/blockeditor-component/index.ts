/** The block editor: the public block library with what this program adds to it, and the controllers of its workspaces. */

export { BlockEditor, type ToolboxBuilder } from './BlockEditor';
export type { BlockDefinition, EditorBlock, FieldTextCorrector } from './block';
export type {
  Alignment,
  BlockArgument,
  BlockDescriptor,
  OptionLabel,
  OptionRow,
  ValueCheck,
} from './descriptor';
export type { Mutator } from './extensions';
export type { Blockly } from './library';
export { getPathToMedia, setSurroundings } from './texts';
export type { BlockColours, ThemeDefinition } from './themes';
