/** The block library as this program uses it: everyone else reaches it through this object. */
import './extensions';
import './fields';
import type { BlockDefinition } from './block';
import * as constants from './constants';
import { registerExtension, registerMutator } from './extensions';
import { Blockly } from './library';
import { defineTheme, Themes } from './themes';

/** A line's palette as XML text, built anew from the settings of the moment. */
export type ToolboxBuilder = () => string;

export const BlockEditor = {
  ...constants,
  /** Every block type by its name, and the lines' toolbox builders under names such as "dibbitToolbox". */
  Blocks: Blockly.Blocks as Record<string, BlockDefinition> & Record<`${string}Toolbox`, ToolboxBuilder>,
  Extensions: { register: registerExtension, registerMutator },
  Themes,
  defineTheme,
};
