// @vitest-environment jsdom
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadPageAgainPort } from '../controls/missingFiles';
import { loadOnce, MissingFileError } from '../lateFiles';
import { late } from './late';
import { PanelGuard } from './PanelGuard';

let root: Root;
let place: HTMLElement;
beforeEach(() => {
  // No test here moves the clock on, so a part that came only after a timer would never be drawn.
  vi.useFakeTimers();
  place = document.createElement('main');
  root = createRoot(place);
});
afterEach(() => {
  root.unmount();
  vi.useRealTimers();
});

/** Lets everything happen that waits for no timer. */
const settle = async () => {
  for (let turn = 0; turn < 20; turn++) await new Promise((resolve) => setImmediate(resolve));
};
const panel = async () => () => <p>here</p>;
const draw = (load: typeof panel) => {
  // A new component type for each draw, so React mounts the part afresh instead of updating the
  // one before.
  const Part = late(load);
  root.render(
    <PanelGuard>
      <Part />
    </PanelGuard>,
  );
};

test('a part is drawn as soon as it has come, without a further wait', async () => {
  draw(() => panel());
  await settle();
  expect(place.textContent).toBe('here');
});

test('a part that is there already leaves its place empty for no moment', async () => {
  await loadOnce(panel)();
  const seen: string[] = [];
  // The text is read whenever the direct children have changed, so a waiting text drawn first
  // would be one more entry.
  new MutationObserver(() => seen.push(place.textContent ?? '')).observe(place, { childList: true });
  draw(panel);
  await settle();
  expect(seen).toEqual(['here']);
});

test('a part that is missing is offered again, one that is broken with a new page', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The loader reads this anew at each call, so clearing it lets the next attempt succeed.
  let cause: Error | undefined = new MissingFileError('panel.js');
  draw(async () => {
    if (cause) throw cause;
    return panel();
  });
  await settle();
  expect(place.textContent).toContain('could not be loaded');
  cause = undefined;
  place.querySelector('button')?.click();
  await settle();
  expect(place.textContent).toBe('here');

  // This unmounts the guard too. Otherwise the second draw would update the same guard, with
  // whatever state the first failure left in it.
  root.render(null);
  cause = new SyntaxError('in panel.js');
  draw(async () => {
    throw cause;
  });
  await settle();
  const loadPageAgain = vi.fn(async () => {});
  loadPageAgainPort.connect(loadPageAgain);
  place.querySelector('button')?.click();
  // Nothing is awaited after the press, so the click itself must call the port.
  expect(loadPageAgain).toHaveBeenCalledOnce();
});
