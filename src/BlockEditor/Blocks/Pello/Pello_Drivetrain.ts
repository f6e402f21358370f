/*
 * Describes the statement blocks that drive and turn the robot as a whole, and registers them as
 * the 'drivetrain' group. The field descriptions are built once at loading and shared between
 * rows, but nothing is registered until createDrivetrainBlocks runs. The readings that belong to
 * these commands are registered by createSensingBlocks.
 */
import { defineBlocks, dontWaitToggle, dropdown, numberInput, row } from '../defineBlocks';
import { brakeMode, driveUnits, obstacles, spinDirection, turnDirection } from './Pello_Dropdown';

const { statement } = row;
const direction = dropdown('DIRECTION', spinDirection);
const side = dropdown('TURNDIRECTION', turnDirection);
/**
 * The palette fills number inputs by name, with AMOUNT 100 for drive_for and 90 for turn_for. A
 * new name here has to be entered there too.
 */
const amount = numberInput('AMOUNT');

export function createDrivetrainBlocks(): void {
  defineBlocks('drivetrain', [
    statement('pello_drivetrain_drive', direction),
    statement('pello_drivetrain_drive_for', direction, amount, dropdown('UNITS', driveUnits), dontWaitToggle),
    statement('pello_drivetrain_drive_until', direction, dropdown('OBSTACLES', obstacles), dontWaitToggle),
    statement('pello_drivetrain_turn', side),
    statement('pello_drivetrain_turn_for', side, amount, dontWaitToggle),
    statement('pello_drivetrain_turn_to_heading', numberInput('HEADING'), dontWaitToggle),
    statement('pello_drivetrain_turn_to_rotation', numberInput('ROTATION'), dontWaitToggle),
    statement('pello_drivetrain_stop_driving'),
    statement('pello_drivetrain_set_drive_velocity', numberInput('VELOCITY')),
    statement('pello_drivetrain_set_turn_velocity', numberInput('VELOCITY')),
    statement('pello_drivetrain_set_drive_stopping', dropdown('MODE', brakeMode)),
    statement('pello_drivetrain_set_drive_timeout', numberInput('TIMEOUT')),
    statement('pello_drivetrain_set_drive_heading', numberInput('HEADING')),
    statement('pello_drivetrain_set_drive_rotation', numberInput('ROTATION')),
  ]);
}
