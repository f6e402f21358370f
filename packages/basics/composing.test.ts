// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { startComposing } from './composing';

// Its listener captures on the window, so it runs ahead of the body's `onkeydown` and can stop a
// key before that handler hears it.
startComposing();

test.each([
  ['Enter, which takes the word', false, { key: 'Enter', keyCode: 229, isComposing: true }],
  ['Escape, which gives it up', false, { key: 'Escape', keyCode: 229, isComposing: true }],
  ['the same Enter in Safari', false, { key: 'Enter', keyCode: 229 }],
  ['the next Enter', true, { key: 'Enter', keyCode: 13 }],
  // Editors make room for the word that it begins.
  ['the first letter', true, { key: 'n', keyCode: 229 }],
])('of %s the program hears: %s', (_, isHeard, init) => {
  // Without `cancelable`, `defaultPrevented` would stay false whatever a listener did, and the
  // check at the end would prove nothing.
  const pressed = new KeyboardEvent('keydown', { ...init, bubbles: true, cancelable: true });
  let heard = false;
  document.body.onkeydown = () => {
    heard = true;
  };
  document.body.dispatchEvent(pressed);
  expect([heard, pressed.defaultPrevented]).toEqual([isHeard, false]);
});
