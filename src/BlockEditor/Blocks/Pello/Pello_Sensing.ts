/*
 * Describes the blocks that read the timer, motors, drivetrain, gyro, eye and bumpers, together
 * with the commands that set up or reset the sensors. Readings are made as watched numbers or
 * booleans, commands as statements. Some rows pass through a helper that gives them the style of
 * another group before createSensingBlocks registers them all.
 */
import { type BlockRow, defineBlocks, dropdown, numberInput, row } from '../defineBlocks';
import {
  acceleration,
  bumperList,
  distanceUnits,
  eyeOnOff,
  eyeRange,
  motorList,
  rotationUnits,
  sensingColors,
} from './Pello_Dropdown';

const { statement, watchedBoolean, watchedNumber } = row;
/**
 * It uses the same motorList as the motion blocks, so commands and readings offer the same motors.
 */
const motor = dropdown('MOTOR', motorList);

/**
 * Gives each row a style of its own and leaves the original row unchanged, since it works on
 * copies. The spread comes first so that the new style wins over one that the row already has. The
 * motor's position, for example, is registered under 'sensing' but carries
 * 'motion_sensing_blocks'.
 */
const styled = (style: string, rows: BlockRow[]): BlockRow[] => rows.map((each) => ({ ...each, style }));

export function createSensingBlocks(): void {
  defineBlocks('sensing', [
    statement('pello_sensing_reset_timer'),
    watchedNumber('pello_sensing_timer_value'),
    ...styled('motion_sensing_blocks', [
      watchedBoolean('pello_sensing_motor_is_done', motor),
      watchedBoolean('pello_sensing_motor_is_spinning', motor),
      watchedNumber('pello_sensing_motor_position', motor, dropdown('UNITS', rotationUnits)),
      watchedNumber('pello_sensing_motor_velocity', motor),
      watchedNumber('pello_sensing_motor_current', motor),
    ]),
    ...styled('drivetrain_sensing_blocks', [
      watchedBoolean('pello_sensing_drive_is_done'),
      watchedBoolean('pello_sensing_drive_is_moving'),
      watchedNumber('pello_sensing_drive_heading'),
      watchedNumber('pello_sensing_drive_rotation'),
      watchedNumber('pello_sensing_drive_velocity'),
    ]),
    watchedNumber('pello_sensing_drive_current'),
    statement('pello_sensing_calibrate_gyro'),
    statement('pello_sensing_set_gyro_heading', numberInput('VALUE')),
    statement('pello_sensing_set_gyro_rotation', numberInput('VALUE')),
    watchedBoolean('pello_sensing_crash'),
    watchedNumber('pello_sensing_gyro_heading'),
    watchedNumber('pello_sensing_gyro_rotation'),
    watchedNumber('pello_sensing_acceleration', dropdown('DIRECTIONS', acceleration)),
    statement('pello_sensing_eye_set_light_on', dropdown('MODE', eyeOnOff)),
    statement('pello_sensing_eye_set_range', dropdown('MODE', eyeRange)),
    statement('pello_sensing_eye_set_light_power', numberInput('POWER')),
    watchedNumber('pello_sensing_eye_distance', dropdown('UNITS', distanceUnits)),
    watchedBoolean('pello_sensing_eye_found_object'),
    watchedBoolean('pello_sensing_eye_detect', dropdown('COLORS', sensingColors)),
    watchedNumber('pello_sensing_eye_hue'),
    watchedNumber('pello_sensing_eye_brightness'),
  ]);
  // This reading is registered under 'leds', the group that also holds the bumper's colour and
  // brightness blocks.
  defineBlocks('leds', [watchedBoolean('pello_sensing_bumper', dropdown('BUMPER', bumperList))]);
}
