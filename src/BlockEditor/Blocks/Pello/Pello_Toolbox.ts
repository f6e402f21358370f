/** The construction kit's palette. It offers the blocks of the devices that the robot has at this moment. */

import { Pello_ConfigData } from '../../ConfigData/Pello_ConfigData';
import {
  consoleCategory,
  controlSection,
  eventsSection,
  messageEntries,
  operatorsSection,
} from '../Common/commonSections';
import { mixedModeCategory } from '../Common/mixedModeBlocks';
import { filled } from '../Controllers/categories';
import {
  aNumber,
  aPositiveNumber,
  type Category,
  category,
  commentSection,
  type Entry,
  logicCategories,
  myBlocksSection,
  SEPARATOR,
  toolboxText,
  variablesSection,
} from '../toolbox';

/**
 * The input's name becomes the key, so it must be the one that the block's row was defined with.
 * Called with 'pello_drivetrain_drive_for', 'AMOUNT' and 100, it gives that block with values {
 * AMOUNT: aNumber(100) }.
 */
const withNumber = (block: string, input: string, value: number): Entry => ({
  block,
  values: { [input]: aNumber(value) },
});

/**
 * The commands come from createDrivetrainBlocks and the readings at the end from
 * createSensingBlocks, so both must have run before all these blocks can be made.
 */
const drivetrainCategory = () =>
  category('drivetrain', 'pello.category.drivetrain', 'drivetrain', [
    withNumber('pello_drivetrain_drive_for', 'AMOUNT', 100),
    withNumber('pello_drivetrain_turn_for', 'AMOUNT', 90),
    'pello_drivetrain_drive_until',
    SEPARATOR,
    'pello_drivetrain_drive',
    'pello_drivetrain_turn',
    'pello_drivetrain_stop_driving',
    SEPARATOR,
    withNumber('pello_drivetrain_turn_to_heading', 'HEADING', 90),
    withNumber('pello_drivetrain_turn_to_rotation', 'ROTATION', 90),
    { label: 'pello.section.settings' },
    withNumber('pello_drivetrain_set_drive_velocity', 'VELOCITY', 50),
    withNumber('pello_drivetrain_set_turn_velocity', 'VELOCITY', 50),
    'pello_drivetrain_set_drive_stopping',
    withNumber('pello_drivetrain_set_drive_timeout', 'TIMEOUT', 5),
    withNumber('pello_drivetrain_set_drive_heading', 'HEADING', 0),
    withNumber('pello_drivetrain_set_drive_rotation', 'ROTATION', 0),
    { label: 'pello.section.values' },
    'pello_sensing_drive_is_done',
    'pello_sensing_drive_is_moving',
    'pello_sensing_drive_heading',
    'pello_sensing_drive_rotation',
    'pello_sensing_drive_velocity',
    'pello_sensing_drive_current',
  ]);

/** A drivetrain has blocks of its own for heading and rotation, and only a robot that drives can crash. */
const gyroCategory = (hasDrivetrain: boolean) =>
  category('gyro', 'pello.category.gyro', 'inertial', [
    ...(hasDrivetrain
      ? ['pello_sensing_crash']
      : [
          'pello_sensing_gyro_heading',
          'pello_sensing_gyro_rotation',
          withNumber('pello_sensing_set_gyro_heading', 'VALUE', 0),
          withNumber('pello_sensing_set_gyro_rotation', 'VALUE', 0),
        ]),
    'pello_sensing_acceleration',
    'pello_sensing_calibrate_gyro',
    { label: 'sensing_sub_category_timer' },
    'pello_sensing_timer_value',
    'pello_sensing_reset_timer',
  ]);

/**
 * The same number can stand under different input names: spin_for and spin_to_position take
 * AMOUNT, but setting the position takes DEGS. Each name has to match the row in
 * createMotionBlocks.
 */
const motionCategory = () =>
  category('motion', 'pello.category.motion', 'motion', [
    withNumber('pello_motion_spin_for', 'AMOUNT', 90),
    withNumber('pello_motion_spin_to_position', 'AMOUNT', 90),
    'pello_motion_spin',
    'pello_motion_stop_motor',
    { label: 'pello.section.settings' },
    withNumber('pello_motion_set_motor_velocity', 'VELOCITY', 50),
    withNumber('pello_motion_set_motor_position', 'DEGS', 0),
    'pello_motion_set_motor_stopping',
    withNumber('pello_motion_set_motor_torque', 'TORQUE', 50),
    withNumber('pello_motion_set_motor_timeout', 'TIMEOUT', 5),
    { label: 'pello.section.values' },
    'pello_sensing_motor_is_done',
    'pello_sensing_motor_is_spinning',
    'pello_sensing_motor_position',
    'pello_sensing_motor_velocity',
    'pello_sensing_motor_current',
  ]);

/**
 * One entry is enough, because boost and drop are choices of the block's own ACTION field.
 */
const magnetCategory = () => category('magnet', 'pello.category.magnet', 'magnet', ['pello_magnet_energize']);

/**
 * Brings together a reading from createSensingBlocks and two light commands from
 * createMotionBlocks. Brightness starts at 50.
 */
const bumperLed = () =>
  category('bumper', 'pello.category.bumper', 'leds', [
    'pello_sensing_bumper',
    'pello_looks_set_bumper_color',
    withNumber('pello_looks_set_bumper_brightness', 'AMOUNT', 50),
  ]);

/**
 * Here the readings come first and the settings last, the other way round from the drivetrain and
 * motion categories.
 */
const eyeSensing = () =>
  category('eye', 'sensing_sub_category_eye', 'sensing', [
    'pello_sensing_eye_found_object',
    'pello_sensing_eye_detect',
    'pello_sensing_eye_distance',
    'pello_sensing_eye_brightness',
    'pello_sensing_eye_hue',
    { label: 'pello.section.settings' },
    'pello_sensing_eye_set_light_on',
    withNumber('pello_sensing_eye_set_light_power', 'POWER', 50),
    'pello_sensing_eye_set_range',
  ]);

/**
 * These sections do not depend on the devices. The timer's event hat stands among the events with
 * an AMOUNT of 1, while the timer's value and reset blocks are in the gyro category. The operators
 * are asked for with atan2 switched off.
 */
const logicSections = () => [
  controlSection('pello'),
  eventsSection([
    'pello_events_when_started',
    { block: 'pello_events_when_timer', values: { AMOUNT: aPositiveNumber(1) } },
    SEPARATOR,
    ...messageEntries('pello'),
  ]),
  operatorsSection('pello', 'Pello', { atan2: false }),
  variablesSection,
  myBlocksSection,
  commentSection('pello_other_comment'),
];

/**
 * The order of the list is the order in the palette. The gyro follows the drivetrain if there is
 * one, and otherwise comes after the bumper. A robot with a drivetrain and an eye alone gets
 * drivetrain, gyro, eye, console and the logic group; one with only a motor gets motion, gyro,
 * console and the logic group.
 */
function categories(): Category[] {
  // Taken off their object, these functions must work without "this". They are called at each
  // build, so the palette follows a changed configuration once it is built again.
  const { hasDrivetrain, hasMotor, hasMagnet, hasBumper, hasEye } = Pello_ConfigData;
  // Asked once and used for both gyro entries, so exactly one of the two variants gets in.
  const drives = hasDrivetrain();
  // A missing device leaves false in the list, and the filter at the end takes it out.
  return [
    drives && drivetrainCategory(),
    drives && gyroCategory(true),
    hasMotor() && motionCategory(),
    hasMagnet() && magnetCategory(),
    hasBumper() && bumperLed(),
    !drives && gyroCategory(false),
    hasEye() && eyeSensing(),
    consoleCategory('pello'),
    ...logicCategories(logicSections()),
  ].filter((each) => each !== false);
}

/**
 * Only the robot's own categories go through filled; the mixed mode ones are added after them as
 * they are.
 */
export const pelloToolbox = (): string => toolboxText([...filled(categories()), ...mixedModeCategory()]);
