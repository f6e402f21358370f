import { createStore } from '../store';

/**
 * What the program says by itself, beside the work. It takes neither the keyboard nor the place of anything, and stays until
 * somebody closes it, or it is taken back. What needs an answer is a dialog, and comes `inTurn`.
 */
export const asideStore = createStore<{ message?: string }>({});

/** Answers what takes the message back, for when it is not true any more. */
export function sayAside(message: string): () => void {
  asideStore.set({ message });
  return () => {
    if (asideStore.get().message === message) asideStore.set({ message: undefined });
  };
}

/** What others see at a glance, for those who hear the window. */
export const spokenStore = createStore({ words: '' });

export function speak(words: string): void {
  spokenStore.set({ words: '' });
  // The same words a second time are news only when they were gone.
  setTimeout(() => spokenStore.set({ words }), 100);
}
