/** The construction kit's commands as lines of its script language, and the ways to stop it. */

import { clamp } from '@pelmora/basics';
import { waitms } from '../../helpers';
import { getLogger } from '../../logger';
import type { SmallRobotStatus } from '../PelloDibbit/status';
import { LiveController } from './LiveController';
import { pelloLayout } from './pelloLayout';

const log = getLogger('OrvanePelloController');

export enum PelloSpecialPorts {
  Port1 = 0,
  Port2 = 1,
  Port3 = 2,
  Port4 = 3,
  Drivetrain = 4,
  Robot = 5,
  /** The command waits on no slot. */
  NONE = 100,
}
const { Drivetrain, NONE } = PelloSpecialPorts;

/** What ends a move "until". */
export enum EventType {
  Crash = 1,
  ObjDetected = 2,
  Button1 = 3,
  Button2 = 4,
  Button3 = 5,
  Button4 = 6,
}

export enum PelloBrakeMode {
  /** The robot stops as it was last told to. */
  Unchosen = 0,
  Brake = 1,
  Coast = 2,
  Hold = 3,
}

/** The words of the robot's script language, by operation. */
export const PelloCommands = {
  setVelocity: 'SET_VELOCITY',
  setHeading: 'SET_HEADING',
  setTurnRate: 'SET_TURNRATE',
  setTimeout: 'SET_TIMEOUT',
  resetHeading: 'RESET_HEADING',
  resetPos: 'RESET_POS',
  driveStop: 'DRIVE_STOP',
  drive: 'DRIVE',
  driveFor: 'DRIVE_FOR',
  driveUntil: 'DRIVE_UNTIL',
  turn: 'TURN',
  turnFor: 'TURN_FOR',
  turnTo: 'TURN_TO',
  turnUntil: 'TURN_UNTIL',
  turnRandom: 'TURN_RANDOM',
  end: 'END',
  calGyro: 'CAL_GYRO',
  magHold: 'MAG_HOLD',
  magBoost: 'MAG_BOOST',
  magDrop: 'MAG_DROP',
  setILimit: 'SET_ILIMIT',
  setMotorPos: 'SET_MOTOR_POS',
  setMotorVel: 'SET_MOTOR_VEL',
  setMotorBrake: 'SET_MOTOR_BRAKE',
  setMotorTimeout: 'SET_MOTOR_TIMEOUT',
  spin: 'SPIN',
  spinTo: 'SPIN_TO',
  spinFor: 'SPIN_FOR',
  spinToA: 'SPIN_TO_A',
  stopMotor: 'STOP_MOTOR',
  setSensorLed: 'SET_SENSOR_LED',
  setSensorProx: 'SET_SENSOR_PROX',
  setSwitchLED: 'SET_SWITCH_LED',
  noCommand: 'NONE',
} as const;

type Key = keyof typeof PelloCommands;

/** Moves of the drivetrain and of one motor. The robot counts each on its slot, whether somebody waits for it or not. */
const isDriving = (word: string) => /^(DRIVE|TURN)/.test(word) && word !== PelloCommands.driveStop;
const isSpinning = (word: string) => word.startsWith(PelloCommands.spin);
/** Lines that only set something, as against those that make the robot act. */
const settings: readonly Key[] = [
  ...(['setVelocity', 'setHeading', 'setTurnRate', 'setTimeout', 'resetHeading', 'resetPos'] as const),
  ...(['calGyro', 'setILimit', 'setMotorPos', 'setMotorVel', 'setMotorTimeout'] as const),
];

/** Milliseconds for which a magnet is boosted or let go. */
export const MAGNET_TIME = 1100;
/** Milliseconds between the clearing of the queue and the stop of the script engine. */
const ENGINE_PAUSE = 50;
/** Farther, and longer, than any robot drives. Larger numbers would be written with an exponent. */
const ENDLESS = 1_000_000_000;

/** To the nearest whole number, halves upwards. */
const whole = (value: number) => Math.round(clamp(value, -ENDLESS, ENDLESS)) || 0;
/** At speed 0 nothing ever gets there, and the program goes on instead of waiting for it. */
const getsThere = (velocity: number) => whole(velocity) !== 0;

export class CommandCancelledError extends Error {
  override readonly name = 'CommandCancelledError';
  constructor() {
    super('Command cancelled due to queue being cleared');
  }
}

/** Velocities are in the robot's own units, negative backwards or to the left; distances are degrees of the motors. */
export abstract class PelloCommandController extends LiveController {
  /** Over when the robot has been told all that belongs to the end of the last run. */
  private ending?: Promise<void>;
  /** Slots whose moves the robot has been told to give up after a time. It keeps that in mind. */
  private readonly timeouts = new Set<number>();
  /** Motors that have been set to speed 0. The robot keeps that in mind, too. */
  private readonly stillMotors = new Set<number>();
  /** Ports whose bumpers have been pressed, for a program that asks only later. A press that has been told is taken out. */
  readonly untoldPresses = new Set<number>();

  private command(key: Key, args: readonly number[], slot: number = NONE, wait = false): Promise<void> {
    const word = PelloCommands[key];
    const line = [word, ...args].join(' ');
    const sendObj = this.makeSender((postSend) =>
      this.send(line, wait, slot, postSend, !settings.includes(key)),
    );
    void this.addCommandToQueue({ id: line, command: word, sendObj });
    return sendObj.promise;
  }

  protected override busySlotOf(word: string, wait: boolean, slot: number): number {
    if (isDriving(word)) return Drivetrain;
    return wait || isSpinning(word) ? slot : NONE;
  }

  // The next block may look at a reading before the robot's next report, and must not find the old one.

  private async move(key: Key, args: number[], velocity: number, wait?: boolean): Promise<void> {
    await this.command(key, args, wait === undefined ? NONE : Drivetrain, wait);
    if (!wait) this.sensorValues.drivetrain.velocity = whole(velocity);
  }

  private async moveMotor(
    key: Key,
    port: number,
    value: number,
    turns: boolean,
    wait = false,
  ): Promise<void> {
    await this.command(key, [port, value], port, wait);
    if (!wait) Object.assign(this.sensorValues.getPort(port), { isDone: !turns, isSpinning: turns });
  }

  setVelocity = (velocity: number) => this.command('setVelocity', [whole(velocity)]);
  setTurnRate = (velocity: number) => this.command('setTurnRate', [whole(velocity)]);
  resetHeading = (degrees: number) => this.command('resetHeading', [whole(degrees)]);
  resetPos = (pos: number) => this.command('resetPos', [whole(pos)]);
  calGyro = () => this.command('calGyro', [], Drivetrain, true);
  end = () => this.command('end', []);

  async setHeading(degrees: number): Promise<void> {
    await this.command('setHeading', [whole(degrees)]);
    this.sensorValues.drivetrain.absHeading = whole(degrees);
  }

  /** Gives up later moves after this time; 0 for never. */
  setTimeout(ms: number): Promise<void> {
    this.timeouts.add(Drivetrain);
    return this.command('setTimeout', [whole(ms)]);
  }

  driveStop = (brakeMode: PelloBrakeMode) => this.move('driveStop', [brakeMode], 0);
  drive = (velocity: number) => this.move('drive', [whole(velocity)], velocity);
  turn = (velocity: number) => this.move('turn', [whole(velocity)], velocity);
  driveFor = (amount: number, velocity: number, wait: boolean) =>
    this.move(
      'driveFor',
      [whole(amount), whole(velocity)],
      Math.sign(amount) * velocity,
      wait && getsThere(velocity),
    );
  driveUntil = (event: EventType, velocity: number, wait: boolean) =>
    this.move('driveUntil', [event, whole(velocity)], velocity, wait);
  turnFor = (degrees: number, velocity: number, wait: boolean) =>
    this.move(
      'turnFor',
      [whole(degrees), whole(velocity)],
      Math.sign(degrees) * velocity,
      wait && getsThere(velocity),
    );
  /** The target counts on through whole turns, as `rotation` of the sensor record does. */
  turnTo = (degrees: number, velocity: number, wait: boolean) =>
    this.move('turnTo', [whole(degrees), whole(velocity)], velocity, wait && getsThere(velocity));
  turnUntil = (event: EventType) => this.command('turnUntil', [event], Drivetrain, true);
  turnRandom = (velocity: number) => this.command('turnRandom', [whole(velocity)], Drivetrain, true);

  private spinFar(key: Key, port: number, value: number, wait: boolean): Promise<void> {
    const turns = !this.stillMotors.has(port);
    return this.moveMotor(key, port, whole(value), turns, wait && turns);
  }

  spin = (port: number, velocity: number) =>
    this.moveMotor('spin', port, whole(velocity), whole(velocity) !== 0);
  spinFor = (port: number, degrees: number, wait: boolean) => this.spinFar('spinFor', port, degrees, wait);
  spinTo = (port: number, pos: number, wait: boolean) => this.spinFar('spinTo', port, pos, wait);
  spinToA = (port: number, angle: number, wait: boolean) => this.spinFar('spinToA', port, angle, wait);
  stopMotor = (port: number, brakeMode: PelloBrakeMode) =>
    this.moveMotor('stopMotor', port, brakeMode, false);
  setMotorBrake = (port: number, brakeMode: PelloBrakeMode) =>
    this.command('setMotorBrake', [port, brakeMode], port);
  /** Percent of the motor's full torque. */
  setILimit = (port: number, limit: number) => this.command('setILimit', [port, whole(limit)], port);

  setMotorVel(port: number, velocity: number): Promise<void> {
    if (getsThere(velocity)) this.stillMotors.delete(port);
    else this.stillMotors.add(port);
    return this.command('setMotorVel', [port, whole(velocity)], port);
  }

  async setMotorPos(port: number, pos: number): Promise<void> {
    await this.command('setMotorPos', [port, whole(pos)], port);
    this.sensorValues.getPort(port).position = whole(pos);
  }

  setMotorTimeout(port: number, ms: number): Promise<void> {
    this.timeouts.add(port);
    return this.command('setMotorTimeout', [port, whole(ms)], port);
  }

  magHold = (port: number, ms: number) => this.command('magHold', [port, ms], port);
  magBoost = (port: number, ms: number) => this.command('magBoost', [port, ms], port);
  magDrop = (port: number, ms: number) => this.command('magDrop', [port, ms], port);
  /** From -100, bright red, to 100, bright green. */
  setSwitchLED = (port: number, power: number) => this.command('setSwitchLED', [port, whole(power)], port);
  setSensorLed = (brightness: number) => this.command('setSensorLed', [whole(brightness)]);
  /** 0 near, 2 far. */
  setSensorProx = (preset: number) => this.command('setSensorProx', [preset]);

  /** A press counts while it lasts and in the report that tells of it. Kept for good, a bumper would work only once. */
  protected override refreshSensors(status: SmallRobotStatus): void {
    super.refreshSensors(status);
    status.ports.forEach((record, port) => {
      if (!record) return;
      if (record.bumperPressed) this.untoldPresses.add(port);
      this.sensorValues.getPort(port).bumperPressed = record.bumperPressed || record.bumperCurrentlyPressed;
    });
  }

  // Stopping.

  protected override cancellation(): Error {
    return new CommandCancelledError();
  }

  /** Calls that are still queued fail, as those do that wait for the robot. */
  override clearMessageQueue(): void {
    for (const { sendObj } of this.commandQueue) sendObj.resolver.reject(this.cancellation());
    this.activeCommands.clear();
    super.clearMessageQueue();
  }

  /** Stops them in this way; how they stop at other times stays as it was set. */
  async setAllConfiguredMotorsTo(mode: PelloBrakeMode): Promise<void> {
    const { drivetrain, devices } = pelloLayout();
    if (drivetrain) await this.driveStop(mode);
    for (const { kind, port } of devices) if (kind === 'motor') await this.stopMotor(port, mode);
  }

  /** Never fails. Afterwards the motors can be turned by hand. */
  override async stopScriptEngine(): Promise<void> {
    this.clearMessageQueue();
    await waitms(ENGINE_PAUSE);
    try {
      await this.link?.stopScriptEngine();
      await this.setAllConfiguredMotorsTo(PelloBrakeMode.Coast);
    } catch (error) {
      log.info('the script engine was not stopped', error);
    }
  }

  /** The end of every run. The robot's stop is on the link before this returns; it never fails. */
  stopPello(): Promise<void> {
    this.ending = this.endRun();
    return this.ending;
  }

  private async endRun(): Promise<void> {
    await super.stopScriptEngine();
    try {
      await this.end();
      // The next program may have no such block, and nobody would know why its moves end early.
      for (const slot of [...this.timeouts]) {
        await (slot === Drivetrain ? this.setTimeout(0) : this.setMotorTimeout(slot, 0));
        this.timeouts.delete(slot);
      }
    } catch (error) {
      log.info('the run could not be ended in good order', error);
    }
    await this.stopScriptEngine();
  }

  /** The app goes to the background: the robot must not drive on, whatever fails. */
  async onAppSuspend(): Promise<void> {
    await this.end().catch((error: unknown) => log.warn('the run could not be ended', error));
    await this.stopScriptEngine();
    // A program that was running ends in the same moment.
    await this.ending;
  }
}
