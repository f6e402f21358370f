/**
 * The pieces from which the palettes of Kelda, Torra and Mibo are put together. Those ending in "Tallyrun" hold what the
 * virtual robots of that competition can do.
 */
import { words } from '@pelmora/basics';
import { isForArm, isVirtualMode } from '../../../AppInfo';
import type { TextKey } from '../../../textKeys';
import { controlSection, eventsSection, messageEntries, operatorsSection } from '../Common/commonSections';
import {
  type Category,
  commentSection,
  type Entry,
  type LogicSection,
  logicCategories,
  myBlocksSection,
  SEPARATOR,
  variablesSection,
} from '../toolbox';
import { aiVisionType } from './cameras';
import { aiVisionSensingAIObject, aiVisionSensingAprilTags, when } from './categories';
import type { ControllerSet } from './controllerSet';
import { offerOf } from './startValues';

/**
 * Puts together the parts of the palettes as functions that return entries or categories when they
 * are called. Block types are written without prefix and go through `offerOf`, which adds the
 * prefix and the start values. Four helpers each build a group of pieces for one prefix, and
 * `toolboxPieces` merges them into one object. Devices and modes are taken into account either by
 * arguments, such as `hasGyro`, or by asking the app state during the call.
 */
type Prefix = ControllerSet['prefix'];

/** Makes the pieces of a line: each is a heading and blocks. */
export const sectionOf =
  (prefix: string) =>
  (label: TextKey, ...entries: Entry[]) =>
  (): Entry[] => [{ label }, ...offerOf(prefix)(...entries)];

function movementPieces(prefix: Prefix) {
  const offer = offerOf(prefix);
  // The moves are full types, while the states further down get their `sensing_` when the piece is
  // built.
  const motorMoves = ['motion_spin', 'motion_spin_for', 'motion_spin_to_position', 'motion_stop_motor'];
  const motorState = ['motor_is_done', 'motor_is_spinning', 'position_of_motor', 'velocity_of_motor'];
  return {
    /** The reporters that only some drivetrains have follow it. */
    drivetrain: ({ hasGyro, isVirtual = false }: { hasGyro: boolean; isVirtual?: boolean }) =>
      offer(
        ...words('drivetrain_drive drivetrain_drive_for'),
        SEPARATOR,
        ...words('drivetrain_turn drivetrain_turn_for'),
        ...when(hasGyro, ['drivetrain_turn_to_heading', 'drivetrain_turn_to_rotation']),
        SEPARATOR,
        'motion_stop_driving',
        { label: 'sub_category_settings' },
        ...words('drivetrain_set_drive_velocity drivetrain_set_turn_velocity'),
        ...when(!isVirtual, ['drivetrain_set_drive_stopping']),
        'drivetrain_set_drive_timeout',
        ...when(hasGyro, ['drivetrain_set_drive_heading', 'drivetrain_set_drive_rotation']),
        { label: 'sub_category_values' },
        ...words('sensing_drive_is_done sensing_drive_is_moving'),
        ...when(hasGyro, ['sensing_drive_heading', 'sensing_drive_rotation']),
        'sensing_drive_velocity',
      ),
    // The default `{}` allows a call without arguments, which means a real robot. A virtual one
    // goes without the voltage, stopping and torque blocks.
    motors: ({ isVirtual = false } = {}) =>
      offer(
        ...motorMoves,
        ...when(!isVirtual, ['motion_spin_at_voltage']),
        { label: 'sub_category_settings' },
        ...words('motion_set_motor_velocity motion_set_motor_position motion_set_motor_timeout'),
        ...when(!isVirtual, ['motion_set_motor_stopping', 'motion_set_motor_torque']),
        { label: 'sub_category_values' },
        ...motorState.map((each) => `sensing_${each}`),
      ),
  };
}

function devicePieces(prefix: Prefix) {
  const offer = offerOf(prefix);
  const section = sectionOf(prefix);
  // Writes the shared start of the types once: 'hue' becomes `sensing_optical_hue`.
  const optical = (...actions: string[]) => actions.map((each) => `sensing_optical_${each}`);
  // Only Mibo has sockets for a colour.
  const seeing = optical(
    'found_object',
    'detect',
    ...(prefix === 'mibo' ? ['color'] : []),
    'brightness',
    'hue',
  );
  // Both distance pieces begin with these two; the full one adds the object's velocity and size.
  const ranging = ['sensing_distance_found_object', 'sensing_distance_object_distance'];
  const bumperLabel = 'three_wire_sub_category_bumper';
  // A piece made with `section` has its list of blocks fixed here and is itself the function to
  // call. A piece whose blocks depend on the configuration has to be written out as a function
  // instead, so that the condition is looked at on each call.
  return {
    controller: () =>
      offer(
        ...words('sensing_pressing_controller sensing_position_of_controller'),
        SEPARATOR,
        ...words('events_when_controller_button events_when_controller_axis'),
        SEPARATOR,
        'sensing_controller_is_enabled',
      ),
    brainSensingTallyrun: section('sub_category_brain_sensing', 'sensing_reset_timer', 'sensing_timer_value'),
    bumperSensing: section(bumperLabel, 'sensing_pressing_bumper', 'events_when_bumper'),
    bumperSensingTallyrun: section(bumperLabel, 'sensing_pressing_bumper'),
    opticalSensing: section(
      'sensing_sub_category_optical',
      ...[...seeing, ...optical('gesture_detected'), SEPARATOR],
      ...[...optical('set_mode', 'set_light', 'set_light_power'), SEPARATOR],
      ...words('event_optical_detect_object event_optical_detect_gesture'),
    ),
    opticalSensingTallyrun: section('sensing_sub_category_optical', ...seeing),
    distanceSensorSensing: section(
      'sensing_sub_category_distance',
      ...[...ranging, 'sensing_distance_object_velocity', 'sensing_distance_object_size'],
    ),
    distanceSensorSensingTallyrun: section('sensing_sub_category_distance', ...ranging),
    rangeFinderSensing: section(
      'three_wire_sub_category_range_finder',
      'sensing_object_in_front',
      'sensing_distance_from',
    ),
    visionSensing: () =>
      offer(
        ...words('sensing_snapshot sensing_object_exists sensing_object_count'),
        SEPARATOR,
        ...words('sensing_set_vision_object_index sensing_vision_object'),
      ),
    // The types come from `aiVisionType`, because the lines do not name them alike: Torra has
    // `torra_sensing_aivision_snapshot`, Mibo `mibo_aivision_get_data`. The last two blocks depend
    // on the settings of the configured sensors: with AIObjects true and tags false, the game
    // element test is offered and the AprilTag test is not.
    aiVisionSensing() {
      const typed = (...actions: string[]) => actions.map((action) => aiVisionType(prefix, action));
      return offer(
        ...[...typed('snapshot', 'object_exists', 'object_count'), SEPARATOR],
        ...typed('set_vision_object_index', 'object'),
        ...when(aiVisionSensingAIObject(), typed('game_element_is')),
        ...when(aiVisionSensingAprilTags(), typed('detected_apriltag_is')),
      );
    },
  };
}

function outputPieces(prefix: Prefix) {
  const offer = offerOf(prefix);
  // 'print' becomes `screen_print`, which `offerOf` recognises by its ending and turns into a
  // printing entry. The virtual pieces use `looks_` types instead, and `looks_print_virtual` is
  // recognised in the same way.
  const screen = (...actions: string[]) => actions.map((each) => `screen_${each}`);
  return {
    screenText: () =>
      offer(
        ...screen(
          'print',
          'set_cursor',
          'cursor_next_row',
          'clear_all_rows',
          'clear_row',
          'set_print_precision',
        ),
      ),
    screenShapes: sectionOf(prefix)(
      'sub_category_drawing',
      ...screen('draw_pixel', 'draw_line', 'draw_rectangle', 'draw_circle'),
    ),
    screenStyles: sectionOf(prefix)(
      'sub_category_settings',
      ...screen('set_font', 'set_pen_width', 'set_pen_color', 'set_fill_color'),
    ),
    /** Kelda and Torra. */
    screenTallyrun: () =>
      offer(
        ...['print', 'next_row', 'clear_all_rows', 'set_print_precision'].map(
          (each) => `looks_${each}_virtual`,
        ),
      ),
    console: () =>
      offer(
        ...words('console_print console_next_row console_clear'),
        SEPARATOR,
        ...words('console_set_font_color console_set_print_precision'),
      ),
  };
}

/** On an arm the timer's blocks count as events. */
export const timerSection = (entries: Entry[]): LogicSection => ({
  ...(isForArm()
    ? eventsSection(entries)
    : { name: 'category_timer', id: 'sensing', style: 'sensing_category', entries }),
  label: 'logic_sub_category_timer',
});

function logicPieces(prefix: Prefix, robotName: string) {
  const offer = offerOf(prefix);
  // Kept under a name so that `logic` can call these pieces directly. It does not use `this`, so a
  // caller may take `logic` out of the object and call it alone.
  const pieces = {
    // A virtual robot's timer stands among its sensors.
    logicTimerCategory: () =>
      timerSection(
        offer(...when(!isVirtualMode(), ['sensing_reset_timer', 'sensing_timer_value']), 'events_when_timer'),
      ),
    // `starts` are given without prefix, as they go through `offer`. The message entries are made
    // by a function that gets the prefix itself and are added after the separator.
    logicEventsCategory: (starts: string[] = []) =>
      eventsSection([...offer('events_when_started', ...starts), SEPARATOR, ...messageEntries(prefix)]),
    // Returns two sections, which `logic` spreads into its list; the other pieces used there give
    // a single section each.
    miscCategory: () => [variablesSection, myBlocksSection],
    commentCategory: () => commentSection(`${prefix}_other_comment`),
  };
  // The pieces are handed out singly as well as in the group, so a palette can also place one of
  // them by itself.
  return {
    ...pieces,
    /** The whole logic group. `starts` are further hats that start the program. */
    logic: (starts?: string[]): Category[] =>
      logicCategories([
        controlSection(prefix),
        pieces.logicEventsCategory(starts),
        pieces.logicTimerCategory(),
        operatorsSection(prefix, robotName),
        ...pieces.miscCategory(),
        pieces.commentCategory(),
      ]),
  };
}

/**
 * The four groups share one namespace: if two of them had a piece of the same name, the later one
 * would silently replace the earlier.
 */
export const toolboxPieces = (prefix: Prefix, robotName: string) => ({
  ...movementPieces(prefix),
  ...devicePieces(prefix),
  ...outputPieces(prefix),
  ...logicPieces(prefix, robotName),
});
