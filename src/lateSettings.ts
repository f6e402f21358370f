/** The addresses of a deployment's services. They come with the page, or late like any other file. */
import { waitms } from '@pelmora/basics';
import { fetchJSON, loadOnce, nextChance, untilFetched } from './lateFiles';
import { applySettings } from './settings';

/** The program begins without them after so many milliseconds. */
const longestWait = 10_000;

/** For whoever needs a service that is not set: the settings may be missing yet. */
export const fetchSettings = loadOnce(async () => applySettings(await fetchJSON('./settings.json')));

/** Called once in each page, which waits for the first try. Later ones go on beside it. */
export const startSettings = (): Promise<void> => {
  const tryOn = () => void nextChance().then(() => untilFetched(fetchSettings));
  return Promise.race([fetchSettings().catch(tryOn), waitms(longestWait)]);
};
