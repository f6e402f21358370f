/*
 * Registers the Dibbit's driving and turning statements in one call under the drivetrain category.
 * The input names are a contract with the palette, which prefills AMOUNT, HEADING, VELOCITY and
 * TIMEOUT by name.
 */
import { defineBlocks, dropdown, numberInput as number, row } from '../defineBlocks';
import { brakeMode, driveUnits, obstacles, spinDirection, turnDirection } from './Orvane_Dibbit_Dropdown';

const { statement } = row;
/**
 * Shared by drive, drive_for and drive_until, so a change to its options reaches all three.
 */
const direction = dropdown('DIRECTION', spinDirection);
/**
 * Turning blocks store their choice under TURNDIRECTION and not DIRECTION, so code that reads the
 * field has to tell the two apart.
 */
const side = dropdown('TURNDIRECTION', turnDirection);

export function createDrivetrainBlocks(): void {
  defineBlocks('drivetrain', [
    statement('dibbit_drivetrain_drive', direction),
    statement('dibbit_drivetrain_drive_for', direction, number('AMOUNT'), dropdown('UNITS', driveUnits)),
    statement('dibbit_drivetrain_drive_until', direction, dropdown('OBSTACLES', obstacles)),
    statement('dibbit_drivetrain_turn', side),
    statement('dibbit_drivetrain_turn_for', side, number('AMOUNT')),
    statement('dibbit_drivetrain_turn_to_heading', number('HEADING')),
    statement('dibbit_drivetrain_stop_driving'),
    statement('dibbit_drivetrain_set_drive_velocity', number('VELOCITY')),
    statement('dibbit_drivetrain_set_turn_velocity', number('VELOCITY')),
    statement('dibbit_drivetrain_set_drive_timeout', number('TIMEOUT')),
    statement('dibbit_drivetrain_set_drive_heading', number('HEADING')),
    statement('dibbit_drivetrain_set_drive_stopping', dropdown('MODE', brakeMode)),
  ]);
}
