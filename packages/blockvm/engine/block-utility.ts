import type { TimeSource } from '../util/timer';
import { Timer } from '../util/timer';
import type { Runtime } from './runtime';
import type { Sequencer } from './sequencer';
import type { Target } from './target';
import { type Thread, ThreadStatus } from './thread';

/** What a primitive sees of the machine: its own script, pauses, branches, and the other scripts. */
export class BlockUtility {
  /** The running script. Set before each primitive. */
  thread!: Thread;
  private readonly clock: TimeSource;

  constructor(
    readonly sequencer: Sequencer,
    readonly runtime: Runtime,
  ) {
    this.clock = { now: () => runtime.currentMSecs };
  }

  get target(): Target {
    return this.thread.target;
  }

  /** What the running block keeps between its turns; empty when it starts. */
  get stackFrame(): Record<string, unknown> {
    return this.thread.peekStackFrame()?.context ?? {};
  }

  /** Gives the turn to the other scripts. The block runs again in the next step. */
  yield(): void {
    // A block may have ended its own script, by a message that begins it anew.
    if (this.thread.status !== ThreadStatus.done) this.thread.status = ThreadStatus.yielded;
  }

  /** Every script has one turn in a step, so a yield always lasts until the next. */
  yieldTick(): void {
    this.yield();
  }

  /** Enters a branch of the running block. After a loop's branch the block runs again. */
  startBranch(branchNumber = 1, isLoop = false): void {
    this.sequencer.stepToBranch(this.thread, branchNumber, isLoop);
  }

  stopAll(): void {
    this.runtime.stopAll();
  }

  stopOtherTargetThreads(): void {
    this.runtime.stopForTarget(this.target, this.thread);
  }

  stopThisScript(): void {
    this.thread.stopThisScript();
  }

  startStackTimer(duration: number): void {
    const timer = new Timer(this.clock);
    timer.start();
    Object.assign(this.stackFrame, { timer, duration });
  }

  stackTimerNeedsInit(): boolean {
    return !this.stackFrame.timer;
  }

  stackTimerFinished(): boolean {
    const { timer, duration } = this.stackFrame as { timer?: Timer; duration?: number };
    return !timer || timer.timeElapsed() >= (duration ?? 0);
  }

  /** Asks a device of the machine, such as the clock. Nothing when there is no such device or operation. */
  ioQuery(device: string, operation: string, args: unknown[] = []): unknown {
    const owner = this.runtime.ioDevices[device] as Record<string, unknown> | undefined;
    const method = owner?.[operation];
    return typeof method === 'function' ? method.apply(owner, args) : undefined;
  }

  startHats(opcode: string, matchFields?: Record<string, unknown>, target?: Target): Thread[] {
    return this.runtime.startHats(opcode, matchFields, target);
  }
}
