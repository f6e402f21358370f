/**
 * Every choice that a drop-down offers: the key of its text, and the word that projects store. Palettes, generators and the
 * live robots read the words from here. A stored word never changes.
 */
export type Choice = readonly [textKey: string, value: string] | Sign;

/** A choice whose label is the same in every language: the stored word itself, or the given sign. */
type Sign = string | { readonly sign: string; readonly value: string };

/** The words that a list of choices can store. */
export type ValueOf<Choices extends readonly Choice[]> = Value<Choices[number]>;
type Value<Each extends Choice> = Each extends string
  ? Each
  : Each extends readonly [string, infer Word]
    ? Word
    : Each extends { readonly value: infer Word }
      ? Word
      : never;

/** Arrows as labels. Speech reads exactly these signs as the words for up, down, left and right. */
export const arrows = { up: '▲', down: '▼', left: '◀', right: '▶' } as const;

const textColor = [
  ['com_colors_red', 'red'],
  ['com_colors_green', 'green'],
  ['com_colors_blue', 'blue'],
  ['com_colors_black', 'black'],
  ['com_colors_white', 'white'],
  ['com_colors_yellow', 'yellow'],
  ['com_colors_orange', 'orange'],
  ['com_colors_purple', 'purple'],
  ['com_colors_cyan', 'cyan'],
] as const;

/** Choices of several lines and of the common blocks. */
export const options = {
  driveDirection: [
    ['com_options_motor_direction_forward', 'fwd'],
    ['com_options_motor_direction_reverse', 'rev'],
  ],
  turnDirection: [
    ['com_options_turn_direction_left', 'left'],
    ['com_options_turn_direction_right', 'right'],
  ],
  rotationUnits: [
    ['com_options_rotation_units_degrees', 'deg'],
    ['com_options_rotation_units_turns', 'rev'],
  ],
  distanceUnits: [
    ['com_options_mm', 'mm'],
    ['com_options_distance_units_inches', 'in'],
  ],
  velocityUnits: [{ sign: '%', value: 'pct' }, ['com_options_velocity_units_rpm', 'rpm']],
  brakeMode: [
    ['com_options_brake_mode_brake', 'brake'],
    ['com_options_brake_mode_coast', 'coast'],
    ['com_options_brake_mode_hold', 'hold'],
  ],
  logic: [
    ['com_option_and', 'and'],
    ['com_option_or', 'or'],
  ],
  conversion: [
    ['com_options_text', 'TEXT'],
    ['com_options_number', 'NUMBER'],
  ],
  truth: [
    ['com_true', 'true'],
    ['com_false', 'false'],
  ],
  mathFunction: [
    'abs',
    'floor',
    'ceiling',
    'sqrt',
    'sin',
    'cos',
    'tan',
    'asin',
    'acos',
    'atan',
    'ln',
    'log',
    'e ^',
    '10 ^',
    'negate',
  ],
  /** Stored as the number of decimals; 6 are all that is ever printed. */
  printPrecision: [
    { sign: '1', value: '0' },
    { sign: '0.1', value: '1' },
    { sign: '0.01', value: '2' },
    { sign: '0.001', value: '3' },
    ['com options all digits', '6'],
  ],
  tableDirection: [
    ['com_2d_list_rows', 'rows'],
    ['com_2d_list_columns', 'columns'],
  ],
  textColor,
  screenColor: [...textColor, ['com_colors_transparent', 'transparent']],
  fontKind: [
    ['com_font_mono', 'MONO'],
    ['com_font_prop', 'PROP'],
  ],
  /** Heights in dots. The two smallest exist only in the font whose letters are all as wide. */
  fontSize: [
    ['com_font_medium', '20'],
    ['com_font_large', '30'],
    ['com_font_extra_large', '40'],
    ['com_font_super_large', '60'],
  ],
  smallFontSize: [
    ['com_font_small', '15'],
    ['com_font_extra_small', '12'],
  ],
} as const satisfies Record<string, readonly Choice[]>;

/** Choices of the Dibbit floor robot. */
export const dibbitOptions = {
  /** A step is 78 mm on the floor. */
  driveUnits: [
    ['com_options_distance_units_steps', 'step'],
    ['com_options_mm', 'mm'],
  ],
  obstacle: [
    ['com_options_obstacle_object', 'object'],
    ['com_options_obstacle_crash', 'crash'],
    ['com_options_obstacle_line', 'line'],
  ],
  act: [
    ['dibbit_act_sad', 'sad'],
    ['dibbit_act_happy', 'happy'],
    ['dibbit_act_crazy', 'crazy'],
  ],
  sound: [
    ['com_sounds_honk', 'honk'],
    ['com_sounds_doorbell', 'doorbell'],
    ['com_sounds_crash', 'crash'],
    ['com_sounds_random', 'random'],
  ],
  /** The live console prints in these; it would take any other colour for black. */
  textColor: [
    ['com_colors_red', 'red'],
    ['com_colors_green', 'green'],
    ['com_colors_blue', 'blue'],
    ['com_colors_black', 'black'],
  ],
  lightColor: [
    ['com_colors_green', 'green'],
    ['com_colors_blue', 'blue'],
    ['com_colors_purple', 'purple'],
    ['com_colors_off', 'off'],
  ],
  sensedColor: [
    ['com_options_sensing_red', 'red'],
    ['com_options_sensing_green', 'green'],
    ['com_options_sensing_blue', 'blue'],
  ],
  axis: [
    ['com_options_axis_x', 'x'],
    ['com_options_axis_y', 'y'],
    ['com_options_axis_z', 'z'],
  ],
  distanceUnits: options.distanceUnits,
  eyeLight: [
    ['com_options_on', 'on'],
    ['com_options_off', 'off'],
  ],
  controllerButton: [
    ['com_controller_e_up', 'ButtonEUp'],
    ['com_controller_e_down', 'ButtonEDown'],
    ['com_controller_f_up', 'ButtonFUp'],
    ['com_controller_f_down', 'ButtonFDown'],
    ['com_controller_l_up', 'ButtonLUp'],
    ['com_controller_l_down', 'ButtonLDown'],
    ['com_controller_r_up', 'ButtonRUp'],
    ['com_controller_r_down', 'ButtonRDown'],
  ],
} as const satisfies Record<string, readonly Choice[]>;

/** The Dibbit's own buttons, which show as pictures. */
export const dibbitButtons = [
  { picture: 'ifbuttonleft', textKey: 'com_options_sensing_left', value: 'leftPressed' },
  { picture: 'ifbuttonright', textKey: 'com_options_sensing_right', value: 'rightPressed' },
  { picture: 'ifbuttonup', textKey: 'com_options_sensing_move', value: 'movePressed' },
  { picture: 'ifbuttonsound', textKey: 'com_options_sensing_sound', value: 'soundPressed' },
] as const;

/** Operators, which show as pictures. */
export const operators = {
  arithmetic: [
    { picture: 'math-plus', alt: '+', value: '+' },
    { picture: 'math-minus', alt: '-', value: '-' },
    { picture: 'math-multiplication', alt: '*', value: '*' },
    { picture: 'math-division', alt: '/', value: '/' },
  ],
  comparison: [
    { picture: 'math-equal', alt: '=', value: '==' },
    { picture: 'math-less-than', alt: '<', value: '<' },
    { picture: 'math-less-than-or-equal-to', alt: '≤', value: '<=' },
    { picture: 'math-greater-than', alt: '>', value: '>' },
    { picture: 'math-greater-than-or-equal-to', alt: '≥', value: '>=' },
  ],
} as const;
