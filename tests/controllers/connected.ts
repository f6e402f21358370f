/** For unit tests: a desk under a fake clock, with the program's own files to fetch. */
import { readFileSync } from 'node:fs';
import { vi } from 'vitest';
import { type DeskOptions, installDesk } from '.';

async function ownFile(path: RequestInfo | URL): Promise<Response> {
  return new Response(readFileSync(new URL(`../../webapp/public/${path}`, import.meta.url)));
}

export function setUpDesk(options?: DeskOptions) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  vi.clearAllTimers();
  vi.stubGlobal('navigator', { userAgent: options?.desktop ? 'Electron' : '' });
  vi.stubGlobal('fetch', ownFile);
  vi.stubGlobal('desktopAPI', undefined);
  return installDesk(globalThis, options);
}

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** What the program loads comes in real time, whatever the clock says. */
const longestLoad = 20_000;

/** Goes from timer to timer until the promise settles, at most for ten minutes, and answers or fails as it does. */
export async function outcome<T>(promise: Promise<T>): Promise<T> {
  let isSettled = false;
  const done = () => {
    isSettled = true;
  };
  promise.then(done, done);
  const began = performance.now();
  for (const end = Date.now() + 600_000; ; await vi.advanceTimersToNextTimerAsync()) {
    await new Promise(setImmediate);
    if (isSettled) return promise;
    if (Date.now() > end && performance.now() > began + longestLoad) throw new Error('this wait has no end');
  }
}
