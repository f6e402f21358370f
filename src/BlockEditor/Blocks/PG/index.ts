/*
 * Joins the block registration and the palette builder into one BlockSet.
 */
import type { BlockSet } from '../../../lines/types';
import { createPGBlocks } from './PG_Blocks';
import { createToolbox } from './PG_Toolbox';

export const blockSet: BlockSet = { create: createPGBlocks, toolbox: createToolbox };
