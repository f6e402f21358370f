import { waitms } from './helpers';
import { loadOnce } from './lateFiles';
import type { Load } from './lines/types';
import { getLogger } from './logger';

const log = getLogger('loadAhead');

/** The first screen is drawn and its first questions are answered by then, in milliseconds. */
const quietStart = 1000;

export const idle = () =>
  new Promise<void>((resolve) => {
    if ('requestIdleCallback' in globalThis) requestIdleCallback(() => resolve());
    else setTimeout(resolve, 200);
  });

/**
 * Fetches parts that the first screen does not need, one after the other while nobody waits for them: when the network goes
 * away later, as it does in classrooms, the program goes on working. A part that fails is fetched again when it is needed.
 */
export async function loadAhead(parts: Load<unknown>[]): Promise<void> {
  await waitms(quietStart);
  for (const load of parts) {
    await idle();
    try {
      await loadOnce(load)();
    } catch (error) {
      log.info('a part cannot be loaded before it is needed', error);
    }
  }
}
