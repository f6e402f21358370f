/**
 * The test's clock, in place of the computer's: `vi.useFakeTimers()`. The program, its robots and their links, and Python's `sleep`
 * all live by it, and it stands until the test turns it.
 */
import { vi } from 'vitest';

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Goes from timer to timer until that is so, at most for ten minutes. */
export async function until(isSo: () => boolean): Promise<void> {
  for (let second = 0; second < 600; second++) {
    // What the program loads takes none of its time.
    await vi.dynamicImportSettled();
    for (const end = Date.now() + 1000; Date.now() < end; await vi.advanceTimersToNextTimerAsync()) {
      await new Promise(setImmediate);
      if (isSo()) return;
    }
  }
  throw new Error('this wait has no end');
}

/** Answers or fails as the promise does. */
export async function outcome<T>(promise: Promise<T>): Promise<T> {
  let isSettled = false;
  const done = () => {
    isSettled = true;
  };
  promise.then(done, done);
  await until(() => isSettled);
  return promise;
}
