/** The Kelda palette. It grows with the robot: a device brings its blocks. */

import { words } from '@pelmora/basics';
import { isVirtualMode } from '../../../AppInfo';
import { projectManager } from '../../../FileSys/ProjectManager';
import { Kelda_ConfigData as config } from '../../ConfigData/Kelda_ConfigData';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import { mixedModeCategory } from '../Common/mixedModeBlocks';
import { category, drivetrainHasGyro, filled, when } from '../Controllers/categories';
import { hasAny } from '../Controllers/dropdowns';
import { offerOf } from '../Controllers/startValues';
import { sectionOf } from '../Controllers/toolboxPieces';
import { twinCategories, twinPieces } from '../Controllers/twinToolbox';
import { type Category, SEPARATOR, toolboxText } from '../toolbox';

/**
 * The three helpers are bound to the 'kelda' prefix here, so the lists below name their types
 * without it.
 */
const offer = offerOf('kelda');
const section = sectionOf('kelda');
const pieces = twinPieces('kelda', 'Kelda');

/**
 * section gives a function, and physicalCategories calls it when the palette is built.
 */
const smallMotors = section(
  'sub_category_motorkesh',
  ...words(`motion_spin_motorkesh motion_spin_motorkesh_at_voltage motion_stop_motorkesh
    motion_set_motorkesh_velocity motion_set_motorkesh_stopping`),
);

/**
 * Lists the blocks that createArmBlocks and createSensingBlocks register, in palette order: moves
 * first, then settings, then values. A new arm block has to be named here as well to be on the
 * palette.
 */
const arm = () =>
  offer(
    ...words('arm_linear_move arm_joint_move arm_linear_moveangle arm_joint_moveangle arm_setangle'),
    SEPARATOR,
    ...words('arm_enable_manual_movement arm_activate_emergency_stop'),
    { label: 'sub_category_settings' },
    ...words('arm_enter_mastering_mode arm_set_mastering arm_set_tool'),
    SEPARATOR,
    ...words('arm_set_linear_move_speed arm_set_joint_move_speed arm_set_linear_speed arm_set_joint_speed'),
    SEPARATOR,
    ...words('sensing_arm_set_origin sensing_arm_set_position'),
    { label: 'sub_category_values' },
    ...words('sensing_arm_get_position sensing_arm_get_joint_value'),
  );

/**
 * The six endings get the controller_ prefix, so 'print' becomes controller_print. The cursor
 * reporters and the rumble block have other prefixes and are written in full.
 */
const controllerScreen = section(
  'sub_category_controller_screen',
  ...['print', 'set_cursor', 'cursor_next_row', 'clear_all_rows', 'clear_row', 'set_print_precision'].map(
    (each) => `controller_${each}`,
  ),
  ...words('sensing_controller_cursor_row sensing_controller_cursor_column'),
  SEPARATOR,
  'looks_controller_play_rumble',
);

/**
 * Reads the configuration afresh on each call. The second argument of when is worked out before
 * the test counts, so arm() and smallMotors() run even for a robot that has neither device and
 * must not depend on one. With no project open, keldaSoundsEnabled is undefined and counts as
 * false, the same as sounds switched off.
 */
const physicalCategories = (): Category[] => [
  ...twinCategories('kelda', pieces, config, {
    drivetrain: when(drivetrainHasGyro(), offer(SEPARATOR, 'sensing_calibrate_drivetrain')),
    motion: when(hasAny(config.getMotorKeshOptions), smallMotors()),
    middle: [category.arm(when(config.hasRoboticArm(), arm()))],
    controller: controllerScreen(),
    screen: offer(SEPARATOR, 'events_when_brain_screen'),
    sound: when(projectManager.currentProject?.keldaSoundsEnabled ?? false, offer('sounds_play_sound')),
  }),
  ...pieces.logic(['events_when_autonomous', 'events_when_driver']),
];

/**
 * The virtual robot's devices come from PG_ConfigData, not from the Kelda configuration. The
 * drivetrain is offered with a gyro and without a test, as are the screen and the brain's sensing;
 * the motors and the other sensors each hang on a device type. A robot with just a bumper passes
 * has('bumper') and fails the other six tests.
 */
export function virtualCategories(): Category[] {
  // Taken off its object, so it is called without a this. hasDeviceOfType must go on working that
  // way.
  const has = PG_ConfigData.hasDeviceOfType;
  return [
    category.drivetrain(pieces.drivetrain({ hasGyro: true, isVirtual: true })),
    category.motion(when(has('motor'), pieces.motors({ isVirtual: true }))),
    category.screen(pieces.screenTallyrun()),
    category.sensing(
      pieces.brainSensingTallyrun(),
      when(has('bumper'), pieces.bumperSensingTallyrun()),
      when(has('distance'), pieces.distanceSensorSensingTallyrun()),
      when(has('optical'), pieces.opticalSensingTallyrun()),
      when(has('rotation'), pieces.rotationSensing()),
      when(has('location'), pieces.gpsSensingTallyrun()),
      when(has('line'), pieces.lineTrackerSensing()),
    ),
    ...pieces.logic(),
  ];
}

/**
 * The mode is read on each call, so the palette has to be made again after a switch between
 * virtual and physical or a change of devices. Only the robot's own categories go through filled;
 * the mixed-mode ones are added after it.
 */
export const createToolbox = (): string =>
  toolboxText([
    ...filled(isVirtualMode() ? virtualCategories() : physicalCategories()),
    ...mixedModeCategory(),
  ]);
