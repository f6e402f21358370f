/** The palette of a program for the arm itself, and the pieces that a Torra controller with a workcell takes from it. */

import { words } from '@pelmora/basics';
import { controlSection, eventsSection, messageEntries, operatorsSection } from '../Common/commonSections';
import { mixedModeCategory } from '../Common/mixedModeBlocks';
import { category } from '../Controllers/categories';
import { offerOf } from '../Controllers/startValues';
import { sectionOf, timerSection } from '../Controllers/toolboxPieces';
import {
  aNumber,
  commentSection,
  entryText,
  isLogicExpanded,
  type LogicSection,
  logicCategories,
  myBlocksSection,
  SEPARATOR,
  toolboxText,
  variablesSection,
} from '../toolbox';

/**
 * Type names are given to this without their line's prefix, as in "arm_move_for". Blocks borrowed
 * from Torra need an offer or a section made for "torra".
 */
const offer = offerOf('wendal');
const section = sectionOf('wendal');

/** Two sections of the logic category, or one category together. */
function events(): LogicSection[] {
  // An arm's program starts with Torra's events, so the entries are taken under that prefix.
  const timer = offerOf('torra')('events_when_timer');
  const starts = ['torra_events_when_started', ...messageEntries('torra')];
  // When expanded, a separator divides the timer from the start and message events within one
  // section; otherwise they become two.
  if (isLogicExpanded()) return [timerSection([...timer, SEPARATOR, ...starts])];
  return [timerSection(timer), eventsSection(starts)];
}

/**
 * These are functions, so nothing is built until a palette asks for it. Torra's palette takes the
 * arm, tower, tower button and pneumatics from here; a change to them shows in both.
 */
export const WendalToolboxInternals = {
  arm: () =>
    category.arm(
      offer(
        ...words(`arm_move_to_position arm_move_for arm_move_end_effector_orientation_to
          arm_move_end_effector_orientation_inc`),
        SEPARATOR,
        'arm_set_magnet',
        SEPARATOR,
        ...words('arm_set_control_stop events_when_control_stopped'),
        { label: 'sub_category_settings' },
        ...words('arm_set_move_speed arm_set_end_effector arm_set_pen_offset'),
        { label: 'sub_category_values' },
        ...words('sensing_arm_is_done sensing_arm_position sensing_arm_orientation'),
        SEPARATOR,
        ...words(`sensing_arm_reach_to sensing_arm_reach_inc sensing_end_effector_reach_to
          sensing_end_effector_reach_inc`),
      ),
    ),
  signalTower: () => category.signalTower(offer('looks_signalTower_set_light')),
  towerButton: section('category_signal_tower', 'events_when_signalTower_bumper_pressed'),
  pneumatics: section('sub_category_pneumatics', 'pneumatics_cylinder'),
  events,
  // The comment block bears Sarvik's name here. The arm's alias table carries that one name along,
  // so it still stands for "other_comment".
  miscBlocks: (): LogicSection[] => [
    variablesSection,
    myBlocksSection,
    commentSection('sarvik_other_comment'),
  ],
};

/**
 * A number or its text: the defaults below are strings, and a caller may pass either.
 */
type Coordinate = string | number;

/** The move block that the teach pendant puts into the program, with the place where the arm is. */
export const toolbox_wendal_move_to = (
  x: Coordinate = '120',
  y: Coordinate = '0',
  z: Coordinate = '100',
): string =>
  entryText({
    block: 'wendal_arm_move_to_position',
    values: { X: aNumber(x), Y: aNumber(y), Z: aNumber(z) },
  });

/**
 * The arm and its tower are offered without asking the configuration, unlike in the controller's
 * palette, and there is no pneumatics section.
 */
export function createToolbox(): string {
  const { arm, signalTower, towerButton, miscBlocks } = WendalToolboxInternals;
  const timer = sectionOf('torra')('logic_sub_category_timer', 'sensing_reset_timer', 'sensing_timer_value');
  // The four console blocks must match the endings that the alias table gives to "wendal_console";
  // one offered here without an entry there would have no common block to stand for.
  return toolboxText([
    arm(),
    signalTower(),
    category.sensing(towerButton(), timer()),
    category.console(
      offer(
        'console_print',
        'console_next_row_virtual',
        'console_clear_virtual',
        'console_set_print_precision_virtual',
      ),
    ),
    ...logicCategories([
      controlSection('torra'),
      ...events(),
      operatorsSection('torra', 'Wendal'),
      ...miscBlocks(),
    ]),
    ...mixedModeCategory(),
  ]);
}
