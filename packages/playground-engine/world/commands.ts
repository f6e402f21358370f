/** What the robot does for each device command. */

import { clamp } from '@pelmora/basics';
import type { DeviceCommand } from '../protocol';
import type { Field } from './Field';
import type { Ink } from './Floor';
import { asTurn, numberIn } from './geometry';
import type { Leg, Mover } from './Mover';
import type { Motor } from './Robot';
import { nearRange, type Sensors } from './sensors';

/**
 * What an action gets besides its device. The parameters come from outside and are untyped, so
 * numbers are read through value.
 */
interface Call {
  field: Field;
  sensors: Sensors;
  port: number;
  param: Record<string, unknown>;
  /** A numeric argument. */
  value(name: string): number;
  /** -1 for reverse and for left, else 1. */
  sign: number;
}

/** A setting is finished at once. A motion answers its legs, anything else that takes time its seconds. */
type Action<Device> = (device: Device, call: Call) => unknown;

/**
 * The amount carries its direction in its sign. isOver can end the leg before the amount is
 * reached.
 */
const drive = (amount: number, isOver?: () => boolean): Leg[] => [{ axis: 'drive', amount, isOver }];
const turn = (amount: number): Leg[] => [{ axis: 'turn', amount }];

/**
 * Shared by the drivetrain and the motors through the spreads below.
 */
const moverActions: Record<string, Action<Mover>> = {
  stop: (mover) => mover.stop(),
  setTimeout(mover, { value }) {
    mover.timeout = value('seconds');
  },
  setStopping(mover, { param }) {
    mover.isCoasting = param.mode === 'coast';
  },
};

const drivetrainActions: Record<string, Action<Mover>> = {
  ...moverActions,
  // An infinite amount has no end of its own; the motion lasts until something else ends or
  // replaces it.
  drive: (_, { sign }) => drive(sign * Infinity),
  driveFor: (_, { sign, value }) => drive(sign * value('distance')),
  driveUntil(_, { sign, param, field: { robot, physics } }) {
    // Angles are relative to the front of the robot. Forward counts touches from -75 to 75
    // degrees, reverse those from 105 to 255, so rubbing along a wall sideways is no crash.
    const way = sign > 0 ? 0 : 180;
    const hasCrashed = () => robot.isTouching(way - 75, way + 75);
    // The distance is measured from the centre of the robot, so its radius is added to the range.
    const isNear = () => Boolean(physics.look(robot, robot.heading + way, robot.body.radius + nearRange / 2));
    // It ends before it begins. To who watches, that is as much in vain as a push.
    if (hasCrashed()) robot.lostWay += 1;
    // A touch ends the motion for either event. Something near ends it just for an object.
    return drive(sign * Infinity, () => hasCrashed() || (param.event === 'object' && isNear()));
  },
  turn: (_, { sign }) => turn(sign * Infinity),
  turnFor: (_, { sign, value }) => turn(sign * value('degrees')),
  // The heading shown is the raw heading less its zero. The difference goes through asTurn, unlike
  // the rotation below, where going from 0 to 720 makes two full turns.
  turnToHeading: (_, { value, field: { robot } }) =>
    turn(asTurn(value('heading') - (robot.heading - robot.headingZero))),
  turnToRotation: (_, { value, field: { robot } }) =>
    turn(value('rotation') - (robot.heading - robot.rotationZero)),
  driveSpeed: (mover, { value }) => mover.setSpeed('drive', value('speed')),
  turnSpeed: (mover, { value }) => mover.setSpeed('turn', value('speed')),
  // Moves the zero and not the robot: at a raw heading of 30, setting 90 puts the zero at -60, and
  // 30 - (-60) reads 90.
  setHeading(_, { value, field: { robot } }) {
    robot.headingZero = robot.heading - value('heading');
  },
  setRotation(_, { value, field: { robot } }) {
    robot.rotationZero = robot.heading - value('rotation');
  },
};

const motorActions: Record<string, Action<Motor>> = {
  ...moverActions,
  spin: (_, { sign }) => turn(sign * Infinity),
  spinFor: (_, { sign, value }) => turn(sign * value('degrees')),
  // Relative to the zero that setPosition moves: at angle 100 with zero 40 the position is 60, so
  // spinning to 90 turns by 30.
  spinTo: (motor, { value }) => turn(value('degrees') - (motor.angle - motor.zero)),
  setVelocity: (motor, { value }) => motor.setSpeed('turn', value('velocity')),
  setPosition(motor, { value }) {
    motor.zero = motor.angle - value('position');
  },
  setTorque(motor, { value }) {
    motor.torque = clamp(value('torque'), 0, 100);
  },
};

/** The opacity comes in percent. */
const inkOf = ({ value }: Call): Ink =>
  [value('r'), value('g'), value('b'), value('a') * 2.55].map((part) =>
    Math.round(clamp(part, 0, 255)),
  ) as Ink;

/** How long a sound holds up its program, in seconds. */
const soundTime = 0.6;

/**
 * Devices that do not move by legs, by device and then command. A number returned is the seconds
 * until the answer; anything else here is answered at once.
 */
const otherActions: Record<string, Record<string, (call: Call) => unknown>> = {
  pen: {
    move({ field, param }) {
      field.robot.pen.isDown = param.position === 'down';
    },
    setWidth({ field, value }) {
      field.robot.pen.width = clamp(value('width'), 1, 100);
    },
    setColor(call) {
      call.field.robot.pen.color = inkOf(call);
    },
    fill: (call) => call.field.floor.fill(call.field.robot, inkOf(call)),
  },
  magnet: { energize: ({ field, param }) => field.robot.setMagnet(param.state === 'boost') },
  optical: {
    setLight({ sensors, port, value }) {
      sensors.memoryOf(port).light = clamp(value('power'), 0, 100);
    },
  },
  rotation: {
    // With the arm at 40, setting 10 puts the zero at 30. Without an arm the angle counts as 0.
    setPosition({ sensors, port, field, value }) {
      sensors.memoryOf(port).zero = (field.robot.arm?.angle ?? 0) - value('position');
    },
  },
  aiVision: {
    // The picture is taken at once, and only the answer waits. The delay comes in milliseconds, so
    // 500 holds the program for 0.5 seconds.
    takeSnapshot({ sensors, port, value }) {
      sensors.takeSnapshot(port);
      return value('delay') / 1000;
    },
  },
  brain: {
    playSound({ field, param }) {
      field.playSound(String(param.sound));
      return soundTime;
    },
  },
};

/**
 * Names come from the program, so inherited ones such as constructor must not be found. An unknown
 * device gives no table, and then no action either.
 */
const own = <T>(table: Record<string, T> | undefined, name: string): T | undefined =>
  table && Object.hasOwn(table, name) ? table[name] : undefined;

const bound = <Device>(device: Device, action?: Action<Device>) =>
  action && ((call: Call) => action(device, call));

/** What the robot does for it. A command that it does not know has nothing. */
export function actionFor(
  { device, port = 0, command }: DeviceCommand,
  { robot: { drivetrain, motors } }: Pick<Field, 'robot'>,
): ((call: Call) => unknown) | undefined {
  // A motor command for a port without a motor matches nothing further down, and so ends without
  // an action.
  const motor = motors.find((each) => device === 'motor' && each.device.port === port);
  if (motor) return bound(motor, own(motorActions, command));
  if (device === 'drivetrain') return bound(drivetrain, own(drivetrainActions, command));
  return own(own(otherActions, device), command);
}

/** Every command is answered in the end, also one that the robot does not know. */
export function obey(command: DeviceCommand, field: Field, sensors: Sensors): void {
  const { device, port = 0, param = {} } = command;
  const call: Call = {
    field,
    sensors,
    port,
    param,
    value: (name) => numberIn(param, name),
    sign: param.direction === 'reverse' || param.direction === 'left' ? -1 : 1,
  };
  const { drivetrain, motors } = field.robot;
  // Looked up again because the legs must go to the device that the action was chosen for.
  const motor = motors.find((each) => device === 'motor' && each.device.port === port);
  const result = actionFor(command, field)?.(call);
  // Legs are handed over together with the command, which is answered when the motion ends or is
  // replaced. A command without an action gives undefined and falls through to the immediate
  // answer, so its program does not hang.
  if (Array.isArray(result)) (motor ?? drivetrain).begin(command, result);
  else if (typeof result === 'number') field.answerAfter(result, command);
  else field.answer(command);
}
