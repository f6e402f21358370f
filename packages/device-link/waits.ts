import { waitms } from '@pelmora/basics';

/** Looks every `step` milliseconds until there is something, at most for `limit`; answers what the last look found. */
export async function lookFor<T>(look: () => T | Promise<T>, limit: number, step: number): Promise<T> {
  let found = await look();
  for (let waited = 0; !found && waited < limit; waited += step) {
    await waitms(step);
    found = await look();
  }
  return found;
}
