// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { followTyping, inTurn } from './inTurn';

test('who types is asked in the next pause', async () => {
  vi.useFakeTimers();
  followTyping();
  const ask = vi.fn();
  dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }));
  void inTurn(ask);
  await vi.advanceTimersByTimeAsync(2000);
  // The second key, at 2000 ms, starts the pause anew: at 4000 ms nothing has been asked, and by
  // 5000 ms, three seconds after that key, ask has run once.
  dispatchEvent(new KeyboardEvent('keydown', { key: 'b' }));
  await vi.advanceTimersByTimeAsync(2000);
  expect(ask).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(ask).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
