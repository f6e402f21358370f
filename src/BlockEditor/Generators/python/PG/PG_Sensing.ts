/** The playground's sensing blocks. */
import { BlockEditor } from '../../../BlockEditorAccess';
import { gameElementTests } from '../../../Blocks/PG/PG_Dropdown';
import { defineGenerators, field, type Slots, statement, upperCase, value } from '../../rows';
import { seenValue, wholeNumber } from '../values';
import {
  colorInput,
  distanceUnit,
  getPythonBumper,
  getPythonCamera,
  getPythonDistance,
  getPythonEye,
  onlyDevice,
} from './PG_Helpers';

/**
 * Puts `pg_sensing_` before the type, so `bumper` stands for `pg_sensing_bumper`. The strength
 * `MEMBER` suits the calls and index readings that these templates end in.
 */
const reading = (type: string, template: string, slots: Slots = {}) =>
  value(`pg_sensing_${type}`, template, 'MEMBER', slots);

/**
 * Distance and optical sensors are chosen in the block's own field, while the location sensor is
 * the first one the robot has. Either way the name is looked up for each block, and a device that
 * is missing makes it throw instead of leaving a wrong name in the program.
 */
function deviceRows() {
  const DISTANCE = field(getPythonDistance);
  const OPTICAL = field(getPythonEye);
  const location = onlyDevice('location');
  return [
    statement(['pg_sensing_reset_timer', 'dibbit_sensing_reset_timer'], 'brain.timer.clear(){comment}'),
    value(['pg_sensing_timer_value', 'dibbit_sensing_timer_value'], 'brain.timer.time(SECONDS)', 'MEMBER'),
    reading('drive_is_done', 'drivetrain.is_done()'),
    reading('drive_is_moving', 'drivetrain.is_moving()'),
    reading('drive_heading', 'drivetrain.heading(DEGREES)'),
    reading('drive_rotation', 'drivetrain.rotation(DEGREES)'),
    reading('bumper', '{BUMPER}.pressing()', { BUMPER: field(getPythonBumper) }),
    reading('distance_found', '{DISTANCE}.found_object()', { DISTANCE }),
    reading('distance_distance', '{DISTANCE}.get_distance({UNITS})', { DISTANCE, UNITS: distanceUnit }),
    reading('optical_near_object', '{OPTICAL}.near_object()', { OPTICAL }),
    reading('optical_color', '{OPTICAL}.detect({COLORS})', { OPTICAL, COLORS: upperCase }),
    reading('optical_color_plus', '{OPTICAL}.detect_between({COLOR1}, {COLOR2})', {
      OPTICAL,
      COLOR1: colorInput,
      COLOR2: colorInput,
    }),
    reading('optical_rgb_plus', '{OPTICAL}.rgb_value_of({RGB})', { OPTICAL, RGB: upperCase }),
    reading('optical_brightness', '{OPTICAL}.brightness(PERCENT)', { OPTICAL }),
    reading('position', '{location}.position({LOCATION}, {UNITS})', { location, UNITS: distanceUnit }),
    reading('position_angle', '{location}.position_angle(DEGREES)', { location }),
  ];
}

/**
 * The keys are block types without their beginning, the values are calls on the robot's `ai`
 * device. The `home` rows use the same methods as those that see an object, with the constant
 * `BASE` in the object's place.
 */
const dustrunCalls = {
  under_attack: 'under_attack()',
  ai_smells: 'smells({OBJECT})',
  ai_sees: 'sees({OBJECT})',
  ai_smells_direction: 'smell_direction({OBJECT})',
  ai_sees_direction: 'angle({OBJECT})',
  ai_sees_distance: 'get_distance({OBJECT}, {UNIT})',
  ai_sees_location: 'location({OBJECT}, {AXIS}, {UNIT})',
  home_direction: 'angle(BASE)',
  home_distance: 'get_distance(BASE, {UNIT})',
  home_location: 'location(BASE, {AXIS}, {UNIT})',
  robot_battery_capacity: 'battery()',
  robot_minerals_stored: 'minerals_stored()',
  robot_level: 'level()',
  robot_exp: 'exp()',
  robot_carry_capacity: 'storage_capacity()',
  enemy_level: 'enemy_level()',
  enemy_charge: 'enemy_radiation()',
};

/**
 * All rows get the same slots, whether their call mentions them or not. A new call can therefore
 * use `{OBJECT}`, `{AXIS}` or `{UNIT}` without further work, but another name needs a slot here.
 * `ai_sees_distance` becomes `{dustrun}.get_distance({OBJECT}, {UNIT})`.
 */
const dustrunRows = () =>
  Object.entries(dustrunCalls).map(([type, call]) =>
    reading(type, `{dustrun}.${call}`, {
      dustrun: onlyDevice('ai'),
      OBJECT: upperCase,
      AXIS: upperCase,
      UNIT: distanceUnit,
    }),
  );

/**
 * These blocks work together through two variables of the finished program. A snapshot fills
 * `ai_objects`, and the index block sets `ai_objects_index`, turning place 1 into 0. The readings
 * of one object use both, while count and existence need only the list, so they describe the last
 * snapshot and not what the camera sees now.
 */
function cameraRows() {
  const camera = { AIVision: field(getPythonCamera) };
  // An underscore goes in wherever a small letter stands right before a capital, and then all is
  // put in capitals: `blueBall` turns into `BLUE_BALL`. The capital is only looked at, not
  // consumed, so it stays.
  const constant = field((element) => element.replace(/[a-z](?=[A-Z])/g, '$&_').toUpperCase());
  // One row serves all the element tests listed in the dropdown's table, so a test added there
  // gets its Python without a change here.
  return [
    statement(
      'pg_sensing_aivision_snapshot',
      'ai_objects = {AIVision}.take_snapshot(AiVision.ALL_AIOBJS){comment}',
      camera,
    ),
    value(
      Object.values(gameElementTests).map(({ type }) => type),
      '{seen}(ai_objects, ai_objects_index, "id", None) == GameElements.{OBJECT}',
      'RELATIONAL',
      { OBJECT: constant, seen: seenValue },
    ),
    value('pg_sensing_aivision_object_count', 'len(ai_objects)'),
    value('pg_sensing_aivision_object_exists', 'len(ai_objects) > 0', 'RELATIONAL'),
    reading('aivision_object', '{seen}(ai_objects, ai_objects_index, "{PROPERTY}")', { seen: seenValue }),
    statement('pg_sensing_aivision_set_vision_object_index', 'ai_objects_index = {VALUE} - 1{comment}', {
      VALUE: wholeNumber('1'),
    }),
  ];
}

/**
 * Stored points count from 1 in the block and from 0 in Python: point 3 reads `data_point[3 - 1]`,
 * and an empty socket means the first.
 */
function dataSensorRows() {
  const sensor = onlyDevice('datasensor');
  return [
    statement('pg_sensing_data_sensor_collect_data', '{sensor}.collect_data(){comment}', { sensor }),
    reading('data_sensor_station_connected', '{sensor}.is_station_connected()', { sensor }),
    reading('data_sensor_data_count', '{sensor}.data_count()', { sensor }),
    reading('data_sensor_station_type', '{sensor}.station_type()', { sensor }),
    reading('data_sensor_data_point', '{sensor}.data_point[{VALUE} - 1]', {
      sensor,
      VALUE: wholeNumber('1'),
    }),
  ];
}

/**
 * The lists are joined into one registration, so a new group of rows takes effect only once it is
 * spread in here.
 */
export const definePGSensingBlocksToPython = (): void =>
  defineGenerators(BlockEditor.Python, [
    ...deviceRows(),
    ...dustrunRows(),
    ...cameraRows(),
    ...dataSensorRows(),
  ]);
