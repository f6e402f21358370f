import { expect, test, vi } from 'vitest';
import { getInterface, isInterfaceLoaded, on } from './HWInterface';

test('a failed load can be tried again, and then ten callers share one object', async () => {
  const loaded = vi.fn();
  on('interfaceLoaded', loaded);
  vi.doMock('./PelloDibbit/PelloDibbitWebBLE', () => {
    throw new Error('offline');
  });
  expect(await getInterface()).toBeUndefined();
  expect([isInterfaceLoaded(), loaded.mock.calls.length]).toEqual([false, 0]);

  vi.doUnmock('./PelloDibbit/PelloDibbitWebBLE');
  const found = await Promise.all(Array.from({ length: 10 }, () => getInterface()));
  expect(new Set(found).size).toBe(1);
  expect([Boolean(found[0]), isInterfaceLoaded(), loaded.mock.calls.length]).toEqual([true, true, 1]);
});
