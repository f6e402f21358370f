/** Drivetrains, motors, servos and cylinders. */
import type { OptionRow } from '../../BlockEditorAccess';
import { controllerOptions } from '../controllerOptions';
import {
  type Argument,
  type BlockRow,
  choice,
  dontWaitToggle,
  dropdown,
  numberInput as number,
  row,
  value,
} from '../defineBlocks';
import { type ControllerSet, ofDevice, type TwinSet } from './controllerSet';
import type { Builder } from './dropdowns';

/**
 * Builds the rows that define the movement blocks, with types that still lack the line's prefix.
 * Each of the exported functions takes its dropdown lists from the set it is given and shares the
 * arguments made from them among several rows. Where one dropdown depends on the device chosen in
 * another, `spinRow` and `cylinderRow` add a `refresh` entry to the plain statement, which names
 * the dependent field and the field it follows.
 */
const { statement } = row;

/**
 * The names of the number arguments are also the keys of the start values in startValues.ts, so
 * both have to change together. Turning to a rotation calls its number HEADING too, and gets its
 * 90 under that name.
 */
export function drivetrainRows({ lists }: ControllerSet): BlockRow[] {
  const direction = dropdown('DIRECTION', lists.spinDirection);
  const side = dropdown('TURNDIRECTION', lists.turnDirection);
  // A number and its unit are kept as a pair and spread into the rows, so that the unit comes
  // right after the number in each of them.
  const velocity = [number('VELOCITY'), dropdown('UNITS', lists.velocityUnits)];
  const distance = [number('AMOUNT'), dropdown('UNITS', lists.distanceUnits)];
  return [
    statement('drivetrain_drive', direction),
    statement('drivetrain_drive_for', direction, ...distance, dontWaitToggle),
    statement('drivetrain_turn', side),
    statement('drivetrain_turn_for', side, number('AMOUNT'), dontWaitToggle),
    statement('drivetrain_turn_to_heading', number('HEADING'), dontWaitToggle),
    statement('drivetrain_turn_to_rotation', number('HEADING'), dontWaitToggle),
    statement('motion_stop_driving'),
    statement('drivetrain_set_drive_velocity', ...velocity),
    statement('drivetrain_set_turn_velocity', ...velocity),
    statement('drivetrain_set_drive_stopping', dropdown('MODE', lists.brakeMode)),
    statement('drivetrain_set_drive_timeout', number('TIMEOUT')),
    statement('drivetrain_set_drive_heading', number('HEADING')),
    statement('drivetrain_set_drive_rotation', number('HEADING')),
  ];
}

/** A block that turns one of the motors, in a direction that has the name which the configuration gives it there. */
export const spinRow = (
  { config }: ControllerSet,
  type: string,
  motors: Builder,
  ...rest: Argument[]
): BlockRow => ({
  ...statement(
    type,
    dropdown('MOTOR', motors),
    ofDevice('DIRECTION', 'MOTOR', motors, (motor) => config.getMotorDirectionOptions(motor)),
    ...rest,
  ),
  refresh: { field: 'DIRECTION', follows: 'MOTOR' },
});

/**
 * `spinRow` gets the list itself and not the finished `motor` dropdown, because it needs the list
 * twice: for the MOTOR field and for finding the directions of the chosen motor. The other rows
 * have no field that depends on the motor and share one dropdown.
 */
export function motorRows(set: ControllerSet): BlockRow[] {
  const { motorList, rotationUnits, velocityUnits, brakeMode } = set.lists;
  const motor = dropdown('MOTOR', motorList);
  const turns = dropdown('UNITS', rotationUnits);
  return [
    spinRow(set, 'motion_spin', motorList),
    spinRow(set, 'motion_spin_for', motorList, number('AMOUNT'), turns, dontWaitToggle),
    statement('motion_spin_to_position', motor, number('AMOUNT'), turns, dontWaitToggle),
    spinRow(set, 'motion_spin_at_voltage', motorList, number('VOLTAGE')),
    statement('motion_stop_motor', motor),
    statement('motion_set_motor_position', motor, number('DEGS'), turns),
    statement('motion_set_motor_velocity', motor, number('VELOCITY'), dropdown('UNITS', velocityUnits)),
    statement('motion_set_motor_stopping', motor, dropdown('MODE', brakeMode)),
    statement('motion_set_motor_torque', motor, number('TORQUE')),
    statement('motion_set_motor_timeout', motor, number('TIMEOUT')),
  ];
}

/**
 * Takes a `TwinSet`, from whose lists it reads `motorVellList` and `servoList`. The spin row goes
 * through `spinRow` like those of the other motors, so its direction follows the chosen motor as
 * well.
 */
export function threeWireMotorRows(set: TwinSet): BlockRow[] {
  const { motorVellList, servoList } = set.lists;
  const motor = dropdown('MOTOR', motorVellList);
  return [
    spinRow(set, 'motion_spin_motor_controller', motorVellList),
    statement('motion_set_motor_controller_velocity', motor, value('VELOCITY')),
    statement('motion_stop_motor_controller', motor),
    statement('motion_spin_servo', dropdown('SERVO', servoList), number('DEGS')),
  ];
}

/** Mibo's and the workcell's. The cylinders have the names that the configuration gives them. */
export const cylinderRow = (
  type: string,
  devices: Builder,
  cylinders: (device: string) => OptionRow[],
): BlockRow => ({
  ...statement(
    type,
    dropdown('PNEUMATIC', devices),
    ofDevice('CYLINDER', 'PNEUMATIC', devices, cylinders),
    choice('STATE', controllerOptions.cylinderAction),
  ),
  refresh: { field: 'CYLINDER', follows: 'PNEUMATIC' },
});
