/** Runs before each unit-test file. Node has no page storage; a fresh one for each file keeps tests apart. */
if (!('localStorage' in globalThis) || !globalThis.localStorage) {
  const kept = new Map<string, string>();
  Object.defineProperty(globalThis, 'localStorage', {
    configurable: true,
    value: {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem: (key: string, value: string) => void kept.set(key, String(value)),
      removeItem: (key: string) => void kept.delete(key),
      clear: () => kept.clear(),
      key: (index: number) => [...kept.keys()][index] ?? null,
      get length() {
        return kept.size;
      },
    } satisfies Storage,
  });
}
