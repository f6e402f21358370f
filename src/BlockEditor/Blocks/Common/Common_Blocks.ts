import { aliasesOf, type LinePrefix, watchedGetters } from '../aliases';
import { defineAliases } from '../defineBlocks';
import { createCommentBlock } from './Common_Comment';
import { createCommonConsoleBlocks } from './Common_Console';
import { createCommonControlBlocks } from './Common_Control';
import { createCommonEventBlocks } from './Common_Events';
import { createCommonListBlocks } from './Common_Lists';
import { createCommonOperatorBlocks } from './Common_Operators';
import { createCommonScreenBlocks } from './Common_Screen';
import { createMixedModeBlocks } from './mixedModeBlocks';

/** Gives the line its names for the common blocks, which are registered by now. */
export function defineLineAliases(prefix: LinePrefix, { watchVariables = false } = {}): void {
  const shown = (common: string) => (watchVariables && watchedGetters[common]) || common;
  defineAliases(
    Object.fromEntries(Object.entries(aliasesOf(prefix)).map(([type, common]) => [type, shown(common)])),
  );
}

/**
 * Registers every common block and the line's names for them: the first thing that a line's block set does. With
 * `watchVariables` the palette's variables have a check box for the monitor.
 */
export function createCommonBlocks(prefix: LinePrefix, settings: { watchVariables?: boolean } = {}): void {
  createCommonConsoleBlocks();
  createCommonScreenBlocks();
  createCommonControlBlocks();
  createCommonEventBlocks();
  createCommonOperatorBlocks();
  createCommonListBlocks();
  createCommentBlock();
  if (prefix !== 'dibbit') createMixedModeBlocks();
  defineLineAliases(prefix, settings);
}
