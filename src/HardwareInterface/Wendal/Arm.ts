/** What programs and the teach pendant ask of the arm. Lengths are millimetres, angles degrees. */
import { waitms } from '../../helpers';
import { ArmChannel, isMove } from './ArmChannel';
import { CommandQueue } from './cmdQueue';
import * as errors from './errors';
import { log } from './log';
import {
  COMMAND,
  encodeCommand,
  encodeMove,
  hundredths,
  int16,
  isWithinReach,
  MOVE_FLAGS,
  PEN_OFFSET_RESET,
  type Pose,
  STATE,
} from './protocol';
import { SignalTower, type TowerLights } from './SignalTower';

export enum EndEffectorType {
  MAGNET = 1,
  PEN = 7,
}

export enum ArmJoint {
  J1 = 0,
  J2 = 1,
  J3 = 2,
  J4 = 3,
  J5 = 4,
  J6 = 5,
  JOINT_COUNT = 6,
}

export enum BrakeMode {
  DEFAULT = 0,
  COAST = 1,
  MODE_BRAKE = 2,
  MODE_HOLD = 3,
}

export const SAFE_POSITION = [120, 0, 100] as const;

const { ignoreXYZ, ignoreYPR, relative } = MOVE_FLAGS;

/** Milliseconds that a new connection has for its first status, and between two looks for it. */
const FIRST_STATUS = { limit: 5000, step: 50 };
/** Milliseconds in which an arm that was told to stop stands, and has said so. */
const HALT_TIME = 500;

interface Halting {
  /** The arm moves on, or nobody knows. */
  isUnheeded: boolean;
  /** Settles with its end, or once people were told that the arm moves on. */
  outcome: Promise<void>;
}

export class Arm extends ArmChannel {
  static readonly EndEffectorType = EndEffectorType;
  static readonly ArmJoint = ArmJoint;
  static readonly BrakeMode = BrakeMode;

  readonly SignalTower: SignalTower = new SignalTower(this);
  _armEE_Type = EndEffectorType.MAGNET;
  /** The orientation that was last commanded. */
  _yaw = 0;
  _roll = 0;
  _pitch = 0;
  private halts = 0;
  /** From Stop until the arm stands, has accepted a newer move or is gone. */
  private halting?: Halting;

  async initializeArm(): Promise<void> {
    await this.untilFirstStatus();
    await this.setSpeed(50);
    await this.setControlStop(false);
    await this.setPenOffset(PEN_OFFSET_RESET);
    await this._moveToJoint([...SAFE_POSITION, 0, 0, 0]);
    await this.moveEndEffectorTo(0);
    await this.setEndEffectorType(EndEffectorType.MAGNET);
    await this.setEndEffectorMagnet(false);
    await this._setEndEffectorAngle(0);
    await this.SignalTower.setColor(SignalTower.ALL, SignalTower.OFF);
    await this.SignalTower.setColor(SignalTower.GREEN, SignalTower.ON);
  }

  private async untilFirstStatus(): Promise<void> {
    const { halts } = this;
    for (let waited = 0; this._firstStatus; waited += FIRST_STATUS.step) {
      if (!this.isConnected()) throw new errors.ArmNotConnectedError();
      if (waited >= FIRST_STATUS.limit) throw new errors.ArmTimeoutError();
      await waitms(FIRST_STATUS.step);
      if (halts !== this.halts) throw new errors.ArmHaltedError();
    }
  }

  /**
   * Stop. It is on the link before this returns, and all that waited for the arm fails. Never fails itself, and ends when the arm
   * has answered and stands, or after it was announced that it may not.
   */
  async halt(): Promise<void> {
    this.halts += 1;
    // A move that is still on its way may yet begin.
    if (isMove(CommandQueue.active?.commandId)) this.takeState(STATE.moving, true);
    this.clearMessageQueue(new errors.ArmHaltedError());
    const heard = this.command(COMMAND.HALT).catch((error: unknown) =>
      log.warn('Stop was not taken:', error),
    );
    // Whoever presses Stop again is told again.
    if (this.ignoresHalt()) this.fireEvent('notHalted');
    else if (this.is(STATE.moving)) this.halting ??= this.keepHalting();
    const { halting } = this;
    this.fireEvent('halted');
    await Promise.all([heard, halting?.outcome]);
  }

  /** Past the queue, where a lost command is still waited for. Nobody looks whether the arm obeys. */
  sayHalt(): void {
    this._genericComm.send(encodeCommand(COMMAND.HALT));
  }

  /** Says Stop again and again. The first repetition is the last that nobody is told of. */
  private keepHalting(): Halting {
    let settle = () => {};
    let repetitions = 0;
    const halting: Halting = { isUnheeded: false, outcome: new Promise((resolve) => (settle = resolve)) };
    const announce = () => {
      settle();
      if (halting.isUnheeded || halting !== this.halting) return;
      halting.isUnheeded = true;
      this.fireEvent('notHalted');
    };
    const timer = setInterval(() => {
      if (halting !== this.halting || this._isArmUpdating) return end();
      // It would stop a newer move.
      if (isMove(CommandQueue.active?.commandId)) return;
      this.sayHalt();
      if (++repetitions === 2) announce();
    }, HALT_TIME);
    const end = () => {
      clearInterval(timer);
      settle();
      if (halting === this.halting) this.halting = undefined;
    };
    const follow = (): Promise<void> =>
      this.untilMoveEnds().catch((error: unknown) => {
        if (error instanceof errors.ArmHaltedError) return follow();
        if (error instanceof errors.ArmNotConnectedError || error instanceof errors.ArmTimeoutError)
          announce();
      });
    void follow().finally(end);
    return halting;
  }

  // Settings.

  /** Percent. */
  async setSpeed(speed: number): Promise<void> {
    await this.command(COMMAND.SET_SPEED, int16(speed));
  }

  async setPenOffset(offset: number): Promise<void> {
    await this.command(COMMAND.SET_PEN_OFFSET, hundredths(offset));
  }

  async setEndEffectorType(type: EndEffectorType): Promise<void> {
    await this.command(COMMAND.SET_END_EFFECTOR, [type]);
    this._armEE_Type = type;
  }

  async setEndEffectorMagnet(engaged: boolean): Promise<void> {
    await this.command(COMMAND.SET_MAGNET, [engaged ? 1 : 0]);
  }

  async spinEndEffectorAngleTo(angle: number, speed: number): Promise<void> {
    await this.command(COMMAND.SET_EE_ANGLE, [...hundredths(angle), ...int16(speed)]);
  }

  _setEndEffectorAngle(angle: number): Promise<void> {
    return this.spinEndEffectorAngleTo(angle, 0);
  }

  async _setSignalTowerColor(...lights: TowerLights): Promise<void> {
    await this.command(COMMAND.SET_TOWER, lights);
  }

  async _enableSignalTower(on: boolean): Promise<void> {
    log.info('_enableSignalTower', on);
    await this.command(COMMAND.ENABLE_PORT, [on ? 1 : 0]);
  }

  // Moves. Without `wait` they end as soon as the arm has accepted them.

  async moveTo(x: number, y: number, z: number, wait = true): Promise<void> {
    this.checkCanMove('moveTo', x, y, z, wait);
    await this.moveTool([x, y, z, this._yaw, this._roll, this._pitch], wait, ignoreYPR);
  }

  async moveInc(x: number, y: number, z: number, wait = true): Promise<void> {
    this.checkCanMove('moveInc', x, y, z, wait);
    await this.moveTool([x, y, z, 0, 0, 0], wait, relative);
  }

  async moveEndEffectorTo(yaw: number, roll = 0, pitch = 0, wait = true): Promise<void> {
    this.checkCanMove('moveEndEffectorTo', yaw, roll, pitch, wait);
    const { x, y, z } = this._status;
    await this._moveToJoint([Math.trunc(x), Math.trunc(y), Math.trunc(z), yaw, roll, pitch], wait, ignoreXYZ);
    [this._yaw, this._roll, this._pitch] = [yaw, roll, pitch];
  }

  async moveEndEffectorInc(yaw: number, roll = 0, pitch = 0, wait = true): Promise<void> {
    this.checkCanMove('moveEndEffectorInc', yaw, roll, pitch, wait);
    await this._moveToJoint([0, 0, 0, yaw, roll, pitch], wait, relative);
    [this._yaw, this._roll, this._pitch] = [this._yaw + yaw, this._roll + roll, this._pitch + pitch];
  }

  private checkCanMove(...call: unknown[]): void {
    log.info(...call);
    if (this.isZeroNeeded()) throw new errors.ZeroNeededError();
    if (this.isControlStopEnabled()) throw new errors.ControlStopError();
  }

  /** A pen has to draw straight lines. */
  private moveTool(pose: Pose, wait: boolean, flags: number): Promise<void> {
    return this._armEE_Type === EndEffectorType.PEN
      ? this._moveToLinear(pose, wait, flags)
      : this._moveToJoint(pose, wait, flags);
  }

  _moveToJoint(pose: Pose, wait = true, flags = 0): Promise<void> {
    return this.move(COMMAND.MOVE_JOINT, pose, wait, flags);
  }

  _moveToLinear(pose: Pose, wait = true, flags = 0): Promise<void> {
    return this.move(COMMAND.MOVE_LINEAR, pose, wait, flags);
  }

  private async move(commandId: number, pose: Pose, wait: boolean, flags: number): Promise<void> {
    await this.command(commandId, encodeMove(pose, flags));
    this.halting = undefined;
    if (wait) await this.untilMoveEnds();
  }

  // Reach.

  canArmReachTo(x: number, y: number, z: number): boolean {
    return isWithinReach(x, y, z);
  }
  canArmReachInc(x: number, y: number, z: number): Promise<boolean> {
    return this.wouldMove([x, y, z, 0, 0, 0], relative);
  }
  canEndEffectorReachTo(yaw: number, roll: number, pitch: number): Promise<boolean> {
    return this.wouldMove([0, 0, 0, yaw, roll, pitch], ignoreXYZ);
  }
  canEndEffectorReachInc(yaw: number, roll: number, pitch: number): Promise<boolean> {
    return this.wouldMove([0, 0, 0, yaw, roll, pitch], relative);
  }

  private async wouldMove(pose: Pose, flags: number): Promise<boolean> {
    try {
      await this.command(COMMAND.TEST_MOVE, encodeMove(pose, flags));
      return true;
    } catch (error) {
      if (error instanceof errors.InvalidPositionError || error instanceof errors.InvalidPoseTransition)
        return false;
      throw error;
    }
  }

  // What the latest status says.

  isDone(): boolean {
    return !this.is(STATE.moving);
  }
  /** It was told to stop, and moves on. */
  ignoresHalt(): boolean {
    return !this.isDone() && !!this.halting?.isUnheeded;
  }
  isZeroNeeded(): boolean {
    return this.is(STATE.zeroNeeded);
  }
  isControlStopEnabled(): boolean {
    return this.is(STATE.controlStop);
  }
  getX(): number {
    return this._status.x;
  }
  getY(): number {
    return this._status.y;
  }
  getZ(): number {
    return this._status.z;
  }
  getYaw(): number {
    return this._status.yaw;
  }
  getRoll(): number {
    return this._status.roll;
  }
  getPitch(): number {
    return this._status.pitch;
  }
}
