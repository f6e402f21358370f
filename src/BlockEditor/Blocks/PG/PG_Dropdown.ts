/** The drop-downs of the playground's own blocks. */
import { appState } from '../../../AppInfo';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import { dropdownOf, listOf, naming } from '../defineBlocks';
import { type Choice, options } from '../options';

/**
 * Pairs a text key with the stored word: `keyed('pg_pen_', 'down up')` gives `['pg_pen_down',
 * 'down']` and `['pg_pen_up', 'up']`. An empty prefix makes the key and the word the same. Blanks
 * at either end of `words` would add an empty choice.
 */
const keyed = (prefix: string, words: string): Choice[] =>
  words.split(/\s+/).map((word) => [`${prefix}${word}`, word]);

/**
 * The options are wrapped in a function because the robot's devices are not fixed when this module
 * loads.
 */
const devices = (type: string) =>
  naming(
    'device',
    listOf(() => PG_ConfigData.getListOptionsForType(type)),
  );

/**
 * The model may be null, which `driveUnits` treats like any model other than `lumoraDibbit`.
 */
const getRobotModel = (): string | null => appState.getAppState().robotModel;

const steps: Choice[] = [
  ['com_options_distance_units_steps', 'steps'],
  ['com_options_mm', 'mm'],
];

/**
 * Entries written as `dropdownOf(...)` fix their choices at load, while those that take a `name`
 * build them on each call. `turnDirection` copies the shared options before reversing, since
 * `reverse()` works in place and would turn the order round for their other users.
 */
export const PG_Dropdown = {
  rotationUnits: dropdownOf(options.rotationUnits),
  // Asks for the model on each call, so the units follow a change of robot. `lumoraDibbit` gets
  // steps and mm in place of the common distance units.
  driveUnits: (name: string) =>
    dropdownOf(getRobotModel() === 'lumoraDibbit' ? steps : options.distanceUnits)(name),
  // `slice(0, undefined)` keeps the whole list, and `slice(0, 1)` only its first direction.
  spinDirection: (name: string, forwardOnly = false) =>
    dropdownOf(options.driveDirection.slice(0, forwardOnly ? 1 : undefined))(name),
  driveUntilUnits: dropdownOf(keyed('com_options_obstacle_', 'object crash')),
  turnDirection: dropdownOf([...options.turnDirection].reverse()),
  velocityUnits: dropdownOf([{ sign: '%', value: 'pct' }]),
  distanceUnits: dropdownOf(options.distanceUnits),
  locationPos: dropdownOf(['X', 'Y']),

  colors: dropdownOf(keyed('com_colors_', 'red green off')),
  touchledList: dropdownOf(
    `none red green blue yellow orange purple white red_violet violet blue_violet blue_green yellow_green
    yellow_orange red_orange`
      .split(/\s+/)
      .map((color) => [`com_colors_${color}`, color.toUpperCase()]),
  ),
  sensingColors: dropdownOf(keyed('com_colors_', 'red green blue none')),
  rgbList: dropdownOf(keyed('com_colors_', 'red green blue')),
  penColors: dropdownOf(keyed('com_colors_', 'black red green blue')),
  penWidths: dropdownOf(keyed('com_width_', 'extra_thin thin medium wide extra_wide')),
  penPositions: dropdownOf(keyed('pg_pen_', 'down up')),
  magnetStates: dropdownOf(keyed('pg_magnet_', 'boost drop')),
  sounds: dropdownOf([...keyed('com_sounds_', 'honk doorbell crash'), ...keyed('pg_sounds_', 'chime tada')]),
  eyeEvents: dropdownOf(keyed('com_options_optical_', 'detects loses')),

  foodActions: dropdownOf(keyed('actions_', 'pickup drop use')),
  // The flags widen a base of three: `(name, false)` gives minerals, enemy and base, the defaults
  // add obstacle and hazard for five, and `(name, true, true)` makes six with dustrun.
  seeables: (name: string, includeLarge = true, includeDustrun = false) =>
    dropdownOf([
      ...keyed('', 'minerals enemy base'),
      ...(includeLarge ? keyed('', 'obstacle hazard') : []),
      ...(includeDustrun ? keyed('', 'dustrun') : []),
    ])(name),
  smellables: dropdownOf(keyed('', 'minerals enemy')),
  homeDataOptions: dropdownOf([
    ['direction', 'angle'],
    ['distance', 'distance'],
    ['x_location', 'x'],
    ['y_location', 'y'],
  ]),

  bumperList: devices('bumper'),
  enhancedDistanceSensors: devices('distance'),
  opticalSensorList: devices('optical'),
  aiVisionSensorList: devices('aivision'),
  objectProperties: dropdownOf(keyed('com_vision_', 'width height centerX centerY originX originY')),
};

/** The game elements of each season with a camera: the block that asks for them, and their labels and stored words. */
export const gameElementTests = {
  rendal25: {
    type: 'pg_sensing_aivision_game_element_is_rings',
    elements: ['MobileGoal', 'RedRing', 'BlueRing'],
  },
  minster26: {
    type: 'pg_sensing_aivision_game_element_is_pins',
    elements: ['Beam', 'Blue Pin', 'Red Pin', 'Orange Pin'],
  },
  rendal26: { type: 'pg_sensing_aivision_game_element_is_blocks', elements: ['BlueBlock', 'RedBlock'] },
};
