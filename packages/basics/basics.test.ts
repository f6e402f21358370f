/*
 * Checks under a fake clock that `within` and `failAfter` settle as their work does or give up at
 * the limit, and that no timer stays when the work ends first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { failAfter, waitms, within } from '.';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('work that ends in time leaves no timer behind', async () => {
  expect(await within(1000, Promise.resolve('done'), () => 'late')).toBe('done');
  const refused = failAfter(1000, Promise.reject(new Error('refused')), () => new Error('late'));
  await expect(refused).rejects.toThrow('refused');
  expect(vi.getTimerCount()).toBe(0);
});

test('work that takes too long is given up at the limit', async () => {
  // One millisecond past the limit, so at 1000 this work is still pending and both give up.
  const slow = waitms(1001).then(() => 'done');
  const ends = Promise.allSettled([
    within(1000, slow, () => 'late'),
    failAfter(1000, slow, () => new Error('late')),
  ]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await ends).toMatchObject([{ value: 'late' }, { reason: new Error('late') }]);
});
