/*
 * Checks that a state change takes effect at once and reaches the listeners in spite of failures
 * and nested changes, and that each product line sets its own flags. The state tests build their
 * own `AppState`, so they share nothing with the program's instance.
 */
import { expect, test, vi } from 'vitest';
import { AppState } from './AppInfo';

test('the new state is in place before anybody hears of it, also for callers that do not wait', () => {
  const state = new AppState({ mode: 'Text', lang: 'python' });
  const seen: unknown[] = [];
  state.registerEventListener(() => seen.push(state.getAppState().lang));
  // Not awaited on purpose: the checks below hold only if merging and telling happen before the
  // call returns.
  void state.setAppState({ lang: null });
  expect(state.getAppState()).toMatchObject({ mode: 'Text', lang: null });
  expect(seen).toEqual([null]);
});

test('every listener hears every call, also when nothing changed or another listener fails', async () => {
  const state = new AppState();
  const heard = vi.fn();
  state.registerEventListener(() => {
    // Registered first, so the second listener is reached only if the loop goes on after an error.
    throw new Error('broken panel');
  });
  state.registerEventListener(heard);
  await state.setAppState({ mode: 'Blocks' });
  await state.setAppState({ mode: 'Blocks' });
  expect(heard).toHaveBeenCalledTimes(2);
});

test.each([
  ['dibbit', { targetIsDibbit: true, targetIsDibbitOrPello: true, targetIsNotPlaygrounds: true }, 'Dibbit'],
  ['lumora', { targetIsPlaygrounds: true }, 'Lumora'],
  [
    'torra',
    {
      targetIsTorra: true,
      targetIsMiboOrTorra: true,
      targetIsMiboOrKeldaOrTorra: true,
      targetIsKeldaOrTorra: true,
      targetIsNotPlaygrounds: true,
    },
    'Torra',
  ],
])('a build for %s sets exactly its own flags', async (line, expected, name) => {
  // The import below must evaluate the module again with the stubbed variable; a cached one would
  // keep the flags of an earlier row.
  vi.resetModules();
  vi.stubEnv('VITE_PRODUCT_LINE', line);
  const { currentTargetName, targetPlatformName, ...flags } = await import('./targetPlatform');
  // Only the flags that are set are compared, so one too many fails as well as one missing.
  expect(Object.fromEntries(Object.entries(flags).filter(([, isSet]) => isSet))).toEqual(expected);
  expect([currentTargetName, targetPlatformName]).toEqual([name, name]);
});

test('a listener that changes the state leaves no later one with the older record', () => {
  const state = new AppState();
  const heard: string[] = [];
  state.registerEventListener(({ mode, lang }) => {
    // The test for `lang` ends the nesting: the inner call finds it set and changes nothing more.
    if (mode === 'Text' && !lang) void state.setAppState({ lang: 'python' });
  });
  state.registerEventListener(({ lang }) => void heard.push(String(lang)));
  void state.setAppState({ mode: 'Text' });
  // The later listener hears "python" from the inner call and again from the outer one. If the
  // outer loop passed on its own older record, "null" would come last.
  expect(heard.at(-1)).toBe('python');
});
