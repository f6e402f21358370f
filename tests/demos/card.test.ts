// @vitest-environment jsdom
/** On a small screen the robot's card lies folded on the program, until there is something to see or to do on it. */
import { beforeAll, expect, test, vi } from 'vitest';
import { GlobalEventSystem } from '../../src/GlobalEventSystem';
import { createStore } from '../../src/store';
import { pass } from '../clock';
import { installDemoRobot } from '../robots/bluetooth';
import { showSmallRobot } from './smallRobot';
import { say, sayLacking } from './texts';

/**
 * `vi.mock` is moved above the imports, but its factory runs when the mocked module is first
 * loaded. That has to be after this line, or `run` would not be initialised yet.
 */
const run = createStore({ phase: 'idle' });
vi.mock('../../src/layout/toolbar/runs', () => ({ runControl: { store: run } }));

beforeAll(() => void vi.useFakeTimers());

test('while a program waits for a press its card is open, with the button to press', async () => {
  // Every media query matches, so the card takes the screen for a narrow one and starts folded.
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  document.body.append(document.createElement('aside'));
  const robot = installDemoRobot(window);
  vi.spyOn(robot, 'isConnected', 'get').mockReturnValue(true);
  showSmallRobot(robot, { light: () => 'off', doings: () => [], buttons: [{ says: 'press', press() {} }] });
  GlobalEventSystem.fireEvent('ProjectManager.ProjectLoad');
  // The card can be looked for only once the modules loaded on demand are there.
  await vi.dynamicImportSettled();
  const card = document.querySelector('details')!;
  // 200 ms is longer than the 100 ms between two drawings of an idle card, so the new phase is
  // noticed. The press then tries to fold the card, which works only while nothing is running.
  const seen = async (phase: string) => {
    run.set({ phase });
    await pass(200);
    dispatchEvent(new Event('pointerdown'));
    return [card.open, card.querySelector('p')!.textContent];
  };
  expect(await seen('idle')).toEqual([false, 'Ready']);
  expect(await seen('running')).toEqual([true, 'Running']);
  // The card opened by itself for the run, and the same press now folds it.
  expect(await seen('finished')).toEqual([false, 'Ready']);
});

test('of pictures that somebody has given it, the demo robot says that it cannot show them', () => {
  // The language is set before each sentence is put together. The page stays German afterwards,
  // which matters to any test added below.
  const sentences = ['en', 'de'].map((lang) => {
    document.documentElement.lang = lang;
    return sayLacking([say('pictures'), say('gestures')]);
  });
  expect(sentences).toEqual([
    'The demo robot has no way to show your pictures, eye for gestures.',
    'Das fehlt dem Demo-Roboter: Anzeige für eigene Bilder, Sensor für Gesten.',
  ]);
});
