import type { BlockUtility } from '../engine/block-utility';
import type { BlockArgs, BlockPackage, MutationRecord, Primitive } from '../engine/types';
import { Cast } from '../util/cast';

/**
 * A My Block that calls itself without an end must not fill the page's memory: this deep, each further call takes a step
 * of its own. Recursion that comes to an end is hardly ever so deep, and runs at full speed.
 */
const DEEP_STACK = 10_000;

/** Enters the body of a My Block with the values of its inputs. An empty slot takes the input's default. */
function call(args: BlockArgs, util: BlockUtility): void {
  const { thread } = util;
  const { blockContainer: blocks } = thread;
  const { proccode = '', warp } = args.mutation as MutationRecord;
  const definition = blocks.getProcedureDefinition(proccode);
  const params = blocks.getProcedureParamNamesIdsAndDefaults(proccode);
  if (!definition || !params) return;
  const isWarp = warp === true || !!thread.peekStackFrame()?.warpMode;
  // A sprite that moves by recursion is to be seen on its way, like one that moves in a loop.
  const isShown = !isWarp && !thread.target.isStage && util.runtime.redrawRequested;
  const pauses = thread.stack.length > DEEP_STACK || (isShown && thread.isRecursiveCall(proccode));
  if (pauses && !util.stackFrame.hasPaused) {
    util.stackFrame.hasPaused = true;
    util.yield();
    return;
  }
  const [names, ids, defaults] = params;
  thread.pushStack(blocks.getNextBlock(definition));
  const body = thread.peekStackFrame();
  if (!body) return;
  body.warpMode = isWarp;
  body.params = new Map(names.map((name, i) => [name, args[ids[i] ?? ''] ?? defaults[i]]));
}

/** My Blocks: the blocks that people define themselves. */
export class BlockVMProcedureBlocks implements BlockPackage {
  getPrimitives(): Record<string, Primitive> {
    return {
      procedures_definition: () => {},
      procedures_call: call,
      argument_reporter_string_number: (args, util) => util.thread.getParam(String(args.VALUE)) ?? 0,
      argument_reporter_boolean: (args, util) => Cast.toBoolean(util.thread.getParam(String(args.VALUE))),
    };
  }
}
