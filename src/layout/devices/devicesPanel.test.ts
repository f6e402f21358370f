// @vitest-environment jsdom
import { loadWizard, RCSettings } from '@pelmora/robot-config';
import { act, createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { emptyRobot, lineTypes } from '../../../tests/robots/configured';
import { i18n } from '../../i18n';

// React's act expects this flag and warns without it.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
const page = document.body.appendChild(document.createElement('div'));
/**
 * Does nothing until show has drawn something, so the cleanup also works after a test that failed
 * earlier.
 */
let unmount = () => {};
afterEach(() => act(unmount));

async function show() {
  const [root, Wizard] = [createRoot(page), await loadWizard()];
  act(() => root.render(createElement(Wizard)));
  unmount = () => root.unmount();
}

const all = (selector: string) => [...page.querySelectorAll<HTMLElement>(selector)];
const click = (element: HTMLElement | undefined) => act(() => element?.click());

/**
 * The keys are paths from the project's root. They are cut to the form that the images have in
 * src: "/webapp/public/static/…" becomes "./static/…".
 */
const icons = Object.keys(import.meta.glob('/webapp/public/static/robot_config/*/*.svg')).map((path) =>
  path.replace('/webapp/public', '.'),
);

test.each(['Kelda', 'Torra', 'Mibo', 'Pello'] as const)(
  'every step of every %s device has its texts and icons',
  async (line) => {
    // Gathers the gaps of the whole walk, each once, so a failure names all of them and not just
    // the first.
    const missing = new Set<string>();
    RCSettings.i18n = {
      ...i18n,
      // An unknown key is noted and serves as its own text, so the walk goes on.
      t(key, params) {
        if (i18n.exists(key)) return i18n.t(key, params);
        missing.add(key);
        return key;
      },
    };
    const look = () => {
      for (const source of all('img').map((icon) => icon.getAttribute('src') ?? '')) {
        if (!icons.includes(source)) missing.add(source);
      }
    };
    await emptyRobot(line);
    // Blocks projects are not offered all of them.
    RCSettings.TARGET_MODE = 'Text';
    await show();
    // Each turn adds one device: it opens the choice, takes the tile at this index, looks at the
    // card and at each of its tabs, and presses the first footer button, because the next turn
    // starts at the add button again.
    for (const index of lineTypes().keys()) {
      click(all('.rc_add')[0]);
      click(all('.rc_tile')[index]);
      expect(all('.rc_open_head')).toHaveLength(1);
      look();
      for (const tab of all('.rc_open > .rc_tabs button')) {
        click(tab);
        look();
      }
      click(all('footer button')[0]);
    }
    expect([...missing]).toEqual([]);
  },
);

test('an open card follows a change of language', async () => {
  let language = 'en';
  let redraw = () => {};
  RCSettings.i18n = {
    t: (key) => `${language} ${key}`,
    // Keeps the callback that the wizard registers, whatever the event is called, so the test can
    // fire it by hand.
    on(_, callback) {
      redraw = callback;
    },
    off() {},
  };
  await emptyRobot('Pello');
  await show();
  click(all('.rc_add')[0]);
  click(all('.rc_tile')[0]);
  // Changing the variable draws nothing by itself; the new prefix shows only once the kept
  // callback has run.
  language = 'de';
  act(() => redraw());
  expect(page.textContent).toContain('de Left Motor');
});
