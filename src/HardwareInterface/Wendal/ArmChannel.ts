/** The lower half of the arm's driver: its link, commands and their replies, and the status that it keeps asking for. */
import { hexForLog, join, readText, viewOf } from '@pelmora/device-link';
import { EventTable } from '../../eventTable';
import { CommandQueue, type Reply } from './cmdQueue';
import * as errors from './errors';
import { ConnectionState, type WendalGenericSerial } from './genericComs/WendalGenericComs';
import { log } from './log';
import {
  COMMAND,
  crcOf,
  decodeStatus,
  encodeCommand,
  type Frame,
  MESSAGE,
  noStatus,
  RESULT,
  readFrames,
  STATE,
} from './protocol';

export interface ArmEvents {
  connectionStateChange: [state: ConnectionState];
  armInformationUpdate: [];
  controlStopped: [];
  commandCompleted: [commandId: number];
  towerButton: [isPressed: boolean];
  /** Stop was asked for: whoever would send a further move does not. */
  halted: [];
  /** The arm moves on after the newest Stop, or nobody knows: it is silent, or its link was lost just then. */
  notHalted: [];
  /** The port is open, but the arm no longer answers. */
  silent: [];
}

/** Milliseconds. The arm answers at once, also a move: it answers that it has accepted it. */
const COMMAND_TIMEOUT = 2000;
/** One missed status may be a page that was busy. */
const MISSES_OF_SILENCE = 2;

const failures: Record<number, new (reason: string) => Error> = {
  [RESULT.invalidPosition]: errors.InvalidPositionError,
  [RESULT.invalidPath]: errors.InvalidPathError,
  [RESULT.controlStop]: errors.ControlStopError,
  [RESULT.zeroNeeded]: errors.ZeroNeededError,
  [RESULT.failedToStart]: errors.CommandFailedToStartError,
  [RESULT.invalidParameter]: errors.InvalidParameterError,
  [RESULT.invalidPoseTransition]: errors.InvalidPoseTransition,
};

const displayNames: Record<keyof typeof COMMAND, string> = {
  GET_STATUS: 'Get Status',
  HALT: 'Halt',
  MOVE_JOINT: 'Joint Move',
  MOVE_LINEAR: 'Linear Move',
  TEST_MOVE: 'Test Move',
  SET_SPEED: 'Set Speed',
  SET_CONTROL_STOP: 'Controlled Stop',
  SET_PEN_OFFSET: 'Pen Offset',
  SET_END_EFFECTOR: 'End Effector Type',
  SET_MAGNET: 'Magnet',
  SET_EE_ANGLE: 'End Effector Angle',
  SET_TOWER: 'Signal Tower',
  ENABLE_PORT: 'Enable Port',
  JOINT_STOP: 'Joint Stop',
  SPIN_JOINTS: 'Spin Joints',
  SET_POSITIONS: 'Set Positions',
  ENABLE_PROF: 'Enable Profile',
  SET_PROF_VEL: 'Profile Velocities',
  VOLT_MOVE: 'Volt Move',
  GET_DETAILS: 'Get Details',
  SAVE_ZERO: 'Save Zero',
  CLEAR_ZERO: 'Clear Zero',
  BOOTLOAD: 'Bootload',
  ENABLE_CONSOLE: 'Enable Console',
  TEST_FUNC: 'Test Function',
};

export const isMove = (commandId?: number): boolean =>
  commandId === COMMAND.MOVE_JOINT || commandId === COMMAND.MOVE_LINEAR;

export abstract class ArmChannel extends EventTable<ArmEvents> {
  readonly comMap = new Map<number, string>(
    Object.entries(COMMAND).map(([key, id]) => [id, displayNames[key as keyof typeof COMMAND]]),
  );
  _status = noStatus();
  /** No status of this connection has come yet. */
  _firstStatus = true;
  /** While its firmware is written, nothing that the arm says counts. */
  _isArmUpdating = false;
  private _rxInfo: Uint8Array = new Uint8Array();
  private _intervalInProgress = false;
  private loop?: ReturnType<typeof setInterval>;
  private misses = 0;
  private moveWaiters: { resolve(): void; reject(error: Error): void }[] = [];

  /** `interval` is the time between two requests for the status, in milliseconds. */
  constructor(
    public _genericComm: WendalGenericSerial,
    private readonly interval: number,
  ) {
    super(log);
    this.listen('on');
  }

  // The link.

  setConnectionInstance(link: WendalGenericSerial): void {
    this.listen('off');
    if (this.isConnected()) this.listenerConnectionStateChange(ConnectionState.disconnect);
    this._genericComm = link;
    this.listen('on');
    if (link.isConnected) this.listenerConnect();
  }

  private listen(how: 'on' | 'off'): void {
    this._genericComm[how]('connect', this.listenerConnect);
    this._genericComm[how]('connectionStateChange', this.listenerConnectionStateChange);
    this._genericComm[how]('RXData', this.listenerRXData);
  }

  isConnected(): boolean {
    return this._genericComm.isConnected;
  }

  /** The link is open, and it is an arm that answers on it. */
  hasStatus(): boolean {
    return this.isConnected() && !this._firstStatus;
  }

  private readonly listenerConnect = (): void => {
    this._run();
    this.setControlStop(false).then(
      () => {
        this._firstStatus = true;
        this.reportConnection(this._genericComm.connectionState);
      },
      (error: unknown) => log.info('the new connection has not answered:', error),
    );
  };

  private readonly listenerConnectionStateChange = (state: ConnectionState): void => {
    if (state === ConnectionState.disconnect) {
      clearInterval(this.loop);
      this.clearMessageQueue();
      this._status = { ...this._status, status: 0 };
      this._firstStatus = true;
    }
    this.reportConnection(state);
  };

  protected reportConnection(state: ConnectionState): void {
    this.fireEvent('connectionStateChange', state);
  }

  // Commands.

  _getUserFunctionName(commandId: number, withId = false): string {
    const name = this.comMap.get(commandId) ?? 'Unknown Function';
    return withId ? `${name} (${commandId.toString(16).padStart(2, '0')})` : name;
  }

  /** With `flag` off, the command is neither logged nor announced: the status is asked for all the time. */
  async _sendCommandAsync(
    commandId: number,
    frame: Uint8Array,
    timeoutMs: number,
    flag = true,
  ): Promise<Reply> {
    if (!this.isConnected()) throw new errors.ArmNotConnectedError();
    const send = () => this._genericComm.send(frame);
    const reply = await CommandQueue.add({ commandId, crc: crcOf(frame), timeoutMs, send });
    if (flag) {
      log.debug(this._getUserFunctionName(commandId, true), 'response:', hexForLog(reply.payload));
      this.fireEvent('commandCompleted', commandId);
    }
    return reply;
  }

  protected command(commandId: number, payload?: readonly number[]): Promise<Reply> {
    return this._sendCommandAsync(commandId, encodeCommand(commandId, payload), COMMAND_TIMEOUT);
  }

  commandComplete(callback: (commandId: number) => void): void {
    this.on('commandCompleted', callback);
  }

  async setControlStop(enabled: boolean): Promise<void> {
    await this.command(COMMAND.SET_CONTROL_STOP, [enabled ? 1 : 0]);
    // The next command may come before the next status.
    this.takeState(STATE.controlStop, enabled);
  }

  /** Everything that waits for a command or for the end of a move fails with the reason. */
  clearMessageQueue(reason: Error = new errors.ArmNotConnectedError()): void {
    CommandQueue.clear(reason);
    this.endMoveWaits(reason);
    this._rxInfo = new Uint8Array();
    this._intervalInProgress = false;
  }

  // What arrives.

  private readonly listenerRXData = (bytes: Uint8Array): void => {
    log.debug('listenerRXData', hexForLog(bytes));
    if (!this._isArmUpdating) this._parseResponseMessage(bytes);
  };

  private _parseResponseMessage(bytes: Uint8Array): void {
    const { frames, rest } = readFrames(join(this._rxInfo, bytes));
    this._rxInfo = rest;
    for (const frame of frames) {
      if (frame.type === MESSAGE.notice) this.takeStatus(frame.payload);
      else if (frame.type === MESSAGE.reply && frame.payload.length >= 3) this.takeReply(frame);
    }
  }

  private takeReply({ commandId, payload }: Frame): void {
    const [result, data] = [payload[0]!, payload.subarray(3)];
    const { active } = CommandQueue;
    if (active?.commandId !== commandId || active.crc !== viewOf(payload).getUint16(1)) return;
    if (result !== RESULT.ok) {
      CommandQueue.settle(new (failures[result] ?? errors.CommandFailedError)(readText(data)));
      return;
    }
    CommandQueue.settle({ payload: data });
    if (commandId === COMMAND.GET_STATUS) this.takeStatus(data);
    // Here, in the order of the wire: the notice that this move has ended may lie in the same chunk.
    if (isMove(commandId)) this.takeState(STATE.moving, true);
  }

  // The status.

  is(bit: number): boolean {
    return (this._status.status & bit) !== 0;
  }

  _getArmStatusCMD(): Promise<Reply> {
    return this._sendCommandAsync(
      COMMAND.GET_STATUS,
      encodeCommand(COMMAND.GET_STATUS),
      COMMAND_TIMEOUT,
      false,
    );
  }

  /** Runs while the link is open. */
  private _run(): void {
    clearInterval(this.loop);
    this.misses = 0;
    this.loop = setInterval(() => void this.askForStatus(), this.interval);
  }

  private async askForStatus(): Promise<void> {
    if (this._intervalInProgress || this._isArmUpdating) return;
    this._intervalInProgress = true;
    try {
      await this._getArmStatusCMD();
    } catch (error) {
      if (error instanceof errors.ArmTimeoutError && ++this.misses >= MISSES_OF_SILENCE) {
        this.endMoveWaits(error);
        this.fireEvent('silent');
      }
    } finally {
      this._intervalInProgress = false;
    }
  }

  private takeStatus(data: Uint8Array): void {
    const status = decodeStatus(data);
    if (!status) return;
    const before = this._status.status;
    this._status = status;
    this._firstStatus = false;
    this.misses = 0;
    if (!this.is(STATE.moving)) this.endMoveWaits(this.moveFailure());
    this.fireEvent('armInformationUpdate');
    this.announceChanges(before);
  }

  protected takeState(bit: number, isSet: boolean): void {
    const before = this._status.status;
    this._status = { ...this._status, status: isSet ? before | bit : before & ~bit };
    this.announceChanges(before);
  }

  private announceChanges(before: number): void {
    const changed = before ^ this._status.status;
    if (changed & STATE.controlStop && this.is(STATE.controlStop)) this.fireEvent('controlStopped');
    if (changed & STATE.towerPressed) this.fireEvent('towerButton', this.is(STATE.towerPressed));
  }

  /** Ends with a status in which the arm stands still, with Stop, with the arm's silence or with the loss of the link. */
  protected untilMoveEnds(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.moveWaiters.push({ resolve, reject });
      if (!this.isConnected()) this.endMoveWaits(new errors.ArmNotConnectedError());
      else if (!this.is(STATE.moving)) this.endMoveWaits(this.moveFailure());
    });
  }

  private moveFailure(): Error | undefined {
    if (!this.is(STATE.cutShort)) return undefined;
    return this.is(STATE.controlStop)
      ? new errors.ControlStopError()
      : new errors.CommandFailedError('an interrupted move');
  }

  private endMoveWaits(failure?: Error): void {
    for (const { resolve, reject } of this.moveWaiters.splice(0)) {
      if (failure) reject(failure);
      else resolve();
    }
  }
}
