import { log } from './log';
import type { PulseRequest } from './pulse.worker';

/** Ends a wait or a repetition. */
export type Cancel = () => void;

const waiting = new Map<number, () => void>();
let lastId = 0;
/** Undefined until the first wait; null where the page has to keep time by itself. */
let worker: Worker | null | undefined;

function ring(id: number): void {
  const callback = waiting.get(id);
  waiting.delete(id);
  callback?.();
}

/** Some hosts refuse workers, at once or when the worker's file is fetched. What waits then goes on by page timers. */
function withoutWorker(reason: unknown): null {
  log.warn('No worker keeps time: a program runs slowly while its tab is hidden.', reason);
  worker = null;
  for (const id of waiting.keys()) setTimeout(ring, 0, id);
  return null;
}

function timekeeper(): Worker | null {
  if (worker !== undefined) return worker;
  if (typeof Worker === 'undefined') {
    worker = null;
    return null;
  }
  try {
    const made = new Worker(new URL('./pulse.worker.ts', import.meta.url), { type: 'module' });
    made.onmessage = ({ data }: MessageEvent<number>) => ring(data);
    made.onerror = (event) => void withoutWorker(event.message);
    worker = made;
    return made;
  } catch (error) {
    return withoutWorker(error);
  }
}

/** Calls back once after so many milliseconds, also in a hidden tab. */
export function after(ms: number, callback: () => void): Cancel {
  lastId += 1;
  const id = lastId;
  waiting.set(id, callback);
  const keeper = timekeeper();
  if (keeper) keeper.postMessage({ id, ms } satisfies PulseRequest);
  else setTimeout(ring, ms, id);
  return () => void waiting.delete(id);
}

/**
 * Calls back again and again, also after a call that failed. The next wait begins when the callback has returned: a busy
 * page gets fewer calls, never a burst of late ones.
 */
export function every(ms: number, callback: () => void): Cancel {
  let ended = false;
  let cancel: Cancel;
  const next = () => {
    if (ended) return;
    try {
      callback();
    } finally {
      if (!ended) cancel = after(ms, next);
    }
  };
  cancel = after(ms, next);
  return () => {
    ended = true;
    cancel();
  };
}
