/*
 * Checks that finishedNumber accepts words and complete numbers but refuses numbers broken off
 * midway.
 */
import { expect, test } from 'vitest';
import { finishedNumber } from './textChecks';

test.each([
  ['score', true],
  ['The end.', true],
  ['1.5', true],
  ['1e', false],
  ['-3.', false],
])('%s is finished: %s', (text, isFinished) => {
  expect(finishedNumber(text) === null).toBe(isFinished);
});
