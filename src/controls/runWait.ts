import { createStore } from '../store';
import type { TextKey } from '../textKeys';

/** What a run that has been asked for still waits for, as the key of a text for people. */
export const runWaitStore = createStore<{ messageKey?: TextKey }>({});

/** Says what the run waits for until the wait ends, or Stop is pressed. */
export async function whileWaitingFor<Result>(
  messageKey: TextKey,
  wait: Promise<Result>,
  signal: AbortSignal,
): Promise<Result> {
  const hide = () => runWaitStore.set({ messageKey: undefined });
  if (!signal.aborted) runWaitStore.set({ messageKey });
  signal.addEventListener('abort', hide);
  try {
    return await wait;
  } finally {
    signal.removeEventListener('abort', hide);
    // After Stop, the words on the screen may be those of the next run.
    if (!signal.aborted) hide();
  }
}
