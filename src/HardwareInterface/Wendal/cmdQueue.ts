/** The commands that wait for the arm. One is on the wire at a time, until its reply, its time limit or a clearing. */
import { ArmNotConnectedError, ArmTimeoutError } from './errors';

export interface Reply {
  payload: Uint8Array;
}

interface Command {
  commandId: number;
  /** A reply names it, so that one that comes late is not taken for the next command's. */
  crc: number;
  timeoutMs: number;
  send(): void;
}

interface Pending extends Command {
  resolve(reply: Reply): void;
  reject(error: Error): void;
}

let waiting: Pending[] = [];
let active: Pending | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

function runNext(): void {
  clearTimeout(timer);
  active = waiting.shift();
  if (!active) return;
  timer = setTimeout(() => CommandQueue.settle(new ArmTimeoutError()), active.timeoutMs);
  active.send();
}

export const CommandQueue = {
  get active(): Pick<Command, 'commandId' | 'crc'> | undefined {
    return active;
  },

  add: (command: Command): Promise<Reply> =>
    new Promise((resolve, reject) => {
      waiting.push({ ...command, resolve, reject });
      if (!active) runNext();
    }),

  /** Ends the active command, and sends the next. */
  settle(outcome: Reply | Error): void {
    if (outcome instanceof Error) active?.reject(outcome);
    else active?.resolve(outcome);
    runNext();
  },

  /** Every command fails with the reason, the active one too. */
  clear(reason: Error = new ArmNotConnectedError()): void {
    for (const command of waiting) command.reject(reason);
    waiting = [];
    CommandQueue.settle(reason);
  },
};
