/*
 * Defines the playground's sensing blocks in groups: devices, the dustrun robot's surroundings,
 * the camera and the data sensor. Each group builds its drop-downs once and shares them between
 * rows, which then go to `defineBlocks`. Camera and data sensor rows pass through `unboxed` on the
 * way, and the camera rows also carry the variables that hold the last snapshot.
 */
import { styled } from '../Controllers/controllerSet';
import {
  type Argument,
  type BlockRow,
  choice,
  defineBlocks,
  dropdown,
  numberInput,
  row,
  value,
} from '../defineBlocks';
import type { DeveloperVariable } from '../developerVariables';
import { gameElementTests, PG_Dropdown as lists } from './PG_Dropdown';

/**
 * The watched kinds go by the short names `number` and `boolean`, so each value block below can be
 * watched unless its row says otherwise.
 */
const { statement, watchedNumber: number, watchedBoolean: boolean } = row;

/** Can be watched, but has no check box in the palette. */
const unboxed = (each: BlockRow): BlockRow => ({ ...each, checkboxInFlyout: false });

/** What the camera's last snapshot found, and which of these objects the program asks about. */
export const getPGAIVisionIndexVars = (): DeveloperVariable[] => [
  { name: 'ai_objects_index', initValue: '0' },
  { name: 'ai_objects', initValue: 'AiVision.NO_OBJECTS' },
];

/**
 * The timer and drivetrain values are defined here as well. `styled` wraps just the four
 * drivetrain rows, and the spread puts them back into the flat list.
 */
function createDeviceBlocks(): void {
  const distance = dropdown('DISTANCE', lists.enhancedDistanceSensors);
  const eye = dropdown('OPTICAL', lists.opticalSensorList);
  const units = dropdown('UNITS', lists.distanceUnits);
  defineBlocks('sensing', [
    statement('pg_sensing_reset_timer'),
    number('pg_sensing_timer_value'),
    ...styled('drivetrain_sensing_blocks', [
      boolean('pg_sensing_drive_is_done'),
      boolean('pg_sensing_drive_is_moving'),
      number('pg_sensing_drive_heading'),
      number('pg_sensing_drive_rotation'),
    ]),
    boolean('pg_sensing_bumper', dropdown('BUMPER', lists.bumperList)),
    boolean('pg_sensing_distance_found', distance),
    number('pg_sensing_distance_distance', distance, units),
    boolean('pg_sensing_optical_near_object', eye),
    boolean('pg_sensing_optical_color', eye, dropdown('COLORS', lists.sensingColors)),
    boolean('pg_sensing_optical_color_plus', eye, value('COLOR1', 'Colour'), value('COLOR2', 'Colour')),
    number('pg_sensing_optical_rgb_plus', eye, dropdown('RGB', lists.rgbList)),
    number('pg_sensing_optical_brightness', eye),
    number('pg_sensing_position', dropdown('LOCATION', lists.locationPos), units),
    number('pg_sensing_position_angle'),
  ]);
}

function createDustrunBlocks(): void {
  // An argument left out arrives as `undefined`, so the defaults of `seeables` apply. `seen()`
  // offers five objects, `seen(false)` three, and `seen(true, true)` six, with dustrun among them
  // only for the location block.
  const seen = (includeLarge?: boolean, includeDustrun?: boolean): Argument =>
    dropdown('OBJECT', (name) => lists.seeables(name, includeLarge, includeDustrun));
  const smelled = dropdown('OBJECT', lists.smellables);
  const axis = dropdown('AXIS', lists.locationPos);
  const unit = dropdown('UNIT', lists.distanceUnits);
  defineBlocks('actions', [
    boolean('pg_sensing_under_attack'),
    boolean('pg_sensing_ai_smells', smelled),
    boolean('pg_sensing_ai_sees', seen()),
    number('pg_sensing_ai_sees_direction', seen(false)),
    number('pg_sensing_ai_sees_distance', seen(), unit),
    number('pg_sensing_ai_sees_location', seen(true, true), axis, unit),
    ...['battery_capacity', 'minerals_stored', 'level', 'exp', 'carry_capacity'].map((each) =>
      number(`pg_sensing_robot_${each}`),
    ),
    number('pg_sensing_enemy_level'),
    number('pg_sensing_enemy_charge'),
  ]);
  // Smell direction and the home values are registered under `sensing`, apart from the other smell
  // and sight blocks under `actions`. The palette divides them the same way.
  defineBlocks('sensing', [
    number('pg_sensing_ai_smells_direction', smelled),
    number('pg_sensing_home_direction'),
    number('pg_sensing_home_distance', unit),
    number('pg_sensing_home_location', axis, unit),
  ]);
}

/**
 * The camera argument is shared by each row, and the element tests are made from
 * `gameElementTests`, so a new season needs an entry there and no new row here.
 */
function createAIVisionBlocks(): void {
  const camera = dropdown('AIVision', lists.aiVisionSensorList);
  // One block type per season, all with the same text. The label keeps its space and the stored
  // word loses it: `Blue Pin` is stored as `BluePin`. `replace` with a string removes only the
  // first space, so a label of three words would keep one.
  const elementTests = Object.values(gameElementTests).map(({ type, elements }) => ({
    ...boolean(
      type,
      camera,
      choice(
        'OBJECT',
        elements.map((sign) => ({ sign, value: sign.replace(' ', '') })),
      ),
    ),
    textKey: 'pg_sensing_aivision_game_element_is',
  }));
  const rows = [
    statement('pg_sensing_aivision_snapshot', choice('', ['AI Classifications']), camera),
    ...elementTests,
    number('pg_sensing_aivision_object_count', camera),
    boolean('pg_sensing_aivision_object_exists', camera),
    number('pg_sensing_aivision_object', camera, dropdown('PROPERTY', lists.objectProperties)),
    statement('pg_sensing_aivision_set_vision_object_index', camera, numberInput('VALUE')),
  ];
  // `unboxed` must come after the rows are made, since its spread overrides their check box
  // setting. `getPGAIVisionIndexVars` is handed over uncalled, and its two variables are attached
  // to each camera block, the snapshot statement included.
  defineBlocks(
    'sensing',
    styled('ai_vision_blocks', rows).map((each) => ({
      ...unboxed(each),
      developerVariables: getPGAIVisionIndexVars,
    })),
  );
}

/**
 * The data sensor rows have no function of their own. They go through `unboxed` too, where it
 * makes no difference to the order in which they are defined.
 */
export function createSensingBlocks(): void {
  createDeviceBlocks();
  createDustrunBlocks();
  createAIVisionBlocks();
  defineBlocks(
    'sensing',
    [
      statement('pg_sensing_data_sensor_collect_data'),
      boolean('pg_sensing_data_sensor_station_connected'),
      number('pg_sensing_data_sensor_data_count'),
      number('pg_sensing_data_sensor_station_type'),
      number('pg_sensing_data_sensor_data_point', numberInput('VALUE')),
    ].map(unboxed),
  );
}
