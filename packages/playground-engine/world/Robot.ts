import { clamp } from '@pelmora/basics';
import type { DeviceCommand, RobotDevice } from '../protocol';
import type { Point, Pose, RobotBody, RobotView } from '../scene';
import type { Floor, Ink } from './Floor';
import { ahead, asTurn, distanceBetween, reachOf } from './geometry';
import { Mover } from './Mover';
import type { Physics, Piece } from './physics';

/** At 100 %, in degrees a second: 100 turns a minute. */
export const motorSpeed = 600;
/** How far an arm can be lifted, in degrees of its motor. */
const armTravel = 360;

const usualPen = () => ({ isDown: false, width: 14, color: [20, 20, 20, 255] as Ink });

export class Motor extends Mover {
  /** Of the shaft, since the start. */
  angle = 0;
  zero = 0;
  /** In percent. A weak motor cannot keep up a high speed. */
  torque = 100;

  constructor(
    readonly device: RobotDevice,
    answer: (command: DeviceCommand) => void,
  ) {
    super({ drive: 0, turn: motorSpeed }, answer);
  }
}

/** The robot's body and all that it can move. Its senses are in `sensors.ts`. */
export class Robot implements Pose {
  x: number;
  y: number;
  /** Goes on counting beyond a full turn. */
  heading: number;
  z = 0;
  /** The headings at which the drivetrain's own heading and rotation read 0. */
  headingZero: number;
  rotationZero: number;
  readonly drivetrain: Mover;
  readonly motors: Motor[];
  readonly pen = usualPen();
  isMagnetOn = false;
  /** What hangs on the magnet. */
  load: Piece | undefined;
  /** Where it touches something, counted from where it faces. */
  touches: number[] = [];
  /** Where the program has found it, and how far it has got from there, in millimetres. Any turn counts as far. */
  private found: Point;
  private gotBy = 0;
  /** How far the program has driven it in vain. */
  lostWay = 0;
  private readonly wheels: [number, number] = [0, 0];

  constructor(
    readonly body: RobotBody,
    start: Pose,
    devices: RobotDevice[],
    private readonly physics: Physics,
    private readonly floor: Floor,
    answer: (command: DeviceCommand) => void,
  ) {
    this.x = start.x;
    this.y = start.y;
    this.found = start;
    this.heading = this.headingZero = this.rotationZero = start.heading;
    this.drivetrain = new Mover({ drive: body.driveSpeed, turn: body.turnSpeed }, answer);
    this.motors = devices.filter(({ type }) => type === 'motor').map((device) => new Motor(device, answer));
  }

  /** The motor that gathers and releases, and the one that lifts. */
  get intake(): Motor | undefined {
    return this.motors.find(({ device }) => /intake/i.test(device.name));
  }
  get arm(): Motor | undefined {
    return this.motors.find(({ device }) => /arm/i.test(device.name));
  }

  /** From 0 (down) to 1 (up). Beyond its travel the arm's clutch slips. */
  armHeight = 0;

  /** A point so far beyond the robot's rim. */
  pointAt(bearing: number, gap = 0): Point {
    return ahead(this, this.heading + bearing, this.body.radius + gap);
  }

  isTouching(from: number, to: number): boolean {
    return this.touches.some((bearing) => Math.abs(asTurn(bearing - (from + to) / 2)) <= (to - from) / 2);
  }

  step(): void {
    const amount = this.drivetrain.step();
    const isTurn = this.drivetrain.axis === 'turn';
    const before = { x: this.x, y: this.y };
    if (isTurn) this.heading += amount;
    // The wheels count the way: against a wall they slip, and the drive still comes to its end.
    const { x, y } = this.physics.step(this.heading, isTurn ? 0 : amount);
    this.x = x;
    this.y = y;
    this.gotBy = isTurn && amount !== 0 ? Infinity : Math.max(this.gotBy, distanceBetween(this.found, this));
    if (!isTurn) this.lostWay += Math.abs(amount) - distanceBetween(before, this);
    const rolled = isTurn ? amount * 2 : (amount / this.body.radius) * 120;
    this.wheels[0] += rolled;
    this.wheels[1] += isTurn ? -rolled : rolled;
    this.touches = this.physics.touches().map((heading) => asTurn(heading - this.heading));
    if (this.pen.isDown && distanceBetween(before, this) > 0.01) {
      this.floor.stroke(before, this, this.pen.width, this.pen.color);
    }
    for (const motor of this.motors) {
      const turned = motor.step(motor.torque * 2);
      motor.angle += turned;
      if (motor === this.arm) this.armHeight = clamp(this.armHeight + turned / armTravel, 0, 1);
    }
    this.attract();
  }

  setMagnet(isOn: boolean): void {
    this.isMagnetOn = isOn;
    if (!isOn) {
      this.load?.putDown(this.load);
      this.load = undefined;
    }
    this.attract();
  }

  /** The magnet sits at the nose, and takes one thing. */
  private attract(): void {
    if (!this.isMagnetOn) return;
    const nose = this.pointAt(0);
    this.load ??= this.physics.pieces.find(
      (piece) =>
        piece.thing.isMagnetic &&
        piece.isLying &&
        distanceBetween(piece, nose) <= reachOf(piece.thing) + this.body.radius,
    );
    const { load } = this;
    if (!load) return;
    load.lift(8);
    load.moveTo(this.pointAt(0, load.thing.isPassable ? 0 : reachOf(load.thing) + 4));
    load.heading = this.heading;
  }

  /** The program has done nothing but push against something, and for at least so many millimetres. */
  hasOnlyPushed(least = 0): boolean {
    // A thing between the robot and a wall gives way a little, and pushes back.
    return this.gotBy < this.body.radius / 2 && this.lostWay > Math.max(this.gotBy, least);
  }

  halt(): void {
    for (const mover of [this.drivetrain, ...this.motors]) mover.halt();
  }

  /** A program finds the settings that the first one found. What it finds on the magnet stays there. */
  beginProgram(): void {
    this.halt();
    this.found = { x: this.x, y: this.y };
    this.gotBy = this.lostWay = 0;
    for (const mover of [this.drivetrain, ...this.motors]) {
      Object.assign(mover.speeds, { drive: 50, turn: 50 });
      mover.timeout = 0;
      mover.isCoasting = false;
    }
    for (const motor of this.motors) motor.torque = 100;
    Object.assign(this.pen, usualPen());
  }

  view(): RobotView {
    const { x, y, z, heading, pen, isMagnetOn } = this;
    return {
      x,
      y,
      z,
      heading,
      wheels: [...this.wheels],
      intake: this.intake?.angle ?? 0,
      arm: this.armHeight * 55,
      pen: pen.isDown ? `rgb(${pen.color.slice(0, 3).join(',')})` : null,
      isMagnetOn,
    };
  }
}
