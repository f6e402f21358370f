/*
 * Pairs one registration of blocks with two palettes, the controller's and the arm's; the camera
 * things go with the controller's alone.
 */
import type { BlockSet } from '../../../lines/types';
import { cameraThings } from '../../ConfigData/cameraRows';
import { createToolbox as createArmToolbox } from '../Wendal/Wendal_Toolbox';
import { createTorraBlocks } from './Torra_Blocks';
import { createToolbox } from './Torra_Toolbox';

export const blockSet: BlockSet = { create: createTorraBlocks, toolbox: createToolbox, things: cameraThings };
export const armBlockSet: BlockSet = { create: createTorraBlocks, toolbox: createArmToolbox };
