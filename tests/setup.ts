/** Runs before each unit-test file. */
import { afterEach, expect, vi } from 'vitest';

// What loads, compiles or reckons may take longer than the second that vitest gives it, on a busy computer.
const { waitFor } = vi;
vi.waitFor = (callback, options = 100_000) => waitFor(callback, options);

// A page fetches its line's own texts when it starts. Tests start no page, and find the English ones of all lines.
vi.doMock('../src/englishTexts', () => ({
  english: import.meta.glob<object>('../webapp/locales/en/**/*.json', { eager: true }),
}));

// The compiler checks keys that are written out. Those that are put together at run time are checked here.
const missing = new Set<unknown>();
const { error } = console;
console.error = (...said: unknown[]) => {
  if (said[0] === 'there is no text for') missing.add(said[1]);
  error(...said);
};
afterEach(() => {
  const asked = [...missing];
  missing.clear();
  expect(asked, 'texts that are not in the catalogue').toEqual([]);
});

// Node has no page storage, or one that needs a file and hides that of a test's page. A fresh one for each file keeps tests apart.
const { jsdom } = globalThis as { jsdom?: { window: Window } };
if (jsdom || !globalThis.localStorage) {
  const kept = new Map<string, string>();
  Object.defineProperty(globalThis, 'localStorage', {
    configurable: true,
    value:
      jsdom?.window.localStorage ??
      ({
        getItem: (key: string) => kept.get(key) ?? null,
        setItem: (key: string, value: string) => void kept.set(key, String(value)),
        removeItem: (key: string) => void kept.delete(key),
        clear: () => kept.clear(),
        key: (index: number) => [...kept.keys()][index] ?? null,
        get length() {
          return kept.size;
        },
      } satisfies Storage),
  });
}

// The pages of unit tests have no layout: nothing ever comes into view, and they are no special kind of screen.
globalThis.IntersectionObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
} as unknown as typeof IntersectionObserver;
globalThis.matchMedia ??= () =>
  ({ matches: false, addEventListener() {}, removeEventListener() {} }) as unknown as MediaQueryList;
