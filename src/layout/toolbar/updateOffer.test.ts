/*
 * Walks one check from createUpdateOffer through a busy device, a free one, a lost connection and
 * a new one. The plain state object stands behind both callbacks, and the shared dialog store
 * shows whether a question came up. The expectations build on one another, because the check
 * remembers what it has offered.
 */
import { expect, test } from 'vitest';
import { MODALCONTROL } from '../../controls/dialogs';
import { newcomerStore } from './newcomer';
import { createUpdateOffer } from './updateOffer';

// As long as isNew is true, the check finds nothing to offer.
newcomerStore.set({ isNew: false });

const dialog = () => MODALCONTROL.store.get().dialog;
const settled = () => new Promise((resolve) => setTimeout(resolve, 20));

test('an update is offered once for each connection, and not while something runs', async () => {
  const state = { isConnected: true, isBusy: true };
  const look = createUpdateOffer(
    [{ question: 'robot.updateQuestion', isDue: () => state.isConnected, start: () => {} }],
    () => state.isConnected,
    () => state.isBusy,
  );
  const isOffered = async (change: Partial<typeof state>) => {
    Object.assign(state, change);
    look();
    look();
    await settled();
    const shown = dialog();
    if (shown) MODALCONTROL.close(shown.id);
    await settled();
    return !!shown;
  };
  expect(await isOffered({})).toBe(false);
  expect(await isOffered({ isBusy: false })).toBe(true);
  expect(await isOffered({})).toBe(false);
  expect(await isOffered({ isConnected: false })).toBe(false);
  expect(await isOffered({ isConnected: true })).toBe(true);
});
