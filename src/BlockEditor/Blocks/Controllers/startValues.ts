/** The values that the controllers' blocks come with from the palette, by their type after the prefix. */
import { printing } from '../Common/commonSections';
import { aNumber, aPositiveNumber, type Entry, type TypedValue } from '../toolbox';

/**
 * Turns block types without prefix into palette entries that carry start values. The table
 * `numbers` groups types that share their values, `numbersByType` opens it up into a lookup by
 * single type, and `valuesOf` answers from that, apart from two types with values of another kind.
 * `offerOf` ties this together: it puts the prefix in front and gives printing blocks an entry of
 * their own kind.
 */
const armPlace = { X: 7, Y: 0, Z: 4 };
const workcellPlace = { X: 120, Y: 0, Z: 100 };
const workcellStep = { X: 0, Y: 0, Z: 10 };

/**
 * The keys on the right have to be the names of the block's number arguments. A type belongs in
 * one row only, as a later row would replace the values of an earlier one in the map.
 */
const numbers: [types: string, values: Record<string, number>][] = [
  ['drivetrain_drive_for', { AMOUNT: 200 }],
  ['drivetrain_turn_for motion_spin_for motion_spin_to_position', { AMOUNT: 90 }],
  ['drivetrain_turn_to_heading drivetrain_turn_to_rotation', { HEADING: 90 }],
  ['drivetrain_set_drive_heading drivetrain_set_drive_rotation', { HEADING: 0 }],
  [
    `drivetrain_set_drive_velocity drivetrain_set_turn_velocity motion_set_motor_velocity motion_set_motorkesh_velocity
    motion_set_motor_controller_velocity motion_set_quellor_motor_velocity`,
    { VELOCITY: 50 },
  ],
  ['drivetrain_set_drive_timeout motion_set_motor_timeout', { TIMEOUT: 5 }],
  ['motion_spin_at_voltage motion_spin_motorkesh_at_voltage', { VOLTAGE: 6 }],
  ['motion_set_motor_position', { DEGS: 0 }],
  ['motion_set_motor_torque', { TORQUE: 50 }],
  // The middle of a servo's range.
  ['motion_spin_servo', { DEGS: 50 }],

  ['sensing_set_gyro_heading sensing_set_gyro_rotation sensing_set_shaft_encoder_position', { VALUE: 0 }],
  ['sensing_object_sensor_set_threshold looks_set_touchled_brightness', { VALUE: 50 }],
  [
    `sensing_set_vision_object_index sensing_aivision_set_vision_object_index aivision_set_object_index
    sensing_aivision_detected_apriltag_is aivision_detected_apriltag_is`,
    { VALUE: 1 },
  ],
  ['sensing_optical_set_light_power', { POWER: 50 }],
  ['looks_set_color_sensor_brightness', { LEVEL: 50 }],
  ['sensing_rotation_set_position', { POSITION: 0 }],
  ['sensing_gps_set_location', { X: 0, Y: 0, DEGREES: 0 }],

  // The shapes fit the smallest screen, which is 128 by 64 dots.
  ['screen_set_cursor controller_set_cursor', { ROW: 1, COLUMN: 1 }],
  ['screen_clear_row controller_clear_row', { ROW: 1 }],
  ['screen_set_pen_width', { WIDTH: 2 }],
  ['screen_draw_pixel', { X: 10, Y: 10 }],
  ['screen_draw_line', { X1: 10, Y1: 10, X2: 60, Y2: 50 }],
  ['screen_draw_rectangle', { X: 10, Y: 10, WIDTH: 50, HEIGHT: 30 }],
  ['screen_draw_circle', { X: 30, Y: 30, RADIUS: 20 }],

  ['arm_linear_move arm_joint_move sensing_arm_set_position', armPlace],
  ['arm_linear_moveangle arm_joint_moveangle', { ...armPlace, ANGLE: 0 }],
  ['arm_set_mastering', { J1: 0, J2: 0, J3: 0, J4: 0 }],
  ['arm_set_linear_speed', { SPEED: 5 }],
  ['arm_set_joint_speed arm_set_move_speed', { SPEED: 50 }],
  ['arm_move_to_position sensing_arm_reach_to', workcellPlace],
  ['arm_move_for sensing_arm_reach_inc', workcellStep],
  ['arm_move_end_effector_orientation_to sensing_end_effector_reach_to', { DISTANCE: 0 }],
  ['arm_move_end_effector_orientation_inc sensing_end_effector_reach_inc', { DISTANCE: 10 }],
  ['arm_set_pen_offset', { PEN_OFFSET: 23 }],
];

/**
 * Splitting at any run of white space lets a string go over several lines. The row with
 * `drivetrain_turn_for` gives three entries that share one object { AMOUNT: 90 }, so that object
 * must not be changed.
 */
const numbersByType = new Map(
  numbers.flatMap(([types, values]) => types.split(/\s+/).map((type) => [type, values] as const)),
);

/**
 * Looks at the end of the type: `screen_print` and `looks_print_virtual` match,
 * `screen_set_print_precision` does not.
 */
const printsText = /_print(_virtual)?$/;

/**
 * The timer takes a positive number and the touch LED a colour block, so both are answered before
 * the table is asked. A type that is not in the table gets no values, which suits blocks without
 * number arguments.
 */
function valuesOf(ending: string): Record<string, TypedValue> {
  if (ending === 'events_when_timer') return { AMOUNT: aPositiveNumber(1) };
  if (ending === 'looks_set_touchled_color')
    return { COLOR: { type: 'mibo_sensing_color_value', field: 'COLOR', value: 'red' } };
  return Object.fromEntries(
    Object.entries(numbersByType.get(ending) ?? {}).map(([name, each]) => [name, aNumber(each)]),
  );
}

/** Makes palette entries under a line's prefix: `offer('motion_spin', SEPARATOR, 'motion_stop_motor')`. */
export const offerOf =
  (prefix: string) =>
  (...entries: Entry[]): Entry[] =>
    entries.map((entry) => {
      // Headings and separators are objects and pass through unchanged, in their place.
      if (typeof entry !== 'string') return entry;
      const block = `${prefix}_${entry}`;
      // The table knows types without prefix, so the lookup uses `entry`, while the palette needs
      // the full `block`.
      return printsText.test(entry) ? printing(block) : { block, values: valuesOf(entry) };
    });
