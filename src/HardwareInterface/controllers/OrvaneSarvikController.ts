import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import type { CommandReport, LiveChannel } from '../DownloadPlatform/Sarvik/LiveChannel';
import { getInterface } from '../HWInterface';
import { CommandRefusedError, NoBrainConnectedError } from '../types/HWErrors';
import { CommandQueue, type Completion, type QueueEntry } from './CommandQueue';

const log = getLogger('OrvaneSarvikController');

export enum SarvikCommands {
  programStart = 'CMD_BLE_PROG_START',
  programStop = 'CMD_BLE_PROG_STOP',
  drive = 'CMD_DRIVE',
  driveFor = 'CMD_DRIVE_FOR',
  turn = 'CMD_TURN',
  turnTo = 'CMD_TURN_TO',
  turnFor = 'CMD_TURN_FOR',
  driveStop = 'CMD_MOTOR_STOP_ALL',
  noCommand = 'NONE',
}

interface QueueRecord extends QueueEntry {
  commandUUID: number;
}

/** Ids run from 1 up to this. */
const LAST_ID = 0xffff;
/** Arithmetic leaves such a rest of a zero, as "5.5e-17": nothing that the robot can read. */
const ALMOST_ZERO = 1e-6;
const readable = (value: number) => (Math.abs(value) < ALMOST_ZERO ? 0 : value);
/** A robot at speed 0 never gets there, and the program goes on instead of waiting for it. */
const getsThere = (velocity: number) => readable(velocity) !== 0;
const idText = (id: number | string): string => (typeof id === 'number' ? id.toString(16) : id);

/**
 * Drives the camera robot one command line at a time. Each line carries an id, made from the id of its block. A call that
 * waits ends when the robot reports that id finished, when the queue is cleared, and when the robot is lost.
 */
export class OrvaneSarvikController extends CommandQueue<LiveChannel, QueueRecord> {
  /** The calls that wait for the robot, by the text of their command id. */
  private readonly commandResolvers = new Map<string, Completion>();
  /** Ids of the lines that are written and not yet acknowledged, and of the moves to whose end a call waits. */
  private readonly startingCommands = new Set<number>();
  private readonly runningCommands = new Set<number>();

  protected listen(): void {
    GlobalEventSystem.on('NATIVE.appSuspend', () => void this.onAppSuspend());
  }

  protected async findLink(): Promise<LiveChannel | undefined> {
    const platform = await getInterface();
    return platform && 'live' in platform ? (platform.live as LiveChannel) : undefined;
  }

  protected override takeLink(link: LiveChannel): void {
    super.takeLink(link);
    link.commandFinished.registerCallback(this.onCommandFinished);
    link.linkLost.registerCallback(() => this.clearMessageQueue());
  }

  programStart = (uuid: string) => this.call(uuid, SarvikCommands.programStart);
  programStop = (uuid: string) => this.call(uuid, SarvikCommands.programStop);
  driveStop = (uuid: string) => this.call(uuid, SarvikCommands.driveStop);

  /** Angles are degrees, clockwise from the front; velocities are percent. */
  drive = (uuid: string, driveAngle: number, driveVelocity: number) =>
    this.call(uuid, SarvikCommands.drive, [driveAngle, driveVelocity]);
  /** A positive velocity turns right. */
  turn = (uuid: string, turnVelocity: number) => this.call(uuid, SarvikCommands.turn, [turnVelocity]);

  /** So many millimetres; on the way the robot turns by `turnAngle`. */
  driveFor = (
    uuid: string,
    distance: number,
    driveAngle: number,
    turnAngle: number,
    driveVelocity: number,
    turnVelocity: number,
    wait: boolean,
  ) =>
    this.call(
      uuid,
      SarvikCommands.driveFor,
      [distance, driveAngle, turnAngle, driveVelocity, turnVelocity],
      wait && getsThere(driveVelocity),
    );
  turnTo = (uuid: string, heading: number, turnVelocity: number, wait: boolean) =>
    this.call(uuid, SarvikCommands.turnTo, [heading, turnVelocity], wait && getsThere(turnVelocity));
  turnFor = (uuid: string, angle: number, turnVelocity: number, wait: boolean) =>
    this.call(uuid, SarvikCommands.turnFor, [angle, turnVelocity], wait && getsThere(turnVelocity));

  /** A free id; the same text gives the same id while that is free. */
  generateUniqueHash(text: string): number {
    const queued = this.commandQueue.map(({ commandUUID }) => commandUUID);
    const inUse = new Set([...queued, ...this.startingCommands, ...this.runningCommands]);
    if (inUse.size >= LAST_ID) throw new CommandRefusedError('every command id is in use');
    let hash = 0;
    for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
    let id = Math.abs(hash) % (LAST_ID + 1) || 1;
    while (inUse.has(id)) id = (id % LAST_ID) + 1;
    return id;
  }

  private async call(
    uuid: string,
    command: SarvikCommands,
    args: number[] = [],
    wait = false,
  ): Promise<void> {
    const line = [command, ...args.map(readable)].join(' ');
    const id = this.generateUniqueHash(uuid);
    const sendObj = this.makeSender((postSend) => this.send(line, wait, id, postSend));
    void this.addCommandToQueue({ id: line, commandUUID: id, command, sendObj });
    await sendObj.promise;
  }

  private async send(line: string, wait: boolean, id: number, postSend: () => void): Promise<void> {
    const { link } = this;
    if (!link) throw new NoBrainConnectedError();
    // A short move may be reported finished in the same breath as its acknowledgement.
    const finished = wait
      ? new Promise<void>((resolve, reject) => this.commandResolvers.set(idText(id), { resolve, reject }))
      : undefined;
    await Promise.all([this.write(link, line, id).then(postSend), finished]);
  }

  /** Fails unless the robot acknowledges the line. No report will come then, so nobody waits for one any longer. */
  private async write(link: LiveChannel, line: string, id: number): Promise<void> {
    const { generation } = this;
    this.startingCommands.add(id);
    try {
      if (!(await link.executeScriptCommand(line, id))) throw new CommandRefusedError(line);
      if (this.commandResolvers.has(idText(id))) this.runningCommands.add(id);
    } catch (error) {
      this.commandResolvers.delete(idText(id));
      if (generation === this.generation) GlobalEventSystem.fireEvent('HWInterface.CommandRefused');
      throw error;
    } finally {
      this.startingCommands.delete(id);
    }
  }

  private readonly onCommandFinished = ({ id, isSuccess }: CommandReport) =>
    isSuccess ? this.resolveCommand(id) : this.rejectCommand(id);

  /** Both take the id as a number or as its text, and do nothing when no call waits under it. */
  resolveCommand = (id: number | string): void => this.takeWaiting(id)?.resolve();
  rejectCommand = (id: number | string): void => this.takeWaiting(id)?.reject();

  private takeWaiting(id: number | string): Completion | undefined {
    const completion = this.commandResolvers.get(idText(id));
    if (this.commandResolvers.delete(idText(id)))
      this.runningCommands.delete(Number.parseInt(idText(id), 16));
    else log.debug('nobody waits for command', idText(id));
    return completion;
  }

  /** Calls that are still queued end without their lines being written; calls that wait for the robot fail. */
  clearMessageQueue(): void {
    this.dropQueued();
    for (const id of [...this.commandResolvers.keys()]) this.rejectCommand(id);
  }

  onAppSuspend(): Promise<void> {
    return this.stopScriptEngine();
  }

  /** Stops the robot at once: neither request waits for an answer to anything before it. */
  async stopScriptEngine(): Promise<void> {
    this.clearMessageQueue();
    if (!this.link?.isConnected) return;
    this.programStop('stop').catch((error: unknown) => log.info('the stop was not acknowledged', error));
    await this.link
      .stopScriptEngine()
      .catch((error: unknown) => log.warn('the robot was not stopped', error));
  }
}

export const sarvikController = new OrvaneSarvikController();
