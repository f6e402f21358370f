/**
 * The test's clock, in place of the computer's: `vi.useFakeTimers()`. The program, its robots and their links, and Python's `sleep`
 * all live by it, and it stands until the test turns it.
 */
import { vi } from 'vitest';

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Goes from timer to timer until the promise settles, at most for ten minutes, and answers or fails as it does. */
export async function outcome<T>(promise: Promise<T>): Promise<T> {
  let isSettled = false;
  const done = () => {
    isSettled = true;
  };
  promise.then(done, done);
  for (let second = 0; second < 600; second++) {
    // What the program loads takes none of its time.
    await vi.dynamicImportSettled();
    for (const end = Date.now() + 1000; Date.now() < end; await vi.advanceTimersToNextTimerAsync()) {
      await new Promise(setImmediate);
      if (isSettled) return promise;
    }
  }
  throw new Error('this wait has no end');
}
