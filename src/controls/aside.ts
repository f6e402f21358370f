import { createStore } from '../store';

/**
 * What the program says by itself, beside the work. It takes neither the keyboard nor the place of anything, and stays until
 * somebody closes it. What needs an answer is a dialog, and comes `inTurn`.
 */
export const asideStore = createStore<{ message?: string }>({});

export const sayAside = (message: string): void => asideStore.set({ message });
