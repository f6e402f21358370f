/** The arm's service commands: for moving it by hand, and for those who zero, test and repair it. */
import { viewOf } from '@pelmora/device-link';
import { waitms } from '../../helpers';
import { OrvaneVersion } from '../types/OrvaneVersion';
import { Arm, type ArmJoint, BrakeMode } from './Arm';
import type { Reply } from './cmdQueue';
import { log } from './log';
import { COMMAND, encodeCommand, FACTORY_MARKER, int16 } from './protocol';
import type { TowerLights } from './SignalTower';

type Joints = [j1: number, j2: number, j3: number, j4: number, j5: number];

export interface ArmDetails {
  version: OrvaneVersion;
  serial: number;
}

/** Millimetres and degrees a second. */
const LINEAR_MIN_SPEED = 5;
const JOINT_MIN_SPEED = 2;
/** Milliseconds in which the joints' sensors take a new value. */
const ZERO_SETTLE_TIME = 500;

/**
 * Joint order is kept, since the converted values are joined one after another. With a factor of
 * 1000, 1.5 is passed to int16 as 1500, which keeps three decimals in a whole number.
 */
const scaled = (values: Joints, factor: number) => values.flatMap((value) => int16(value * factor));

/**
 * Methods that call command() share its failures: they reject with ArmNotConnectedError while the
 * link is closed, and with an error chosen by the result code when the arm refuses.
 */
export class ArmPrivate extends Arm {
  _linearSpeed = 100;
  _jointSpeed = 45;

  async enableManualMovement(): Promise<void> {
    log.info('enableManualMovement');
    await this.command(COMMAND.ENABLE_PROF, [0]);
  }

  async getDetails(): Promise<ArmDetails> {
    const { payload } = await this.command(COMMAND.GET_DETAILS);
    const version = OrvaneVersion.fromString(payload.subarray(0, 4).join('.'));
    return { version, serial: viewOf(payload).getUint32(4) };
  }

  async _stopJoint(joint: ArmJoint, brakeMode = BrakeMode.DEFAULT): Promise<void> {
    await this.command(COMMAND.JOINT_STOP, [joint, brakeMode]);
  }

  async _setVolts(...volts: Joints): Promise<Reply> {
    return this.command(COMMAND.VOLT_MOVE, scaled(volts, 1000));
  }

  async _spinJoints(...velocities: Joints): Promise<Reply> {
    return this.command(COMMAND.SPIN_JOINTS, scaled(velocities, 1));
  }

  async _setPositions(...degrees: Joints): Promise<void> {
    await this.command(COMMAND.SET_POSITIONS, scaled(degrees, 100));
  }

  _saveZeroValues(): Promise<Reply> {
    return this.command(COMMAND.SAVE_ZERO);
  }

  _clearZeroValues(): Promise<Reply> {
    return this.command(COMMAND.CLEAR_ZERO);
  }

  /** Where the joints are now becomes their zero. */
  async _saveAsZero(): Promise<void> {
    // The order matters: the positions must be zero, and have had time to settle, before they are
    // saved. A rejected step skips the rest, so nothing is saved if setting the positions fails.
    await this._setPositions(0, 0, 0, 0, 0);
    await waitms(ZERO_SETTLE_TIME);
    await this._saveZeroValues();
    await waitms(ZERO_SETTLE_TIME);
  }

  async _enableDebugLog(): Promise<void> {
    await this.command(COMMAND.ENABLE_CONSOLE);
  }

  async _testFunc(): Promise<void> {
    await this.command(COMMAND.TEST_FUNC);
  }

  /** Past the queue: the arm leaves for its bootloader without a reply. */
  async _reboot(factory = false): Promise<void> {
    // There is no reply to wait for, so the promise settles without any word from the arm;
    // command() would keep waiting for an answer.
    this._genericComm.send(encodeCommand(COMMAND.BOOTLOAD, factory ? [FACTORY_MARKER] : []));
  }

  setLinearMoveSpeed(speed: number): Promise<void> {
    log.info('setLinearMoveSpeed', speed);
    // The command carries both speeds, so the one that is not being changed goes along from its
    // field. A speed of 3 is raised to 5 here.
    return this.setVelocities(Math.max(speed, LINEAR_MIN_SPEED), this._jointSpeed);
  }

  setJointMoveSpeed(speed: number): Promise<void> {
    log.info('setJointMoveSpeed', speed);
    return this.setVelocities(this._linearSpeed, Math.max(speed, JOINT_MIN_SPEED));
  }

  private async setVelocities(linear: number, joint: number): Promise<void> {
    const payload = [...int16(linear), ...int16(joint)];
    // Stored before the wait, so that a second setter called before the reply sends the first
    // one's value too: linear 200 and then joint 60 ends with 200 and 60, not with the old linear
    // speed.
    [this._linearSpeed, this._jointSpeed] = [linear, joint];
    await this.command(COMMAND.SET_PROF_VEL, payload);
  }

  setSignalTowerColor(...lights: TowerLights): Promise<void> {
    return this._setSignalTowerColor(...lights);
  }

  enableSignalTower(state: boolean): Promise<void> {
    return this._enableSignalTower(state);
  }
}
