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
  /** The picture of the strip that was pressed last. Headings mark another one, but that is no press on it. */
  let chosen: string | undefined;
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
    /** Brings the category into sight, with all others closed. */
    showAlone(key: string): void {
      chosen = key;
      show(key, [key]);
    },
    /** The same picture once more closes everything, and then opens its category again. */
    select(key: string): void {
      const { activeKeys } = store.get();
      if (key === chosen) store.set({ activeKeys: activeKeys.includes(key) ? [] : [key], marked: key });
      else if (activeKeys.join() !== key) show(key, [key]);
      chosen = key;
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
