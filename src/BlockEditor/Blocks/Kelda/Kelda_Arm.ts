/** The four-joint arm that is built from motors and potentiometers. Its numbers are in the arm's own units. */
import { defineLineBlocks } from '../Controllers/controllerSet';
import { keldaOptions } from '../controllerOptions';
import { type Argument, choice, dropdown, numberInput, row } from '../defineBlocks';
import { Kelda_Dropdowns } from './Kelda_Dropdowns';

/**
 * Puts the ARM drop-down in front of the given arguments, so command('arm_linear_move', ...place)
 * has ARM, X, Y and Z in that order.
 */
const command = (type: string, ...args: Argument[]) =>
  row.statement(type, dropdown('ARM', Kelda_Dropdowns.armList), ...args);

/**
 * Array.map also hands numberInput the index and the array. A second parameter added to
 * numberInput would receive 0, 1 and 2 here.
 */
const place = ['X', 'Y', 'Z'].map(numberInput);
const presetSpeed = choice('SPEED', keldaOptions.armSpeed);

/**
 * The origin block is defined here despite its sensing prefix. The other arm blocks with that
 * prefix come from createSensingBlocks, so the arm's full set needs both calls.
 */
export function createArmBlocks(): void {
  defineLineBlocks('kelda', 'arm', [
    command('arm_linear_move', ...place),
    command('arm_linear_moveangle', ...place, numberInput('ANGLE')),
    command('arm_joint_move', ...place),
    command('arm_joint_moveangle', ...place, numberInput('ANGLE')),
    command('arm_setangle', choice('ANGLE', keldaOptions.armAngle)),
    command('arm_enter_mastering_mode'),
    command('arm_set_mastering', ...['J1', 'J2', 'J3', 'J4'].map(numberInput)),
    command('arm_set_tool', choice('TOOL', keldaOptions.armTool)),
    command('arm_enable_manual_movement'),
    command('arm_set_linear_speed', numberInput('SPEED')),
    command('arm_set_joint_speed', numberInput('SPEED')),
    command('arm_set_linear_move_speed', presetSpeed),
    command('arm_set_joint_move_speed', presetSpeed),
    command('arm_activate_emergency_stop'),
    command('sensing_arm_set_origin'),
  ]);
}
