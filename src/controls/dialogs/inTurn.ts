import { getLogger } from '../../logger';
import { MODALCONTROL } from './index';

const log = getLogger('inTurn');

/** Settles once no dialog is shown. */
async function whenNoDialog(): Promise<void> {
  const { store } = MODALCONTROL;
  while (store.get().dialog) {
    await new Promise<void>((resolve) => {
      const stop = store.subscribe(() => {
        if (store.get().dialog) return;
        stop();
        // The dialog's own answer may open the next one.
        setTimeout(resolve);
      });
    });
  }
}

let last: Promise<void> = Promise.resolve();

/**
 * What the program says by itself comes one after the other, and never pushes aside what somebody is answering. `say` may
 * settle at once when it shows a dialog of MODALCONTROL; anything else it has to wait for until that has left the screen.
 */
export function inTurn(say: () => unknown): Promise<void> {
  last = last
    .then(whenNoDialog)
    .then(say)
    .then(
      () => {},
      (error) => log.error('not said:', error),
    );
  return last;
}
