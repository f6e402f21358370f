import { useSyncExternalStore } from 'react';
import type { Store } from './store';

/** Draws a component again whenever the store changes. */
export const useStore = <T>(store: Store<T>): T => useSyncExternalStore(store.subscribe, store.get);
