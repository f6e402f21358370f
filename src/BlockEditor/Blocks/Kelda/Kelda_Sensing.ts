/*
 * Describes Kelda to the shared block helpers and registers its sensing blocks. The description,
 * keldaSet, is made at load and is also what the drivetrain, motion and event blocks are built
 * from. createSensingBlocks joins the shared rows with those for the controller's cursor and the
 * arm, then adds the controller switch to another section.
 */
import { Kelda_ConfigData } from '../../ConfigData/Kelda_ConfigData';
import { cameraVariables } from '../Controllers/cameras';
import { defineLineBlocks, styled, type TwinSet, watchVirtualRobot } from '../Controllers/controllerSet';
import { controllerSwitchRow } from '../Controllers/sensing';
import { twinSensingRows } from '../Controllers/twinSensing';
import { controllerOptions, keldaOptions } from '../controllerOptions';
import { choice, dropdown, numberInput, row } from '../defineBlocks';
import { isPythonPass } from '../developerVariables';
import { Kelda_Dropdowns as lists } from './Kelda_Dropdowns';

const { statement, number } = row;

const controller = dropdown('CONTROLLER', lists.controllerList);
const arm = dropdown('ARM', lists.armList);

/**
 * A change here reaches each helper that is given the set, not only sensing. controllerField holds
 * the controller drop-down, because a block must say which controller it means; Mibo's set leaves
 * it empty.
 */
export const keldaSet: TwinSet = {
  prefix: 'kelda',
  lists,
  bumpers: lists.bumperSwitchList,
  controllerField: [controller],
  config: Kelda_ConfigData,
  watch: watchVirtualRobot,
  elementRefresh: { always: false, afterCreation: 15 },
  digitalLevels: keldaOptions.digitalLevel,
};

/** @public */
export const { getVisionIndexVars, getAIVisionIndexVars, getVisionVars, getAIVisionVars } =
  cameraVariables(keldaSet);

/**
 * The calibrate row and the arm rows get a style of their own, so they look like the drivetrain
 * and arm blocks though they are registered under sensing.
 */
export function createSensingBlocks(): void {
  defineLineBlocks('kelda', 'sensing', [
    ...twinSensingRows(keldaSet),
    number('sensing_controller_cursor_column', controller),
    number('sensing_controller_cursor_row', controller),
    { ...statement('sensing_calibrate_drivetrain'), style: 'drivetrain_sensing_blocks' },
    ...styled('arm_blocks', [
      number('sensing_arm_get_position', arm, choice('AXIS', controllerOptions.axis)),
      statement('sensing_arm_set_position', arm, ...['X', 'Y', 'Z'].map(numberInput)),
      number('sensing_arm_get_joint_value', arm, choice('JOINT', keldaOptions.armJoint)),
    ]),
  ]);
  defineLineBlocks('kelda', 'controller', [
    {
      ...controllerSwitchRow(keldaSet),
      // Asked for as a function, because the answer depends on the pass that is running. Only a
      // Python pass declares the variable, with the text True as Python spells it; any other pass
      // gets an empty list.
      developerVariables: () =>
        isPythonPass() ? [{ name: 'remote_control_code_enabled', initValue: 'True' }] : [],
    },
  ]);
}
