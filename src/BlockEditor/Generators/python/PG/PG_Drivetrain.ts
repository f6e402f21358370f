/** The playground's drivetrain, game actions and events. */
import { BlockEditor } from '../../../BlockEditorAccess';
import {
  defineGenerators,
  field,
  hat,
  input,
  lowerCase,
  milliseconds,
  statement,
  upperCase,
} from '../../rows';
import { convertDirection } from '../Common_Helpers';
import { andWait, distanceUnit, getPythonBumper, getPythonEye, onlyDevice } from './PG_Helpers';

const { Python } = BlockEditor;

/**
 * Asks for the strength of a product, so a plugged-in sum may arrive in parentheses, which changes
 * nothing between commas.
 */
const number = input('MULTIPLICATIVE');
/**
 * The value is put in capitals first, so `convertDirection` has to know only that form. Turns do
 * without it and use the capitals directly.
 */
const DIRECTION = field((value) => convertDirection(value.toUpperCase()));
/**
 * Looked up for each block as its code is made, so a robot changed in the meantime is noticed.
 * Without such a device the lookup throws.
 */
const dustrun = onlyDevice('ai');

export function definePGDrivetrainBlocksToPython(): void {
  // Adds what the rows have in common: `stop_driving` with `stop()` becomes the type
  // `pg_drivetrain_stop_driving` and the text `drivetrain.stop()`, followed by the comment.
  const call = (type: string, text: string, slots = {}) =>
    statement(`pg_drivetrain_${type}`, `drivetrain.${text}{comment}`, slots);
  const toObject = { dustrun, OBJECT: upperCase, wait: andWait };
  defineGenerators(Python, [
    call('drive', 'drive({DIRECTION})', { DIRECTION }),
    call('drive_for', 'drive_for({DIRECTION}, {AMOUNT}, {UNITS}{wait})', {
      DIRECTION,
      AMOUNT: number,
      UNITS: distanceUnit,
      wait: andWait,
    }),
    call('drive_until', 'drive_until({DIRECTION}, {OBSTACLES}{wait})', {
      DIRECTION,
      OBSTACLES: upperCase,
      wait: andWait,
    }),
    call('drive_to_object', 'drive_to({OBJECT}{wait})', toObject),
    call('turn', 'turn({TURNDIRECTION})', { TURNDIRECTION: upperCase }),
    call('turn_for', 'turn_for({TURNDIRECTION}, {AMOUNT}, DEGREES{wait})', {
      TURNDIRECTION: upperCase,
      AMOUNT: number,
      wait: andWait,
    }),
    call('turn_to_object', 'turn_to({OBJECT}, DEGREES{wait})', toObject),
    call('turn_to_heading', 'turn_to_heading({HEADING}, DEGREES{wait})', { HEADING: number, wait: andWait }),
    call('turn_to_rotation', 'turn_to_rotation({ROTATION}, DEGREES{wait})', {
      ROTATION: number,
      wait: andWait,
    }),
    call('go_to_object', 'go_to({OBJECT}{wait})', toObject),
    call('stop_driving', 'stop()'),
    call('set_drive_velocity', 'set_drive_velocity({VELOCITY}, PERCENT)', { VELOCITY: number }),
    call('set_turn_velocity', 'set_turn_velocity({VELOCITY}, PERCENT)', { VELOCITY: number }),
    call('set_drive_heading', 'set_heading({HEADING}, DEGREES)', { HEADING: number }),
    call('set_drive_rotation', 'set_rotation({HEADING}, DEGREES)', { HEADING: number }),
    call('set_drive_timeout', 'set_timeout({TIMEOUT}, SECONDS)', { TIMEOUT: number }),
  ]);
}

/**
 * For minerals the field's value itself becomes the method's name, so each option of the block
 * must be spelled like a method of the device.
 */
export function definePGActionBlocksToPython(): void {
  defineGenerators(Python, [
    statement('pg_actions_interact_with_minerals', '{dustrun}.{ACTION}(MINERALS){comment}', { dustrun }),
    statement('pg_actions_interact_with_enemy', '{dustrun}.absorb_radiation(ENEMY){comment}', { dustrun }),
    statement('pg_actions_standby', '{dustrun}.standby({AMOUNT}){comment}', { dustrun, AMOUNT: number }),
  ]);
}

/** The start hat and the messages are the common ones. */
export function definePGEventBlocksToPython(): void {
  // Each hat gives a name for its function and the event that calls it. For a bumper called
  // `front` that is pressed, these are `front_on_pressed` and `front.on_pressed`. Fields with two
  // options test for one value and treat whatever else comes as the other, so a third option would
  // be taken for a release or a lost object. The optical hat reads one field twice: in small
  // letters for the function's name, and as the device's Python name for the event. The timer's
  // amount is passed along in milliseconds.
  defineGenerators(Python, [
    hat(
      'pg_events_when_bumper',
      { name: '{BUMPER}_{EVENTTYPE}', event: '{BUMPER}.{EVENTTYPE}' },
      {
        BUMPER: field(getPythonBumper),
        EVENTTYPE: field((value) => (value === 'pressed' ? 'on_pressed' : 'on_released')),
      },
    ),
    hat(
      'pg_events_when_timer',
      { name: 'event_timer', event: 'brain.timer_event', argument: '{AMOUNT}' },
      { AMOUNT: milliseconds },
    ),
    hat(
      'pg_events_optical_detect_object',
      { name: '{OPTICAL}_{OPTIONS}_object', event: '{eye}.{method}' },
      {
        OPTICAL: lowerCase,
        eye: field(getPythonEye, 'OPTICAL'),
        method: field((value) => (value === 'detects' ? 'object_detected' : 'object_lost'), 'OPTIONS'),
      },
    ),
    hat(
      'pg_events_when_under_attack',
      { name: 'ai_on_under_attack', event: '{dustrun}.on_under_attack' },
      { dustrun },
    ),
    hat('pg_events_when_level_up', { name: 'ai_on_level_up', event: '{dustrun}.on_level_up' }, { dustrun }),
  ]);
}
