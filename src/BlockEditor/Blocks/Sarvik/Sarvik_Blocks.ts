/** The whole block set of the camera robot. */
import { projectManager } from '../../../FileSys/ProjectManager';
import type { BlockSet, NamedThings } from '../../../lines/types';
import { variablesPrefixOf } from '../aliases';
import { sarvikOptions } from '../CameraRobots/options';
import {
  controllerRows,
  eventHat,
  numbers,
  playNoteRow,
  screenRows,
  withSighting,
} from '../CameraRobots/twins';
import { createCommonBlocks } from '../Common/Common_Blocks';
import { setVariableHooks } from '../Common/variableHooks';
import {
  type BlockRow,
  choice,
  defineBlocks,
  dontWaitToggle,
  dropdown,
  listOf,
  naming,
  numberInput,
  row,
  wordsInput,
} from '../defineBlocks';
import {
  actDropDown,
  coordinatesUnits,
  distanceUnits,
  emojiDirection,
  getAIVisionSignatureOptions,
  getAllAIVisionObjectOptions,
  imageNames,
  LEDColorNames,
  principalAxisUnits,
  selectedEmoji,
  selectedLED,
  spinDirection,
  turnDirection,
} from './Sarvik_Dropdown';
import { taughtSignatures } from './Sarvik_Helpers';
import { sarvikToolbox } from './Sarvik_Toolbox';

const { statement, number, boolean, text } = row;
/**
 * The next field is also called DIRECTION but has other choices, so a row can take one of the two,
 * not both.
 */
const way = dropdown('DIRECTION', spinDirection);
const side = dropdown('DIRECTION', turnDirection);
/**
 * Spread into the two blocks that move for a distance. Turning for an amount also calls its input
 * DISTANCE but has no unit field, so it does not use this pair.
 */
const distance = [numberInput('DISTANCE'), dropdown('UNITS', distanceUnits)];

/**
 * Commands go into the 'movement' group. The readings are built separately because they are
 * registered under 'sensing' with a style of their own. The choices of turn_until come from a
 * function, as the tags among them depend on the current project.
 */
function createMotionBlocks(): void {
  defineBlocks('movement', [
    statement('sarvik_motion_move_direction', way),
    statement('sarvik_motion_move_at_angle', numberInput('ANGLE')),
    statement('sarvik_motion_move_direction_for', way, ...distance, dontWaitToggle),
    statement('sarvik_motion_move_at_angle_for', numberInput('ANGLE'), ...distance, dontWaitToggle),
    statement('sarvik_motion_turn_direction', side),
    statement('sarvik_motion_turn_direction_for', side, numberInput('DISTANCE'), dontWaitToggle),
    statement('sarvik_motion_turn_to_heading', numberInput('HEADING'), dontWaitToggle),
    statement('sarvik_motion_move_with_controller'),
    statement('sarvik_motion_stop_all_movement'),
    statement('sarvik_motion_set_move_velocity', numberInput('VELOCITY')),
    statement('sarvik_motion_set_turn_velocity', numberInput('VELOCITY')),
    statement('sarvik_motion_set_robot_position', ...numbers('X', 'Y')),
    withSighting(
      statement('sarvik_macro_turn_until', side, dropdown('OBJECTNAME', listOf(getAllAIVisionObjectOptions))),
    ),
  ]);
  // The last three types are put together from their endings: 'move_active' becomes
  // sarvik_motion_robot_is_move_active. A search for the full type will not lead here, and a
  // changed ending must be changed in the palette as well.
  const readings = [
    // Projects store the coordinate under UNITS, and the unit under DISTANCE.
    number(
      'sarvik_motion_robot_position',
      dropdown('UNITS', coordinatesUnits),
      dropdown('DISTANCE', distanceUnits),
    ),
    ...['move_active', 'turn_active', 'stopped'].map((state) => boolean(`sarvik_motion_robot_is_${state}`)),
  ];
  // Each reading is copied with 'drivetrain_blocks' as its style, although its group is 'sensing'.
  defineBlocks(
    'sensing',
    readings.map((reading) => ({ ...reading, style: 'drivetrain_blocks' })),
  );
}

/**
 * Acceleration, turn rate and orientation all keep their choice in AXIS, but each has its own
 * list. A value that fits one of them need not fit another.
 */
function createInertialBlocks(): void {
  defineBlocks('inertial', [
    number('sarvik_inertial_get_heading'),
    number('sarvik_inertial_get_rotation'),
    number('sarvik_inertial_acceleration', choice('AXIS', sarvikOptions.accelerationAxis)),
    number('sarvik_inertial_turn_rate', choice('AXIS', sarvikOptions.turnRateAxis)),
    number('sarvik_inertial_orientation', dropdown('AXIS', principalAxisUnits)),
    eventHat('sarvik_inertial_when_crashed'),
    statement('sarvik_inertial_set_crash_sensitivity', choice('SENSITIVITY', sarvikOptions.crashSensitivity)),
    statement('sarvik_inertial_reset_heading'),
    statement('sarvik_inertial_reset_rotation'),
  ]);
}

/**
 * The first two rows stay outside the mapped list, so they do not get what withSighting adds. The
 * map also hands withSighting an index and the whole array, so giving that function a second
 * parameter would change what it does here.
 */
function createAIVisionBlocks(): void {
  defineBlocks('ai_vision', [
    statement('sarvik_aivision_show_hide_aivision', choice('DISPLAY', sarvikOptions.display)),
    boolean('sarvik_aivision_robot_has_object', choice('OBJECTNAME', sarvikOptions.heldObject)),
    ...[
      statement(
        'sarvik_aivision_get_data',
        dropdown('SIGNATURE', naming('thing', listOf(getAIVisionSignatureOptions))),
      ),
      statement('sarvik_aivision_set_object_index', numberInput('VALUE')),
      boolean('sarvik_aivision_object_exists'),
      boolean('sarvik_aivision_game_element_is', choice('OBJECTNAME', sarvikOptions.gameElement)),
      boolean('sarvik_aivision_detected_apriltag_is', numberInput('VALUE')),
      number('sarvik_aivision_object_count'),
      number('sarvik_aivision_object', choice('PROPERTY', sarvikOptions.objectProperty)),
    ].map(withSighting),
  ]);
}

/**
 * The shared screen rows get this robot's prefix and image list. The four types after them are its
 * own, and the palette passes the same four to screenCategory.
 */
function createScreenBlocks(): void {
  defineBlocks('screen', [
    ...screenRows('sarvik', dropdown('IMAGE', imageNames)),
    statement('sarvik_screen_cursor_next_row'),
    statement('sarvik_screen_clear_all_rows'),
    number('sarvik_screen_cursor_column_position'),
    number('sarvik_screen_cursor_row_position'),
  ]);
}

/**
 * Both sound blocks keep their choice in SOUND, one from the built-in sounds and one from the
 * sound files, so their values are not interchangeable. The palette sets a DURATION on the note
 * block, a field that playNoteRow has to supply.
 */
function createSoundBlocks(): void {
  defineBlocks('sound', [
    statement('sarvik_sounds_play_sound', choice('SOUND', sarvikOptions.sound), dontWaitToggle),
    statement('sarvik_sounds_play_sound_file', choice('SOUND', sarvikOptions.soundFile), dontWaitToggle),
    playNoteRow('sarvik'),
    statement('sarvik_sounds_stop_sound'),
    boolean('sarvik_sounds_is_active'),
  ]);
}

/** The message that was taken last, and its number. */
const withMessage = (block: BlockRow): BlockRow => ({
  ...block,
  // The initial values are program text, which is why message_name has quotes inside its string
  // and the 0 is a string too. The blocks that take a message and those that read its parts name
  // the same two variables, so a reading has them even where no taking block is present.
  developerVariables: () => [
    { name: 'message_name', initValue: '""' },
    { name: 'message_number', initValue: '0' },
  ],
});

/**
 * Only the blocks that take a message or read its name or number are wrapped. Sending and the two
 * yes-or-no questions do without the variables.
 */
function createMessageBlocks(): void {
  defineBlocks('message', [
    statement('sarvik_message_send_message', wordsInput('MESSAGE')),
    statement('sarvik_message_send_message_with_data', wordsInput('MESSAGE'), numberInput('DATA')),
    withMessage(statement('sarvik_message_get_message')),
    withMessage(statement('sarvik_message_get_message_with_data')),
    boolean('sarvik_message_is_connected'),
    boolean('sarvik_message_is_message_available'),
    withMessage(text('sarvik_message_get_name')),
    withMessage(number('sarvik_message_get_number')),
  ]);
}

/**
 * Collects the small groups. The kicker goes under 'motion', while driving is under 'movement'.
 * The 'sensing' group gets its second set of rows here, after the position readings of
 * createMotionBlocks.
 */
function createBodyBlocks(): void {
  defineBlocks('act', [
    statement('sarvik_emoji_show', dropdown('EMOJI', selectedEmoji), dropdown('DIRECTION', emojiDirection)),
    statement('sarvik_emoji_hide'),
    statement('sarvik_emoji_act', dropdown('ACT', actDropDown)),
  ]);
  defineBlocks('motion', [
    statement('sarvik_kicker_action', choice('ACTION', sarvikOptions.kick)),
    statement('sarvik_kicker_place_object'),
  ]);
  // The LED field holds a place's index as text, not its name, so the palette's preset for it is a
  // number in quotes.
  defineBlocks('leds', [
    statement('sarvik_led_set_led_color', dropdown('LED', selectedLED), dropdown('COLORS', LEDColorNames)),
  ]);
  defineBlocks('controller', [
    ...controllerRows('sarvik', sarvikOptions),
    boolean('sarvik_controller_is_connected'),
  ]);
  defineBlocks('sensing', [
    number('sarvik_robot_battery_level'),
    text('sarvik_robot_get_name'),
    statement('sarvik_logic_reset'),
    number('sarvik_logic_get_time'),
  ]);
}

/** Registers every type and the variable hooks. Done again, it replaces them. */
export function createSarvikBlocks(): void {
  // Unlike the Pello set, this one passes no watchVariables option.
  createCommonBlocks('sarvik');
  setVariableHooks(variablesPrefixOf('sarvik'));
  createMotionBlocks();
  createInertialBlocks();
  createAIVisionBlocks();
  createScreenBlocks();
  createSoundBlocks();
  createMessageBlocks();
  createBodyBlocks();
}

/**
 * Pairs the lasting id of each taught colour or code with its present name in a program, for the
 * project that is open. A colour called "my red" has the name COLOR_my_red; after renaming it to
 * "dark red" the id is the same and the name is COLOR_dark_red. The field must stay the one that
 * sarvik_aivision_get_data uses. Without an open project there is nothing to name, and the list is
 * empty.
 */
function things(): NamedThings[] {
  const owner = projectManager.currentProject;
  return owner
    ? [{ owner, field: 'SIGNATURE', names: taughtSignatures().map(({ id, name }) => [id, name]) }]
    : [];
}

/**
 * The functions are handed over uncalled: loading this module registers no blocks, and things
 * looks up the project at each call.
 */
export const blockSet: BlockSet = { create: createSarvikBlocks, toolbox: sarvikToolbox, things };
