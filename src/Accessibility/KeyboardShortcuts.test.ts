/*
 * Checks which shortcuts the menu lists, what they are called, and that no keys are given twice.
 * Each test switches the line first and imports the modules after that, so that what they read
 * while loading belongs to that line.
 */
import { expect, test } from 'vitest';
import { switchLine } from '../../tests/switchLine';

test.each([
  ['kelda', { targetMode: 'Physical' }, ['Download']],
  ['kelda', { targetMode: 'Virtual' }, ['Step']],
  ['torra', { hardwareTarget: 'brain' }, ['Download']],
  ['torra', { hardwareTarget: 'arm' }, ['Step']],
  ['pello', { mode: 'Text', lang: 'python' }, []],
] as const)('%s with %o lists the keys of the buttons that it shows: %j', async (line, state, listed) => {
  switchLine(line);
  const { appState } = await import('../AppInfo');
  const { buildShortcuts, buildTopMenuShortcutOptions } = await import('./KeyboardShortcuts');
  await appState.setAppState(state);
  // An option's value is the index of its shortcut in the built list. A value with no shortcut
  // behind it gives undefined, which the filter drops.
  const titles = buildTopMenuShortcutOptions().map(({ value }) => buildShortcuts()[Number(value)]?.title);
  expect(titles.filter((title) => title === 'Step' || title === 'Download')).toEqual(listed);
});

test('the list of keys calls the download button what it is called just now', async () => {
  switchLine('kelda');
  const { downloadPort } = await import('../controls/toolbar');
  const { buildTopMenuShortcutOptions } = await import('./KeyboardShortcuts');
  let offersBuild = false;
  downloadPort.connect({ offersBuild: () => offersBuild } as never);
  const names = () => buildTopMenuShortcutOptions().map(({ label }) => label);
  expect(names()).toContain('Download');
  // Changed after connecting: the label must be worked out at each call and not be remembered.
  offersBuild = true;
  expect(names()).toContain('Build');
});

test('no action takes the keys of another', async () => {
  switchLine('kelda');
  const { KeyboardShortcuts } = await import('./KeyboardShortcuts');
  const taken = Object.values(KeyboardShortcuts).map(({ keys }) => keys);
  // Keeps the keys whose first place is not their own: of a, b, a the second a would remain.
  expect(taken.filter((keys, index) => taken.indexOf(keys) !== index)).toEqual([]);
});
