/** The numbers of the brains that were called over Bluetooth before, the most recent first. They outlast the page. */
import { storageInterface } from '../../StorageInterface';
import { createStore } from '../../store';

const storageKey = 'BrainIds';
const keptBrains = 8;

/** What is wrong with a typed number, or nothing. */
export function idValidatorMibo(id: string): string | null {
  if (id === '') return 'id is too short. id must be at least 1 number.';
  if (/[^\da-f]/i.test(id)) return 'constains invalid characters. id must only contain number characters.';
  return Number.isNaN(Number.parseInt(id, 10)) ? 'id is not a number' : null;
}

const stored = () => (storageInterface.readKey(storageKey) ?? '').split(',').filter((id) => /^\d+$/.test(id));
const store = createStore({ ids: stored().map(Number) });

function keep(ids: number[]): void {
  store.set({ ids });
  storageInterface.writeKey(storageKey, ids.join());
}
const without = (id: number) => store.get().ids.filter((each) => each !== id);

export const brainInfoStore = {
  ...store,
  hasPreviouslyConnectedBrains: (): boolean => store.get().ids.length > 0,
  use: (id: number): void => keep([id, ...without(id)].slice(0, keptBrains)),
  remove: (id: number): void => keep(without(id)),
};
