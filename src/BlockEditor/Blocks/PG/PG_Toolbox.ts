/** The palette of each playground robot. A robot is offered what its devices can do. */

import { words } from '@pelmora/basics';
import { VirtualRCManager } from '@pelmora/robot-config';
import type { TextKey } from '../../../textKeys';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import { printing } from '../Common/commonSections';
import { mixedModeCategory } from '../Common/mixedModeBlocks';
import { category, filled, when } from '../Controllers/categories';
import { toolboxPieces } from '../Controllers/toolboxPieces';
import { virtualCategories as keldaCategories } from '../Kelda/Kelda_Toolbox';
import { aNumber, type Category, type Entry, SEPARATOR, toolboxText } from '../toolbox';
import { gameElementTests } from './PG_Dropdown';
import { inks } from './PG_Looks';
import { logicGroup } from './StandardBlocks';

/**
 * Only the function is taken at load. The devices are looked up when a builder calls it, so the
 * palette follows the current robot.
 */
const has = PG_ConfigData.hasDeviceOfType;
/**
 * `input` must be the input's name in the block's definition:
 * `withNumber('pg_drivetrain_turn_for', 'AMOUNT', 90)` fills the `AMOUNT` that
 * `createDrivetrainBlocks` declares.
 */
const withNumber = (block: string, input: string, number: number): Entry => ({
  block,
  values: { [input]: aNumber(number) },
});
/**
 * `value` should be one of `inks`, because those strings are the stored values of the `pg_colour`
 * menu.
 */
const aColor = (value: string) => ({ type: 'pg_colour', field: 'COLOR', value });
const sensing = (...actions: string[]) => actions.map((action) => `pg_sensing_${action}`);
/**
 * Takes groups of entries and joins them by one level, so the result of `when` can be passed as it
 * is. `style` comes without its ending: `pen` becomes `pen_category`.
 */
const named = (name: TextKey, id: string, style: string, ...parts: Entry[][]): Category => ({
  name,
  id,
  style: `${style}_category`,
  entries: parts.flat(),
});

/**
 * `toObjects` swaps the drive-until block for the go, turn and drive to-object blocks. `isSimple`
 * drops both rotation blocks, the timeout and the rotation value. `distance` is a bare number
 * whose meaning depends on the unit menu, so the robot whose menu begins with steps passes 1
 * instead of 200.
 */
const drivetrain = ({ distance = 200, isSimple = false, toObjects = false } = {}) =>
  category.drivetrain([
    withNumber('pg_drivetrain_drive_for', 'AMOUNT', distance),
    withNumber('pg_drivetrain_turn_for', 'AMOUNT', 90),
    withNumber('pg_drivetrain_turn_to_heading', 'HEADING', 90),
    ...when(!isSimple, [withNumber('pg_drivetrain_turn_to_rotation', 'ROTATION', 90)]),
    ...when(
      toObjects,
      ['go', 'turn', 'drive'].map((action) => `pg_drivetrain_${action}_to_object`),
    ),
    ...when(!toObjects, ['pg_drivetrain_drive_until']),
    SEPARATOR,
    ...words('pg_drivetrain_drive pg_drivetrain_turn pg_drivetrain_stop_driving'),
    { label: 'sub_category_settings' },
    withNumber('pg_drivetrain_set_drive_velocity', 'VELOCITY', 50),
    withNumber('pg_drivetrain_set_turn_velocity', 'VELOCITY', 50),
    withNumber('pg_drivetrain_set_drive_heading', 'HEADING', 0),
    ...when(!isSimple, [
      withNumber('pg_drivetrain_set_drive_rotation', 'HEADING', 0),
      withNumber('pg_drivetrain_set_drive_timeout', 'TIMEOUT', 5),
    ]),
    { label: 'sub_category_values' },
    ...sensing('drive_is_done', 'drive_is_moving', 'drive_heading'),
    ...when(!isSimple, sensing('drive_rotation')),
  ]);

/**
 * Either of two device types brings the same block. With neither, the category has no entries and
 * is left for `filled` to deal with.
 */
const magnet = () =>
  named(
    'Magnet',
    'magnet',
    'magnet',
    when(has('electromagnet') || has('magnet'), ['pg_magnet_set_magnet_state']),
  );

/**
 * The pen device decides whether there is anything at all, and `hasAllColors` adds the two blocks
 * that take a `Colour` input. The `medium` given for the width is a stored word from `penWidths`.
 */
const pen = (hasAllColors = false) =>
  named(
    'Pen',
    'looks',
    'pen',
    when(
      has('pen'),
      [
        'pg_looks_move_pen',
        'pg_looks_set_pen_color',
        { block: 'pg_looks_set_pen_width', fields: { WIDTH: 'medium' } },
      ],
      when(hasAllColors, [
        { block: 'pg_looks_set_pen_color_plus', values: { COLOR: aColor(inks.purple) } },
        { block: 'pg_looks_fill_color_plus', values: { COLOR: aColor(inks.yellow) } },
      ]),
    ),
  );

const sound = () => category.sound(['pg_sounds_play_sound']);

/**
 * The `kelda_looks_..._virtual` types named here are the ones `createLooksBlocks` registers with
 * the playground's own wording.
 */
const output = () =>
  category.console([
    printing('kelda_looks_print_virtual'),
    ...words('kelda_looks_next_row_virtual kelda_looks_clear_all_rows_virtual'),
    SEPARATOR,
    ...words('pg_looks_set_print_color kelda_looks_set_print_precision_virtual'),
  ]);

/**
 * Each section depends on its own device, label included, so no heading is left standing over
 * nothing. `hasAllSensors` matters only with an optical sensor: it adds the RGB value and the
 * two-colour test, which starts with black and gray as its two colours.
 */
const sensors = (hasAllSensors = false) =>
  category.sensing(
    when(has('datasensor'), [
      { label: 'sensing_sub_category_data' },
      ...['collect_data', 'station_connected', 'station_type', 'data_count'].map(
        (each) => `pg_sensing_data_sensor_${each}`,
      ),
      withNumber('pg_sensing_data_sensor_data_point', 'VALUE', 1),
    ]),
    when(has('bumper'), [
      { label: 'sub_category_bumper_sensing' },
      'pg_sensing_bumper',
      'pg_events_when_bumper',
    ]),
    when(
      has('distance'),
      [{ label: 'sensing_sub_category_distance' }],
      sensing('distance_found', 'distance_distance'),
    ),
    when(
      has('optical'),
      [
        { label: 'sensing_sub_category_eye' },
        ...sensing('optical_near_object', 'optical_color', 'optical_brightness'),
      ],
      when(hasAllSensors, sensing('optical_rgb_plus'), [
        {
          block: 'pg_sensing_optical_color_plus',
          values: { COLOR1: aColor(inks.black), COLOR2: aColor(inks.gray) },
        },
      ]),
      ['pg_events_optical_detect_object'],
    ),
    when(
      has('location'),
      [{ label: 'sensing_sub_category_location' }],
      sensing('position', 'position_angle'),
    ),
  );

/**
 * The model must equal a key of `gameElementTests`, so `rendal25` gets the rings test, and a model
 * without an entry gets an empty category. A `Map` holds only the listed seasons, while indexing
 * the object with an arbitrary string could also reach inherited names.
 */
function aiVision(model: string): Category {
  const test = new Map(Object.entries(gameElementTests)).get(model);
  const camera = (...actions: string[]) => sensing(...actions.map((action) => `aivision_${action}`));
  return category.aiVision(
    test
      ? [
          ...camera('snapshot', 'object_exists', 'object_count'),
          SEPARATOR,
          withNumber('pg_sensing_aivision_set_vision_object_index', 'VALUE', 1),
          ...camera('object'),
          test.type,
        ]
      : [],
  );
}

/**
 * Also the fallback for a model that no pattern in `builders` matches. The two enhanced models get
 * the extra pen colours and optical blocks through the same flag.
 */
function createLumoraToolbox(model: string): Category[] {
  const isEnhanced = model === 'lumoraEnh' || model === 'lumoraAdv';
  return [drivetrain(), magnet(), pen(isEnhanced), sound(), sensors(isEnhanced), output(), ...logicGroup()];
}

/**
 * `sensors().entries` takes the device blocks out of their category and joins them to the smell
 * and home values, so the palette has one sensing category instead of two.
 */
const createDustrunToolbox = (): Category[] => [
  drivetrain({ toObjects: true }),
  named('category_actions', 'actions', 'actions', [
    ...words('pg_actions_interact_with_minerals pg_actions_interact_with_enemy'),
    withNumber('pg_actions_standby', 'AMOUNT', 50),
    SEPARATOR,
    ...words('pg_events_when_under_attack pg_events_when_level_up'),
    { label: 'sub_category_around' },
    ...sensing('ai_smells', 'ai_sees', 'ai_sees_direction', 'ai_sees_distance', 'ai_sees_location'),
    ...sensing('under_attack', 'enemy_level', 'enemy_charge'),
    { label: 'sub_category_values' },
    ...sensing(
      'robot_battery_capacity',
      'robot_minerals_stored',
      'robot_carry_capacity',
      'robot_level',
      'robot_exp',
    ),
  ]),
  category.sensing(
    sensing('ai_smells_direction', 'home_direction', 'home_distance', 'home_location'),
    sensors().entries,
  ),
  output(),
  ...logicGroup(),
];

/**
 * A distance of 1 suits the steps that `driveUnits` lists first for this model.
 */
const createLumoraDibbitToolbox = (): Category[] => [
  drivetrain({ distance: 1, isSimple: true }),
  ...[pen(), sound(), sensors(), output(), ...logicGroup()],
];

const lumoraPelloToolbox = (): Category[] => [
  drivetrain({ isSimple: true }),
  ...[magnet(), sound(), sensors(), output(), ...logicGroup('dibbit')],
];

/**
 * Borrows Mibo's virtual pieces without asking which devices exist, so motors, bumper, distance
 * and optical blocks are always offered here. Only the camera part depends on the model.
 */
function createMinsterToolbox(model: string): Category[] {
  const mibo = toolboxPieces('mibo', 'Mibo');
  return [
    category.drivetrain(mibo.drivetrain({ hasGyro: true, isVirtual: true })),
    category.motion(mibo.motors({ isVirtual: true })),
    category.sensing(
      mibo.bumperSensingTallyrun(),
      mibo.distanceSensorSensingTallyrun(),
      mibo.opticalSensingTallyrun(),
      [{ label: 'sensing_sub_category_location' }, ...sensing('position', 'position_angle')],
    ),
    ...[aiVision(model), output(), ...logicGroup()],
  ];
}

/** Kelda's own palette for a virtual robot, with the season's camera, and printing where the other playgrounds have it. */
function createHalvardToolbox(model: string): Category[] {
  // `filter` returns a new array, so the `splice` below leaves the list that `keldaCategories`
  // returned as it was. The screen category goes because `output()` supplies the printing blocks.
  const kelda = keldaCategories().filter(({ id }) => id !== 'screen');
  // Camera and console land right after sensing: with sensing at index 1, they go in at 2 and 3.
  // Without a sensing category `findIndex` gives -1, and the two would go to the front.
  kelda.splice(kelda.findIndex(({ id }) => id === 'sensing') + 1, 0, aiVision(model), output());
  return kelda;
}

/**
 * The first match wins. The patterns ending in `$` accept one exact name, and the others accept
 * any model that starts with the word, so `minster26` and `rendal25` need no row of their own. A
 * new pattern that overlaps an earlier one must be placed before it.
 */
const builders: [models: RegExp, build: (model: string) => Category[]][] = [
  [/^dustrun$/, createDustrunToolbox],
  [/^lumoraDibbit$/, createLumoraDibbitToolbox],
  [/^lumoraPello$/, lumoraPelloToolbox],
  [/^minster/, createMinsterToolbox],
  [/^(halvard|rendal)/, createHalvardToolbox],
];

/** Those of the current robot model. */
function playgroundCategories(): Category[] {
  const model = VirtualRCManager.getCurrentModel();
  // With no match `find` gives `undefined`, and `?.[1]` passes that on to the fallback.
  // `lumoraEnh` takes this path, while `lumoraDibbit` has a row of its own.
  const build = builders.find(([models]) => models.test(model))?.[1] ?? createLumoraToolbox;
  return filled(build(model));
}

/**
 * The mixed-mode categories are added after `filled` has run, so it sees only the playground's
 * own.
 */
export const createToolbox = (): string => toolboxText([...playgroundCategories(), ...mixedModeCategory()]);
