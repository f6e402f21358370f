import { waitms } from '@pelmora/basics';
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

/** Who types without so many milliseconds between two keys would answer with the next one. */
const pause = 2500;
let lastKey = Number.NEGATIVE_INFINITY;

/** Called once, before anything else hears the keys. A key that presses a button is no typing. */
export const followTyping = (): void =>
  addEventListener(
    'keydown',
    ({ target }) => {
      if (!(target instanceof HTMLButtonElement)) lastKey = performance.now();
    },
    true,
  );

async function whenFree(): Promise<void> {
  for (;;) {
    await whenNoDialog();
    const rest = lastKey + pause - performance.now();
    if (rest <= 0) return;
    await waitms(rest);
  }
}

let last: Promise<void> = Promise.resolve();

/**
 * What the program asks by itself comes one after the other, in a pause of whoever types, and never pushes aside what somebody is
 * answering. What needs no answer is said aside. `say` may
 * settle at once when it shows a dialog of MODALCONTROL; anything else it has to wait for until that has left the screen.
 */
export function inTurn(say: () => unknown): Promise<void> {
  last = last
    .then(whenFree)
    .then(say)
    .then(
      () => {},
      (error) => log.error('not said:', error),
    );
  return last;
}
