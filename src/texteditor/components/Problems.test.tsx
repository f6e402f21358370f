// @vitest-environment jsdom
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { consoleDockStore, showConsole } from '../../controls/console';
import { beginTry } from '../../controls/told';
import type { Finding } from '../../ErrorProcessor/Finding';
import { moveProblems, updateProblems } from '../problems';
import { Problems } from './Problems';

// One mounted panel goes through the whole story, so each expectation depends on the steps before
// it: which messages have been closed, and whether the console is open. A new step in the middle
// can change what later ones see.
test('of console and list one is open, and who has closed it is not shown the same mistake again', async () => {
  const place = document.createElement('main');
  const root = createRoot(place);
  flushSync(() => root.render(<Problems fileName="main.py" onChoose={() => {}} />));
  const settle = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    // React renders in such turns, which on a busy computer come after the timer.
    for (let turn = 0; turn < 3; turn++) await new Promise((resolve) => setImmediate(resolve));
  };
  await settle();
  // The pair reads [list is open, console is open]. `.UIContent` exists only while the panel is
  // unfolded, so its presence is enough to tell.
  const isOpen = () => [!!place.querySelector('.UIContent'), consoleDockStore.get().isOpen];
  // Each run empties the list before it reports, yet "no colon" stays closed when it comes twice
  // in a row. Only a run that ends without findings, as `run()` does, makes the same message open
  // the list again.
  const run = (...findings: Finding[]) => {
    beginTry();
    updateProblems([]);
    if (findings.length > 0) updateProblems(findings);
  };
  const find = async (message: string) => {
    run({ line: 1, column: 1, type: 'error', message });
    await settle();
    return isOpen();
  };
  // The button toggles, so this closes the list only if it is open at that moment; on a closed one
  // it would open it.
  const close = async () => {
    place.querySelector<HTMLElement>('.UITabs_toggle')?.click();
    await settle();
  };

  expect(await find('no colon')).toEqual([true, false]);
  await close();
  expect(await find('no colon')).toEqual([false, false]);
  expect(await find('no colon')).toEqual([false, false]);
  // It was mended, and made again.
  run();
  expect(await find('no colon')).toEqual([true, false]);
  await close();
  expect(await find('no bracket')).toEqual([true, false]);

  // Output in the console folds the list, and the next new mistake does not unfold it while the
  // console is open.
  showConsole(['too long']);
  await settle();
  expect(isOpen()).toEqual([false, true]);
  expect(await find('no quote')).toEqual([false, true]);
  consoleDockStore.set({ isOpen: false });
  showConsole(['too long']);
  await settle();
  expect(isOpen()).toEqual([false, false]);
  expect(await find('no name')).toEqual([true, false]);

  // Who mends it still reads what it was, and no longer hears that it is there.
  const badge = () => place.querySelector('.problem_badge')?.textContent;
  expect(badge()).toBe('1');
  // The badge goes while the message stays in the list; with the text empty again the badge comes
  // back.
  moveProblems('name = 1', () => false);
  await settle();
  expect([badge(), place.querySelector('.problem_list')?.textContent]).toEqual([undefined, 'no name']);
  moveProblems('', () => false);
  await settle();
  expect(badge()).toBe('1');
  root.unmount();
});
