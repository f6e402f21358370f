/** The camera robot's palette. */

import { i18n } from '../../../i18n';
import {
  controllerCategory,
  logicCategory,
  screenCategory,
  settings,
  values,
  withNumbers,
} from '../CameraRobots/toolboxPieces';
import { consoleCategory } from '../Common/commonSections';
import { mixedModeCategory } from '../Common/mixedModeBlocks';
import { aNumber, aValue, type Category, category, SEPARATOR, toolboxText } from '../toolbox';

/**
 * The second argument fills number inputs and the third presets drop-downs. Turning for an amount
 * thus starts with DISTANCE 90 and DIRECTION 'right', which has to be a value that the
 * turnDirection list offers. The names must match the rows in createMotionBlocks.
 */
const motionCategory = () =>
  category('motion', 'cameraRobots.motion', 'drivetrain', [
    withNumbers('sarvik_motion_move_direction_for', { DISTANCE: 100 }),
    withNumbers('sarvik_motion_move_at_angle_for', { ANGLE: 45, DISTANCE: 100 }),
    withNumbers('sarvik_motion_turn_direction_for', { DISTANCE: 90 }, { DIRECTION: 'right' }),
    withNumbers('sarvik_motion_turn_to_heading', { HEADING: 90 }),
    SEPARATOR,
    'sarvik_motion_move_direction',
    withNumbers('sarvik_motion_move_at_angle', { ANGLE: 45 }),
    'sarvik_motion_turn_direction',
    'sarvik_motion_move_with_controller',
    'sarvik_motion_stop_all_movement',
    settings,
    withNumbers('sarvik_motion_set_move_velocity', { VELOCITY: 50 }),
    withNumbers('sarvik_motion_set_turn_velocity', { VELOCITY: 50 }),
    withNumbers('sarvik_motion_set_robot_position', { X: 0, Y: 0 }),
    values,
    'sarvik_motion_robot_position',
    'sarvik_motion_robot_is_move_active',
    'sarvik_motion_robot_is_turn_active',
    'sarvik_motion_robot_is_stopped',
  ]);

/**
 * The note's length is preset under fields, not values, because it is a choice on the block itself
 * and not a number plugged into an input.
 */
const soundsCategory = () =>
  category('sounds', 'cameraRobots.sound', 'sounds', [
    'sarvik_sounds_play_sound',
    'sarvik_sounds_play_sound_file',
    { block: 'sarvik_sounds_play_note', fields: { DURATION: 'quarter' } },
    'sarvik_sounds_stop_sound',
    'sarvik_sounds_is_active',
  ]);

/**
 * The greeting is translated each time the palette is built, so it follows the language of that
 * moment. Both sending blocks get it in MESSAGE, and the second also gets 1 in DATA.
 */
const messageCategory = () =>
  category('message', 'cameraRobots.message', 'message', [
    { block: 'sarvik_message_send_message', values: { MESSAGE: aValue(i18n.t('Hello')) } },
    {
      block: 'sarvik_message_send_message_with_data',
      values: { MESSAGE: aValue(i18n.t('Hello')), DATA: aNumber(1) },
    },
    'sarvik_message_get_message',
    'sarvik_message_get_message_with_data',
    values,
    'sarvik_message_get_name',
    'sarvik_message_get_number',
    'sarvik_message_is_message_available',
    'sarvik_message_is_connected',
  ]);

/**
 * Two blocks take a number called VALUE with different meanings: an object's index in one, a tag's
 * id in the other. Both start at 1, which as a tag is one of the ids 0 to 4 listed in
 * Sarvik_Dropdown.
 */
const aiVisionCategory = () =>
  category('aivision', 'category_ai_vision', 'ai_vision', [
    'sarvik_aivision_get_data',
    withNumbers('sarvik_aivision_set_object_index', { VALUE: 1 }),
    'sarvik_aivision_show_hide_aivision',
    values,
    'sarvik_aivision_object_exists',
    'sarvik_aivision_object_count',
    'sarvik_aivision_object',
    'sarvik_aivision_game_element_is',
    withNumbers('sarvik_aivision_detected_apriltag_is', { VALUE: 1 }),
    'sarvik_aivision_robot_has_object',
  ]);

/**
 * The crash sensitivity is preset to 'NORMAL', which must be a value in
 * sarvikOptions.crashSensitivity. The event hat comes first, and the readings follow the commands.
 */
const inertialCategory = () =>
  category('inertial', 'cameraRobots.inertial', 'inertial', [
    'sarvik_inertial_when_crashed',
    { block: 'sarvik_inertial_set_crash_sensitivity', fields: { SENSITIVITY: 'NORMAL' } },
    'sarvik_inertial_reset_heading',
    'sarvik_inertial_reset_rotation',
    values,
    'sarvik_inertial_get_heading',
    'sarvik_inertial_get_rotation',
    'sarvik_inertial_acceleration',
    'sarvik_inertial_turn_rate',
    'sarvik_inertial_orientation',
  ]);

/**
 * The robot's devices are fixed, so no category depends on a configuration as in the Pello
 * palette. The LED block is preset to '6', the index of the seventh place in ledPlaces, so a
 * change of that list's order needs a new preset here. The empty settings list means that the
 * screen category gets no extra settings blocks from this robot. A category need not match a
 * registration group: turn_until is registered under 'movement' but offered under macro.
 */
const categories = (): Category[] => [
  motionCategory(),
  category('emoji', 'cameraRobots.emoji', 'actions', [
    'sarvik_emoji_show',
    'sarvik_emoji_hide',
    'sarvik_emoji_act',
  ]),
  category('kicker', 'cameraRobots.kicker', 'arm', ['sarvik_kicker_action', 'sarvik_kicker_place_object']),
  soundsCategory(),
  category('led', 'cameraRobots.led', 'looks', [{ block: 'sarvik_led_set_led_color', fields: { LED: '6' } }]),
  messageCategory(),
  category('macro', 'cameraRobots.macro', 'motion', ['sarvik_macro_turn_until']),
  aiVisionCategory(),
  screenCategory('sarvik', {
    text: ['sarvik_screen_cursor_next_row', 'sarvik_screen_clear_all_rows'],
    settings: [],
    values: ['sarvik_screen_cursor_row_position', 'sarvik_screen_cursor_column_position'],
  }),
  controllerCategory('sarvik', ['sarvik_controller_is_connected']),
  inertialCategory(),
  consoleCategory('sarvik'),
  category('robot', 'cameraRobots.robot', 'sensing', ['sarvik_robot_battery_level', 'sarvik_robot_get_name']),
  ...logicCategory('sarvik', 'Sarvik'),
];

/**
 * Builds the whole text anew at each call, with the mixed mode categories last.
 */
export const sarvikToolbox = (): string => toolboxText([...categories(), ...mixedModeCategory()]);
