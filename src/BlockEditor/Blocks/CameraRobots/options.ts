/** The choices of the camera robot's and the drone's drop-downs. A stored word never changes. */
import { words } from '@pelmora/basics';
import { arrows, type Choice, options } from '../options';

/**
 * These two are keys of texts, not stored words. The lists below pair them with the word that a
 * program keeps, as in `[forward, 'forward']`, so the key can be exchanged without touching saved
 * programs, but the second item cannot.
 */
const forward = 'com_options_motor_direction_forward';
const reverse = 'com_options_motor_direction_reverse';
/**
 * Taken by position from the shared list. Each is a whole choice, with its label and its stored
 * word together, so another order there would change the order of the choices here but could not
 * put a label on the wrong word.
 */
const [left, right] = options.turnDirection;
/**
 * The numbers 1 to 10, since index 0 gives 1 and index 9 gives 10. The sound and image files are
 * built from them: 1 becomes the sign "1" with the value `SOUND1` or `IMAGE1`, and the last is
 * `SOUND10` or `IMAGE10`.
 */
const oneToTen = Array.from({ length: 10 }, (_, index) => index + 1);

/** Choices of both lines. */
export const sharedOptions = {
  pressEvent: [
    ['com_pressed', 'pressed'],
    ['com_released', 'released'],
  ],
  screenAxis: ['x', 'y'],
  octave: [
    ['com_options_sound_octave_low', '5'],
    ['com_options_sound_octave_high', '6'],
  ],
  /** Languages have names of their own for them: an English B is a German H and a French si. */
  note: (['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B', 'rest'] as const).map(
    (name) => [`com_options_sound_pitch_${name}`, name] as const,
  ),
  /** Heights in dots. The first two exist only in the font whose letters are all as wide. */
  fontSize: [
    ['com_options_super_small', '12'],
    ['com_options_extra_small', '15'],
    ['com_options_small', '20'],
    ['com_options_medium', '24'],
    ['com_options_large', '30'],
    ['com_options_extra_large', '40'],
    ['com_options_super_large', '60'],
  ],
  principalAxis: [
    ['com_roll', 'roll'],
    ['com_pitch', 'pitch'],
    ['com_yaw', 'yaw'],
  ],
} as const satisfies Record<string, readonly Choice[]>;

/** Milliseconds, at 120 beats a minute. */
export const noteLengths = { whole: 2000, half: 1000, quarter: 500, eighth: 250, sixteenth: 125 };

/** Both robots move any way without turning first: a direction is an angle, clockwise from the front. */
export const directionAngles: Readonly<Record<string, number>> = {
  fwd: 0,
  forward: 0,
  right: 90,
  rev: 180,
  reverse: 180,
  left: 270,
};

/**
 * Stands apart because two lists below use it: `gameElement` as it is, and `detection` as its
 * first four rows. A row added here therefore turns up in both. `heldObject` shares some of these
 * labels but stores other words, `ball` instead of `SPORTS_BALL` and `orange_barrel` instead of
 * `ORANGE_BARREL`, so the lists cannot stand in for each other. Without `as const` the rows would
 * be plain string arrays and no longer pairs.
 */
const gameElement = [
  ['com_options_vision_object_ball', 'SPORTS_BALL'],
  ['com_options_vision_object_orange_barrel', 'ORANGE_BARREL'],
  ['com_options_vision_object_blue_barrel', 'BLUE_BARREL'],
  ['com_options_vision_object_sarvik_robot', 'SARVIK_ROBOT'],
] as const;

/**
 * `satisfies` checks that each list holds choices, while `as const` keeps the keys and stored
 * words as literal types. Equal labels may store different words: roll is `x` in `turnRateAxis`
 * but `roll` in the shared `principalAxis`. In `objectProperty` the first six names serve as the
 * end of the text key and as the stored word; rotation is written out because it is stored as
 * `angle`. `ledColor` takes the text colours without black and adds `off`; its filter reads each
 * colour as a pair, so an entry made of `sign` and `value` would not fit there.
 */
export const sarvikOptions = {
  spinDirection: [...options.driveDirection, left, right],
  coordinate: ['X', 'Y'],
  accelerationAxis: [
    ['com_options_inertial_forward', 'x'],
    ['com_options_inertial_rightward', 'y'],
    ['com_options_inertial_downward', 'z'],
  ],
  turnRateAxis: [
    ['com_roll', 'x'],
    ['com_pitch', 'y'],
    ['com_yaw', 'z'],
  ],
  crashSensitivity: [
    ['com_options_crash_sensitivity_low', 'LOW'],
    ['com_options_crash_sensitivity_normal', 'NORMAL'],
    ['com_options_crash_sensitivity_high', 'HIGH'],
  ],
  display: [
    ['com_options_show', 'show'],
    ['com_options_hide', 'hide'],
  ],
  heldObject: [
    ['com_options_vision_object_ball', 'ball'],
    ['com_options_vision_object_any_barrel', 'barrel'],
    ['com_options_vision_object_orange_barrel', 'orange_barrel'],
    ['com_options_vision_object_blue_barrel', 'blue_barrel'],
  ],
  gameElement,
  detection: [
    ...gameElement,
    ['com_options_vision_all_tags', 'ALL_TAGS'],
    ['com_options_vision_everything', 'ALL_VISION'],
  ],
  objectProperty: [
    ...['width', 'height', 'centerX', 'centerY', 'originX', 'originY'].map(
      (name) => [`com_options_vision_property_${name}`, name] as const,
    ),
    ['com_options_vision_property_rotation', 'angle'],
    ['com_options_vision_property_bearing', 'bearing'],
    ['com_options_vision_property_tagID', 'tagID'],
  ],
  ledColor: [...options.textColor.filter(([, color]) => color !== 'black'), ['com_colors_off', 'off']],
  button: [
    { sign: arrows.up, value: 'Up' },
    { sign: arrows.down, value: 'Down' },
    { sign: arrows.left, value: 'Left' },
    { sign: arrows.right, value: 'Right' },
    ['com_controller_stick', 'Stick'],
  ],
  stickAxis: ['1', '2'],
  act: [
    ['dibbit_act_happy', 'happy'],
    ['dibbit_act_sad', 'sad'],
    ['sarvik_act_silly', 'silly'],
    ['sarvik_act_angry', 'angry'],
    ['sarvik_act_excited', 'excited'],
  ],
  emojiDirection: [[forward, 'forward'], left, right],
  kick: [
    ['sarvik_kick_medium', 'MEDIUM'],
    ['sarvik_kick_soft', 'SOFT'],
    ['sarvik_kick_hard', 'HARD'],
  ],
  sound: [
    ['com_sounds_success', 'SUCCESS'],
    ['com_sounds_fault', 'FAULT'],
    ['com_sounds_honk', 'HONK'],
    ['com_sounds_doorbell', 'DOORBELL'],
    ['com_sounds_crash', 'CRASH'],
    ['com_sounds_detected', 'DETECTED'],
  ],
  soundFile: oneToTen.map((number) => ({ sign: `${number}`, value: `SOUND${number}` })),
  imageFile: oneToTen.map((number) => ({ sign: `${number}`, value: `IMAGE${number}` })),
} as const satisfies Record<string, readonly Choice[]>;

/** The faces that the robot can show; each has a picture of that name. */
export const emojis = ['happy', 'sad', 'silly', 'angry', 'excited', 'surprised', 'sleepy', 'loving'] as const;

/** The lights in the order of their numbers, and then all of them. */
export const ledPlaces = ['front_left', 'left', 'back_left', 'back_right', 'right', 'front_right', 'all'];

/**
 * `range` and `camera` show the same two texts but store different words, `FORWARD_RANGE` against
 * `FORWARD_CAMERA`, so a block has to use the list that its generator understands. Names in
 * `movement` are stored as they stand, whereas those in `sound` are stored in capitals: `success`
 * gives the key `com_sounds_success` and the word `SUCCESS`. The keys `button` and `stickAxis`
 * exist in both lines' objects with different contents, here four axes instead of two, and
 * `controllerRows` takes its choices under exactly these names.
 */
export const flennOptions = {
  moveDirection: [[forward, 'forward'], right, left, [reverse, 'reverse']],
  turnDirection: [right, left],
  climb: [
    ['com_options_motor_direction_up', 'up'],
    ['com_options_motor_direction_down', 'down'],
  ],
  distanceUnits: [
    ['com_options_mm', 'mm'],
    ['com_options_distance_units_inches', 'inches'],
  ],
  axis: ['x', 'y', 'z'],
  pointOfView: [
    ['flenn_options_pov_drone', 'drone_view'],
    ['flenn_options_pov_pilot', 'pilot_view'],
  ],
  movement: ['precision', 'balanced', 'performance'].map((name) => [`com_options_${name}`, name] as const),
  state: [
    ['com_state_type_off', 'MOTOR_OFF'],
    ['com_state_type_calibration', 'CALIBRATION'],
    ['com_state_type_motor_start', 'MOTOR_START'],
    ['com_state_type_flight_ready', 'FLIGHT_READY'],
    ['com_state_type_flight', 'FLIGHT'],
  ],
  range: [
    ['flenn_options_direction_forward_range', 'FORWARD_RANGE'],
    ['flenn_options_direction_downward_range', 'DOWNWARD_RANGE'],
  ],
  camera: [
    ['flenn_options_direction_forward_range', 'FORWARD_CAMERA'],
    ['flenn_options_direction_downward_range', 'DOWNWARD_CAMERA'],
  ],
  detection: [
    ['com_options_vision_all_tags', 'ALL_TAGS'],
    ['flenn_options_vision_hoop', 'HOOP'],
    ['flenn_options_vision_landing_pad', 'LANDING_PAD'],
    ['flenn_options_vision_payload', 'PAYLOAD'],
    ['com_options_vision_everything', 'ALL_VISION'],
  ],
  payload: [
    ['flenn_options_payload_grab', 'grab'],
    ['flenn_options_payload_release', 'release'],
  ],
  recording: [
    ['flenn_options_recording_start', 'start'],
    ['flenn_options_recording_stop', 'stop'],
  ],
  button: ['A', 'B', 'C', 'D'],
  stickAxis: ['1', '2', '3', '4'],
  sound: words('success fault sensing detected obstacle looping complete pause resume send receive').map(
    (name) => [`com_sounds_${name}`, name.toUpperCase()] as const,
  ),
} as const satisfies Record<string, readonly Choice[]>;
