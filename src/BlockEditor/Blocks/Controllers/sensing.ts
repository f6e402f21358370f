/** The sensing blocks of all three controllers. */
import { type BlockRow, dropdown, numberInput, row } from '../defineBlocks';
import { type ControllerSet, marksOf, styled } from './controllerSet';

/**
 * Builds the rows that define the blocks for reading controllers, motors, the drivetrain and
 * sensors. The functions take their dropdown lists from the set, and those for movement and
 * sensors also take from `marksOf` the wrappers `watched` and `monitored`, which go around a
 * finished row. `movementRows` further groups its rows under two styles and lets the line add its
 * own to each group.
 */
const { statement, number, boolean } = row;

/**
 * `controllerField` is spread in front, so a set can put its own argument before the button or
 * axis. If it is empty, the block begins with the button or axis itself.
 */
export const controllerRows = ({ lists, controllerField }: ControllerSet): BlockRow[] => [
  boolean('sensing_pressing_controller', ...controllerField, dropdown('BUTTON', lists.controllerButtons)),
  number('sensing_position_of_controller', ...controllerField, dropdown('AXIS', lists.controllerAxies)),
];

/**
 * The field name `isEnabled` is in small letters unlike the others. Saved programs store field
 * names, so changing it would lose their value.
 */
export const controllerSwitchRow = ({ lists }: ControllerSet): BlockRow =>
  statement('sensing_controller_is_enabled', dropdown('isEnabled', lists.controllerIsEnabled));

/** What motors and the drivetrain report; the further rows are the line's own. */
export function movementRows(set: ControllerSet, ofMotors: BlockRow[], ofDrivetrain: BlockRow[]): BlockRow[] {
  const { motorList, rotationUnits, velocityUnits } = set.lists;
  const { watched } = marksOf(set);
  const motor = dropdown('MOTOR', motorList);
  const velocity = dropdown('UNITS', velocityUnits);
  // The line's own rows join the end of their group and get its style, but no mark is put on them
  // here. A row that should be watched has to come already wrapped.
  return [
    ...styled('motion_sensing_blocks', [
      watched(boolean('sensing_motor_is_done', motor)),
      watched(boolean('sensing_motor_is_spinning', motor)),
      watched(number('sensing_position_of_motor', motor, dropdown('UNITS', rotationUnits))),
      watched(number('sensing_velocity_of_motor', motor, velocity)),
      ...ofMotors,
    ]),
    ...styled('drivetrain_sensing_blocks', [
      watched(boolean('sensing_drive_is_done')),
      watched(boolean('sensing_drive_is_moving')),
      watched(number('sensing_drive_heading')),
      watched(number('sensing_drive_rotation')),
      watched(number('sensing_drive_velocity', velocity)),
      ...ofDrivetrain,
    ]),
  ];
}

/** The brain, bumpers, optical sensors and distance sensors. */
export function sensorRows(set: ControllerSet): BlockRow[] {
  // The bumpers are read from the set itself, not from its lists like the other devices.
  const { lists } = set;
  const { watched, monitored } = marksOf(set);
  const optical = dropdown('OPTICAL', lists.opticalList);
  const distance = dropdown('DISTANCE', lists.distanceSensorList);
  // A mark goes on rows that report a value, never on statements. The battery level has none, and
  // the gesture as well as the speed and size of an object are `monitored` where the other reports
  // are `watched`. Field names such as POWER are also keys in startValues.ts.
  return [
    statement('sensing_reset_timer'),
    watched(number('sensing_timer_value')),
    number('sensing_battery_level'),
    watched(boolean('sensing_pressing_bumper', dropdown('BUMPER', set.bumpers))),

    statement('sensing_optical_set_light', optical, dropdown('OPTION', lists.onOffOptions)),
    statement('sensing_optical_set_light_power', optical, numberInput('POWER')),
    statement('sensing_optical_set_mode', optical, dropdown('MODE', lists.opticalModes)),
    watched(boolean('sensing_optical_found_object', optical)),
    watched(boolean('sensing_optical_detect', optical, dropdown('COLORS', lists.opticalColors))),
    watched(number('sensing_optical_brightness', optical)),
    watched(number('sensing_optical_hue', optical)),
    monitored(
      boolean('sensing_optical_gesture_detected', optical, dropdown('GESTURE', lists.opticalGesture)),
    ),

    watched(number('sensing_distance_object_distance', distance, dropdown('UNITS', lists.distanceUnits))),
    monitored(number('sensing_distance_object_velocity', distance)),
    monitored(boolean('sensing_distance_object_size', distance, dropdown('SIZE', lists.distanceObjectSize))),
    watched(boolean('sensing_distance_found_object', distance)),
  ];
}
