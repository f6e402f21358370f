/** What the construction kit's Python programs can ask for. The Python module learns the names from these tables. */
import { getLogger } from '../../logger';
import { wrapped } from './OrvaneDibbitPelloSensors';
import { pelloController as robot } from './OrvanePelloController';
import { EventType, MAGNET_TIME, PelloBrakeMode } from './PelloCommands';
import { PORT_COUNT } from './pelloLayout';

const log = getLogger('pelloInstructions');

export interface PelloFuncMapping {
  /** A value that it settles with goes back to the program. */
  callback(params?: unknown): Promise<unknown>;
}

/** The fields of a parameter record. They come from a stranger's program, and end up in a command line. */
interface Fields {
  /**
   * Throws a TypeError when the field is missing and there is no fallback, so leaving the fallback
   * out is how a row makes a field mandatory.
   */
  number(name: string, fallback?: number): number;
  has(name: string): boolean;
  /**
   * Counts from zero, so port 0 is the one marked 1 on the robot.
   */
  port(name?: string, fallback?: number): number;
  text(name: string, fallback: string): string;
  wait: boolean;
}

function fieldsOf(params: Record<string, unknown>): Fields {
  const number = (name: string, fallback?: number) => {
    // Null counts as missing here, but 0 does not: it is kept and never replaced by the fallback.
    const value = params[name] ?? fallback;
    // Nothing is converted: the string "5" is refused like NaN and Infinity, so only finite
    // numbers reach the command text.
    if (typeof value !== 'number' || !Number.isFinite(value)) throw new TypeError(`${name} must be a number`);
    return value;
  };
  return {
    number,
    has: (name) => params[name] !== undefined && params[name] !== null,
    port(name = 'port', fallback) {
      const port = number(name, fallback);
      if (Number.isInteger(port) && port >= 0 && port < PORT_COUNT) return port;
      // The message counts from one, as the robot does: with four ports, a request for port 4
      // reads "no port 5".
      throw new RangeError(`Pello has no port ${port + 1}`);
    },
    // Unlike numbers, any value is turned into text here, so a row should compare the result with
    // known words and not pass it on.
    text: (name, fallback) => String(params[name] ?? fallback),
    wait: Boolean(params.wait ?? true),
  };
}

/**
 * A row returns false when there is nothing to send. The callback drops what the row gives, so the
 * program gets no value back from it.
 */
type Row = (fields: Fields) => Promise<void> | false;

/** Rows that read parameters do nothing without any. */
const table = (rows: Record<string, Row>): Record<string, PelloFuncMapping> =>
  Object.fromEntries(
    Object.entries(rows).map(([name, row]) => [
      name,
      {
        // Being async, it turns an error thrown while a row reads its fields into a rejected
        // promise.
        async callback(params) {
          if (typeof params === 'object' && params !== null) await row(fieldsOf({ ...params }));
        },
      },
    ]),
  );

/** @public */
export const defaultValue: PelloFuncMapping = { callback: async () => {} };

/**
 * Drops the sign, since the direction comes from the distance, the amount or the target: a
 * velocity of -50 gives 50.
 */
const speed = ({ number }: Fields) => Math.abs(number('velocity', 0));
const { Coast } = PelloBrakeMode;

export const pelloDrivetrainFuncsMapping = table({
  drive: ({ number }) => robot.drive(number('velocity', 0)),
  drive_for: (given) => robot.driveFor(given.number('distance', 0), speed(given), given.wait),
  turn: ({ number }) => robot.turn(number('velocity', 0)),
  turn_for: (given) => robot.turnFor(given.number('amount', 0), speed(given), given.wait),
  // An obstacle of 0 counts as not given and becomes Crash. The direction is in the sign alone:
  // sign -1 with velocity 50 drives at -50.
  drive_until: (given) =>
    robot.driveUntil(
      given.number('obstacle', 0) || EventType.Crash,
      given.number('sign', 1) * speed(given),
      given.wait,
    ),
  // The robot turns to a rotation, so the heading is first converted with the drivetrain's sensor
  // values at the moment of the call.
  turn_to_heading: (given) =>
    robot.turnTo(
      robot.sensorValues.drivetrain.rotationFor(given.number('heading', 0)),
      speed(given),
      given.wait,
    ),
  turn_to_rotation: (given) => robot.turnTo(given.number('rotation', 0), speed(given), given.wait),
  stop: ({ number }) => robot.driveStop(number('mode', Coast)),
  // The defaults 0 and 3 are the wheel ports 1 and 4. The second brake is set only after the first
  // call has settled.
  async set_stopping({ number, port }) {
    await robot.setMotorBrake(port('leftMotorPort', 0), number('mode', Coast));
    await robot.setMotorBrake(port('rightMotorPort', 3), number('mode', Coast));
  },
  set_timeout: ({ number }) => robot.setTimeout(number('timeoutMS', 0)),
  set_heading: ({ number }) => robot.setHeading(wrapped(number('heading', 0))),
  // Goes through the same call as set_heading but without wrapping, so whole turns stay in the
  // number.
  set_rotation: ({ number }) => robot.setHeading(number('rotation', 0)),
  set_turn_velocity: ({ number }) => robot.setTurnRate(number('velocity', 0)),
  set_drive_velocity: ({ number }) => robot.setVelocity(number('velocity', 0)),
});

export const pelloMotorFuncsMapping = table({
  // Tests for presence, not truth: velocity 0 is still sent, while a missing one sends nothing and
  // leaves the port unchecked.
  spin: ({ has, port, number }) => has('velocity') && robot.spin(port(), number('velocity')),
  stop: ({ port, number }) => robot.stopMotor(port(), number('brakeMode')),
  // Zero or missing degrees send nothing, so the second read needs no fallback.
  spin_for: ({ port, number, wait }) =>
    number('degrees', 0) !== 0 && robot.spinFor(port(), number('degrees'), wait),
  spin_to_position: ({ port, number, wait }) => robot.spinTo(port(), number('position'), wait),
  set_position: ({ port, number }) => robot.setMotorPos(port(), number('position')),
  set_velocity: ({ has, port, number }) => has('velocity') && robot.setMotorVel(port(), number('velocity')),
  set_stopping: ({ port, number }) => robot.setMotorBrake(port(), number('mode')),
  set_timeout: ({ port, number }) => robot.setMotorTimeout(port(), number('timeout')),
  set_max_torque: ({ port, number }) => robot.setILimit(port(), number('torque')),
});

export const pelloBumperFuncsMapping = table({
  set_color: ({ port, number }) => robot.setSwitchLED(port(), number('color')),
  set_brightness: ({ has, port, number }) =>
    has('brightness') && robot.setSwitchLED(port(), number('brightness')),
});

export const pelloEyeFuncsMapping = table({
  // The mode is scaled to a power: 1 gives 100 and 0 gives 0. set_light_power hands its number
  // over unscaled.
  set_light: ({ number }) => robot.setSensorLed(number('mode', 1) * 100),
  set_range: ({ number }) => robot.setSensorProx(number('mode', 0)),
  set_light_power: ({ number }) => robot.setSensorLed(number('power', 100)),
});

export const pelloMagnetFuncsMapping = table({
  energize({ port, text }) {
    const mode = text('mode', 'drop');
    if (mode === 'boost') return robot.magBoost(port(), MAGNET_TIME);
    if (mode === 'drop') return robot.magDrop(port(), MAGNET_TIME);
    log.error('unknown magnet mode', mode);
    // An unknown mode is only logged and the call still settles normally, whereas a bad port
    // rejects.
    return false;
  },
});

/**
 * The first two stand outside `table` because they need no parameters: as rows they would do
 * nothing when called without any.
 */
export const pelloInertialFuncsMapping: Record<string, PelloFuncMapping> = {
  calibrate: { callback: () => robot.calGyro() },
  reset_heading: { callback: () => robot.setHeading(0) },
  ...table({ set_heading: ({ number }) => robot.setHeading(number('heading')) }),
};

/** By the kind of the worker's request. */
export const pelloInstructions: Record<string, Record<string, PelloFuncMapping>> = {
  PelloDrivetrain: pelloDrivetrainFuncsMapping,
  PelloMotor: pelloMotorFuncsMapping,
  PelloBumper: pelloBumperFuncsMapping,
  PelloEye: pelloEyeFuncsMapping,
  PelloMagnet: pelloMagnetFuncsMapping,
  PelloInertial: pelloInertialFuncsMapping,
};
