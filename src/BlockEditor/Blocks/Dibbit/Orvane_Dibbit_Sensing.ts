/*
 * Registers the Dibbit's timer and sensing blocks. Readings and questions are made with the
 * watched helpers and commands with the plain statement helper, and the rows about driving are
 * then restyled before all of them go to one defineBlocks call.
 */
import { createTimerBlocks } from '../Common/Common_Timer';
import { type BlockRow, defineBlocks, dropdown, numberInput as number, row } from '../defineBlocks';
import {
  acceleration,
  buttons,
  colors,
  distanceUnits,
  eyeOnOff,
  sensingColors,
} from './Orvane_Dibbit_Dropdown';

/**
 * The name statement stands for plainStatement here, not for row.statement as in the neighbouring
 * modules. Copying a row between them changes which helper builds it.
 */
const { plainStatement: statement, watchedNumber, watchedBoolean } = row;

/**
 * Returns a copy with the drivetrain style. The style comes after the spread so that it wins over
 * one already in the row.
 */
const drivetrain = (each: BlockRow): BlockRow => ({ ...each, style: 'drivetrain_sensing_blocks' });

export function createSensingBlocks(): void {
  createTimerBlocks();
  // The two gyro commands set checkboxInFlyout themselves, after the spread, so true replaces
  // whatever the plain statement holds.
  defineBlocks('sensing', [
    drivetrain(watchedBoolean('dibbit_sensing_drive_is_done')),
    drivetrain(watchedBoolean('dibbit_sensing_drive_is_moving')),
    drivetrain(watchedNumber('dibbit_sensing_drive_heading')),
    drivetrain(watchedNumber('dibbit_sensing_drive_velocity')),
    drivetrain(watchedNumber('dibbit_sensing_drive_current')),
    watchedBoolean('dibbit_sensing_brain_button_pressed', dropdown('BUTTONS', buttons)),
    watchedNumber('dibbit_sensing_brightness_of'),
    watchedBoolean('dibbit_sensing_line_detecting'),
    { ...statement('dibbit_sensing_calibrate_gyro'), checkboxInFlyout: true },
    { ...statement('dibbit_sensing_set_gyro_heading', number('VALUE')), checkboxInFlyout: true },
    watchedNumber('dibbit_sensing_heading_of_gyro'),
    watchedBoolean('dibbit_sensing_crash'),
    watchedNumber('dibbit_sensing_acceleration', dropdown('DIRECTIONS', acceleration)),
    watchedBoolean('dibbit_sensing_near_object'),
    watchedNumber('dibbit_sensing_distance', dropdown('UNITS', distanceUnits)),
    watchedBoolean('dibbit_sensing_colors', dropdown('COLORS', colors)),
    watchedNumber('dibbit_sensing_color_name'),
    watchedNumber('dibbit_sensing_hue'),
    watchedBoolean('dibbit_sensing_bright_object'),
    watchedNumber('dibbit_sensing_brightness'),
    statement('dibbit_sensing_eye_set_light_on', dropdown('MODE', eyeOnOff)),
    statement('dibbit_sensing_eye_set_light_power', number('POWER')),
    watchedNumber('dibbit_sensing_eye_brightness'),
    watchedBoolean('dibbit_sensing_eye_detect', dropdown('COLORS', sensingColors)),
  ]);
}
