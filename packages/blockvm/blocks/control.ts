/*
 * Maps the opcodes for loops, decisions, waits, stopping and clones to functions that the engine
 * calls with a block's arguments. A loop makes at most one pass per call: it starts its body as
 * branch 1 with `true`, and the engine calls the block again afterwards. Most loops go through
 * `hasWaited` first, which yields until a timer in the stack frame is up.
 */
import type { BlockUtility } from '../engine/block-utility';
import { ELSE_BRANCH } from '../engine/branches';
import type { Runtime } from '../engine/runtime';
import type { BlockArgs, BlockPackage, Primitive, VariableRef } from '../engine/types';
import { spriteOf } from '../sprites/sprite-of';
import { Cast } from '../util/cast';

/** Milliseconds between two passes of a loop: the page and the other scripts get their turn. */
const LOOP_PAUSE = 5;

/** True once the time is up; until then the block comes back in the next step. */
function hasWaited(util: BlockUtility, ms: number): boolean {
  // The first call only starts the timer and yields, so even a wait of 0 seconds gives up one
  // turn.
  if (util.stackTimerNeedsInit()) util.startStackTimer(ms);
  else if (util.stackTimerFinished()) {
    // The frame outlives a pass of a loop, so the timer is cleared for the next pass to start its
    // own.
    util.stackFrame.timer = undefined;
    return true;
  }
  util.runtime.requestRedraw();
  util.yield();
  return false;
}

function loopWhile(goesOn: boolean, util: BlockUtility): void {
  if (goesOn && hasWaited(util, LOOP_PAUSE)) util.startBranch(1, true);
}

function repeat(args: BlockArgs, util: BlockUtility): void {
  const { stackFrame } = util;
  // Set on the first call only; later calls find the count, even when it is 0. 2.5 becomes 3
  // passes.
  stackFrame.loopCounter ??= Math.round(Cast.toNumber(args.TIMES));
  if (!hasWaited(util, LOOP_PAUSE)) return;
  // With 2 the counter goes 2, 1, 0 and starts the body twice. The third time it reaches -1 and
  // the block ends, so a pause also follows the last pass.
  const passes = (stackFrame.loopCounter as number) - 1;
  stackFrame.loopCounter = passes;
  if (passes >= 0) util.startBranch(1, true);
}

/** Counts by itself, so a body that changes the variable does not change the number of passes. */
function forEach(args: BlockArgs, util: BlockUtility): void {
  const { id, name } = args.VARIABLE as VariableRef;
  const variable = util.target.lookupOrCreateVariable(id, name);
  const { stackFrame } = util;
  const index = (stackFrame.index as number | undefined) ?? 0;
  if (!(index < Number(args.VALUE))) return;
  stackFrame.index = index + 1;
  variable.value = index + 1;
  util.startBranch(1, true);
}

function ifElseIfElse(args: BlockArgs, util: BlockUtility): void {
  const count = Cast.toNumber(args.branchCount);
  let branch = 1;
  // The first true condition wins, even if later ones hold too. With two conditions, both false,
  // `branch` ends at 3, which is past `count` and means the else branch.
  while (branch <= count && !Cast.toBoolean(args[`CONDITION${branch}`])) branch += 1;
  util.startBranch(branch <= count ? branch : ELSE_BRANCH);
}

function stop(args: BlockArgs, util: BlockUtility): void {
  if (args.STOP_OPTION === 'all') util.stopAll();
  else if (args.STOP_OPTION === 'this script') util.stopThisScript();
  else if (/^other scripts in (sprite|stage)$/.test(String(args.STOP_OPTION))) util.stopOtherTargetThreads();
}

function createClone({ CLONE_OPTION }: BlockArgs, util: BlockUtility): void {
  const name = Cast.toString(CLONE_OPTION);
  const original = name === '_myself_' ? spriteOf(util.target) : util.runtime.getSpriteTargetByName(name);
  const clone = original?.makeClone();
  // Without such a sprite, or when no clone is made, the block does nothing.
  if (!original || !clone) return;
  util.runtime.addTarget(clone);
  clone.goBehindOther(original);
}

/** Loops, decisions, waits and stopping. What a running loop remembers lives in its stack frame. */
export class BlockVMControlBlocks implements BlockPackage {
  /**
   * One count for all scripts that use this instance.
   */
  private counter = 0;

  constructor(runtime: Runtime) {
    runtime.on('RUNTIME_DISPOSED', () => {
      this.counter = 0;
    });
  }

  getPrimitives(): Record<string, Primitive> {
    return {
      control_repeat: repeat,
      control_repeat_until: (args, util) => loopWhile(!Cast.toBoolean(args.CONDITION), util),
      control_while: (args, util) => loopWhile(Cast.toBoolean(args.CONDITION), util),
      control_for_each: forEach,
      control_forever: (_, util) => loopWhile(true, util),
      control_wait: (args, util) => void hasWaited(util, Cast.toNumber(args.DURATION) * 1000),
      // Needs no timer: the condition alone decides on each call whether to yield again.
      control_wait_until: (args, util) => {
        if (!Cast.toBoolean(args.CONDITION)) util.yield();
      },
      control_if: (args, util) => {
        if (Cast.toBoolean(args.CONDITION)) util.startBranch(1);
      },
      control_if_else: (args, util) => util.startBranch(Cast.toBoolean(args.CONDITION) ? 1 : 2),
      control_if_elseif_else: ifElseIfElse,
      control_stop: stop,
      control_create_clone_of: createClone,
      control_delete_this_clone: (_, { target, runtime }) => {
        // An original stays; only clones can be removed this way.
        if (!target.isOriginal) runtime.disposeTarget(target);
      },
      control_all_at_once: (_, util) => util.startBranch(1),
      control_get_counter: () => this.counter,
      control_incr_counter: () => {
        this.counter += 1;
      },
      control_clear_counter: () => {
        this.counter = 0;
      },
    };
  }
}
