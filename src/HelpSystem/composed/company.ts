/** A block that only sets, clears or begins something shows little alone. Its example has the blocks that make it seen, and end it. */
import { isVirtualMode } from '../../AppInfo';
import { type BlockSpec, block, type Palette } from '../programs';

/** The end of a block's type. A reporter's value is printed; another block may differ from the palette's. */
type Companion =
  RegExp | { value: RegExp } | { block: RegExp; args: Record<string, string | number | Companion> };

/**
 * A block's type, and what stands before it, after it, and in a script of its own meanwhile; `args` are the block's own. Of
 * several rows for a block the first counts whose companions the robot has. A block without such a row among its own has nothing
 * to try: nobody would see it.
 */
type Row = [
  subject: RegExp,
  company?: { args?: BlockSpec['args'] } & { [Place in 'before' | 'after' | 'meanwhile']?: Companion[] },
];

const print = /(screen|looks|console|controller)_print(_virtual)?$/;
const wait = /_wait$/;
const drive = /(drive|move|move_direction)_for$/;
const turn = /turn(_direction)?_for$/;
const stop = /(stop_driving|stop_all_movement)$/;
const stopAll = /control_stop_project$/;
const armMove = /arm_(move_to_position|linear_move)$/;
const rectangle = /draw_rectangle$/;
const driveToObject = /^pg_drivetrain_drive_until$/;
const third: Companion = { block: /operator_math$/, args: { NUM1: 1, MATH: '/', NUM2: 3 } };
const goTo = (OBJECT: string): Companion => ({ block: /^pg_drivetrain_go_to_object$/, args: { OBJECT } });
/** The nearest one is far from the base, and no robot smells so far. */
const toEnemy = [{ block: drive, args: { AMOUNT: 1700 } }, goTo('enemy')];
const absorb = /^pg_actions_interact_with_enemy$/;
const playSound = /sounds_play(_sound)?$/;
const lookFor = (SIGNATURE: string): Companion => ({
  block: /vision_(get_data|snapshot)$/,
  args: { SIGNATURE },
});

/** Each kind of motor has blocks of its own. */
const spinning = [
  ['spin', 'motor'],
  ['spin_motorkesh', 'motorkesh'],
  ['spin_motor_controller', 'motor_controller'],
].flatMap(([spin, motor]): Row[] => {
  const [begin, end] = [new RegExp(`_${spin}$`), new RegExp(`_stop_${motor}$`)];
  return [
    [new RegExp(`_${spin}(_at_voltage)?$`), { after: [wait, end] }],
    [end, { before: [begin, wait] }],
    [new RegExp(`_set_${motor}_(velocity|stopping)$`), { after: [begin, wait, end] }],
  ];
});

const rows: Row[] = [
  // A virtual robot starts where there is nothing to feel or to see.
  [
    /^pg_(sensing_(bumper|optical_near_object)|events_(when_bumper|optical_detect_object))$/,
    { meanwhile: [driveToObject, drive] },
  ],
  [/^pg_actions_interact_with_minerals$/, { before: [goTo('minerals')] }],
  [/^pg_sensing_robot_minerals_stored$/, { before: [goTo('minerals'), /interact_with_minerals$/] }],
  // After three times the enemy is beaten.
  [absorb, { before: toEnemy, after: [absorb, absorb] }],
  [/^pg_sensing_enemy_(level|charge)$/, { before: toEnemy }],
  // At its start a robot reads 0.
  [/^pg_sensing_(home_(direction|distance)|position)$/, { before: [turn, drive] }],
  [/^pg_sensing_(drive_(heading|rotation)|position_angle)$/, { before: [turn] }],
  [/^pg_sensing_timer_value$/, { before: [wait] }],
  [/^pg_sensing_optical_(brightness|rgb_plus)$/, { before: [driveToObject] }],
  [/^pg_sensing_data_sensor_station_connected$/, { meanwhile: [driveToObject] }],
  [/^pg_sensing_data_sensor_station_type$/, { before: [driveToObject] }],
  [
    /^pg_sensing_data_sensor_collect_data$/,
    { before: [driveToObject], after: [{ value: /data_sensor_data_count$/ }] },
  ],
  [/^pg_sensing_data_sensor_data_(point|count)$/, { before: [driveToObject, /data_sensor_collect_data$/] }],
  [/^pg_(events_when_(under_attack|level_up)|sensing_(under_attack|optical_color))$/],

  [/next_row(_virtual)?$/, { before: [print], after: [print] }],
  [/(console_clear|clear_all_rows|clear_screen|clear_row)(_virtual)?$/, { before: [print, wait] }],
  [/set_(font|font_color|print_color|cursor|text_fill_color)(_virtual)?$/, { after: [print] }],
  // A typed number is printed as it was typed.
  [
    /set_print_precision(_virtual)?$/,
    { args: { PRECISION: 2 }, after: [{ block: print, args: { DATA: third } }] },
  ],
  [/screen_set_(pen_width|pen_color|fill_color|origin)$/, { after: [rectangle] }],
  [/wait_for_render$/, { before: [rectangle] }],
  [/looks_move_pen$/, { after: [drive] }],
  [/looks_set_pen_/, { after: [/move_pen$/, drive] }],

  [/(drivetrain|motion)_(drive|turn|move_direction|move_at_angle|turn_direction)$/, { after: [wait, stop] }],
  [/motion_(move|move_at|turn|climb|hover)$/, { after: [wait] }],
  [/move_with_controller$/, { after: [stop] }],
  [/move_with_controller$/, {}],
  [/(stop_driving|stop_all_movement)$/, { before: [/(_drive|move_direction)$/, wait] }],
  [/set_(drive|move)_velocity$|set_drive_(stopping|timeout)$/, { after: [drive] }],
  [/set_turn_velocity$/, { after: [turn] }],
  [/set_climb_velocity$|set_max_z_height$/, { after: [/climb_for$/] }],
  [/set_drive_heading$/, { after: [/turn_to_heading$/] }],
  [/set_drive_rotation$/, { after: [/turn_to_rotation$/] }],
  [/set_(robot|xyz)_position$/, { after: [{ value: /motion_(robot_)?position$/ }] }],
  [/(drive_is_(done|moving)|move_active|robot_is_stopped)$/, { meanwhile: [drive] }],
  [/turn_active$/, { meanwhile: [turn] }],
  [/climb_active$/, { meanwhile: [/climb_for$/] }],
  [/motion_(taking_off|hovering|landing|landed)$/, { meanwhile: [/motion_hover$/, wait] }],

  [/set_motor_position$/, { after: [/spin_to_position$/] }],
  [/set_motor_(velocity|stopping|timeout|torque)$/, { after: [/spin_for$/] }],
  ...spinning,
  [/motor_is_(done|spinning)$/, { meanwhile: [/spin_for$/] }],
  // They have no block that stops them.
  [/(spin_quellor|pneumatics_compressor)$/, { after: [wait, stopAll] }],
  [/set_quellor_motor_velocity$/, { after: [/spin_quellor$/, wait, stopAll] }],
  [/(set_magnet_state|magnet_energize)$/, { after: [drive] }],
  [/arm_set(angle|_magnet|_move_speed|_linear_move_speed|_linear_speed)$/, { after: [armMove] }],
  [/arm_set_joint_(move_)?speed$/, { after: [/arm_joint_move$/] }],
  [/arm_is_done$/, { meanwhile: [armMove] }],

  [/set_touchled_(fade|brightness)$/, { after: [/set_touchled_color$/] }],
  [/set_bumper_brightness$/, { after: [/set_bumper_color$/] }],
  [/set_light_power$/, { before: [/set_light(_on)?$/] }],
  [/emoji_hide$/, { before: [/emoji_show$/, wait] }],
  [/kicker_place_object$/, { before: [drive] }],
  [/sounds_stop(_sound)?$/, { before: [{ block: playSound, args: { anddontwait_mutator: 'true' } }, wait] }],
  [/set_headset_volume$/, { after: [playSound] }],
  [/sounds_(is_)?active$/, { meanwhile: [playSound] }],

  [/(sensing_reset_timer|logic_reset)$/, { after: [wait, { value: /(timer_value|logic_get_time)$/ }] }],
  [
    /(set_gyro_heading|calibrate_gyro|inertial_calibrate)$/,
    { after: [{ value: /(heading_of_gyro|sensing_gyro_heading)$/ }] },
  ],
  [/calibrate_(gyro|drivetrain)$/, { after: [{ value: /drive_heading$/ }] }],
  [/set_gyro_rotation$/, { after: [{ value: /(rotation_of_gyro|sensing_gyro_rotation)$/ }] }],
  [/inertial_reset_heading$/, { after: [{ value: /inertial_get_heading$/ }] }],
  [/inertial_reset_rotation$/, { after: [{ value: /inertial_get_rotation$/ }] }],
  [/gps_(calibrate|set_location)$/, { after: [{ value: /gps_position$/ }] }],
  [/rotation_set_position$/, { after: [{ value: /sensing_rotation_position$/ }] }],
  [/set_shaft_encoder_position$/, { after: [{ value: /position_of_shaft_encoder$/ }] }],
  [/message_get_message(_with_data)?$/, { after: [{ value: /message_get_name$/ }] }],

  [/sensing_snapshot$/, { after: [{ value: /sensing_object_count$/ }] }],
  [
    /sensing_set_vision_object_index$/,
    { before: [/sensing_snapshot$/], after: [{ value: /vision_object$/ }] },
  ],
  [/sensing_(object_(count|exists)|vision_object)$/, { before: [/sensing_snapshot$/] }],
  [/vision_(get_data|snapshot)$/, { after: [{ value: /vision_object_count$/ }] }],
  [
    /vision_set_(vision_)?object/,
    { before: [/vision_(get_data|snapshot)$/], after: [{ value: /aivision_object$/ }] },
  ],
  [
    /vision_set_(vision_)?object/,
    { before: [/vision_(get_data|snapshot)$/], after: [{ value: /vision_object_count$/ }] },
  ],
  [/^sarvik_.*apriltag_is$/, { before: [lookFor('ALL_TAGS')] }],
  [/^(?!pg_).*apriltag_is$/, { before: [lookFor('AprilTags')] }],
  [/^(?!pg_|sarvik_).*game_element_is$/, { before: [lookFor('AI Classifications')] }],
  [/vision_(object|game_element|apriltag)/, { before: [/vision_(get_data|snapshot)$/] }],
  [
    /optical_(gesture_detected|detect_gesture)$/,
    { meanwhile: [{ block: /optical_set_mode$/, args: { MODE: 'gesture' } }] },
  ],

  // No company makes these seen in a small program.
  [
    /_(controller_is_enabled|set_digital_out|optical_set_mode|eye_set_range|set_threshold|set_crash_sensitivity)$/,
  ],
  [/arm_(enable_manual_movement|activate_emergency_stop|enter_mastering_mode|set_\w+)$/],
  [/(motion_set_(steering|movement)|set_mic_mute|camera_(take_picture|recording)|message_send_message\w*)$/],
];

/** Sensor blocks that find something in a playground only after a long drive. */
const needsSearch =
  /^(kelda|mibo)_sensing_(pressing_bumper|optical_(found_object|detect))$|^pg_sensing_aivision_game_element_is_/;

export interface Company {
  args: BlockSpec['args'];
  before: BlockSpec[];
  after: BlockSpec[];
  meanwhile: BlockSpec[];
}

/** Nothing for a block whose work nobody sees. `say` prints a value. */
export function companyOf(
  subject: string,
  { entries }: Palette,
  say: (value: BlockSpec) => BlockSpec,
): Company | undefined {
  const group = subject.split('_', 2).join('_');
  /** Of two blocks that fit, such as the screen's and the console's, the one of the subject's own group. */
  const nearest = (wanted: RegExp): string | undefined => {
    const fitting = [...entries.keys()].filter((type) => wanted.test(type) && !type.endsWith('_and_wait'));
    return fitting.find((each) => each.startsWith(group)) ?? fitting[0];
  };
  const typeOf = (each: Companion) =>
    nearest('value' in each ? each.value : 'block' in each ? each.block : each);
  const find = (each: Companion): BlockSpec => {
    const args = Object.entries('args' in each ? each.args : {}).map(([name, argument]) => [
      name,
      typeof argument === 'object' ? find(argument) : argument,
    ]);
    const found = block(typeOf(each) ?? '', Object.fromEntries(args));
    return 'value' in each ? say(found) : found;
  };
  if (isVirtualMode() && needsSearch.test(subject)) return undefined;
  const own = rows.filter(([each]) => each.test(subject));
  if (own.length === 0) return { args: {}, before: [], after: [], meanwhile: [] };
  for (const [, company] of own) {
    const { args = {}, before = [], after = [], meanwhile = [] } = company ?? {};
    if (company && [...before, ...after, ...meanwhile].every(typeOf))
      return { args, before: before.map(find), after: after.map(find), meanwhile: meanwhile.map(find) };
  }
  return undefined;
}
