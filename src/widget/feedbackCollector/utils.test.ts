/*
 * Checks the colour helper on six-digit, three-digit and unreadable input, and the path reader on
 * found, falsy and missing values.
 */
import { expect, test } from 'vitest';
import { get, rgba } from './utils';

test.each([
  ['#0875E2', 0.5, 'rgba(8, 117, 226, 0.5)'],
  ['0875e2', undefined, 'rgba(8, 117, 226, 1)'],
  ['0875e2', 'half', 'rgba(8, 117, 226, 1)'],
  ['#08F', 1, 'inherit'],
])('the colour %s at %s is %s', (hex, opacity, colour) => {
  expect(rgba(hex, opacity)).toBe(colour);
});

test('a path that ends in nothing gives the fallback', () => {
  const record = { a: { b: { c: 'deep' }, zero: 0 } };
  expect(get(record, 'a.b.c', '')).toBe('deep');
  // Zero counts as nothing, so the fallback replaces it although the path exists.
  expect(get(record, 'a.zero', 7)).toBe(7);
  expect(get(record, 'a.x.c', 'none')).toBe('none');
  expect(get(undefined, 'a', 'none')).toBe('none');
});
