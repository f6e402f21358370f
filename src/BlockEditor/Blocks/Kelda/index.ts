import type { BlockSet } from '../../../lines/types';
import { createKeldaBlocks } from './Kelda_Blocks';
import { createToolbox } from './Kelda_Toolbox';

export const blockSet: BlockSet = { create: createKeldaBlocks, toolbox: createToolbox };
