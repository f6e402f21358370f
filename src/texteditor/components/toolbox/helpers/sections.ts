/** Which sections of the toolbox are open, and what a press on a category or a heading does. */
import { createStore } from '../../../../store';

/** A second click within this time makes a double click. */
const doubleClickWithin = 250;

export function createSections(first: string | undefined, allKeys: () => string[]) {
  const store = createStore({
    activeKeys: first ? [first] : [],
    /** The category that the strip marks. */
    marked: first,
    /** A new record whenever a heading is to be brought to the top. */
    scrollTo: undefined as { key: string } | undefined,
  });
  const waiting = new Set<ReturnType<typeof setTimeout>>();
  const show = (key: string, activeKeys: string[]) =>
    store.set({ activeKeys, marked: key, scrollTo: { key } });

  function toggle(key: string): void {
    const { activeKeys } = store.get();
    if (activeKeys.includes(key)) store.set({ activeKeys: activeKeys.filter((each) => each !== key) });
    else show(key, [...activeKeys, key]);
  }

  function cancelClicks(): void {
    for (const timer of waiting) clearTimeout(timer);
    waiting.clear();
  }

  return {
    store,
    toggle,
    cancelClicks,
    showAlone: (key: string): void => show(key, [key]),
    /** The same category once more closes everything. */
    select(key: string): void {
      const { activeKeys, marked } = store.get();
      if (marked === key && activeKeys.includes(key)) store.set({ activeKeys: [] });
      else show(key, [key]);
    },
    handleHeaderClick(key: string): void {
      waiting.add(setTimeout(() => toggle(key), doubleClickWithin));
    },
    handleHeaderDoubleClick(key: string): void {
      cancelClicks();
      show(key, allKeys());
    },
  };
}

export type Sections = ReturnType<typeof createSections>;
