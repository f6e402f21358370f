import { clamp } from '@pelmora/basics';
import type { DeviceCommand } from '../protocol';
import { stepTime } from './geometry';

/** One stretch of a motion. */
export interface Leg {
  /** A drivetrain drives or turns; a motor only turns. */
  axis: 'drive' | 'turn';
  /** Signed. Infinite for a motion without an end of its own. */
  amount: number;
  isOver?: () => boolean;
}

/** A coasting mover keeps this share of its speed from step to step. */
const coastShare = 0.9;

/** What drivetrains and motors have in common: motions that end, are given up or run out of time. */
export class Mover {
  /** As set by the program, in percent. */
  readonly speeds = { drive: 50, turn: 50 };
  /** In seconds; 0 for none. */
  timeout = 0;
  isCoasting = false;
  /** How it moves now, in percent. */
  velocity = 0;
  axis: Leg['axis'] = 'turn';
  private legs: Leg[] = [];
  private unanswered: DeviceCommand | undefined;
  private age = 0;

  constructor(
    /** At 100 %, for each second. */
    private readonly fullSpeeds: Record<Leg['axis'], number>,
    private readonly answer: (command: DeviceCommand) => void,
  ) {}

  get isMoving(): boolean {
    return this.legs.length > 0 || this.velocity !== 0;
  }

  /** A motion without an end is never waited for. */
  get isDone(): boolean {
    return !this.legs.some(hasEnd);
  }

  setSpeed(axis: Leg['axis'], percent: number): void {
    this.speeds[axis] = clamp(percent, -100, 100);
  }

  /** Takes the place of the motion that is under way. The command is answered when it need not be waited for any longer. */
  begin(command: DeviceCommand, legs: Leg[]): void {
    this.end();
    // At speed 0 it would never get there. The program goes on instead of waiting for it.
    const getsThere = legs.every(({ axis, amount }) => !Number.isFinite(amount) || this.speeds[axis] !== 0);
    this.legs = getsThere ? legs : [];
    this.age = 0;
    if (command.param?.wait !== false && this.legs.some(hasEnd)) this.unanswered = command;
    else this.answer(command);
  }

  /** Rolls on for a moment if it is set to coast. */
  stop(): void {
    this.end();
    if (!this.isCoasting) this.velocity = 0;
  }

  halt(): void {
    this.end();
    this.velocity = 0;
  }

  private end(): void {
    this.legs = [];
    if (this.unanswered) this.answer(this.unanswered);
    this.unanswered = undefined;
  }

  /** Answers how far it moves along `axis` in this step. `limit` is the most that it can manage, in percent. */
  step(limit = 100): number {
    const [leg] = this.legs;
    if (!leg) {
      this.velocity = Math.abs(this.velocity) > 1 ? this.velocity * coastShare : 0;
      return this.strideAt(this.velocity);
    }
    this.age += stepTime;
    if (leg.isOver?.() || (this.timeout > 0 && hasEnd(leg) && this.age > this.timeout)) {
      this.halt();
      return 0;
    }
    this.axis = leg.axis;
    const speed = clamp(this.speeds[leg.axis], -limit, limit);
    this.velocity = Math.sign(leg.amount) * (hasEnd(leg) ? Math.abs(speed) : speed);
    const stride = this.strideAt(this.velocity);
    if (Math.abs(stride) < Math.abs(leg.amount)) {
      leg.amount -= stride;
      return stride;
    }
    this.legs.shift();
    if (this.legs.length === 0) this.halt();
    return leg.amount;
  }

  private strideAt(percent: number): number {
    return (percent / 100) * this.fullSpeeds[this.axis] * stepTime;
  }
}

const hasEnd = (leg: Leg): boolean => Number.isFinite(leg.amount) || leg.isOver !== undefined;
