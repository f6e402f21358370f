/*
 * Checks that `connectToNumber` stores a number only after its brain has connected. Fake timers
 * let the 20-second arrival limit pass without real waiting.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { outcome } from '../../../tests/clock';
import { enterPhone } from '../../../tests/hosts/entered';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

it('the number of a brain is kept when the brain is there, not when it was mistyped', async () => {
  vi.useFakeTimers();
  vi.stubEnv('VITE_PRODUCT_LINE', 'mibo');
  // The host is set up before the imports below, because `connect` and `brainInfoStore` read it
  // while loading.
  enterPhone('Android', { controller: { type: 'Mibo', serial: 4242 } });
  const { appState } = await import('../../AppInfo');
  await appState.setAppState({ targetGen: 'First' });
  const { connectToNumber } = await import('./connect');
  const { brainInfoStore } = await import('./brainInfoStore');
  // The array is filled from left to right, so `ids` is read after the attempt is over.
  expect([await outcome(connectToNumber(4224)), brainInfoStore.get().ids]).toEqual([false, []]);
  expect([await outcome(connectToNumber(4242)), brainInfoStore.get().ids]).toEqual([true, [4242]]);
});
