/** What the robots' interfaces share. */
import { getLogger } from '../logger';
import type { Native } from './sandbox';

const log = getLogger('Pelmora interpreter');

/** The program waits for the move only when it asks to. A move that nobody waits for can still fail. */
export function waitIf(wait: unknown, move: Promise<void>): Promise<void> | undefined {
  if (wait) return move;
  move.catch((error: unknown) => log.warn('a move failed', error));
  return undefined;
}

/** The same functions, each with a line in the named log. */
export const logged =
  (logName: string) =>
  (natives: Record<string, Native>): Record<string, Native> => {
    const calls = getLogger(logName);
    const withLine =
      (name: string, native: Native): Native =>
      (...values) => {
        calls.debug(name, ...values.slice(0, native.length));
        return native(...values);
      };
    return Object.fromEntries(
      Object.entries(natives).map(([name, native]) => [name, withLine(name, native)]),
    );
  };
