// @vitest-environment jsdom
import { expect, test } from 'vitest';
import './contextMenu';

test('a finger that chooses an entry presses nothing behind the closed menu', () => {
  document.body.innerHTML = '<div class="blocklyMenu"><div id="entry">Copy</div></div><p id="other"></p>';
  const touch = (id: string) => {
    const place = document.getElementById(id)!;
    place.dispatchEvent(new Event('touchstart', { bubbles: true }));
    // Once detached, the element's touchend no longer bubbles to the document, so only a listener
    // put on the element itself during touchstart can still catch it.
    place.remove();
    // Unless the event is cancelable, `defaultPrevented` would stay false for the menu entry too.
    const end = new Event('touchend', { bubbles: true, cancelable: true });
    place.dispatchEvent(end);
    return end.defaultPrevented;
  };
  expect([touch('entry'), touch('other')]).toEqual([true, false]);
});
