/** The Dibbit palette: what children reach for first stands first, with values that move the robot sensibly. */
import {
  consoleCategory,
  controlSection,
  eventsSection,
  messageEntries,
  operatorsSection,
} from '../Common/commonSections';
import {
  aNumber,
  aPositiveNumber,
  type Category,
  commentSection,
  type LogicSection,
  logicCategories,
  myBlocksSection,
  SEPARATOR,
  toolboxText,
  variablesSection,
} from '../toolbox';

/**
 * An entry is either a bare block type or an object whose values prefill its inputs. Each key
 * under values must be the input name used in the block's row: dibbit_drivetrain_turn_for names
 * its input AMOUNT, so it starts with 90 there, while turn_to_heading needs HEADING. Listing a
 * type here only offers it; the block itself is defined by the create functions of the
 * neighbouring modules.
 */
const robotCategories = (): Category[] => [
  {
    name: 'Drive',
    id: 'drivetrain',
    style: 'drivetrain_category',
    entries: [
      { block: 'dibbit_drivetrain_drive_for', values: { AMOUNT: aNumber(1) } },
      { block: 'dibbit_drivetrain_turn_for', values: { AMOUNT: aNumber(90) } },
      'dibbit_drivetrain_drive_until',
      SEPARATOR,
      'dibbit_drivetrain_drive',
      'dibbit_drivetrain_turn',
      'dibbit_drivetrain_stop_driving',
      SEPARATOR,
      { block: 'dibbit_drivetrain_turn_to_heading', values: { HEADING: aNumber(90) } },
      { block: 'dibbit_drivetrain_set_drive_heading', values: { HEADING: aNumber(0) } },
      { block: 'dibbit_drivetrain_set_drive_velocity', values: { VELOCITY: aNumber(50) } },
      { block: 'dibbit_drivetrain_set_turn_velocity', values: { VELOCITY: aNumber(50) } },
      { block: 'dibbit_drivetrain_set_drive_timeout', values: { TIMEOUT: aNumber(5) } },
    ],
  },
  { name: 'Act', id: 'act', style: 'actions_category', entries: ['dibbit_act_act'] },
  { name: 'Sound', id: 'sound', style: 'sounds_category', entries: ['dibbit_sounds_play_sound'] },
  { name: 'Looks', id: 'looks', style: 'looks_category', entries: ['dibbit_looks_set_led_color'] },
  {
    name: 'Sensing',
    id: 'sensing',
    style: 'sensing_category',
    entries: [
      'dibbit_sensing_brain_button_pressed',
      'dibbit_sensing_crash',
      'dibbit_sensing_line_detecting',
      { label: 'sensing_sub_category_eye' },
      'dibbit_sensing_near_object',
      'dibbit_sensing_eye_detect',
      'dibbit_sensing_distance',
      'dibbit_sensing_eye_brightness',
      'dibbit_sensing_hue',
      'dibbit_sensing_eye_set_light_on',
      { block: 'dibbit_sensing_eye_set_light_power', values: { POWER: aNumber(50) } },
      { label: 'sensing_sub_category_driving' },
      'dibbit_sensing_drive_is_done',
      'dibbit_sensing_drive_is_moving',
      'dibbit_sensing_drive_heading',
      'dibbit_sensing_drive_velocity',
      'dibbit_sensing_acceleration',
      { label: 'sensing_sub_category_timer' },
      'dibbit_sensing_timer_value',
      'dibbit_sensing_reset_timer',
    ],
  },
  consoleCategory('dibbit'),
];

/**
 * The sections that come after the robot's own categories. The timer event starts at 1 through
 * aPositiveNumber, where the drive blocks use aNumber. Its block is not defined among the Dibbit
 * rows but has to exist under the dibbit prefix all the same.
 */
const logicSections = (): LogicSection[] => [
  controlSection('dibbit'),
  eventsSection([
    'dibbit_events_when_started',
    'dibbit_events_when_button',
    { block: 'dibbit_events_when_timer', values: { AMOUNT: aPositiveNumber(1) } },
    SEPARATOR,
    ...messageEntries('dibbit'),
  ]),
  operatorsSection('dibbit', 'Dibbit', { atan2: false }),
  variablesSection,
  myBlocksSection,
  commentSection('dibbit_other_comment'),
];

/**
 * Rebuilds the palette on each call. The sections must go through logicCategories first, because
 * toolboxText takes one flat list of categories, with the robot's own at the front.
 */
export const dibbitToolbox = (): string =>
  toolboxText([...robotCategories(), ...logicCategories(logicSections())]);
