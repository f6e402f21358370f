import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import { getInterface } from '../HWInterface';
import type { PelloDibbitInterface as Link } from '../PelloDibbit/PelloDibbitInterface';
import { commandCountLimit, type SmallRobotStatus, slotCount } from '../PelloDibbit/status';
import { answerTo } from '../types/Answer';
import { type DeviceConnectionState, takesCommands } from '../types/HWEnums';
import { CommandRefusedError, NoBrainConnectedError } from '../types/HWErrors';
import { CommandQueue, type Completion } from './CommandQueue';
import { OrvaneDibbitPelloSensors } from './OrvaneDibbitPelloSensors';

const log = getLogger('LiveController');

/** The drivetrain's slot, and the mark of a command that waits for no slot. */
const drivetrainSlot = 4;
const noSlot = 100;

/** So many commands at most are written before the report that counts the first of them. */
const mostUnreported = 8;

/** Counts run round. A report that was on its way while further lines were written is a little behind. */
const isNewer = (count: number, than: number | undefined) =>
  than === undefined || (than - count + commandCountLimit) % commandCountLimit > mostUnreported;

/**
 * Drives a small robot one command line at a time. Lines are written in the order of the calls, never two at once; a call
 * ends when its line is written or, if it waits, when the robot reports its command done. Every wait also ends when the
 * queue is cleared, when a newer command takes the slot, and when the robot is lost.
 */
export abstract class LiveController extends CommandQueue<Link> {
  readonly sensorValues = new OrvaneDibbitPelloSensors();
  /** The newest line that made the robot act. */
  lastSentCommand?: string;

  /** For each slot: the call that waits there, and the line that it waits for. */
  protected resolvers: (Completion | undefined)[] = Array(slotCount).fill(undefined);
  protected readonly activeCommands = new Map<number, string>();
  /** How many commands the robot has begun on each slot, by its newest report ... */
  protected readonly _updateCounts: number[] = Array(slotCount).fill(0);
  /** ... and by the last report before the waiting command was written. A report with the same count is older than the command. */
  protected readonly _lastUpdateCount: (number | undefined)[] = Array(slotCount).fill(undefined);
  /** Slots that are busy, by the robot's newest report. */
  protected readonly _monitorCommand: boolean[] = Array(slotCount).fill(false);
  /** Motions without an end of their own: nobody waits for them, but they end the move before them. */
  protected readonly singleSendCommands: readonly string[] = ['DRIVE', 'TURN'];

  private isConnected = false;
  private writing?: Promise<unknown>;

  protected listen(): void {
    GlobalEventSystem.on('HWInterface.ConnectionStateChange', this.onConnectionStatusChange);
    GlobalEventSystem.on('HWInterface.PelloStatusUpdate', this.onStatusUpdate);
    GlobalEventSystem.on('NATIVE.appSuspend', () => {
      const ended = this.onAppSuspend();
      if (this.link) this.link.lastWords = ended;
    });
  }

  protected async findLink(): Promise<Link | undefined> {
    const found = await getInterface();
    return found && 'executeScriptCommand' in found ? (found as Link) : undefined;
  }

  /** The robot may be there already. */
  protected override takeLink(link: Link): void {
    super.takeLink(link);
    this.isConnected = takesCommands(link.connectionState);
  }

  abstract onAppSuspend(): Promise<void>;

  /** Writes a line and, when asked, waits until the robot reports the slot's command done. */
  protected async send(
    line: string,
    wait: boolean,
    slot: number,
    postSend: () => void,
    isAction = false,
  ): Promise<void> {
    const { generation } = this;
    const busySlot = this.busySlotOf(line.split(' ')[0] ?? '', wait, slot);
    let countBefore: number | undefined;
    const answer = await this.write((link) => {
      countBefore = this._updateCounts[busySlot];
      return answerTo(link.executeScriptCommand(line));
    });
    if (generation !== this.generation) return wait ? Promise.reject(this.cancellation()) : undefined;
    const isCounted = countBefore !== undefined && isNewer(this._updateCounts[busySlot] ?? 0, countBefore);
    // The next line may go out before the report that counts this one.
    if (answer === 'yes' && !isCounted && countBefore !== undefined) {
      this._updateCounts[busySlot] = (countBefore + 1) % commandCountLimit;
    }
    postSend();
    if (!this.link?.connected) throw new NoBrainConnectedError(line);
    // An answer can get lost. Of a move the reports tell whether the robot has begun it; a light may well be on.
    const isMissed = answer === 'no' || (answer === 'unknown' && countBefore !== undefined);
    if (isMissed && !isCounted) {
      GlobalEventSystem.fireEvent('HWInterface.CommandRefused');
      throw new CommandRefusedError(line);
    }
    if (isAction) this.lastSentCommand = line;
    this.finishSlot(busySlot);
    if (!wait) return;
    this.activeCommands.set(slot, line);
    this._lastUpdateCount[slot] = countBefore;
    await new Promise<void>((resolve, reject) => {
      this.resolvers[slot] = { resolve, reject };
    });
  }

  /** Where the robot counts one command more for a line that begins with this word. */
  protected busySlotOf(word: string, wait: boolean, slot: number): number {
    if (this.singleSendCommands.includes(word)) return drivetrainSlot;
    return wait ? slot : noSlot;
  }

  /** What a call that waits for the robot fails with when the queue is cleared. */
  protected cancellation(): Error | undefined {
    return undefined;
  }

  /** A message of the queue: a clear drops it while it waits for the link. */
  private write<Result>(message: (link: Link) => Promise<Result>): Promise<Result | undefined> {
    const { generation } = this;
    return this.withLink(async (link) => (generation === this.generation ? message(link) : undefined));
  }

  /** The link waits for one answer at a time, so all that is sent takes turns here; also after a clear. */
  async withLink<Result>(message: (link: Link) => Promise<Result>): Promise<Result> {
    while (this.writing) await this.writing;
    if (!this.link) throw new NoBrainConnectedError();
    const result = message(this.link);
    this.writing = result.then(
      () => {},
      () => {},
    );
    try {
      return await result;
    } finally {
      this.writing = undefined;
    }
  }

  /** Queues a request to forget what happened on a port. No line is written. */
  clearPortEvents(port: number): Promise<void> {
    const sendObj = this.makeSender(async () => {
      if (this.link) await this.write((link) => link.clearPortEvents(port));
    });
    void this.addCommandToQueue({ id: 'CLEAR_PORT', command: 'NONE', sendObj });
    return sendObj.promise;
  }

  /** Calls that are still queued end without their lines being written; calls that wait for the robot fail. */
  clearMessageQueue(): void {
    const waiting = this.resolvers;
    this.resolvers = Array(slotCount).fill(undefined);
    this.lastSentCommand = undefined;
    this.dropQueued();
    for (const completion of waiting) completion?.reject(this.cancellation());
    log.debug('queue cleared');
  }

  /** Stops the robot at once. The request goes out before anything else happens here. */
  async stopScriptEngine(): Promise<void> {
    this.link?.stopScriptEngine().catch((error) => log.info('the script engine was not stopped', error));
    this.clearMessageQueue();
  }

  /** For each slot: a call waits, and the robot has counted its command. */
  protected get commandStarted(): boolean[] {
    return this.resolvers.map(
      (waiting, slot) => !!waiting && isNewer(this._updateCounts[slot]!, this._lastUpdateCount[slot]),
    );
  }

  private finishSlot(slot: number): void {
    const completion = this.resolvers[slot];
    if (!completion) return;
    this.resolvers[slot] = undefined;
    this.activeCommands.delete(slot);
    completion.resolve();
  }

  protected refreshSensors(status: SmallRobotStatus): void {
    this.sensorValues.update(status);
  }

  private readonly onStatusUpdate = (status: SmallRobotStatus) => {
    this.refreshSensors(status);
    status.slots.forEach(({ commandCount, isDone }, slot) => {
      this._updateCounts[slot] = commandCount;
      this._monitorCommand[slot] = !isDone;
      if (isDone && this.commandStarted[slot]) this.finishSlot(slot);
    });
  };

  private readonly onConnectionStatusChange = (state: DeviceConnectionState) => {
    const isConnected = takesCommands(state);
    if (isConnected === this.isConnected) return;
    this.isConnected = isConnected;
    if (isConnected) this.onRobotFound();
    else this.onRobotLost();
  };

  private onRobotFound(): void {
    // It may have driven on while nobody could reach it.
    if (this._monitorCommand.includes(true)) void this.stopScriptEngine();
    this._monitorCommand.fill(false);
    this._updateCounts.fill(0);
    this.sensorValues.reset();
  }

  private onRobotLost(): void {
    log.info('the robot was lost; the last thing it did:', this.lastSentCommand);
    this.resolvers.forEach((completion, slot) => {
      if (!completion) return;
      this.resolvers[slot] = undefined;
      completion.reject(
        new NoBrainConnectedError(`the robot was lost during ${this.activeCommands.get(slot)}`),
      );
    });
  }
}
