/** Motors of all kinds, servos and cylinders. */
import {
  getMotor,
  getMotorKesh,
  getMotorVell,
  getPneumatic,
  getPneumaticDirection,
  getQuellor,
  getServo,
} from './devices';
import { does, group, reads } from './family';
import { KELDA, MIBO, TORRA, TWINS } from './place';
import { constant, oneOf } from './vocabulary';

/**
 * The builders leave `{MOTOR}` open. The group around a row decides which getter fills it, so one
 * pair of templates serves several kinds of motor.
 */
const spin = (type: string) => does(type, '{MOTOR}.spin({direction});', '{MOTOR}.spin({direction})');
const stop = (type: string) => does(type, '{MOTOR}.stop();', '{MOTOR}.stop()');
/**
 * Smart motors and the motorkesh ones share this; the unit is fixed in the text because the block
 * offers no choice of it.
 */
const spinAtVoltage = (type: string) =>
  does(type, '{MOTOR}.spin({direction}, {VOLTAGE}, volt);', '{MOTOR}.spin({direction}, {VOLTAGE}, VOLT)');
const setStopping = (type: string) =>
  does(type, '{MOTOR}.setStopping({stopping});', '{MOTOR}.set_stopping({stopping})');
/**
 * This is for motors whose velocity is a percentage. The smart motor has its own row, since its
 * unit comes from the block.
 */
const setPercent = (type: string) =>
  does(type, '{MOTOR}.setVelocity({VELOCITY}, percent);', '{MOTOR}.set_velocity({VELOCITY}, PERCENT)');

/**
 * No comma stands before `{wait}` because the word brings its own. Spinning for 2 turns on Mibo
 * ends in `turns, true)` in C++, but in plain `TURNS)` in Python, where waiting is the default.
 * `{seconds}` is a word only in C++, where Kelda writes `sec` and Mibo `seconds`. The inner group
 * narrows the lines and still takes MOTOR from the outer one.
 */
const smartMotorRows = group({ words: { MOTOR: getMotor } }, [
  spin('motion_spin'),
  does(
    'motion_spin_for',
    '{MOTOR}.spinFor({direction}, {AMOUNT}, {rotationUnits}{wait});',
    '{MOTOR}.spin_for({direction}, {AMOUNT}, {rotationUnits}{wait})',
  ),
  does(
    'motion_spin_to_position',
    '{MOTOR}.spinToPosition({AMOUNT}, {rotationUnits}{wait});',
    '{MOTOR}.spin_to_position({AMOUNT}, {rotationUnits}{wait})',
  ),
  spinAtVoltage('motion_spin_at_voltage'),
  stop('motion_stop_motor'),
  does(
    'motion_set_motor_position',
    '{MOTOR}.setPosition({DEGS}, {rotationUnits});',
    '{MOTOR}.set_position({DEGS}, {rotationUnits})',
  ),
  does(
    'motion_set_motor_velocity',
    '{MOTOR}.setVelocity({VELOCITY}, {velocityUnits});',
    '{MOTOR}.set_velocity({VELOCITY}, {velocityUnits})',
  ),
  setStopping('motion_set_motor_stopping'),
  does(
    'motion_set_motor_torque',
    '{MOTOR}.setMaxTorque({TORQUE}, percent);',
    '{MOTOR}.set_max_torque({TORQUE}, PERCENT)',
  ),
  does(
    'motion_set_motor_timeout',
    '{MOTOR}.setTimeout({TIMEOUT}, {seconds});',
    '{MOTOR}.set_timeout({TIMEOUT}, SECONDS)',
  ),

  reads('sensing_motor_is_done', '{MOTOR}.isDone()', '{MOTOR}.is_done()'),
  reads('sensing_motor_is_spinning', '{MOTOR}.isSpinning()', '{MOTOR}.is_spinning()'),
  reads(
    'sensing_position_of_motor',
    '{MOTOR}.position({rotationUnits})',
    '{MOTOR}.position({rotationUnits})',
  ),
  reads(
    'sensing_velocity_of_motor',
    '{MOTOR}.velocity({velocityUnits})',
    '{MOTOR}.velocity({velocityUnits})',
  ),
  reads('sensing_current_of_motor', '{MOTOR}.current({currentUnits})', '{MOTOR}.current({currentUnits})'),
  ...group({ lines: TWINS }, [
    reads('sensing_power_of_motor', '{MOTOR}.power(watt)', '{MOTOR}.power(PowerUnits.WATT)'),
    reads('sensing_torque_of_motor', '{MOTOR}.torque({torqueUnits})', '{MOTOR}.torque({torqueUnits})'),
    reads('sensing_efficiency_of_motor', '{MOTOR}.efficiency(percent)', '{MOTOR}.efficiency(PERCENT)'),
    reads('sensing_temperature_of_motor', '{MOTOR}.temperature(percent)', '{MOTOR}.temperature(PERCENT)'),
  ]),
]);

/**
 * Each group binds MOTOR to another getter and limits the lines. The servo's shift stays in the
 * written program, as DEGS may be an expression: 30 becomes `30 - 50.0`, which is -20 degrees, and
 * the range 0 to 100 becomes -50 to 50.
 */
const otherMotorRows = [
  ...group({ lines: KELDA, words: { MOTOR: getMotorKesh } }, [
    spin('motion_spin_motorkesh'),
    spinAtVoltage('motion_spin_motorkesh_at_voltage'),
    stop('motion_stop_motorkesh'),
    does(
      'motion_set_motorkesh_velocity',
      '{MOTOR}.setVelocity({VELOCITY});',
      '{MOTOR}.set_velocity({VELOCITY})',
    ),
    setStopping('motion_set_motorkesh_stopping'),
  ]),
  ...group({ lines: TORRA, words: { MOTOR: getQuellor } }, [
    spin('motion_spin_quellor'),
    setPercent('motion_set_quellor_motor_velocity'),
  ]),
  ...group({ lines: TWINS, words: { MOTOR: getMotorVell } }, [
    spin('motion_spin_motor_controller'),
    stop('motion_stop_motor_controller'),
    setPercent('motion_set_motor_controller_velocity'),
  ]),
  // The block counts from 0 to 100 degrees, the servo from its middle.
  does(
    'motion_spin_servo',
    '{SERVO}.setPosition({DEGS} - 50.0, degrees);',
    '{SERVO}.set_position({DEGS} - 50.0, DEGREES)',
    {
      lines: TWINS,
      words: { SERVO: getServo },
    },
  ),
];

/**
 * The action depends on the robot's configuration as well as on the block. If the second cylinder
 * is configured as reversed, extending it writes `retract(cylinder2)`, while the first still gets
 * `extend(cylinder1)`.
 */
const cylinder = (type: string) =>
  does(type, '{PNEUMATIC}.{action}({cylinder});', '{PNEUMATIC}.{action}({cylinder})', {
    words: { action: getPneumaticDirection, cylinder: constant('CYLINDER') },
  });

/**
 * The spread copies a finished row and adds what differs by line. The prefix matters for Torra,
 * whose block type begins with `wendal_`, not `torra_`. Only the compressor row asks for
 * `commented`, so the cylinder rows write no block ids into Python.
 */
const pneumaticRows = group({ words: { PNEUMATIC: getPneumatic } }, [
  { ...cylinder('pneumatics_cylinder'), lines: TORRA, prefix: 'wendal' },
  { ...cylinder('motion_pneumatics_cylinder'), lines: MIBO },
  does('motion_pneumatics_compressor', '{PNEUMATIC}.{pump}();', '{PNEUMATIC}.{pump}()', {
    lines: MIBO,
    commented: MIBO,
    words: { pump: oneOf('STATE', { on: ['pumpOn', 'pump_on'], off: ['pumpOff', 'pump_off'] }) },
  }),
]);

/**
 * `commented` lists the lines whose Python carries the block id when ids are switched on, so
 * Torra's motor rows write none. The pneumatic rows stay outside the group because they settle
 * this for themselves.
 */
export const motorRows = [
  ...group({ commented: [...KELDA, ...MIBO] }, [...smartMotorRows, ...otherMotorRows]),
  ...pneumaticRows,
];
