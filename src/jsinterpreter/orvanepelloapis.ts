/** The construction kit's functions, for a program in the step-wise runner. */
import { timeoutWrapper as inTime } from '../BlockEditor/Extensions/utils/helpers';
import { pelloController as robot } from '../HardwareInterface/controllers/OrvanePelloController';
import { orvanePortDeviceID } from '../HardwareInterface/types/HWEnums';
import { logged, waitIf } from './controllerCalls';
import { timerNatives, wait } from './natives';
import type { RunServices } from './robotInterface';
import type { Natives, Sandbox } from './sandbox';

const withLog = logged('Interpreter Pello API link');

/** Programs count the ways to stop from 0: brake, coast, hold. The controller counts them from 1. */
const brakeMode = (mode: number): number => mode + 1;

/** A move that the controller follows to its end only when it is told that somebody waits. */
const move =
  (start: (first: number, second: number, waits: boolean) => Promise<void>) =>
  (first: number, second: number, waits: unknown) =>
    waitIf(waits, start(first, second, !!waits));

const pelloGontrol = (): Natives =>
  withLog({
    wait,
    // With undefined the script goes on at once; with the promise it waits until commands may be
    // sent.
    waitForConfigReady: () =>
      robot._configController.isSafeToSendCommands()
        ? undefined
        : robot._configController.resolveWhenSafeToSendCommands(),
  });

/**
 * `spinFor` and `spinTo` go through `move`, which uses the last argument twice: the controller
 * hears whether somebody waits, and `waitIf` gives the promise to the script only in that case.
 * Otherwise a failure is just logged and the program goes on.
 */
const pelloMotor = (): Natives =>
  withLog({
    spin: (port: number, velocity: number) => robot.spin(port, velocity),
    spinFor: move((port, amount, waits) => robot.spinFor(port, amount, waits)),
    spinTo: move((port, position, waits) => robot.spinTo(port, position, waits)),
    // The program's 0 reaches the controller as 1 and its 2 as 3. Leaving out the shift would
    // choose the wrong way to stop.
    stop: (port: number, mode: number) => robot.stopMotor(port, brakeMode(mode)),
    setPosition: (port: number, position: number) => robot.setMotorPos(port, position),
    setVelocity: (port: number, velocity: number) => robot.setMotorVel(port, velocity),
    setMaxTorque: (port: number, torque: number) => robot.setILimit(port, torque),
    // The program gives seconds and the controller takes milliseconds, so 1.5 becomes 1500.
    setMotorTimeout: (port: number, seconds: number) => robot.setMotorTimeout(port, seconds * 1000),
    setMotorStopping: (port: number, mode: number) => robot.setMotorBrake(port, brakeMode(mode)),
  });

/**
 * In `driveUntil` the program's order is velocity, then obstacle, and the controller's is the
 * reverse, so the arrow function swaps them. The other moves keep their order.
 */
const pelloDrivetrain = (): Natives =>
  withLog({
    drive: (velocity: number) => robot.drive(velocity),
    driveFor: move((amount, velocity, waits) => robot.driveFor(amount, velocity, waits)),
    driveUntil: move((velocity, obstacle, waits) => robot.driveUntil(obstacle, velocity, waits)),
    turn: (velocity: number) => robot.turn(velocity),
    turnFor: move((amount, velocity, waits) => robot.turnFor(amount, velocity, waits)),
    turnTo: move((heading, velocity, waits) => robot.turnTo(heading, velocity, waits)),
    // Unlike the floor robot's `stop`, this one takes a way to stop, shifted by one just as for a
    // single motor.
    stop: (mode: number) => robot.driveStop(brakeMode(mode)),
    setDriveVelocity: (velocity: number) => robot.setVelocity(velocity),
    setTurnVelocity: (velocity: number) => robot.setTurnRate(velocity),
    setTimeout: (seconds: number) => robot.setTimeout(seconds * 1000),
    setHeading: (heading: number) => robot.setHeading(heading),
  });

const pelloLooksBumper = (): Natives =>
  withLog({
    // The port is looked up at each call, because its device may change while the program runs.
    // For an empty port or another device nothing is sent, and the program goes on.
    setBumperState: (port: number, color: number) =>
      robot.sensorValues.ports[port]?.deviceType === orvanePortDeviceID.Bumper
        ? robot.setSwitchLED(port, color)
        : undefined,
  });

const pelloSensingBrain = (runner: RunServices): Natives => withLog(timerNatives(runner));

/**
 * The answer draws on two sources: the set `untoldPresses`, which is emptied when a run begins,
 * and the pressed flag in the port's own record.
 */
const pelloSensingBumper = (): Natives =>
  withLog({
    /** A press is told once. */
    async pressed(port: number) {
      const record = robot.sensorValues.getPort(port);
      // `delete` answers true only if the port was in the set, so asking also uses the press up.
      // With port 3 in the set, the first call answers true and takes it out; the next one depends
      // on the flag alone.
      const wasPressed = robot.untoldPresses.delete(port) || record.bumperPressed;
      // The flag is cleared whichever source told of the press, since both may stand for the same
      // one. Waiting for it before answering keeps a program that asks again at once from being
      // told twice.
      if (wasPressed) await record.clearPressedFlag();
      return wasPressed;
    },
  });

/**
 * The members of `pelloGontrol` are spread, so programs call `wait` and `waitForConfigReady` as
 * plain global functions. The rest are reached through an object with its own global name.
 */
export function addOrvanePelloApis(interpreter: Sandbox, runner: RunServices): void {
  interpreter.offer({
    ...pelloGontrol(),
    orvanepelloapiMotor: pelloMotor(),
    orvanepelloapiDrivetrain: pelloDrivetrain(),
    orvanepelloapiBumperLooks: pelloLooksBumper(),
    orvanepelloapiBrain: pelloSensingBrain(runner),
    orvanepelloapiBumper: pelloSensingBumper(),
  });
}

/** True when the promise is kept in time, false when it fails or takes longer. 0 or less is no limit. */
export const timeoutWrapper = (promise: Promise<unknown>, ms: number): Promise<boolean> =>
  inTime(promise, ms).then(
    () => true,
    () => false,
  );
