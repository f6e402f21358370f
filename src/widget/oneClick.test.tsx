// @vitest-environment jsdom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { countTaps, isSecondClick, useOneClick } from './oneClick';

/**
 * The handlers sit on the outer element and listen while the event is on its way down, so they can
 * stop it before the button hears it.
 */
const List = ({ choose }: { choose: () => void }) => (
  <div {...useOneClick()}>
    <button type="button" onClick={choose} />
  </div>
);

test.each([
  [100, 'not heard, however late a slow computer hands it over', 0],
  [900, 'heard', 1],
])('the second click, %i ms after a list has opened, is %s', (touchedAfter, _, times) => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  // The list takes this as the time it was shown. Clicks at 1100 and 1900 are then 100 and 900 ms
  // late, on either side of the limit of 500.
  vi.spyOn(performance, 'now').mockReturnValue(1000);
  const choose = vi.fn();
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  act(() => root.render(<List choose={choose} />));
  vi.spyOn(performance, 'now').mockReturnValue(3000);
  const second = new MouseEvent('click', { bubbles: true, detail: 2 });
  // An event's own time cannot be assigned, so a property of the same name hides it.
  Object.defineProperty(second, 'timeStamp', { value: 1000 + touchedAfter });
  act(() => place.querySelector('button')!.dispatchEvent(second));
  expect(choose).toHaveBeenCalledTimes(times);
  act(() => root.unmount());
});

test('two quick taps on one place are a double click on a tablet, and a mouse counts its clicks itself', () => {
  countTaps();
  const heard: boolean[] = [];
  const hear = () => heard.push(isSecondClick());
  window.addEventListener('click', hear);
  // The second tap comes 300 ms and 10 pixels after the first, and counts. The third is 1000 ms
  // late, the fourth 140 pixels away. The mouse clicks keep their detail of 1.
  for (const [pointerType, timeStamp, clientX] of [
    ['touch', 1000, 50],
    ['touch', 1300, 60],
    ['touch', 2300, 60],
    ['touch', 2600, 200],
    ['mouse', 4000, 50],
    ['mouse', 4300, 60],
  ] as const) {
    window.dispatchEvent(Object.assign(new Event('pointerdown'), { pointerType }));
    window.dispatchEvent(
      Object.defineProperty(new MouseEvent('click', { detail: 1, clientX }), 'timeStamp', {
        value: timeStamp,
      }),
    );
  }
  window.removeEventListener('click', hear);
  expect(heard).toEqual([false, true, false, false, false, false]);
});
