/** The whole block set of the Pello construction kit. */
import type { BlockSet } from '../../../lines/types';
import { variablesPrefixOf } from '../aliases';
import { createCommonBlocks } from '../Common/Common_Blocks';
import { setVariableHooks } from '../Common/variableHooks';
import { createDrivetrainBlocks } from './Pello_Drivetrain';
import { createMotionBlocks } from './Pello_Motion';
import { createSensingBlocks } from './Pello_Sensing';
import { pelloToolbox } from './Pello_Toolbox';

/** Registers every type and the variable hooks. Done again, it replaces them. */
export function createPelloBlocks(): void {
  createCommonBlocks('pello', { watchVariables: true });
  setVariableHooks(variablesPrefixOf('pello'));
  createDrivetrainBlocks();
  createMotionBlocks();
  createSensingBlocks();
}

export const pelloBlocks: BlockSet = { create: createPelloBlocks, toolbox: pelloToolbox };
