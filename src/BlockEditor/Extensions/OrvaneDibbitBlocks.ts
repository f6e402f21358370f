import { MM_PER_INCH } from '@pelmora/basics';
import {
  type BlockArgs,
  type BlockUtility,
  Cast,
  type ExtensionBlock,
  type ExtensionInfo,
  type Runtime,
} from '@pelmora/blockvm';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import {
  type OrvaneDibbitController,
  orvaneDibbitController,
} from '../../HardwareInterface/controllers/OrvaneDibbitController';
import {
  type DeviceConnectionState,
  orvaneAct,
  orvaneAxis,
  orvaneColorType,
  orvaneDibbitButtons,
  orvaneObstacles,
} from '../../HardwareInterface/types/HWEnums';
import { getLogger } from '../../logger';
import { axes, buttons, eyeColors, lightColors, moods, numberOf, obstacles, sounds } from './dibbitWords';
import { ExtensionBase, extensionRows, sharedBlocks } from './Extension';
import { between, reading, takeCrash } from './utils/readings';
import { BlockTypes } from './utils/types';

const log = getLogger('OrvaneDibbitBlocks');

/** What the blocks ask of the robot. */
export type DibbitRobot = Pick<
  OrvaneDibbitController,
  | 'drive'
  | 'driveFor'
  | 'driveUntil'
  | 'driveStop'
  | 'turn'
  | 'turnFor'
  | 'turnTo'
  | 'setHeading'
  | 'setTimeout'
  | 'setSensorLed'
  | 'glow'
  | 'playSound'
  | 'act'
  | 'sensorValues'
>;

/** Percent. What moves take until the program sets another velocity. */
const START_VELOCITY = 75;
/** Decimals of printed numbers, until the program asks for others. */
const START_PRECISION = 2;
/** One step of the floor robot, in millimetres. */
const STEP_LENGTH = 78;
/** Farther, and longer, than any robot drives. Larger numbers, such as 1 divided by 0, count as this one. */
const ENDLESS = 1_000_000_000;

const WHEN_TIMER = 'dibbit_events_when_timer';
const WHEN_BUTTON = 'dibbit_events_when_button';

const { BOOLEAN, COMMAND, EVENT, REPORTER } = BlockTypes;
const rowsOf = extensionRows<OrvaneDibbitBlocks>('dibbit_');

const blocks: ExtensionBlock[] = [
  { opcode: 'dibbit_events_when_started', blockType: EVENT, text: 'when started' },
  { opcode: WHEN_TIMER, blockType: EVENT, text: 'when timer' },
  { opcode: WHEN_BUTTON, blockType: EVENT, text: 'when button pressed' },
  ...rowsOf(COMMAND)({
    drivetrain_drive: 'drivetrainDrive',
    drivetrain_drive_for: 'drivetrainDriveFor',
    drivetrain_drive_until: 'drivetrainDriveUntil',
    drivetrain_stop_driving: 'drivetrainStop',
    drivetrain_turn: 'drivetrainTurn',
    drivetrain_turn_for: 'drivetrainTurnFor',
    drivetrain_turn_to_heading: 'drivetrainTurnToHeading',
    drivetrain_set_drive_heading: 'drivetrainSetHeading',
    drivetrain_set_drive_timeout: 'drivetrainSetTimeout',
    drivetrain_set_drive_velocity: 'drivetrainSetVelocity',
    drivetrain_set_turn_velocity: 'drivetrainSetTurnVelocity',
    act_act: 'actionsAct',
    sounds_play_sound: 'soundPlaySound',
    looks_set_led_color: 'looksGlow',
    sensing_calibrate_gyro: 'sensingCalibrateGyro',
    sensing_set_gyro_heading: 'sensingSetGyroHeading',
    sensing_eye_set_light_on: 'sensingSetEyeLight',
    sensing_eye_set_light_power: 'sensingSetEyeLightPower',
  }),
  ...sharedBlocks('dibbit_'),
  ...rowsOf(BOOLEAN)({
    sensing_drive_is_done: 'sensingDrivetrainIsDone',
    sensing_drive_is_moving: 'sensingDrivetrainIsMoving',
    sensing_brain_button_pressed: 'sensingButtonPressed',
    sensing_crash: 'sensingGyroCrashed',
    sensing_line_detecting: 'sensingLineDetected',
    sensing_near_object: 'sensingEyeNearObject',
    sensing_bright_object: 'sensingEyeBrightObject',
    sensing_colors: 'sensingEyeDetectsColor',
    sensing_eye_detect: 'sensingEyeDetectsColor',
  }),
  ...rowsOf(REPORTER)({
    sensing_drive_heading: 'sensingDrivetrainHeading',
    sensing_drive_velocity: 'sensingDrivetrainVelocity',
    sensing_drive_current: 'sensingDrivetrainCurrent',
    sensing_heading_of_gyro: 'sensingDrivetrainHeading',
    sensing_acceleration: 'sensingGyroAcceleration',
    sensing_distance: 'sensingEyeDistance',
    sensing_color_name: 'sensingEyeColor',
    sensing_hue: 'sensingEyeHue',
    sensing_brightness_of: 'sensingEyeBrightness',
    sensing_brightness: 'sensingEyeBrightness',
    sensing_eye_brightness: 'sensingEyeBrightness',
  }),
];

const whole = (value: unknown): number => Math.round(between(-ENDLESS, ENDLESS, value));
const percent = (value: unknown): number => between(0, 100, value);
/** Degrees from 0 up to 360. */
const wrapped = (degrees: unknown): number => (reading(Cast.toNumber(degrees) % 360) + 360) % 360;

/** The program goes on after a move that failed. A move that was cleared away, because the run has ended, gives no reason. */
async function guarded(move: Promise<void>): Promise<void> {
  try {
    await move;
  } catch (error) {
    if (error !== undefined) log.warn('The robot did not do it:', error);
  }
}

/** A robot at speed 0 never gets there. The program goes on instead of waiting for it. */
const unlessStill = (velocity: number, move: () => Promise<void>): Promise<void> =>
  Math.round(velocity) === 0 ? Promise.resolve() : move();

/** The blocks of the Dibbit floor robot, live: each is a line to the robot, a look at its latest readings, or a print. */
export class OrvaneDibbitBlocks extends ExtensionBase {
  driveVelocity = START_VELOCITY;
  turnVelocity = START_VELOCITY;
  private lastButton = 0;
  /** The robot has been told to give up long moves, and keeps that in mind. */
  private hasTimeout = false;

  constructor(
    runtime: Runtime,
    private readonly robot: DibbitRobot = orvaneDibbitController,
    connectionState?: Promise<DeviceConnectionState | undefined>,
  ) {
    super(runtime);
    this.setExtensionDefaults();
    this.buildPrimitives();
    this.followConnection(connectionState);
    GlobalEventSystem.on('HWInterface.PelloStatusUpdate', this.onStatusUpdate);
  }

  getInfo(): ExtensionInfo {
    return { id: 'orvaneDibbitBlocks', name: 'Dibbit', blocks };
  }

  override setExtensionDefaults(): void {
    this.driveVelocity = START_VELOCITY;
    this.turnVelocity = START_VELOCITY;
    super.setExtensionDefaults();
    this.printPrecision = START_PRECISION;
    void this.robot.sensorValues.imu.clearCrashFlag();
    if (this.hasTimeout) void guarded(this.robot.setTimeout(0));
    this.hasTimeout = false;
  }

  /** Starts the scripts of a button in the moment in which it goes down. */
  private readonly onStatusUpdate = () => {
    const { button } = this.robot.sensorValues;
    if (button === this.lastButton) return;
    this.lastButton = button;
    const name = Object.entries(buttons).find(([, number]) => number === button)?.[0];
    if (name && this.runtime.isStarted) {
      this.runtime.startHats(`orvaneDibbitBlocks_${WHEN_BUTTON}`, { BUTTONS: name });
    }
  };

  // Driving.

  drivetrainDrive({ DIRECTION }: BlockArgs): Promise<void> {
    const velocity = DIRECTION === 'fwd' ? this.driveVelocity : -this.driveVelocity;
    return guarded(this.changeVelocity(this.robot.drive(velocity), velocity));
  }

  /** The next block may ask for the velocity before the robot's next report, and must find the new one. */
  private async changeVelocity(told: Promise<void>, velocity: number): Promise<void> {
    await told;
    // In steps of two percent, as the robot reports it.
    this.robot.sensorValues.drivetrain.velocity = velocity / 2;
  }

  drivetrainDriveFor({ DIRECTION, AMOUNT, UNITS }: BlockArgs): Promise<void> {
    const distance = Cast.toNumber(AMOUNT) * (UNITS === 'step' ? STEP_LENGTH : 1);
    return unlessStill(this.driveVelocity, () =>
      guarded(this.robot.driveFor(whole(DIRECTION === 'fwd' ? distance : -distance), this.driveVelocity)),
    );
  }

  drivetrainDriveUntil({ DIRECTION, OBSTACLES }: BlockArgs): Promise<void> {
    const event = numberOf(obstacles, OBSTACLES) ?? orvaneObstacles.EYE_DETECT;
    return guarded(
      this.robot.driveUntil(event, DIRECTION === 'fwd' ? this.driveVelocity : -this.driveVelocity),
    );
  }

  drivetrainStop(): Promise<void> {
    return guarded(this.changeVelocity(this.robot.driveStop(), 0));
  }

  drivetrainTurn({ TURNDIRECTION }: BlockArgs): Promise<void> {
    const velocity = TURNDIRECTION === 'left' ? -this.turnVelocity : this.turnVelocity;
    return guarded(this.changeVelocity(this.robot.turn(velocity), velocity));
  }

  drivetrainTurnFor({ TURNDIRECTION, AMOUNT }: BlockArgs): Promise<void> {
    const degrees = whole(AMOUNT);
    return unlessStill(this.turnVelocity, () =>
      guarded(this.robot.turnFor(TURNDIRECTION === 'left' ? -degrees : degrees, this.turnVelocity)),
    );
  }

  /** Turns the shorter way. */
  drivetrainTurnToHeading({ HEADING }: BlockArgs): Promise<void> {
    const target = this.robot.sensorValues.drivetrain.rotationFor(wrapped(HEADING));
    return unlessStill(this.turnVelocity, () => this.robot.turnTo(target, this.turnVelocity));
  }

  /** The next turn may come before the robot's next report: it must already count from the new heading. */
  async drivetrainSetHeading({ HEADING }: BlockArgs): Promise<void> {
    const heading = wrapped(HEADING);
    await this.robot.setHeading(heading);
    this.robot.sensorValues.drivetrain.absHeading = heading;
  }

  drivetrainSetTimeout({ TIMEOUT }: BlockArgs): Promise<void> {
    this.hasTimeout = true;
    return guarded(this.robot.setTimeout(between(0, ENDLESS, Cast.toNumber(TIMEOUT) * 1000)));
  }

  drivetrainSetVelocity({ VELOCITY }: BlockArgs): void {
    this.driveVelocity = percent(VELOCITY);
  }

  drivetrainSetTurnVelocity({ VELOCITY }: BlockArgs): void {
    this.turnVelocity = percent(VELOCITY);
  }

  // Acts, sounds and light.

  actionsAct({ ACT }: BlockArgs): Promise<void> {
    return this.robot.act(numberOf(moods, ACT) ?? orvaneAct.NA);
  }

  soundPlaySound({ SOUND }: BlockArgs): Promise<void> {
    const all = Object.values(sounds);
    return this.robot.playSound(numberOf(sounds, SOUND) ?? all[Math.floor(Math.random() * all.length)]!);
  }

  looksGlow({ COLOR }: BlockArgs): Promise<void> {
    return this.robot.glow(numberOf(lightColors, COLOR) ?? lightColors.off);
  }

  // What the robot knows of itself.

  sensingDrivetrainIsDone(): boolean {
    return this.robot.sensorValues.drivetrain.isDone;
  }

  sensingDrivetrainIsMoving(): boolean {
    return this.robot.sensorValues.drivetrain.isMoving;
  }

  sensingDrivetrainHeading(): number {
    return reading(this.robot.sensorValues.drivetrain.heading);
  }

  sensingDrivetrainVelocity(): number {
    return reading(this.robot.sensorValues.drivetrain.velocityPercent);
  }

  sensingDrivetrainCurrent(): number {
    return reading(this.robot.sensorValues.drivetrain.current);
  }

  sensingButtonPressed({ BUTTONS }: BlockArgs): boolean {
    const button = numberOf(buttons, BUTTONS);
    if (button === undefined) log.warn('unknown button', BUTTONS);
    return this.robot.sensorValues.button === (button ?? orvaneDibbitButtons.LEFT);
  }

  sensingGyroCrashed(_args: BlockArgs, utility: BlockUtility): boolean {
    return takeCrash(this.robot.sensorValues.imu, utility);
  }

  sensingGyroAcceleration({ DIRECTIONS }: BlockArgs): number {
    const axis = numberOf(axes, DIRECTIONS);
    if (axis === undefined) log.warn('unknown direction', DIRECTIONS);
    return this.robot.sensorValues.gyroSensor.getAcceleration(axis ?? orvaneAxis.X);
  }

  /** The floor robot finds its balance by itself; what a program wants of this is a fresh start at 0 degrees. */
  sensingCalibrateGyro(): Promise<void> {
    return this.drivetrainSetHeading({ HEADING: 0 });
  }

  sensingSetGyroHeading({ VALUE }: BlockArgs): Promise<void> {
    return this.drivetrainSetHeading({ HEADING: VALUE });
  }

  sensingLineDetected(): boolean {
    return this.robot.sensorValues.lineDetected;
  }

  // What its eye sees.

  sensingEyeDetectsColor({ COLORS }: BlockArgs): boolean {
    const color = numberOf(eyeColors, COLORS);
    if (color === undefined) log.warn('unexpected color', COLORS);
    return this.robot.sensorValues.eye.detectsColor(color ?? orvaneColorType.Off);
  }

  sensingEyeColor(): number {
    return this.robot.sensorValues.eye.color;
  }

  sensingEyeHue(): number {
    return this.robot.sensorValues.eye.hue;
  }

  sensingEyeNearObject(): boolean {
    return this.robot.sensorValues.eye.foundObject;
  }

  sensingEyeDistance({ UNITS }: BlockArgs): number {
    const { distance } = this.robot.sensorValues.eye;
    return UNITS === 'in' ? distance / MM_PER_INCH : distance;
  }

  sensingEyeBrightness(): number {
    return this.robot.sensorValues.eye.brightness;
  }

  sensingEyeBrightObject(): boolean {
    return this.robot.sensorValues.eye.seesBright;
  }

  sensingSetEyeLight({ MODE }: BlockArgs): Promise<void> {
    return this.robot.setSensorLed(MODE === 'on' ? 100 : 0);
  }

  sensingSetEyeLightPower({ POWER }: BlockArgs): Promise<void> {
    return this.robot.setSensorLed(percent(POWER));
  }
}
