/** Hints lead newcomers to their first run in this browser. Until it is over they are asked only what cannot wait. */
import { storageInterface } from '../../StorageInterface';
import { createStore } from '../../store';

const key = 'HAS_RUN_A_PROGRAM';

export const newcomerStore = createStore({ isNew: storageInterface.readKey(key) === null });

/** A program has run, or the person has had enough of the hints. */
export function endFirstSteps(): void {
  if (!newcomerStore.get().isNew) return;
  storageInterface.writeKey(key, 'true');
  newcomerStore.set({ isNew: false });
}
