import type { PortRecord, SmallRobotStatus } from '../PelloDibbit/status';
import { orvaneAxis, orvaneColorType } from '../types/HWEnums';

/** The motion sensor's reading for the pull of the earth. */
export const G_VALUE = 8192;
/** The least proximity reading that counts as an object before the eye. */
export const eyeFarMin = 50;
/** From the farthest object that the eye tells apart, in millimetres, up to its highest reading. */
const eyeRange = 250;
const eyeMax = 255;
/** Percent of brightness from which an object counts as bright. */
const brightMin = 50;

/** Degrees from 0 up to 360. */
export const wrapped = (degrees: number) => ((degrees % 360) + 360) % 360;

/** Readings are not-a-number until the robot has reported or the record was reset. */
export class Drivetrain {
  /** Degrees, not wrapped. */
  absHeading = Number.NaN;
  /** As the robot reports it, in steps of two percent. */
  velocity = Number.NaN;
  current = Number.NaN;

  get rotation(): number {
    return this.absHeading;
  }
  get heading(): number {
    return wrapped(this.absHeading);
  }
  get velocityPercent(): number {
    return this.velocity * 2;
  }
  get isMoving(): boolean {
    return Math.abs(this.velocity) > 0;
  }
  get isDone(): boolean {
    return this.velocity === 0;
  }
  /** The rotation with this heading that is reached the shorter way round. */
  rotationFor(heading: number): number {
    const rotation = this.rotation || 0;
    let turn = wrapped(heading) - wrapped(rotation);
    if (turn > 180) turn -= 360;
    else if (turn < -180) turn += 360;
    return rotation + turn;
  }
  reset(): void {
    this.absHeading = 0;
    this.velocity = 0;
    this.current = 0;
  }
}

export class Sound {
  soundType = 0;
  soundID = 0;
  reset(): void {
    this.soundType = 0;
    this.soundID = 0;
  }
}

/** Crashes and shakes stay until they are cleared, so that a program which looks later still sees them. */
export class MotionEvents {
  crash = false;
  shake = false;
  /** The flag is down as soon as this returns. */
  async clearCrashFlag(): Promise<void> {
    this.crash = false;
  }
}

export class GyroDetails {
  accelXG = 0;
  accelYG = 0;
  accelZG = 0;
  /** Degrees. */
  pitch = 0;
  roll = 0;
  yaw = 0;
  constructor(private readonly drivetrain: Drivetrain) {}

  get heading(): number {
    return this.drivetrain.heading;
  }
  get rotation(): number {
    return this.drivetrain.rotation;
  }
  /** In G. */
  getAcceleration(axis: orvaneAxis): number {
    return { [orvaneAxis.X]: this.accelXG, [orvaneAxis.Y]: this.accelYG, [orvaneAxis.Z]: this.accelZG }[axis];
  }
}

/** Where on the colour wheel, in degrees, the colours lie that programs ask for. */
const hueBands: [from: number, to: number, color: orvaneColorType][] = [
  [0, 40, orvaneColorType.Red],
  [75, 165, orvaneColorType.Green],
  [180, 270, orvaneColorType.Blue],
  [320, 360, orvaneColorType.Red],
];

export class Eye {
  /** Percent. */
  brightness = 0;
  /** Degrees on the colour wheel. */
  hue = 0;
  proximity = 0;

  get foundObject(): boolean {
    return this.proximity >= eyeFarMin;
  }
  get seesBright(): boolean {
    return this.brightness >= brightMin;
  }
  /** Millimetres to the object before the eye; the eye's range when there is none. */
  get distance(): number {
    return Math.round(eyeRange * (1 - this.proximity / eyeMax));
  }
  /** The object's colour: red, green or blue, else off. */
  get color(): orvaneColorType {
    if (!this.foundObject) return orvaneColorType.Off;
    const hue = wrapped(this.hue);
    return hueBands.find(([from, to]) => hue >= from && hue <= to)?.[2] ?? orvaneColorType.Off;
  }
  detectsColor(color: orvaneColorType): boolean {
    return this.color === color;
  }
  get detectsRed(): boolean {
    return this.detectsColor(orvaneColorType.Red);
  }
  get detectsGreen(): boolean {
    return this.detectsColor(orvaneColorType.Green);
  }
  get detectsBlue(): boolean {
    return this.detectsColor(orvaneColorType.Blue);
  }
}

/** One port of the construction kit. */
export class Port implements PortRecord {
  deviceType = 0;
  isDone = false;
  isSpinning = false;
  position = 0;
  velocity = 0;
  current = 0;
  /** Stays until it is cleared. */
  bumperPressed = false;
  bumperCurrentlyPressed = false;

  get positionTurns(): number {
    return this.position / 360;
  }
  async clearPressedFlag(): Promise<void> {
    this.bumperPressed = false;
  }
  update(record: PortRecord): void {
    const wasPressed = this.bumperPressed;
    Object.assign(this, record);
    this.bumperPressed ||= wasPressed;
  }
}

/** The latest readings of a small robot. Its live controller owns the record for good and refreshes it with each report. */
export class OrvaneDibbitPelloSensors {
  readonly drivetrain = new Drivetrain();
  readonly imu = new MotionEvents();
  readonly gyroSensor = new GyroDetails(this.drivetrain);
  readonly eye = new Eye();
  readonly eyeSensor = this.eye;
  readonly sound = new Sound();
  /** The button that is pressed (`orvaneDibbitButtons`), 0 for none. */
  button = 0;
  /** Percent. */
  battery = 0;
  /** The floor sensor sees a line now. */
  lineDetected = false;
  /** By port number from 0; only ports that the robot has reported are there. */
  ports: (Port | undefined)[] = [];
  private wasShaken = false;

  get portSensors(): readonly (Port | undefined)[] {
    return this.ports;
  }

  /** A port that the robot has not reported reads as nothing at all: an absent motor is not "done". */
  getPort(port: number): Port {
    return this.ports[port] ?? new Port();
  }

  update(status: SmallRobotStatus): void {
    const { drivetrain, imu, gyroSensor, eye } = this;
    drivetrain.absHeading = status.drivetrain.heading;
    drivetrain.velocity = status.drivetrain.velocity;
    drivetrain.current = status.drivetrain.current;
    imu.crash ||= status.crashed;
    // One long shake fills many reports but counts once.
    imu.shake ||= status.shaken && !this.wasShaken;
    this.wasShaken = status.shaken;
    this.button = status.button;
    this.battery = status.battery;
    this.lineDetected = status.lineDetected;
    status.ports.forEach((record, port) => {
      if (!record) return;
      this.ports[port] ??= new Port();
      this.ports[port].update(record);
    });
    const { sensors } = status;
    if (!sensors) return;
    gyroSensor.accelXG = sensors.accX / G_VALUE;
    gyroSensor.accelYG = sensors.accY / G_VALUE;
    gyroSensor.accelZG = sensors.accZ / G_VALUE;
    Object.assign(gyroSensor, { pitch: sensors.pitch, roll: sensors.roll, yaw: sensors.yaw });
    eye.brightness = sensors.brightness;
    eye.hue = sensors.hue;
    eye.proximity = sensors.proximity;
  }

  reset(): void {
    this.drivetrain.reset();
    this.sound.reset();
    Object.assign(this.imu, { crash: false, shake: false });
    Object.assign(this.gyroSensor, { accelXG: 0, accelYG: 0, accelZG: 0, pitch: 0, roll: 0, yaw: 0 });
    Object.assign(this.eye, { brightness: 0, hue: 0, proximity: 0 });
    Object.assign(this, { button: 0, battery: 0, lineDetected: false, ports: [], wasShaken: false });
  }

  /** A plain copy for the construction kit's Python worker. */
  getPyWorkerStatus() {
    const { drivetrain, imu, gyroSensor, eye, ports, battery } = this;
    const { heading, rotation, velocityPercent, current, isDone } = drivetrain;
    const { accelXG, accelYG, accelZG, pitch, roll, yaw } = gyroSensor;
    const { brightness, hue, foundObject, color, distance } = eye;
    return {
      drivetrain: { heading, rotation, velocityPercent, current, isDone },
      inertial: { heading, rotation, accelXG, accelYG, accelZG, pitch, roll, yaw, crash: imu.crash },
      eye: { brightness, hue, foundObject, color, distance },
      ports: ports.map((port) => port && { ...port, positionTurns: port.positionTurns }),
      battery,
    };
  }
}
