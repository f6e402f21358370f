/*
 * Ties Mibo's block definitions, palette and `cameraThings` into one `BlockSet`; loading it calls
 * neither creator.
 */
import type { BlockSet } from '../../../lines/types';
import { cameraThings } from '../../ConfigData/cameraRows';
import { createMiboBlocks } from './Mibo_Blocks';
import { createToolbox } from './Mibo_Toolbox';

export const blockSet: BlockSet = { create: createMiboBlocks, toolbox: createToolbox, things: cameraThings };
