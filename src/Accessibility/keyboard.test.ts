/*
 * Checks in tables how a combination is matched against a key press, how it is written for people,
 * and what becomes of a press depending on where the focus is and whether something covers the
 * window. The functions get the platform and the place as arguments, so no browser events are
 * needed.
 */
import { expect, test } from 'vitest';
import { describeKeys, matches } from '../keyCombinations';
import { decide } from './reach';

/**
 * `held` lists the modifiers in one string, such as "ctrl shift". An empty `code` leaves only the
 * character to match by.
 */
const press = (key: string, held = '', code = '') => ({
  key,
  code,
  ctrlKey: held.includes('ctrl'),
  metaKey: held.includes('meta'),
  shiftKey: held.includes('shift'),
  altKey: held.includes('alt'),
});

// "ы" on the S key counts as S, but "o" there does not: the position helps only where the
// character is no Latin letter.
test.each([
  ['Mod+S', press('s', 'ctrl'), true],
  ['Mod+S', press('S', 'ctrl'), true],
  ['Mod+S', press('s'), false],
  ['Mod+S', press('S', 'ctrl shift'), false],
  ['Mod+S', press('s', 'ctrl alt'), false],
  ['Mod+S', press('s', 'meta'), false],
  ['Mod+S', press('ы', 'ctrl', 'KeyS'), true],
  // On this keyboard another letter stands in the place of S.
  ['Mod+S', press('o', 'ctrl', 'KeyS'), false],
  ['Mod+Shift+Space', press(' ', 'ctrl shift'), true],
  ['Alt+Enter', press('Enter', 'alt'), true],
  ['Mod+Plus', press('+', 'ctrl shift'), true],
  ['Mod+Plus', press('=', 'ctrl'), true],
  ['Mod+0', press('0', 'ctrl'), true],
  // French keyboards write digits only with Shift.
  ['Mod+0', press('à', 'ctrl', 'Digit0'), true],
])('%s against %o: %s', (keys, given, expected) => {
  expect(matches(given, keys, false)).toBe(expected);
  // On Apple systems Mod means Command, so exchanging Ctrl and Command must give the same result
  // for every row.
  const swapped = { ...given, ctrlKey: given.metaKey, metaKey: given.ctrlKey };
  expect(matches(swapped, keys, true)).toBe(expected);
});

test.each([
  ['Mod+Shift+S', 'Ctrl+Shift+S', '⇧⌘S'],
  ['Alt+Enter', 'Alt+Enter', '⌥↩'],
  ['Mod+Plus', 'Ctrl++', '⌘+'],
])('%s is written as %s, on Apple systems as %s', (keys, written, onApple) => {
  expect(describeKeys(keys, false)).toBe(written);
  expect(describeKeys(keys, true)).toBe(onApple);
});

test.each([
  ['window', { isInEditor: true, isCovered: false }, 'run'],
  ['window', { isInEditor: false, isCovered: true }, 'swallow'],
  ['outsideEditors', { isInEditor: true, isCovered: true }, 'leave'],
  ['outsideEditors', { isInEditor: false, isCovered: false }, 'run'],
  ['always', { isInEditor: true, isCovered: true }, 'run'],
] as const)('a shortcut that reaches "%s", at %o: %s', (reach, place, decision) => {
  expect(decide(reach, place)).toBe(decision);
});
