/** The construction kit's blocks as calls of its Python module. */
import { BlockEditor } from '../../../BlockEditorAccess';
import { NEXT_ROW } from '../../common';
import { printedBlock } from '../../printing';
import {
  check,
  defineGenerators,
  field,
  fieldOf,
  input,
  type Slot,
  type Slots,
  statement,
  toggle,
  upperCase,
  value,
} from '../../rows';
import { randomWithFraction } from '../values';
import {
  andWait,
  checkForDrivetrain,
  convertDirection,
  convertDistanceUnit,
  getBumperSensor,
  getMagnet,
  getMotor,
  getOnlyEye,
  getRotationUnits,
} from './Pello_Helpers';

/**
 * Rows here give their types without the prefix: `console_clear` is registered as
 * `pello_console_clear`. Registration assigns by that name, so of two rows with the same type the
 * later one would win.
 */
const define = (rows: Parameters<typeof defineGenerators>[1]) =>
  defineGenerators(BlockEditor.Python, rows, 'pello_');

/**
 * Nested code is asked for at the MULTIPLICATIVE order because `degrees` may append ` * 360` to
 * it. At a looser order a nested `a + b` would become `a + b * 360`, which multiplies only the
 * `b`. An empty input gives 0.
 */
const number = input('MULTIPLICATIVE');
/**
 * It reads the field that has the slot's own name, so the same slot serves both DIRECTION and
 * OBSTACLES.
 */
const direction = field(convertDirection);
const length = field((unit) => convertDistanceUnit(unit.toUpperCase()));
/**
 * No template mentions this slot; listing it is enough. Listed slots are read before the template
 * is filled, so a robot without a drivetrain throws before the row's operands are generated.
 */
const hasDrivetrain = check(checkForDrivetrain);

/** The motors' calls take degrees. */
const degrees: Slot = (block, name, generator) =>
  number(block, name, generator) + (fieldOf(block, 'UNITS') === 'rev' ? ' * 360' : '');

/**
 * The switch comment goes at the very end of the call, so a template passed here must not contain
 * `{comment}` itself and should be a single line.
 */
const command = (type: string, call: string, slots: Slots = {}) => statement(type, `${call}{comment}`, slots);
/**
 * `sensing_` is put before the type, also for motors and the drivetrain: `bumper` ends up as
 * `pello_sensing_bumper`.
 */
const reporter = (type: string, call: string, slots: Slots = {}) =>
  value(`sensing_${type}`, call, 'MEMBER', slots);

export function definePelloDrivetrainBlocksToPython(): void {
  // Key order matters: `hasDrivetrain` comes first, so its error precedes those of the operands.
  // `wait` is supplied to each of these commands, and is read even where the template has no
  // `{wait}`. Templates put `{wait}` straight after the last argument, so its text must bring its
  // own comma.
  const drive = (type: string, call: string, slots: Slots = {}) =>
    command(`drivetrain_${type}`, `drivetrain.${call}`, { hasDrivetrain, ...slots, wait: andWait });
  // The parentheses are added here, so the rows pass bare method names. The motors' `reads` below
  // leaves them to the rows, because one of its calls takes an argument.
  const reads = (type: string, call: string) => reporter(type, `drivetrain.${call}()`, { hasDrivetrain });
  define([
    drive('drive', 'drive({DIRECTION})', { DIRECTION: direction }),
    drive('drive_for', 'drive_for({DIRECTION}, {AMOUNT}, {UNITS}{wait})', {
      DIRECTION: direction,
      AMOUNT: number,
      UNITS: length,
    }),
    command('drivetrain_drive_until', 'drivetrain.drive_until({OBSTACLES}{backwards}{wait})', {
      OBSTACLES: direction,
      // The slot's name is not a field; the function reads DIRECTION itself. The comma is part of
      // the text, so for any value but `rev` the argument disappears without leaving a stray
      // comma.
      backwards: (block) => (fieldOf(block, 'DIRECTION') === 'rev' ? ', direction=REVERSE' : ''),
      wait: andWait,
    }),
    drive('turn', 'turn({TURNDIRECTION})', { TURNDIRECTION: upperCase }),
    drive('turn_for', 'turn_for({TURNDIRECTION}, {AMOUNT}{wait})', {
      TURNDIRECTION: upperCase,
      AMOUNT: number,
    }),
    drive('turn_to_heading', 'turn_to_heading({HEADING}{wait})', { HEADING: number }),
    drive('turn_to_rotation', 'turn_to_rotation({ROTATION}{wait})', { ROTATION: number }),
    drive('stop_driving', 'stop()'),
    drive('set_drive_velocity', 'set_drive_velocity({VELOCITY}, PERCENT)', { VELOCITY: number }),
    drive('set_turn_velocity', 'set_turn_velocity({VELOCITY}, PERCENT)', { VELOCITY: number }),
    drive('set_drive_stopping', 'set_stopping({MODE})', { MODE: upperCase }),
    drive('set_drive_timeout', 'set_timeout({TIMEOUT}, SECONDS)', { TIMEOUT: number }),
    drive('set_drive_heading', 'set_heading({HEADING})', { HEADING: number }),
    drive('set_drive_rotation', 'set_rotation({ROTATION})', { ROTATION: number }),
    reads('drive_is_done', 'is_stopped'),
    reads('drive_is_moving', 'is_moving'),
    reads('drive_heading', 'get_heading'),
    reads('drive_rotation', 'get_rotation'),
    reads('drive_velocity', 'get_velocity'),
    reads('drive_current', 'get_current'),
  ]);
}

/**
 * Turns are handled in two ways. Commands go through `degrees`, so 2 with the unit `rev` is
 * written as `2 * 360` and worked out by the running program. The position reporter instead passes
 * the unit on, as TURNS or DEGREES, and leaves the number alone.
 */
export function definePelloMotionBlocksToPython(): void {
  // Named like the template's slot, so that the shorthand `MOTOR` in a row fills `{MOTOR}`.
  const MOTOR = getMotor;
  // The slots have no default, since each row must bring MOTOR. Without it the template would take
  // the field's raw text and skip the check for an empty or unknown motor. The order in which a
  // row lists its slots decides whether a bad motor or a failing nested block is reported first.
  const motor = (type: string, call: string, slots: Slots) =>
    command(`motion_${type}`, `{MOTOR}.${call}`, slots);
  const reads = (type: string, call: string, slots: Slots = {}) =>
    reporter(`motor_${type}`, `{MOTOR}.${call}`, { MOTOR, ...slots });
  define([
    motor('spin', 'spin({DIRECTION})', { MOTOR, DIRECTION: direction }),
    motor('spin_for', 'spin_for({DIRECTION}, {AMOUNT}{wait})', {
      MOTOR,
      DIRECTION: direction,
      AMOUNT: degrees,
      wait: andWait,
    }),
    motor('spin_to_position', 'spin_to_position({AMOUNT}{wait})', { MOTOR, AMOUNT: degrees, wait: andWait }),
    motor('stop_motor', 'stop()', { MOTOR }),
    motor('set_motor_position', 'set_position({DEGS})', { DEGS: degrees, MOTOR }),
    motor('set_motor_velocity', 'set_velocity({VELOCITY}, PERCENT)', { VELOCITY: number, MOTOR }),
    motor('set_motor_stopping', 'set_stopping({MODE})', { MOTOR, MODE: upperCase }),
    motor('set_motor_torque', 'set_max_torque({TORQUE}, PERCENT)', { TORQUE: number, MOTOR }),
    motor('set_motor_timeout', 'set_timeout({TIMEOUT}, SECONDS)', { TIMEOUT: number, MOTOR }),
    reads('is_done', 'is_stopped()'),
    reads('is_spinning', 'is_moving()'),
    reads('position', 'get_position({UNITS})', { UNITS: getRotationUnits }),
    reads('velocity', 'get_velocity()'),
    reads('current', 'get_current()'),
  ]);
}

/**
 * Names without a slot, such as VALUE, POWER and AMOUNT, are read as the block's input, 0 when
 * empty, or else as its field. The acceleration row joins its field to a fixed ending: `x` gives
 * `XAXIS`.
 */
function definePelloSensingBlocksToPython(): void {
  const BUMPER = getBumperSensor;
  // Reads nothing from the block, so the slot has a lower-case name of its own. It throws when the
  // robot has no eye, even though the block offers no choice of device.
  const eye = getOnlyEye;
  define([
    command('magnet_energize', '{MAGNET}.energize({ACTION})', { MAGNET: getMagnet, ACTION: upperCase }),
    command('looks_set_bumper_color', '{BUMPER}.set_color({COLOR})', { BUMPER, COLOR: upperCase }),
    command('looks_set_bumper_brightness', '{BUMPER}.set_brightness({AMOUNT}, PERCENT)', { BUMPER }),
    reporter('bumper', '{BUMPER}.is_pressed()', { BUMPER }),

    command('sensing_reset_timer', 'timer.reset()'),
    reporter('timer_value', 'timer.time(SECONDS)'),

    command('sensing_calibrate_gyro', 'inertial.calibrate()'),
    command('sensing_set_gyro_heading', 'inertial.set_heading({VALUE})'),
    command('sensing_set_gyro_rotation', 'inertial.set_rotation({VALUE})'),
    reporter('crash', 'inertial.get_crashed()'),
    reporter('gyro_heading', 'inertial.get_heading()'),
    reporter('gyro_rotation', 'inertial.get_rotation()'),
    reporter('acceleration', 'inertial.get_acceleration({DIRECTIONS}AXIS)', { DIRECTIONS: upperCase }),

    command('sensing_eye_set_light_on', '{eye}.set_light({MODE})', { eye, MODE: upperCase }),
    command('sensing_eye_set_range', '{eye}.set_range({MODE})', { eye, MODE: upperCase }),
    command('sensing_eye_set_light_power', '{eye}.set_light_power({POWER}, PERCENT)', { eye }),
    reporter('eye_distance', '{eye}.get_distance({UNITS})', { eye, UNITS: length }),
    reporter('eye_found_object', '{eye}.is_object_detected()', { eye }),
    reporter('eye_detect', '{eye}.is_color_detected({COLORS})', { eye, COLORS: upperCase }),
    reporter('eye_hue', '{eye}.get_hue()', { eye }),
    reporter('eye_brightness', '{eye}.get_brightness()', { eye }),
  ]);
}

/**
 * The print row uses `statement` directly because its comment has to end the first line, before
 * `{next}` may add a second one with `console.next_row()`. `printed` runs first and adds no text.
 * The random row picks its template by the bounds: 1 and 2.5 give `random.uniform(1, 2.5)`,
 * because one of them has a point.
 */
export function definePelloLogicBlocksToPython(): void {
  define([
    value('operator_random', randomWithFraction),
    statement('console_print', 'console.print({DATA}, precision=console_precision){comment}{next}', {
      printed: check(printedBlock),
      DATA: input('NONE', '""'),
      next: toggle(NEXT_ROW, '\nconsole.next_row()'),
    }),
    command('console_next_row', 'console.next_row()'),
    command('console_clear', 'console.clear()'),
    command('console_set_font_color', 'console.set_print_color({COLOR})', { COLOR: upperCase }),
  ]);
}

/**
 * The four groups share no block type, so none replaces another's generators and their order is
 * free.
 */
export function definePelloBlocksToPython(): void {
  definePelloDrivetrainBlocksToPython();
  definePelloMotionBlocksToPython();
  definePelloSensingBlocksToPython();
  definePelloLogicBlocksToPython();
}
