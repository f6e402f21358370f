/** The choices of the controllers (Kelda, Torra, Mibo) and of the workcell. See `options` for the form, and for the shared ones. */
import { words } from '@pelmora/basics';
import { arrows, type Choice, options } from './options';

/**
 * Used with "satisfies", so that the tables are checked against the form of a choice and still
 * keep their literal values as types.
 */
type Tables = Record<string, readonly Choice[]>;

/**
 * A choice that shows a symbol or a fixed label in place of a text key: sign('%', 'pct') gives {
 * sign: '%', value: 'pct' }. The value keeps its literal type; the label is a plain string.
 */
const sign = <const Value extends string>(label: string, value: Value) => ({ sign: label, value }) as const;

/**
 * Stands before the tables because it is spread into one of them at load. A colour added here
 * appears both in this list and in opticalColor, which puts cyan after it.
 */
const virtualOpticalColor = [
  ['com_colors_red', 'red'],
  ['com_colors_green', 'green'],
  ['com_colors_blue', 'blue'],
  ['com_colors_yellow', 'yellow'],
  ['com_colors_orange', 'orange'],
  ['com_colors_purple', 'purple'],
] as const;

/** Choices of more than one controller. */
export const controllerOptions = {
  torqueUnits: [
    ['com_options_torque_units_nm', 'Nm'],
    ['com_options_torque_units_inlb', 'InLb'],
  ],
  angularVelocityUnits: [
    ['com_options_velocity_units_dps', 'dps'],
    ['com_options_velocity_units_rpm', 'rpm'],
  ],
  potentiometerUnits: [sign('%', 'pct'), ['com_options_rotation_units_degrees', 'deg']],
  /** The axes of an inertial sensor, and of an arm's position. */
  axis: [sign('x', 'xaxis'), sign('y', 'yaxis'), sign('z', 'zaxis')],
  principalAxis: [
    ['com_roll', 'roll'],
    ['com_pitch', 'pitch'],
    ['com_yaw', 'yaw'],
  ],
  gpsAxis: ['X', 'Y', 'Z'],
  gpsPosition: ['X', 'Y'],
  joystickAxis: [sign('1', 'Axis1'), sign('2', 'Axis2'), sign('3', 'Axis3'), sign('4', 'Axis4')],
  controllerEnabled: [
    ['com_controller_disable', 'false'],
    ['com_controller_enable', 'true'],
  ],
  buttonEvent: [
    ['com_pressed', 'pressed'],
    ['com_released', 'released'],
  ],
  onOff: [
    ['com_on', 'on'],
    ['com_off', 'off'],
  ],
  opticalColor: [...virtualOpticalColor, ['com_colors_cyan', 'cyan']],
  /** A virtual robot's sensor knows no cyan. */
  virtualOpticalColor,
  opticalEvent: [
    ['com_options_optical_detects', 'detects'],
    ['com_options_optical_loses', 'loses'],
  ],
  opticalMode: [
    ['com_options_optical_mode_color', 'color'],
    ['com_options_optical_mode_gesture', 'gesture'],
  ],
  gesture: [
    ['com_options_direction_up', 'up'],
    ['com_options_direction_down', 'down'],
    ...options.turnDirection,
  ],
  objectSensorEvent: [
    ['com_options_object_detected', 'detected'],
    ['com_options_object_lost', 'lost'],
  ],
  visionProperty: [
    ['com_vision_width', 'width'],
    ['com_vision_height', 'height'],
    ['com_vision_centerX', 'centerX'],
    ['com_vision_centerY', 'centerY'],
    ['com_vision_angle', 'angle'],
  ],
  /** The methods of a pneumatic device. */
  cylinderAction: [
    ['com_options_pneumatic_extend', 'extend'],
    ['com_options_pneumatic_retract', 'retract'],
  ],
  /** Kind and size in one word, as the older font blocks store them. */
  font: [
    sign('Mono Extra Small', 'mono12'),
    sign('Mono Small', 'mono15'),
    sign('Mono Medium', 'mono20'),
    sign('Mono Large', 'mono30'),
    sign('Mono Extra Large', 'mono40'),
    sign('Mono Super Large', 'mono60'),
    sign('Prop Medium', 'prop20'),
    sign('Prop Large', 'prop30'),
    sign('Prop Extra Large', 'prop40'),
    sign('Prop Super Large', 'prop60'),
  ],
} as const satisfies Tables;

/**
 * For buttons whose label is also the end of the stored value: button('L1') shows "L1" and stores
 * "ButtonL1". The arrow buttons show a symbol and store a word, so they are written out with sign.
 */
const button = <const Name extends string>(name: Name) => sign(name, `Button${name}` as const);

/**
 * Some texts serve two lists: "kelda_magnet_medium" labels both an object size and a magnet
 * duration, so rewording it changes both. The brake modes of the smaller motor are picked by
 * position, so the order of the shared brakeMode list matters here: its first two entries must
 * remain the ones this motor can carry out.
 */
export const keldaOptions = {
  controllerButton: [
    sign(arrows.up, 'ButtonUp'),
    sign(arrows.down, 'ButtonDown'),
    sign(arrows.left, 'ButtonLeft'),
    sign(arrows.right, 'ButtonRight'),
    ...(['X', 'B', 'Y', 'A', 'L1', 'L2', 'R1', 'R2'] as const).map(button),
  ],
  objectSize: [
    ['kelda_distance_small', 'small'],
    ['kelda_magnet_medium', 'medium'],
    ['kelda_magnet_large', 'large'],
  ],
  magnetDuration: [
    ['kelda_magnet_short', 'short'],
    ['kelda_magnet_medium', 'medium'],
    ['kelda_magnet_long', 'long'],
  ],
  digitalLevel: [
    ['kelda_digital_out_low', 'low'],
    ['kelda_digital_out_high', 'high'],
  ],
  /** The smaller smart motor can't hold its position. */
  motorKeshBrakeMode: [options.brakeMode[0], options.brakeMode[1]],
  /** A dash is a long rumble, a dot a short one. */
  rumble: [
    ['com_controller_rumble_long', '----'],
    ['com_controller_rumble_short', '....'],
    ['com_controller_rumble_pulse', '-.-.'],
  ],
  armAngle: [
    ['kelda_arm_down', 'down'],
    ['kelda_arm_up', 'up'],
  ],
  armTool: [
    ['kelda_arm_tool_none', 'none'],
    ['kelda_arm_tool_electromagnet', 'electromagnet'],
    ['kelda_arm_tool_marker', 'marker'],
  ],
  armSpeed: [
    ['com_slow', 'slow'],
    ['com_normal', 'normal'],
    ['com_fast', 'fast'],
  ],
  armJoint: ['1', '2', '3', '4'],
} as const satisfies Tables;

/**
 * Sizes, durations and digital levels store the same words as Kelda's and differ in their text
 * keys alone. The two kinds of button do not store alike: the controller's up arrow is "ButtonUp",
 * while the brain's left arrow is plain "Left". A generator or a saved program that reads these
 * must not mix the two forms.
 */
export const torraOptions = {
  controllerButton: [
    ...(['L1', 'L2', 'L3', 'R1', 'R2', 'R3'] as const).map(button),
    sign(arrows.up, 'ButtonUp'),
    sign(arrows.down, 'ButtonDown'),
    ...(['A', 'B'] as const).map(button),
  ],
  brainButton: [sign(arrows.left, 'Left'), sign(arrows.right, 'Right'), ['com_check', 'Check']],
  objectSize: [
    ['torra_distance_small', 'small'],
    ['torra_distance_medium', 'medium'],
    ['torra_distance_large', 'large'],
  ],
  magnetDuration: [
    ['torra_magnet_short', 'short'],
    ['torra_magnet_medium', 'medium'],
    ['torra_magnet_long', 'long'],
  ],
  digitalLevel: [
    ['torra_digital_out_low', 'low'],
    ['torra_digital_out_high', 'high'],
  ],
} as const satisfies Tables;

/**
 * The axes store the same values as the controllers' axis list but are labelled by text keys, not
 * by signs. Orientation likewise repeats the values of principalAxis, with pitch first and other
 * keys. Case is part of a stored value: the magnet and the end effector use capitals, the tower's
 * colours and patterns small letters. "all" stands in the list of colours although it names none.
 */
export const wendalOptions = {
  axis: [
    ['com_options_axis_x', 'xaxis'],
    ['com_options_axis_y', 'yaxis'],
    ['com_options_axis_z', 'zaxis'],
  ],
  orientation: [
    ['com_options_pitch', 'pitch'],
    ['com_options_roll', 'roll'],
    ['com_options_yaw', 'yaw'],
  ],
  magnet: [
    ['wendal_magnet_engaged', 'ENGAGED'],
    ['wendal_magnet_released', 'RELEASED'],
  ],
  endEffector: [
    ['wendal_tool_magnet', 'MAGNET'],
    ['wendal_tool_pen', 'PEN'],
  ],
  towerColor: [
    ['com_colors_green', 'green'],
    ['com_colors_yellow', 'yellow'],
    ['com_colors_red', 'red'],
    ['com_colors_blue', 'blue'],
    ['com_colors_white', 'white'],
    ['wendal_colors_all', 'all'],
  ],
  lightPattern: [
    ['wendal_light_solid', 'solid'],
    ['wendal_light_blinking', 'blinking'],
    ['com_off', 'off'],
  ],
} as const satisfies Tables;

/**
 * Makes the pair of buttons that share a letter: upAndDown('E') stores "ButtonEUp" and
 * "ButtonEDown", each labelled with the letter and an arrow. Four such pairs, spread in a row,
 * give the eight controller buttons. The result is a tuple, so its literal values survive the
 * spread.
 */
const upAndDown = <const Letter extends string>(letter: Letter) =>
  [
    sign(`${letter} ${arrows.up}`, `Button${letter}Up` as const),
    sign(`${letter} ${arrows.down}`, `Button${letter}Down` as const),
  ] as const;

/**
 * Derives the text key from the stored name: color('red_violet') gives ['com_colors_red_violet',
 * 'red_violet']. A new colour therefore needs a text under that key, and so does "none". The name
 * is typed as a plain string, so this list does not have the literal types of the others.
 */
const color = (name: string) => [`com_colors_${name}`, name] as const;

/**
 * The label and the stored word can be far apart: a gyro calibration shown as "4" stores "slow",
 * and the same word in the fade list is labelled by a text key. What a program holds is the stored
 * word, so a label can change freely while a changed value would no longer match saved programs.
 * The on and off choices are the shared array itself, which is why controllerOptions must be
 * defined above.
 */
export const miboOptions = {
  currentUnits: [['com_options_current_units_amps', 'amp'], sign('%', 'pct')],
  controllerButton: [...upAndDown('E'), ...upAndDown('F'), ...upAndDown('L'), ...upAndDown('R')],
  /** The joysticks of the second generation can be pressed. */
  joystickButton: [
    ['com_controller_l3', 'ButtonL3'],
    ['com_controller_r3', 'ButtonR3'],
  ],
  joystickAxis: [sign('A', 'AxisA'), sign('B', 'AxisB'), sign('C', 'AxisC'), sign('D', 'AxisD')],
  firstBrainButton: [sign(arrows.up, 'Up'), sign(arrows.down, 'Down'), ['com_check', 'Check']],
  /** The arrows point sideways but store the first generation's words, so that a program runs on both. */
  secondBrainButton: [sign(arrows.left, 'Up'), sign(arrows.right, 'Down'), ['com_check', 'Check']],
  /** What the colour sensor tells apart and the touch LED shows. */
  color: words(`red green blue white yellow orange purple black red_violet violet blue_violet blue_green
    yellow_green yellow_orange red_orange none`).map(color),
  fade: [
    ['com_slow', 'slow'],
    ['com_fast', 'fast'],
    ['com_off', 'off'],
  ],
  /** Shown as the seconds that it takes. */
  gyroCalibration: [sign('2', 'quick'), sign('4', 'slow'), sign('8', 'accurate')],
  onOff: controllerOptions.onOff,
} as const satisfies Tables;
