import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import { PlatformIsAndroid } from '../../platformInfo';
import type { orvaneAct, orvaneObstacles, orvaneSounds } from '../types/HWEnums';
import { LiveController } from './LiveController';

const log = getLogger('OrvaneDibbitController');

export enum OrvaneDibbitSpecialPorts {
  Port1 = 0,
  Port2 = 1,
  Port3 = 2,
  Port4 = 3,
  Drivetrain = 4,
  Robot = 5,
  /** The command waits on no slot. */
  NONE = 100,
}
const { Drivetrain, NONE } = OrvaneDibbitSpecialPorts;

/** The words of the robot's script language, by operation. */
export const OrvaneDibbitCommands = {
  setVelocity: 'SET_VELOCITY',
  setHeading: 'RESET_HEADING',
  setTimeout: 'SET_TIMEOUT',
  setTurnRate: 'SET_TURNRATE',
  resetHeading: 'RESET_HEADING',
  resetPos: 'RESET_POS',
  driveStop: 'DRIVE_STOP',
  drive: 'DRIVE',
  driveFor: 'DRIVE_FOR',
  driveUntil: 'DRIVE_UNTIL',
  turnUntil: 'TURN_UNTIL',
  turnRandom: 'TURN_RANDOM',
  turnFor: 'TURN_FOR',
  turnTo: 'TURN_TO',
  turn: 'TURN',
  glow: 'GLOW',
  playSound: 'PLAY_SOUND',
  playMidi: 'PLAY_MIDI',
  playTone: 'PLAY_TONE',
  setVolume: 'SET_VOLUME',
  act: 'ACT',
  delay: 'DELAY',
  waitUntil: 'WAIT_UNTIL',
  goto: 'GOTO',
  pause: 'PAUSE',
  end: 'END',
  ifLight: 'IF_LIGHT',
  ifButton: 'IF_BUTTON',
  ifColor: 'IF_COLOR',
  ifCrash: 'IF_CRASH',
  ifProx: 'IF_PROX',
  orvaneDibbitElse: 'ELSE',
  endIf: 'END_IF',
  noCommand: 'NONE',
  setSensorLed: 'SET_SENSOR_LED',
  setFloorLED: 'SET_FLOOR_LED',
} as const;

type Key = keyof typeof OrvaneDibbitCommands;

/** How a call ends: as soon as its line is written, or when the robot reports the drivetrain done. */
type Ending = 'written' | 'done';

/** To the nearest whole number, halves upwards. */
const whole = Math.round;

/**
 * The one controller of the Dibbit floor robot. Speeds are percent, negative backwards or to the left; distances are
 * millimetres, angles degrees.
 */
export class OrvaneDibbitController extends LiveController {
  protected override listen(): void {
    super.listen();
    GlobalEventSystem.on('JSInterpreterEvents.RunStart', () => this.clearMessageQueue());
  }

  private command(
    key: Key,
    args: readonly number[],
    ending: Ending = 'written',
    isAction = false,
  ): Promise<void> {
    const word = OrvaneDibbitCommands[key];
    const line = [word, ...args].join(' ');
    const wait = ending === 'done';
    const sendObj = this.makeSender((postSend) =>
      this.send(line, wait, wait ? Drivetrain : NONE, postSend, isAction),
    );
    void this.addCommandToQueue({ id: line, command: word, sendObj });
    return sendObj.promise;
  }

  setVelocity = (velocityPct: number) => this.command('setVelocity', [whole(velocityPct)]);
  setTurnRate = (velocityPct: number) => this.command('setTurnRate', [whole(velocityPct)]);
  setHeading = (degrees: number) => this.command('setHeading', [whole(degrees)]);
  resetHeading = (degrees: number) => this.command('resetHeading', [whole(degrees)]);
  resetPos = (pos: number) => this.command('resetPos', [whole(pos)]);
  /** Gives up later moves after this time; 0 for never. */
  setTimeout = (ms: number) => this.command('setTimeout', [whole(ms)]);
  setSensorLed = (brightness: number) => this.command('setSensorLed', [whole(brightness)]);
  setFloorLed = (state: number) => this.command('setFloorLED', [whole(state)]);
  driveStop = () => this.command('driveStop', []);

  playSound = (sound: orvaneSounds) => this.command('playSound', [sound], 'written', true);
  /** 0 off, 2 green, 3 blue, 6 purple. */
  glow = (color: number) => this.command('glow', [color], 'written', true);

  /** A crash from before does not count for this drive. */
  drive(velocityPct: number): Promise<void> {
    void this.sensorValues.imu.clearCrashFlag();
    return this.command('drive', [whole(velocityPct)], 'written', true);
  }

  /** Both messages are queued at once, so that a stop right after this call comes after them. */
  async turn(velocityPct: number): Promise<void> {
    await Promise.all([
      this.clearPortEvents(Drivetrain),
      this.command('turn', [whole(velocityPct)], 'written', true),
    ]);
  }

  driveFor = (distanceMm: number, velocityPct: number) =>
    this.command('driveFor', [whole(distanceMm), whole(velocityPct)], 'done', true);
  driveUntil = (event: orvaneObstacles, velocityPct: number) =>
    this.command('driveUntil', [event, whole(velocityPct)], 'done', true);
  turnFor = (degrees: number, velocityPct: number) =>
    this.command('turnFor', [whole(degrees), whole(velocityPct)], 'done', true);
  /** The target counts on through whole turns, as `absHeading` of the sensor record does. */
  turnTo = (degrees: number, velocityPct: number) =>
    this.command('turnTo', [whole(degrees), whole(velocityPct)], 'done', true);
  turnUntil = (event: orvaneObstacles) => this.command('turnUntil', [event], 'done', true);
  turnRandom = (velocity: number) => this.command('turnRandom', [whole(velocity)], 'done', true);
  act = (emotion: orvaneAct) => this.command('act', [emotion], 'done', true);

  async end(): Promise<void> {
    await this.command('end', []);
    await this.clearPortEvents(Drivetrain);
  }

  async clearShake(): Promise<void> {
    await this.clearPortEvents(Drivetrain);
    if (!PlatformIsAndroid) this.sensorValues.imu.shake = false;
  }

  /** The app goes to the background: the robot must not drive on, whatever fails. */
  async onAppSuspend(): Promise<void> {
    try {
      await this.end();
    } catch (error) {
      log.warn('the run could not be ended', error);
    }
    await this.stopScriptEngine();
  }

  /** A square with sides of 100 mm. */
  async demo(): Promise<void> {
    for (let side = 0; side < 4; side += 1) {
      await this.driveFor(100, 50);
      await this.turnFor(90, 50);
    }
  }
}

export const orvaneDibbitController = new OrvaneDibbitController();
