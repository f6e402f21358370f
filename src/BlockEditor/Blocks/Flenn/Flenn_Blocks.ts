/** The whole block set of the drone. */
import { words } from '@pelmora/basics';
import type { BlockSet } from '../../../lines/types';
import { variablesPrefixOf } from '../aliases';
import { flennOptions, sharedOptions } from '../CameraRobots/options';
import {
  colorNames,
  controllerRows,
  numbers,
  playNoteRow,
  screenRows,
  withSighting,
} from '../CameraRobots/twins';
import { createCommonBlocks } from '../Common/Common_Blocks';
import { setVariableHooks } from '../Common/variableHooks';
import { choice, defineBlocks, dontWaitToggle, dropdown, listOf, numberInput, row } from '../defineBlocks';
import {
  climbOptions,
  coordinatesUnits,
  distanceUnits,
  getDataOptions,
  getImageSlotOptions,
  getSoundSlotOptions,
  moveDirection,
  movementOptions,
  povOptions,
  rangeDirection,
  stateTypes,
  turnDirection,
  videoDirection,
} from './Flenn_Dropdown';
import { flennToolbox } from './Flenn_Toolbox';

const { statement, number, boolean } = row;
const units = dropdown('UNITS', distanceUnits);
/**
 * The fields way, side and upOrDown all store under DIRECTION but offer different options, so a
 * row can take only one of them.
 */
const way = dropdown('DIRECTION', moveDirection);
const side = dropdown('DIRECTION', turnDirection);
const upOrDown = dropdown('DIRECTION', climbOptions);
const axis = dropdown('AXIS', coordinatesUnits);
const camera = dropdown('CAMERA', videoDirection);
/**
 * The getter is handed to listOf uncalled, so the options are not read on this line.
 */
const kind = dropdown('SIGNATURE', listOf(getDataOptions));
/**
 * The usual tail of a movement with a length. Spread into climb_for, it gives DIRECTION, DISTANCE,
 * the units and the toggle, in that order.
 */
const distance = [numberInput('DISTANCE'), units, dontWaitToggle];

/**
 * Each word becomes a yes-or-no block without fields: "hovering" gives flenn_motion_hovering. A
 * new question needs only a word here, but the word becomes part of the block type, so changing
 * one renames a block.
 */
const flightQuestions = words(
  'safe_mode climb_active move_active turn_active hovering taking_off landing landed',
);

/**
 * Defines everything that moves the drone or asks about its flight, including the macro and module
 * blocks, whose type names do not start with flenn_motion.
 */
function createMotionBlocks(): void {
  // Collected in a list first so that one style can be put on all of them below. The three
  // velocity rows come from a word each: "climb" gives flenn_motion_set_climb_velocity. In
  // move_at_for the angle is under DEGREES, because the shared tail already takes DISTANCE.
  const rows = [
    statement('flenn_motion_takeoff', numberInput('HEIGHT'), units, dontWaitToggle),
    statement('flenn_motion_land', dontWaitToggle),
    statement('flenn_motion_hover'),
    statement('flenn_motion_climb', upOrDown),
    statement('flenn_motion_climb_for', upOrDown, ...distance),
    statement('flenn_motion_climb_to_altitude', ...distance),
    statement('flenn_motion_move', way),
    // Projects store this angle under DISTANCE.
    statement('flenn_motion_move_at', numberInput('DISTANCE')),
    statement('flenn_motion_move_for', way, ...distance),
    statement('flenn_motion_move_at_for', numberInput('DEGREES'), ...distance),
    statement('flenn_motion_move_to', ...numbers('X', 'Y', 'Z'), units, dontWaitToggle),
    statement('flenn_motion_turn', side),
    statement('flenn_motion_turn_for', side, numberInput('DEGREES'), dontWaitToggle),
    statement('flenn_motion_turn_to_heading', numberInput('HEADING'), dontWaitToggle),
    statement('flenn_motion_move_with_controller'),
    statement('flenn_motion_set_steering', dropdown('POV', povOptions)),
    statement('flenn_motion_set_movement', dropdown('MOVEMENT', movementOptions)),
    ...['climb', 'move', 'turn'].map((motion) =>
      statement(`flenn_motion_set_${motion}_velocity`, numberInput('PERCENT')),
    ),
    statement('flenn_motion_set_max_z_height', numberInput('Z_HEIGHT'), units),
    boolean('flenn_motion_flight_state', dropdown('STATE', stateTypes)),
    number('flenn_motion_position', axis, units),
    number('flenn_motion_get_max_z_height', units),
    statement('flenn_motion_set_xyz_position', axis, numberInput('VALUE'), units),
    ...flightQuestions.map((question) => boolean(`flenn_motion_${question}`)),
    withSighting(statement('flenn_macro_turn_to', side, numberInput('AprilTagID'))),
    statement('flenn_module_module_object', choice('ACTION', flennOptions.payload)),
  ];
  // The style is written after the spread, so it also replaces one that a helper such as
  // withSighting may have set.
  defineBlocks(
    'motion',
    rows.map((each) => ({ ...each, style: 'movement_blocks' })),
  );
}

/**
 * Defines the camera commands and the vision data blocks. Only the second group goes through
 * withSighting, as the turn_to macro does in the motion blocks, so a new block that works on
 * vision data belongs in the inner list.
 */
function createVisionBlocks(): void {
  defineBlocks('vision', [
    statement('flenn_camera_take_picture', camera),
    statement('flenn_camera_recording', choice('ACTION', flennOptions.recording), camera),
    statement('flenn_camera_show', camera),
    ...[
      statement('flenn_vision_get_data', kind, camera),
      statement('flenn_vision_set_vision_object', numberInput('INDEX')),
      boolean('flenn_vision_object_exists'),
      boolean('flenn_vision_object_type', kind),
      boolean('flenn_vision_apriltag_id', numberInput('ID')),
      number('flenn_vision_object_count'),
    ].map(withSighting),
  ]);
}

/**
 * Fills two categories, sensing and controller. The two flenn_logic timer blocks are registered
 * under sensing in spite of their names.
 */
function createSensingBlocks(): void {
  defineBlocks('sensing', [
    number('flenn_battery_get_battery_level'),
    number('flenn_range_distance', dropdown('DIRECTION', rangeDirection), units),
    number('flenn_inertial_get_heading'),
    number('flenn_inertial_orientation', choice('AXIS', sharedOptions.principalAxis)),
    statement('flenn_logic_reset'),
    number('flenn_logic_get_time'),
  ]);
  // The controller rows come from a shared helper that needs the prefix for the type names and
  // this robot's own options.
  defineBlocks('controller', controllerRows('flenn', flennOptions));
}

/**
 * Adds the drone's own rows to the shared screen rows. The image list is passed in because the
 * slots come from this robot's getter.
 */
function createScreenBlocks(): void {
  defineBlocks('screen', [
    ...screenRows('flenn', dropdown('IMAGE', listOf(getImageSlotOptions))),
    statement('flenn_screen_next_row'),
    number('flenn_screen_get_row'),
    number('flenn_screen_get_column'),
    statement('flenn_screen_clear_screen'),
    statement('flenn_screen_wait_for_render'),
    statement('flenn_screen_set_text_fill_color', dropdown('COLOR', colorNames)),
  ]);
}

/**
 * Defines the sound blocks. The two play blocks both store their choice under SOUND, but one
 * offers a fixed list and the other the sound slots, so a stored value has meaning only together
 * with its block type. The volume reading starts with flenn_sound and not flenn_sounds, and code
 * that names it must match that spelling.
 */
function createSoundBlocks(): void {
  defineBlocks('sound', [
    statement('flenn_sounds_play', choice('SOUND', flennOptions.sound), dontWaitToggle),
    statement('flenn_sounds_play_file', dropdown('SOUND', listOf(getSoundSlotOptions)), dontWaitToggle),
    playNoteRow('flenn'),
    statement('flenn_sounds_stop'),
    boolean('flenn_sounds_active'),
    statement('flenn_sounds_set_mic_mute'),
    boolean('flenn_sounds_mic_muted'),
    statement('flenn_sounds_set_headset_volume', numberInput('VOLUME')),
    number('flenn_sound_headset_volume'),
  ]);
}

/** Registers every type and the variable hooks. Done again, it replaces them. */
export function createFlennBlocks(): void {
  // Takes no options here, and the variable hooks are set by the next call.
  createCommonBlocks('flenn');
  setVariableHooks(variablesPrefixOf('flenn'));
  createMotionBlocks();
  createVisionBlocks();
  createSensingBlocks();
  createScreenBlocks();
  createSoundBlocks();
}

/**
 * As with the Dibbit, both functions are passed uncalled, so the blocks are registered only when
 * create runs.
 */
export const blockSet: BlockSet = { create: createFlennBlocks, toolbox: flennToolbox };
