import { createStore } from '../store';

/** Whoever goes through the window with the Tab key drags nothing. A press with mouse or finger ends that. */
export const byKeysStore = createStore({ isByKeys: false });

export function followKeys(): void {
  const follow = (isByKeys: boolean) => {
    if (isByKeys !== byKeysStore.get().isByKeys) byKeysStore.set({ isByKeys });
  };
  window.addEventListener('keydown', ({ key }) => key === 'Tab' && follow(true), true);
  window.addEventListener('pointerdown', () => follow(false), true);
}
