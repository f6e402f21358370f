/*
 * Checks that a message naming each input exactly once is kept, and that other texts give way to
 * the type's name with numbered inputs.
 */
import { expect, test } from 'vitest';
import { safeMessage } from './descriptor';

test.each([
  ['drive %1 for %2', 2, 'drive %1 for %2'],
  ['for %2 drive %1', 2, 'for %2 drive %1'],
  ['50% of %1', 1, '50% of %1'],
  ['drive %1', 2, 'drive %1 %2'],
  ['drive %1 for %2 %3', 2, 'drive %1 %2'],
  ['drive %1 and %1', 2, 'drive %1 %2'],
  [undefined, 1, 'drive %1'],
  ['', 0, ''],
])('the text %j with %i inputs makes %j', (message, count, shown) => {
  expect(safeMessage('drive', message, count)).toBe(shown);
});
