/** The Dibbit palette: what children reach for first stands first, with values that move the robot sensibly. */
import { i18n } from '../../../i18n';
import { BlockEditor } from '../../BlockEditorAccess';
import {
  aNumber,
  aPositiveNumber,
  aValue,
  blockTypesOf,
  type Category,
  commentSection,
  type LogicSection,
  logicCategories,
  myBlocksSection,
  SEPARATOR,
  toolboxText,
  variablesSection,
} from '../toolbox';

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
  {
    name: 'Console',
    id: 'console',
    style: 'console_category',
    entries: [
      // Printing in a loop would otherwise write everything into one line.
      {
        block: 'dibbit_console_print',
        values: { DATA: aValue(i18n.t('Hello')) },
        fields: { andsetcursortonextrow_mutator: 'true' },
      },
      'dibbit_console_next_row',
      'dibbit_console_clear',
      SEPARATOR,
      'dibbit_console_set_font_color',
      'dibbit_console_set_print_precision',
    ],
  },
];

const logicSections = (): LogicSection[] => [
  {
    label: 'logic_sub_category_control',
    name: 'Control',
    id: 'controls',
    style: 'control_category',
    entries: [
      { block: 'dibbit_control_wait', values: { DURATION: aNumber(1) } },
      // Four times "drive, turn 90 degrees" is a square.
      { block: 'dibbit_control_repeat', values: { TIMES: aNumber(4) } },
      'dibbit_control_forever',
      SEPARATOR,
      'dibbit_control_if',
      'dibbit_control_if_else',
      'dibbit_control_if_elseif_else',
      SEPARATOR,
      'dibbit_control_wait_until',
      'dibbit_control_repeat_until',
      'dibbit_control_while',
      SEPARATOR,
      'dibbit_control_break',
      'dibbit_control_stop_project',
    ],
  },
  {
    label: 'logic_sub_category_events',
    name: 'events',
    id: 'event',
    style: 'event_category',
    entries: [
      'dibbit_events_when_started',
      'dibbit_events_when_button',
      { block: 'dibbit_events_when_timer', values: { AMOUNT: aPositiveNumber(1) } },
      SEPARATOR,
      'dibbit_events_when_broadcasted',
      'dibbit_events_broadcast',
      'dibbit_events_broadcast_and_wait',
    ],
  },
  {
    label: 'logic_sub_category_operators',
    name: 'Operators',
    id: 'operators',
    style: 'operators_category',
    entries: [
      { block: 'dibbit_operator_math', values: { NUM1: aNumber(1), NUM2: aNumber(1) } },
      { block: 'dibbit_operator_random', values: { FROM: aNumber(1), TO: aNumber(6) } },
      SEPARATOR,
      { block: 'dibbit_operator_comparison', values: { NUM1: aValue(1), NUM2: aValue(1) } },
      { block: 'dibbit_operator_range', values: { NUM1: aNumber(1), NUM2: aNumber(5), NUM3: aNumber(10) } },
      'dibbit_operator_logic',
      'dibbit_operator_not',
      SEPARATOR,
      { block: 'dibbit_operator_round', values: { NUM: aNumber(3.14), DECIMAL: aNumber(1) } },
      { block: 'dibbit_operator_remainder', values: { NUM1: aNumber(10), NUM2: aNumber(3) } },
      { block: 'dibbit_operator_function', values: { NUM: aNumber(9) }, fields: { OPERATOR: 'sqrt' } },
      SEPARATOR,
      {
        block: 'dibbit_operator_join',
        values: { STRING1: aValue(i18n.t('Hello ')), STRING2: aValue('Dibbit') },
      },
      { block: 'dibbit_operator_find', values: { INDEX: aValue(1), STRING: aValue('Dibbit') } },
      { block: 'dibbit_operator_length', values: { STRING: aValue('Dibbit') } },
      { block: 'dibbit_operator_contains', values: { STRING1: aValue('Dibbit'), STRING2: aValue('D') } },
      { block: 'dibbit_operator_convert', values: { VALUE: aValue(1) } },
    ],
  },
  variablesSection,
  myBlocksSection,
  commentSection('dibbit_other_comment'),
];

const categories = (): Category[] => [...robotCategories(), ...logicCategories(logicSections())];

export const dibbitToolbox = (): string => toolboxText(categories());

/** Every block type that the palette lists by name. Blocks of variables and My Blocks come and go with the program. */
export const dibbitPaletteTypes = (): string[] => blockTypesOf(categories());

export function createToolbox(): void {
  BlockEditor.Blocks.dibbitToolbox = dibbitToolbox;
}
