import type { Timer } from '../util/timer';
import type { Blocks } from './blocks';
import type { Target } from './target';

export const ThreadStatus = {
  /** Can run its next block. */
  running: 0,
  /** Waits for the promise of a primitive. */
  promiseWait: 1,
  /** Asked to run the same block again in the next step. */
  yielded: 2,
  /** Finished or stopped. */
  done: 3,
} as const;
export type ThreadStatus = (typeof ThreadStatus)[keyof typeof ThreadStatus];

/** Frames kept for use again: more than ordinary programs need at a time. */
const keptFrames = 1000;
/** So many enclosing blocks are searched for an earlier call of a My Block. */
const RECURSION_REACH = 6;

/** What a script remembers of one block that it is in. Frames are used again: a program enters a lot of blocks. */
class StackFrame {
  /** The block runs again when its branch ends; otherwise the script goes on after it. */
  isLoop = false;
  /** The inputs of a My Block by name, in the frame of its body. */
  params: ReadonlyMap<string, unknown> | null = null;
  /** The block and those inside it run without pausing for the page, as far as that is possible. */
  warpMode = false;
  /** The block has begun; it may be here again after a pause or a pass. */
  started = false;
  private record: Record<string, unknown> | null = null;

  /** What the block keeps between its turns. */
  get context(): Record<string, unknown> {
    this.record ??= {};
    return this.record;
  }

  /** Makes the frame fit for another block of the same body. */
  renew(): void {
    this.isLoop = false;
    this.started = false;
    this.record = null;
  }

  private static readonly free: StackFrame[] = [];

  static take(warpMode: boolean): StackFrame {
    const frame = StackFrame.free.pop() ?? new StackFrame();
    frame.warpMode = warpMode;
    return frame;
  }

  giveBack(): void {
    this.renew();
    this.params = null;
    if (StackFrame.free.length < keptFrames) StackFrame.free.push(this);
  }
}

/** How far a block has come whose inputs, or which itself, had to wait. */
export interface PendingOperations {
  /** Operations before this one have answered. */
  index: number;
  values: unknown[];
}

/** One running script. */
export class Thread {
  /** Ids of the blocks that the script is in, the running one last. Null stands for an empty branch or an end. */
  readonly stack: (string | null)[] = [];
  readonly stackFrames: StackFrame[] = [];
  status: ThreadStatus = ThreadStatus.running;
  isKilled = false;
  /** The block to show as running. */
  blockGlowInFrame: string | null = null;
  pending: PendingOperations | null = null;
  /** Runs while warp mode makes the script's turn longer than that of others. */
  warpTimer: Timer | null = null;
  /** Held before a block until the next step is asked for. */
  isPausedForStep = false;
  /** May run the block it stands at, and is held again at the next. */
  pauseOnNextBlock = false;
  readonly blockContainer: Blocks;

  constructor(
    readonly topBlock: string,
    readonly target: Target,
    readonly stackClick = false,
  ) {
    this.blockContainer = target.blocks;
    this.pushStack(topBlock);
  }

  pushStack(blockId: string | null): void {
    this.stack.push(blockId);
    this.stackFrames.push(StackFrame.take(this.peekStackFrame()?.warpMode ?? false));
  }

  popStack(): string | null | undefined {
    this.stackFrames.pop()?.giveBack();
    return this.stack.pop();
  }

  peekStack(): string | null {
    return this.stack[this.stack.length - 1] ?? null;
  }

  peekStackFrame(): StackFrame | undefined {
    return this.stackFrames[this.stackFrames.length - 1];
  }

  goToNextBlock(): void {
    const id = this.peekStack();
    this.goTo(id === null ? null : this.blockContainer.getNextBlock(id));
  }

  /** Puts another block of the same body in the place of the running one. */
  goTo(blockId: string | null): void {
    this.stack[this.stack.length - 1] = blockId;
    this.peekStackFrame()?.renew();
  }

  /** Leaves the body of the nearest My Block, or ends the script. */
  stopThisScript(): void {
    let id = this.peekStack();
    while (id !== null && this.blockContainer.getBlock(id)?.opcode !== 'procedures_call') {
      this.popStack();
      id = this.peekStack();
    }
    if (this.stack.length === 0) this.finish();
    else this.goToNextBlock();
  }

  /** The value of an input of the My Block that the script is in. */
  getParam(name: string): unknown {
    for (let i = this.stackFrames.length - 1; i >= 0; i -= 1) {
      const params = this.stackFrames[i]?.params;
      if (params) return params.get(name);
    }
    return undefined;
  }

  /** Whether the running call of a My Block stands closely inside another call of the same one. */
  isRecursiveCall(proccode: string): boolean {
    return this.stack.slice(-1 - RECURSION_REACH, -1).some((id) => {
      const block = this.blockContainer.getBlock(id ?? '');
      return block?.opcode === 'procedures_call' && block.mutation?.proccode === proccode;
    });
  }

  /** Ends the script. A promise that settles later changes nothing any more. */
  finish(): void {
    while (this.stack.length > 0) this.popStack();
    this.pending = null;
    this.blockGlowInFrame = null;
    this.isPausedForStep = false;
    this.status = ThreadStatus.done;
  }
}
