import { Cast } from '../util/cast';
import { log } from '../util/log';
import { Timer } from '../util/timer';
import { BlockUtility } from './block-utility';
import type { CompiledBlock, Operation } from './compile';
import type { Runtime } from './runtime';
import { type PendingOperations, type Thread, ThreadStatus } from './thread';
import type { BlockArgs } from './types';

/** Milliseconds that all scripts together may work in one step. Between steps the page draws and answers. */
const WORK_TIME = 8;
/** Each script gets at least this much, however many there are. */
const LEAST_TURN = 0.5;
/** In warp mode a script may go on this much longer. Stop must still come through soon. */
const WARP_TIME = 100;
/** Looking at the clock costs more than a simple block, so it is done once in so many blocks. */
const BLOCKS_BETWEEN_LOOKS = 32;

const isPromise = (value: unknown): value is PromiseLike<unknown> =>
  typeof value === 'object' && value !== null && typeof (value as { then?: unknown }).then === 'function';

/** Runs the scripts, block by block. In a step each has one turn: until it waits, is held, is done or its time is up. */
export class Sequencer {
  /** The script whose block runs right now. */
  activeThread: Thread | null = null;
  private readonly utility: BlockUtility;

  constructor(private readonly runtime: Runtime) {
    this.utility = new BlockUtility(this, runtime);
  }

  stepThreads(): void {
    const { threads } = this.runtime;
    const count = threads.length;
    const turn = Math.max(LEAST_TURN, WORK_TIME / count);
    // Scripts that start now wait for the next step: two that send each other messages would never let this one end. A
    // script may also stop all, which replaces the list.
    for (let i = 0; i < count && this.runtime.threads === threads; i += 1) {
      const thread = threads[i] as Thread;
      if (thread.status === ThreadStatus.yielded) thread.status = ThreadStatus.running;
      if (thread.status !== ThreadStatus.running || thread.isPausedForStep) continue;
      this.activeThread = thread;
      this.utility.thread = thread;
      this.stepThread(thread, turn);
      thread.warpTimer = null;
      this.activeThread = null;
    }
  }

  private stepThread(thread: Thread, turn: number): void {
    const end = performance.now() + turn;
    for (let count = 1; thread.status === ThreadStatus.running; count += 1) {
      const id = thread.peekStack();
      const block = id === null ? undefined : thread.blockContainer.getCompiled(id);
      if (id === null || !block) this.leaveBranch(thread);
      else if (this.isHeld(thread, id, block)) return;
      else this.runBlock(thread, id, block);
      if (count % BLOCKS_BETWEEN_LOOKS === 0 && performance.now() >= end && !isWarping(thread)) return;
    }
  }

  /** The end of a branch, of the body of a My Block or of the whole script. */
  private leaveBranch(thread: Thread): void {
    thread.popStack();
    const frame = thread.peekStackFrame();
    if (!frame) thread.finish();
    else if (frame.isLoop) frame.isLoop = false;
    else thread.goToNextBlock();
  }

  /** While a program is run step by step, a script stands before each block that people can see run. */
  private isHeld(thread: Thread, id: string, block: CompiledBlock): boolean {
    if (!block.isHighlightable || thread.peekStackFrame()?.started) return false;
    if (this.runtime.isStepMode && id !== thread.topBlock) {
      thread.isPausedForStep = !thread.pauseOnNextBlock;
      thread.pauseOnNextBlock = false;
      if (thread.isPausedForStep) return true;
    }
    thread.blockGlowInFrame = id;
    return false;
  }

  private runBlock(thread: Thread, id: string, block: CompiledBlock): void {
    const frame = thread.peekStackFrame();
    if (frame) frame.started = true;
    const depth = thread.stack.length;
    const reported = this.runOperations(thread, block);
    if (thread.status !== ThreadStatus.running) return;
    if (block.isEdgeActivatedHat && !hasComeTrue(thread, id, reported)) thread.finish();
    // A block that has entered a branch or left a loop has moved the script itself.
    else if (thread.stack.length === depth && thread.peekStack() === id) thread.goTo(block.next);
  }

  /** Runs what is plugged into a block, then the block. Answers what the block reported. */
  private runOperations(thread: Thread, { operations }: CompiledBlock): unknown {
    const { index, values } = thread.pending ?? { index: 0, values: [] };
    thread.pending = null;
    for (let i = index; i < operations.length; i += 1) {
      const operation = operations[i] as Operation;
      try {
        const value = operation.run(argsFor(operation, values), this.utility);
        if (isPromise(value)) {
          waitFor(thread, operation, { index: i + 1, values }, value);
          return undefined;
        }
        values[i] = value;
      } catch (error) {
        reportFailure(thread, operation, error);
      }
    }
    return values[operations.length - 1];
  }

  stepToBranch(thread: Thread, branchNumber = 1, isLoop = false): void {
    const id = thread.peekStack();
    const frame = thread.peekStackFrame();
    if (id === null || !frame) return;
    frame.isLoop = isLoop;
    thread.pushStack(thread.blockContainer.getBranch(id, branchNumber));
  }

  /** Stops a script in the middle of whatever it does. */
  retireThread(thread: Thread): void {
    thread.isKilled = true;
    thread.finish();
  }
}

function isWarping(thread: Thread): boolean {
  if (!thread.peekStackFrame()?.warpMode) return false;
  if (!thread.warpTimer) {
    thread.warpTimer = new Timer();
    thread.warpTimer.start();
  }
  return thread.warpTimer.timeElapsed() < WARP_TIME;
}

/** A hat with a condition starts its script once each time the condition comes true; a click on it always does. */
function hasComeTrue(thread: Thread, id: string, reported: unknown): boolean {
  const now = Cast.toBoolean(reported);
  return thread.stackClick || (!thread.target.updateEdgeActivatedValue(id, now) && now);
}

/** The record is the operation's own and is filled again for each call: making new ones takes longer than most blocks. */
function argsFor({ args, inputs }: Operation, values: readonly unknown[]): BlockArgs {
  for (const { name, from } of inputs) args[name] = values[from];
  return args;
}

/** Holds the script until the promise settles. It goes on in its next turn. */
function waitFor(
  thread: Thread,
  operation: Operation,
  pending: PendingOperations,
  promise: PromiseLike<unknown>,
): void {
  // The primitive may have ended its script before it answered.
  if (thread.status === ThreadStatus.done) return;
  thread.status = ThreadStatus.promiseWait;
  thread.pending = pending;
  const goOn = () => {
    if (thread.pending === pending) thread.status = ThreadStatus.running;
  };
  promise.then(
    (value) => {
      pending.values[pending.index - 1] = value;
      goOn();
    },
    (error: unknown) => {
      reportFailure(thread, operation, error);
      goOn();
    },
  );
}

/** The program goes on after a block that failed. A script that was stopped fails its last command: no news. */
function reportFailure(thread: Thread, { opcode }: Operation, error: unknown): void {
  if (thread.status !== ThreadStatus.done) log.warn('A block failed:', opcode, error ?? '');
}
