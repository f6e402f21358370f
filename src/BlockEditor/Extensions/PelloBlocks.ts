/*
 * Turns the blocks of a Pello program into commands for the robot's controller, and answers
 * sensing blocks from the controller's latest sensor values. The rows below tie each opcode to a
 * method name. A command method translates the words and numbers of its block into signs, units
 * and limits, and hands back the controller's promise, or undefined when nothing was sent.
 * Velocities, stop modes and bumper lights are also remembered here, because later commands are
 * built from them. Devices are named in the program, and commands to them pass through one lookup
 * that turns the name into a port.
 */
import { MM_PER_INCH } from '@pelmora/basics';
import { type BlockArgs, type BlockUtility, Cast, type ExtensionInfo, type Runtime } from '@pelmora/blockvm';
import { wrapped } from '../../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import {
  type OrvanePelloController,
  pelloController,
} from '../../HardwareInterface/controllers/OrvanePelloController';
import {
  CommandCancelledError,
  EventType,
  MAGNET_TIME,
  PelloBrakeMode,
} from '../../HardwareInterface/controllers/PelloCommands';
import { PORT_COUNT, pelloLayout, portOf } from '../../HardwareInterface/controllers/pelloLayout';
import { pelloUnits } from '../../HardwareInterface/controllers/pelloUnits';
import { orvaneAxis, orvaneColorType } from '../../HardwareInterface/types/HWEnums';
import { getLogger } from '../../logger';
import { ExtensionBase, extensionRows, sharedBlocks } from './Extension';
import { between, reading, takeCrash, waits } from './utils/readings';
import { BlockTypes } from './utils/types';

const log = getLogger('PelloBlocks');

const { BOOLEAN, COMMAND, EVENT, REPORTER } = BlockTypes;
/**
 * The keys of a row table are opcodes without this prefix, the values are method names of the
 * class below. Renaming a method means changing its string here too.
 */
const rowsOf = extensionRows<PelloBlocks>('pello_');

/**
 * Several opcodes may share a method: the gyro's heading and rotation are both set by
 * sensingGyroSetHeading, which therefore must not cut off whole turns.
 */
const blocks = [
  { opcode: 'pello_events_when_started', blockType: EVENT, text: 'when started' },
  { opcode: 'pello_events_when_timer', blockType: EVENT, text: 'when timer' },
  ...sharedBlocks('pello_'),
  ...rowsOf(COMMAND)({
    drivetrain_drive: 'drivetrainDrive',
    drivetrain_drive_for: 'drivetrainDriveFor',
    drivetrain_drive_until: 'drivetrainDriveUntil',
    drivetrain_turn: 'drivetrainTurn',
    drivetrain_turn_for: 'drivetrainTurnFor',
    drivetrain_turn_to_heading: 'drivetrainTurnToHeading',
    drivetrain_turn_to_rotation: 'drivetrainTurnToRotation',
    drivetrain_stop_driving: 'drivetrainStop',
    drivetrain_set_drive_velocity: 'drivetrainSetDriveVelocity',
    drivetrain_set_turn_velocity: 'drivetrainSetTurnVelocity',
    drivetrain_set_drive_stopping: 'drivetrainSetStopping',
    drivetrain_set_drive_timeout: 'drivetrainSetTimeout',
    drivetrain_set_drive_heading: 'drivetrainSetHeading',
    drivetrain_set_drive_rotation: 'drivetrainSetRotation',
    motion_spin: 'motionSpin',
    motion_spin_for: 'motionSpinFor',
    motion_spin_to_position: 'motionSpinToPosition',
    motion_stop_motor: 'motionStopMotor',
    motion_set_motor_position: 'motionSetMotorPosition',
    motion_set_motor_velocity: 'motionSetMotorVelocity',
    motion_set_motor_stopping: 'motionSetMotorStopping',
    motion_set_motor_torque: 'motionSetMotorTorque',
    motion_set_motor_timeout: 'motionSetMotorTimeout',
    magnet_energize: 'magnetEnergize',
    looks_set_bumper_color: 'looksSetBumperColor',
    looks_set_bumper_brightness: 'looksSetBumperBrightness',
    sensing_set_gyro_heading: 'sensingGyroSetHeading',
    sensing_set_gyro_rotation: 'sensingGyroSetHeading',
    sensing_calibrate_gyro: 'sensingGyroCalibrate',
    sensing_eye_set_light_on: 'sensingSetEyeLight',
    sensing_eye_set_range: 'sensingSetEyeRange',
    sensing_eye_set_light_power: 'sensingSetEyePower',
  }),
  ...rowsOf(BOOLEAN)({
    sensing_drive_is_done: 'sensingDrivetrainIsDone',
    sensing_drive_is_moving: 'sensingDrivetrainIsMoving',
    sensing_crash: 'sensingGyroCrashed',
    sensing_motor_is_done: 'sensingMotorIsDone',
    sensing_motor_is_spinning: 'sensingMotorIsSpinning',
    sensing_eye_found_object: 'sensingEyeFoundObject',
    sensing_eye_detect: 'sensingEyeDetect',
    sensing_bumper: 'sensingBumperPressed',
  }),
  ...rowsOf(REPORTER)({
    sensing_drive_heading: 'sensingDrivetrainHeading',
    sensing_drive_rotation: 'sensingDrivetrainRotation',
    sensing_drive_velocity: 'sensingDrivetrainVelocity',
    sensing_drive_current: 'sensingDrivetrainCurrent',
    sensing_gyro_heading: 'sensingDrivetrainHeading',
    sensing_gyro_rotation: 'sensingDrivetrainRotation',
    sensing_acceleration: 'sensingGyroAcceleration',
    sensing_motor_position: 'sensingMotorPosition',
    sensing_motor_velocity: 'sensingMotorVelocity',
    sensing_motor_current: 'sensingMotorCurrent',
    sensing_eye_distance: 'sensingEyeDistance',
    sensing_eye_hue: 'sensingEyeHue',
    sensing_eye_brightness: 'sensingEyeBrightness',
  }),
];

/** What the words of a drop-down mean to the robot. Another word gives nothing, and a warning. */
const meaning = <Value>(what: string, table: Record<string, Value>) => {
  // A Map knows only the words of the table. A plain object would also find inherited names, such
  // as "constructor".
  const values = new Map(Object.entries(table));
  return (word: unknown): Value | undefined => {
    const value = values.get(String(word).toLowerCase());
    // Compared with undefined, because 0 is a proper meaning: it is what the light word "off"
    // stands for.
    if (value === undefined) log.warn(`unknown ${what}`, word);
    return value;
  };
};
const { Off, Red, Green, Blue } = orvaneColorType;
const { Brake, Coast, Hold, Unchosen } = PelloBrakeMode;
const obstacleOf = meaning('obstacle', { crash: EventType.Crash, object: EventType.ObjDetected });
const stopModeOf = meaning('stop mode', { brake: Brake, coast: Coast, hold: Hold });
const axisOf = meaning('direction', { x: orvaneAxis.X, y: orvaneAxis.Y, z: orvaneAxis.Z });
const colorOf = meaning('color', { none: Off, red: Red, green: Green, blue: Blue });
/**
 * The sign picks the color and is later multiplied by the brightness, so red at 40 percent becomes
 * -40.
 */
const lightOf = meaning('light', { green: 1, red: -1, off: 0 });

const { toNumber } = Cast;
/**
 * Any word but 'fwd' counts as backwards.
 */
const forward = ({ DIRECTION }: BlockArgs) => (DIRECTION === 'fwd' ? 1 : -1);
/**
 * Any word but 'left' counts as right, the positive way round.
 */
const side = ({ TURNDIRECTION }: BlockArgs) => (TURNDIRECTION === 'left' ? -1 : 1);
/**
 * 'rev' means whole turns here, so 2 become 720 degrees. As a DIRECTION the same word means
 * backwards.
 */
const degrees = (amount: unknown, units: unknown) => toNumber(amount) * (units === 'rev' ? 360 : 1);
const percent = (value: unknown) => between(0, 100, value);

/**
 * Undefined stands for a block that sent no command, so there is nothing to wait for.
 */
type Done = Promise<void> | undefined;

/** The program goes on without what the robot has missed. */
const tolerated = (sent: Promise<void>, tell: (error: Error) => void): Promise<void> =>
  sent.catch((error: Error) => (error instanceof CommandCancelledError ? undefined : tell(error)));

/** The blocks of the construction kit, live. What a program sets stays for the next one, as it does in the robot. */
export class PelloBlocks extends ExtensionBase {
  /** In the robot's units. */
  driveVelocity = pelloUnits.driveVelocity;
  turnVelocity = pelloUnits.driveVelocity;
  /**
   * Indexed by port. The array stays the same one, its entries change.
   */
  readonly motorVelocities: number[] = Array(PORT_COUNT).fill(pelloUnits.motorVelocity);
  driveStopMode = Unchosen;
  readonly motorStopModes: PelloBrakeMode[] = Array(PORT_COUNT).fill(Unchosen);
  /** The light's power is their product: positive is green, negative red. */
  readonly bumperStates = new Map<number, { color: number; brightness: number }>();

  /**
   * The defaults are set after super has returned, because they reach for this.robot, which has no
   * value before that.
   */
  constructor(
    runtime: Runtime,
    private readonly robot: OrvanePelloController = pelloController,
  ) {
    super(runtime);
    this.setExtensionDefaults();
    this.buildPrimitives();
    this.followConnection();
  }

  getInfo(): ExtensionInfo {
    return { id: 'pelloBlocks', name: 'Pello', blocks };
  }

  /**
   * The precision is saved before super puts its own default in place, and then put back, so it
   * outlives a new start. In the constructor there is none to save yet, and the default of super
   * stays.
   */
  override setExtensionDefaults(): void {
    const { printPrecision } = this;
    super.setExtensionDefaults();
    this.printPrecision = printPrecision ?? this.printPrecision;
    // A crash from before the start must not be reported to the new run. Nothing waits for the
    // clearing.
    void this.sensors.imu.clearCrashFlag();
  }

  private get sensors() {
    return this.robot.sensorValues;
  }

  getPortData(portName: unknown): number {
    return portOf(portName);
  }

  /**
   * The send function runs only with a port of 0 or more, so it may use the port as an index. For
   * an unknown name the program goes on after a warning.
   */
  private onPort(name: unknown, send: (port: number) => Done): Done {
    const port = this.getPortData(name);
    if (port >= 0) return send(port);
    log.warn('no port has a device of this name:', name);
    return undefined;
  }

  /**
   * The way from a device name to its readings. Commands take onPort instead.
   */
  private portRecord(name: unknown) {
    return this.sensors.getPort(this.getPortData(name));
  }

  // Driving.

  drivetrainDrive(args: BlockArgs): Done {
    // The set velocity can be negative itself, and then the two signs cancel out: 'rev' at -50
    // percent drives forward.
    return this.robot.drive(forward(args) * this.driveVelocity);
  }

  /**
   * The direction lies in the sign of the distance alone, and the velocity goes along without its
   * sign. Driving 'rev' at -50 percent therefore still goes backwards, unlike in drivetrainDrive.
   */
  drivetrainDriveFor(args: BlockArgs): Done {
    const mm = forward(args) * toNumber(args.AMOUNT) * (args.UNITS === 'in' ? MM_PER_INCH : 1);
    // Without a drivetrain in the layout the distance is taken as it is, with a ratio of 1.
    const ratio = pelloLayout().drivetrain?.ratio ?? 1;
    return this.robot.driveFor(
      mm * ratio * pelloUnits.wheelDegreesPerMm,
      Math.abs(this.driveVelocity),
      waits(args),
    );
  }

  drivetrainDriveUntil(args: BlockArgs): Done {
    const event = obstacleOf(args.OBSTACLES);
    // An unknown obstacle sends nothing, since the drive would have no end to wait for. No
    // distance carries the direction here, so the velocity keeps its sign.
    return event && this.robot.driveUntil(event, forward(args) * this.driveVelocity, waits(args));
  }

  drivetrainTurn(args: BlockArgs): Done {
    return this.robot.turn(side(args) * this.turnVelocity);
  }

  drivetrainTurnFor(args: BlockArgs): Done {
    return this.robot.turnFor(side(args) * toNumber(args.AMOUNT), Math.abs(this.turnVelocity), waits(args));
  }

  drivetrainTurnToHeading(args: BlockArgs): Done {
    const ROTATION = this.sensors.drivetrain.rotationFor(toNumber(args.HEADING));
    // The heading becomes a rotation, counted from where the robot stands now, and the other
    // method does the turning. The remaining args go along because waits reads them there.
    return this.drivetrainTurnToRotation({ ...args, ROTATION });
  }

  drivetrainTurnToRotation(args: BlockArgs): Done {
    // The target is a rotation and not an amount to turn by, and it may be more than one full
    // turn.
    return this.robot.turnTo(toNumber(args.ROTATION), Math.abs(this.turnVelocity), waits(args));
  }

  drivetrainStop(): Done {
    return this.robot.driveStop(this.driveStopMode);
  }

  drivetrainSetDriveVelocity({ VELOCITY }: BlockArgs): Done {
    // Kept before it is sent: the drive commands carry this velocity themselves, so the new value
    // counts even if the robot misses the message. Values outside -100 to 100 are held at the
    // nearer end before scaling.
    this.driveVelocity = between(-100, 100, VELOCITY) * pelloUnits.driveScale;
    return tolerated(this.robot.setVelocity(this.driveVelocity), (error) => log.warn(error));
  }

  drivetrainSetTurnVelocity({ VELOCITY }: BlockArgs): Done {
    this.turnVelocity = between(-100, 100, VELOCITY) * pelloUnits.driveScale;
    return tolerated(this.robot.setTurnRate(this.turnVelocity), (error) => log.warn(error));
  }

  async drivetrainSetStopping({ MODE }: BlockArgs): Promise<void> {
    const mode = stopModeOf(MODE);
    // After an unknown word, which stopModeOf has warned of, the earlier mode stays in force.
    if (!mode) return;
    this.driveStopMode = mode;
    // A layout without a drivetrain falls back to ports 0 and 1.
    const { left = 0, right = 1 } = pelloLayout().drivetrain ?? {};
    await this.robot.setMotorBrake(left, mode);
    // Sent only once the left motor has taken the mode. If that fails, the right one is not told.
    await this.robot.setMotorBrake(right, mode);
  }

  drivetrainSetTimeout({ TIMEOUT }: BlockArgs): Done {
    return this.robot.setTimeout(toNumber(TIMEOUT) * 1000);
  }

  drivetrainSetHeading({ HEADING }: BlockArgs): Done {
    // A heading is brought into one turn first. A rotation, in the next method, is sent with its
    // whole turns: 450 stays 450.
    return this.robot.setHeading(wrapped(toNumber(HEADING)));
  }

  drivetrainSetRotation({ ROTATION }: BlockArgs): Done {
    return this.robot.setHeading(toNumber(ROTATION));
  }

  // Motors.

  motionSpin(args: BlockArgs): Done {
    return this.onPort(args.MOTOR, (port) =>
      this.robot.spin(port, forward(args) * this.motorVelocities[port]!),
    );
  }

  motionSpinFor(args: BlockArgs): Done {
    // The direction goes into the sign: 2 turns backwards are -1 * 2 * 360 = -720 degrees. No
    // velocity goes along, unlike in drivetrainDriveFor.
    const amount = forward(args) * degrees(args.AMOUNT, args.UNITS);
    return this.onPort(args.MOTOR, (port) => this.robot.spinFor(port, amount, waits(args)));
  }

  motionSpinToPosition(args: BlockArgs): Done {
    return this.onPort(args.MOTOR, (port) =>
      this.robot.spinTo(port, degrees(args.AMOUNT, args.UNITS), waits(args)),
    );
  }

  motionStopMotor({ MOTOR }: BlockArgs): Done {
    return this.onPort(MOTOR, (port) =>
      tolerated(this.robot.stopMotor(port, this.motorStopModes[port] ?? Coast), ({ message }) =>
        log.error(`Failed to stop motor on port ${port}: ${message}`),
      ),
    );
  }

  motionSetMotorPosition({ MOTOR, DEGS, UNITS }: BlockArgs): Done {
    // Despite its name, DEGS holds turns when UNITS is 'rev'.
    return this.onPort(MOTOR, (port) => this.robot.setMotorPos(port, degrees(DEGS, UNITS)));
  }

  motionSetMotorVelocity({ MOTOR, VELOCITY }: BlockArgs): Done {
    return this.onPort(MOTOR, (port) => {
      // Kept for motionSpin, which sends it with its command, and sent as well, because spinFor
      // and spinTo carry no velocity.
      this.motorVelocities[port] = between(-100, 100, VELOCITY) * pelloUnits.motorScale;
      return this.robot.setMotorVel(port, this.motorVelocities[port]);
    });
  }

  motionSetMotorStopping({ MOTOR, MODE }: BlockArgs): Done {
    return this.onPort(MOTOR, (port) => {
      // Looked up only after the port is found, so an unknown motor gives one warning and not two.
      // An unknown mode changes nothing.
      const mode = stopModeOf(MODE);
      if (!mode) return undefined;
      this.motorStopModes[port] = mode;
      return this.robot.setMotorBrake(port, mode);
    });
  }

  motionSetMotorTorque({ MOTOR, TORQUE }: BlockArgs): Done {
    return this.onPort(MOTOR, (port) => this.robot.setILimit(port, percent(TORQUE)));
  }

  motionSetMotorTimeout({ MOTOR, TIMEOUT }: BlockArgs): Done {
    return this.onPort(MOTOR, (port) =>
      this.robot.setMotorTimeout(port, Math.max(0, toNumber(TIMEOUT)) * 1000),
    );
  }

  // Magnet and bumper.

  magnetEnergize({ MAGNET, ACTION }: BlockArgs): Done {
    return this.onPort(MAGNET, (port) => {
      if (ACTION === 'boost') return this.robot.magBoost(port, MAGNET_TIME);
      // An action other than 'boost' or 'drop' sends nothing.
      return ACTION === 'drop' ? this.robot.magDrop(port, MAGNET_TIME) : undefined;
    });
  }

  private light(bumper: unknown, change: { color: number } | { brightness: number }): Done {
    return this.onPort(bumper, (port) => {
      // Later parts win: the defaults, then what the bumper had, then the one value that changes.
      // Brightness 40 on a new bumper gives 0 * 40, still dark; red after that gives -1 * 40 =
      // -40.
      const state = { color: 0, brightness: 100, ...this.bumperStates.get(port), ...change };
      // Kept before sending, so the next change builds on it even if this command fails.
      this.bumperStates.set(port, state);
      return this.robot.setSwitchLED(port, state.color * state.brightness);
    });
  }

  looksSetBumperColor({ BUMPER, COLOR }: BlockArgs): Done {
    // An unknown color turns the light off.
    return this.light(BUMPER, { color: lightOf(COLOR) ?? 0 });
  }

  looksSetBumperBrightness({ BUMPER, AMOUNT }: BlockArgs): Done {
    return this.light(BUMPER, { brightness: percent(AMOUNT) });
  }

  sensingBumperPressed({ BUMPER }: BlockArgs): boolean {
    return this.portRecord(BUMPER).bumperPressed;
  }

  // What the robot knows of itself. Its drivetrain steers by the gyro: both tell the same heading.

  sensingDrivetrainIsDone(): boolean {
    return this.sensors.drivetrain.isDone;
  }

  sensingDrivetrainIsMoving(): boolean {
    return this.sensors.drivetrain.isMoving;
  }

  sensingDrivetrainHeading(): number {
    // Before the robot has reported, a reading can be NaN; reading makes it 0, so that a program
    // can go on calculating.
    return reading(this.sensors.drivetrain.heading);
  }

  sensingDrivetrainRotation(): number {
    return reading(this.sensors.drivetrain.rotation);
  }

  sensingDrivetrainVelocity(): number {
    return reading(this.sensors.drivetrain.velocityPercent);
  }

  sensingDrivetrainCurrent(): number {
    return reading(this.sensors.drivetrain.current);
  }

  sensingGyroCrashed(_args: BlockArgs, utility: BlockUtility): boolean {
    // Asking uses the crash up: the next question gives false until the robot reports another one.
    return takeCrash(this.sensors.imu, utility);
  }

  sensingGyroAcceleration({ DIRECTIONS }: BlockArgs): number {
    const axis = axisOf(DIRECTIONS);
    // Compared with undefined, so that an axis numbered 0 would still be measured. An unknown
    // direction answers 0.
    return axis === undefined ? 0 : this.sensors.gyroSensor.getAcceleration(axis);
  }

  sensingGyroSetHeading({ VALUE }: BlockArgs): Done {
    // Serves the heading and the rotation block alike, so the value goes out with its whole turns.
    return this.robot.setHeading(toNumber(VALUE));
  }

  sensingGyroCalibrate(): Done {
    return this.robot.calGyro();
  }

  sensingMotorIsDone({ MOTOR }: BlockArgs): boolean {
    return this.portRecord(MOTOR).isDone;
  }

  sensingMotorIsSpinning({ MOTOR }: BlockArgs): boolean {
    return this.portRecord(MOTOR).isSpinning;
  }

  sensingMotorPosition({ MOTOR, UNITS }: BlockArgs): number {
    // Both units are fields of the same port record, so nothing is converted here.
    return this.portRecord(MOTOR)[UNITS === 'rev' ? 'positionTurns' : 'position'];
  }

  sensingMotorVelocity({ MOTOR }: BlockArgs): number {
    return this.portRecord(MOTOR).velocity;
  }

  sensingMotorCurrent({ MOTOR }: BlockArgs): number {
    return this.portRecord(MOTOR).current;
  }

  // Its eye.

  sensingSetEyeLight({ MODE }: BlockArgs): Done {
    // Switching on means full power, also after a lower power was set.
    return this.robot.setSensorLed(MODE === 'on' ? 100 : 0);
  }

  sensingSetEyeRange({ MODE }: BlockArgs): Done {
    // Any word but 'near' chooses 2.
    return this.robot.setSensorProx(MODE === 'near' ? 0 : 2);
  }

  sensingSetEyePower({ POWER }: BlockArgs): Done {
    return this.robot.setSensorLed(percent(POWER));
  }

  sensingEyeDetect({ COLORS }: BlockArgs): boolean {
    // An unknown word has no color to compare with, so the answer is false after a warning. The
    // word "none" is true while the eye reports Off.
    return this.sensors.eye.color === colorOf(COLORS);
  }

  sensingEyeFoundObject(): boolean {
    return this.sensors.eye.foundObject;
  }

  sensingEyeDistance({ UNITS }: BlockArgs): number {
    // The eye measures in millimetres: 50.8 is answered as 2 when inches are asked for.
    return this.sensors.eye.distance / (UNITS === 'in' ? MM_PER_INCH : 1);
  }

  sensingEyeHue(): number {
    return this.sensors.eye.hue;
  }

  sensingEyeBrightness(): number {
    return this.sensors.eye.brightness;
  }
}
