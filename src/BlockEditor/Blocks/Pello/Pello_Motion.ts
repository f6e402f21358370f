/** The blocks of what sits on single ports: motors, magnets and the bumpers' lights. */
import { Pello_ConfigData } from '../../ConfigData/Pello_ConfigData';
import {
  type BlockRow,
  defineBlocks,
  dependent,
  dontWaitToggle,
  dropdown,
  numberInput,
  row,
} from '../defineBlocks';
import {
  brakeMode,
  bumperList,
  colors,
  magnetActions,
  magnetList,
  motorList,
  rotationUnits,
} from './Pello_Dropdown';

const { statement } = row;
const motor = dropdown('MOTOR', motorList);
/**
 * The choices of DIRECTION come from the motor chosen in MOTOR, so a row that uses this field
 * needs the motor field as well.
 */
const direction = dependent('DIRECTION', 'MOTOR', Pello_ConfigData.getMotorDirectionOptions);
/**
 * Shared by the spinning blocks and the bumper's brightness. The starting number is therefore set
 * for each block in the palette: 90 for spin_for, 50 for brightness.
 */
const amount = numberInput('AMOUNT');
const units = dropdown('UNITS', rotationUnits);
const bumper = dropdown('BUMPER', bumperList);

/** An arm goes up and down, its base left and right. */
const namedByMotor = (block: BlockRow): BlockRow => ({
  ...block,
  refresh: { field: 'DIRECTION', follows: 'MOTOR' },
});

export function createMotionBlocks(): void {
  // Only the two rows with a DIRECTION field are wrapped, because the refresh entry names that
  // field. Wrapping a row without it would point the refresh at a field that the block does not
  // have.
  defineBlocks('motion', [
    namedByMotor(statement('pello_motion_spin', motor, direction)),
    namedByMotor(statement('pello_motion_spin_for', motor, direction, amount, units, dontWaitToggle)),
    statement('pello_motion_spin_to_position', motor, amount, units, dontWaitToggle),
    statement('pello_motion_stop_motor', motor),
    statement('pello_motion_set_motor_position', motor, numberInput('DEGS'), units),
    statement('pello_motion_set_motor_velocity', motor, numberInput('VELOCITY')),
    statement('pello_motion_set_motor_stopping', motor, dropdown('MODE', brakeMode)),
    statement('pello_motion_set_motor_torque', motor, numberInput('TORQUE')),
    statement('pello_motion_set_motor_timeout', motor, numberInput('TIMEOUT')),
  ]);
  defineBlocks('act', [
    statement('pello_magnet_energize', dropdown('MAGNET', magnetList), dropdown('ACTION', magnetActions)),
  ]);
  // The reading of a bumper is registered under 'leds' too, but by createSensingBlocks.
  defineBlocks('leds', [
    statement('pello_looks_set_bumper_color', bumper, dropdown('COLOR', colors)),
    statement('pello_looks_set_bumper_brightness', bumper, amount),
  ]);
}
