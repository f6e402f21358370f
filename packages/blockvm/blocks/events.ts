import type { BlockUtility } from '../engine/block-utility';
import { type Thread, ThreadStatus } from '../engine/thread';
import type { BlockArgs, BlockPackage, HatInfo, Primitive, VariableRef } from '../engine/types';

const WHEN_RECEIVED = 'event_whenbroadcastreceived';

/** Starts the scripts that wait for a message. One that runs already begins anew. */
function broadcast({ BROADCAST_OPTION: option }: BlockArgs, util: BlockUtility): Thread[] {
  const { id, name } =
    typeof option === 'object' ? (option as VariableRef) : { id: undefined, name: String(option) };
  const message = util.target.lookupBroadcastMsg(id, name);
  return message ? util.startHats(WHEN_RECEIVED, { BROADCAST_OPTION: message.name }) : [];
}

/** Comes back until each script that the message started has ended. */
function broadcastAndWait(args: BlockArgs, util: BlockUtility): void {
  const { stackFrame } = util;
  stackFrame.startedThreads ??= broadcast(args, util);
  const started = stackFrame.startedThreads as Thread[];
  if (started.some((thread) => thread.status !== ThreadStatus.done)) util.yield();
}

/** Messages between the scripts of a program. */
export class BlockVMEventBlocks implements BlockPackage {
  getPrimitives(): Record<string, Primitive> {
    return {
      event_broadcast: (args, util) => void broadcast(args, util),
      event_broadcastandwait: broadcastAndWait,
    };
  }

  getHats(): Record<string, HatInfo> {
    return { [WHEN_RECEIVED]: { restartExistingThreads: true } };
  }
}
