/** The drone's palette. */

import { words } from '@pelmora/basics';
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
import { type Category, category, SEPARATOR, toolboxText } from '../toolbox';

/**
 * The array order is the order on the palette. The numbers given to withNumbers are start values
 * keyed by input name, so a takeoff block comes out with HEIGHT 500. Two groups of types are put
 * together from endings: 'move' becomes flenn_motion_set_move_velocity, and 'hovering' becomes
 * flenn_motion_hovering. A search for such a full type finds nothing here, so look for its ending
 * when you rename one.
 */
const motionCategory = () =>
  category('motion', 'cameraRobots.flight', 'movement', [
    withNumbers('flenn_motion_takeoff', { HEIGHT: 500 }),
    'flenn_motion_land',
    'flenn_motion_hover',
    SEPARATOR,
    withNumbers('flenn_motion_move_for', { DISTANCE: 500 }),
    withNumbers('flenn_motion_move_at_for', { DEGREES: 45, DISTANCE: 500 }),
    withNumbers('flenn_motion_move_to', { X: 0, Y: 500, Z: 500 }),
    withNumbers('flenn_motion_turn_for', { DEGREES: 90 }),
    withNumbers('flenn_motion_turn_to_heading', { HEADING: 90 }),
    withNumbers('flenn_motion_climb_for', { DISTANCE: 300 }),
    withNumbers('flenn_motion_climb_to_altitude', { DISTANCE: 1000 }),
    SEPARATOR,
    'flenn_motion_move',
    withNumbers('flenn_motion_move_at', { DISTANCE: 45 }),
    'flenn_motion_turn',
    'flenn_motion_climb',
    'flenn_motion_move_with_controller',
    settings,
    ...['move', 'turn', 'climb'].map((motion) =>
      withNumbers(`flenn_motion_set_${motion}_velocity`, { PERCENT: 50 }),
    ),
    withNumbers('flenn_motion_set_max_z_height', { Z_HEIGHT: 2000 }),
    withNumbers('flenn_motion_set_xyz_position', { VALUE: 0 }),
    'flenn_motion_set_steering',
    'flenn_motion_set_movement',
    values,
    ...[
      ...words(`position get_max_z_height flight_state taking_off hovering landing landed move_active
        turn_active climb_active safe_mode`),
    ].map((ending) => `flenn_motion_${ending}`),
  ]);

/**
 * The object index and the tag ID both start at 1. The reporters come after the values marker,
 * below the two blocks that fetch data and pick an object.
 */
const visionCategory = () =>
  category('vision', 'category_vision', 'ai_vision', [
    'flenn_vision_get_data',
    withNumbers('flenn_vision_set_vision_object', { INDEX: 1 }),
    values,
    'flenn_vision_object_exists',
    'flenn_vision_object_count',
    'flenn_vision_object_type',
    withNumbers('flenn_vision_apriltag_id', { ID: 1 }),
  ]);

/**
 * The note's duration is a field with a named choice and not a number, so that entry is written
 * out as an object instead of going through withNumbers. The volume starts at 50.
 */
const soundsCategory = () =>
  category('sounds', 'cameraRobots.sound', 'sounds', [
    'flenn_sounds_play',
    'flenn_sounds_play_file',
    { block: 'flenn_sounds_play_note', fields: { DURATION: 'quarter' } },
    'flenn_sounds_stop',
    settings,
    withNumbers('flenn_sounds_set_headset_volume', { VOLUME: 50 }),
    'flenn_sounds_set_mic_mute',
    values,
    'flenn_sounds_active',
    'flenn_sound_headset_volume',
    'flenn_sounds_mic_muted',
  ]);

/**
 * Built anew on each call, in the order in which the categories are shown. logicCategory gives a
 * list of categories, so it is spread, while the other helpers give one each. The module, camera
 * and sensors categories hold only a few plain types and are written in place.
 */
const categories = (): Category[] => [
  motionCategory(),
  category('module', 'cameraRobots.module', 'arm', ['flenn_module_module_object']),
  category('camera', 'cameraRobots.camera', 'vision', [
    'flenn_camera_take_picture',
    'flenn_camera_recording',
    'flenn_camera_show',
  ]),
  visionCategory(),
  category('sensors', 'cameraRobots.sensors', 'sensing', [
    'flenn_range_distance',
    'flenn_inertial_get_heading',
    'flenn_inertial_orientation',
    'flenn_battery_get_battery_level',
  ]),
  controllerCategory('flenn'),
  screenCategory('flenn', {
    text: ['flenn_screen_next_row', 'flenn_screen_clear_screen', 'flenn_screen_wait_for_render'],
    settings: ['flenn_screen_set_text_fill_color'],
    values: ['flenn_screen_get_row', 'flenn_screen_get_column'],
  }),
  consoleCategory('flenn'),
  soundsCategory(),
  ...logicCategory('flenn', 'Flenn'),
];

/**
 * The mixed-mode categories are added last, after the logic ones. The result is text, so a later
 * change to a category shows only once this is called again.
 */
export const flennToolbox = (): string => toolboxText([...categories(), ...mixedModeCategory()]);
