/*
 * Pins down how `Cast` reads mixed values as numbers, truth, order, whole numbers and list
 * positions.
 */
import { expect, it } from 'vitest';
import { Cast } from './cast';

// `Number` takes no sign before hexadecimal digits, so "-0x1A" is not a number and counts as 0.
it.each([
  ['', 0],
  [' 7 ', 7],
  ['0x1A', 26],
  ['-0x1A', 0],
  ['1e3', 1000],
  ['.5', 0.5],
  ['1,000', 0],
  ['12abc', 0],
  ['Infinity', Infinity],
  ['infinity', 0],
  [Number.NaN, 0],
  [true, 1],
  [undefined, 0],
])('reads %j as the number %s', (value, number) => {
  expect(Cast.toNumber(value)).toBe(number);
});

it.each([
  [['', '0', 'false', 'FALSE', 0, Number.NaN, undefined, false], false],
  [['0.0', 'no', ' ', 'false ', -3, true, []], true],
])('takes each of %j as %s', (values, truth) => {
  expect(values.map(Cast.toBoolean)).toEqual(values.map(() => truth));
});

// "9a" is no number, so "10" is compared with it as text and comes first. Blank text is not 0 here
// either.
it.each([
  ['abc', 'ABC', 0],
  ['10', '9', 1],
  ['10', '9a', -1],
  ['', 0, -1],
  [0, '', 1],
  [' ', 0, -1],
  [true, 1, 0],
  [true, 'TRUE', 0],
  [Infinity, 'Infinity', 0],
  [undefined, 'undefined', 0],
  ['apple', 'Banana', -1],
])('compares %j with %j', (first, second, order) => {
  // Numbers compare by their difference, so only the sign is fixed.
  expect(Math.sign(Cast.compare(first, second))).toBe(order);
});

// 1e21 fails because it is written "1e+21", of which `parseInt` reads just 1.
it.each([
  [[3, Number.NaN, true, '1e5', 'abc', ''], true],
  [[3.5, 1e21, Infinity, '3.0', undefined, []], false],
])('knows whether %j are whole: %s', (values, whole) => {
  expect(values.map(Cast.isInt)).toEqual(values.map(() => whole));
});

it('finds positions in a list', () => {
  const inThree = (index: unknown, acceptAll = false) => Cast.toListIndex(index, 3, acceptAll);
  expect([2.9, '2.9', 'last'].map((index) => inThree(index))).toEqual([2, 2, 3]);
  // -0.5 is rounded down to -1, and the words count only in lower case.
  for (const index of [0, 4, -0.5, Infinity, 'ALL', 'Last', 'all'])
    expect(inThree(index)).toBe(Cast.LIST_INVALID);
  expect(inThree('all', true)).toBe(Cast.LIST_ALL);
  expect([1, 2, 3]).toContain(inThree('random'));
  expect(Cast.toListIndex('random', 0, false)).toBe(Cast.LIST_INVALID);
});
