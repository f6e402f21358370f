/** The whole block set of the Dibbit floor robot. */
import type { BlockSet } from '../../../lines/types';
import { createCommonBlocks } from '../Common/Common_Blocks';
import { defineBlocks, dropdown, row } from '../defineBlocks';
import { dibbitToolbox } from './Dibbit_Toolbox';
import { createActionBlocks } from './Orvane_Dibbit_Action';
import { createDrivetrainBlocks } from './Orvane_Dibbit_Drivetrain';
import { buttons } from './Orvane_Dibbit_Dropdown';
import { createSensingBlocks } from './Orvane_Dibbit_Sensing';
import { createSoundsBlocks } from './Orvane_Dibbit_Sounds';
import { createOrvaneDibbitVariableBlocks } from './Orvane_Dibbit_Variables';

/** Registers every type and the variable hooks. Done again, it replaces them. */
export function createDibbitBlocks(): void {
  // Sets up the shared blocks under the dibbit prefix. The option is passed explicitly; the Flenn
  // set calls the same function without it.
  createCommonBlocks('dibbit', { watchVariables: true });
  createActionBlocks();
  createDrivetrainBlocks();
  // Registers the timer blocks as well as the sensing ones.
  createSensingBlocks();
  createSoundsBlocks();
  createOrvaneDibbitVariableBlocks();
  // Uses the same button list as the button question in the sensing blocks, so both offer the same
  // choices.
  defineBlocks('event', [row.hat('dibbit_events_when_button', dropdown('BUTTONS', buttons))]);
}

/**
 * Both members are functions handed over uncalled: importing this module registers no blocks and
 * builds no palette.
 */
export const dibbitBlocks: BlockSet = { create: createDibbitBlocks, toolbox: dibbitToolbox };
