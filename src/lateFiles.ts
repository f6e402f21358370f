/**
 * Every part that is fetched late passes here: `tools/lateFiles.mjs` puts this before each `import()` of a build. A browser
 * that could not fetch a script keeps it as failed until the page is left, whatever is tried later. So it is asked to run a
 * part only when all its files are there.
 */
import { getLogger } from './logger';

const log = getLogger('lateFiles');

/** Milliseconds between two tries that nobody asks for. */
const pause = 10_000;

export class MissingFileError extends Error {
  override readonly name = 'MissingFileError';
}

let arrived: Map<string, Promise<void>> | undefined;

/** What the page itself names has come with it. */
function namedByPage(): Map<string, Promise<void>> {
  const elements = document.querySelectorAll<HTMLElement>(
    'script[src], link:is([rel=modulepreload], [rel=stylesheet])',
  );
  const addresses = [...elements].map((each) => each.getAttribute('src') ?? each.getAttribute('href') ?? '');
  return new Map(addresses.map((address) => [new URL(address, document.baseURI).href, Promise.resolve()]));
}

/** No preload: one that has failed stays so for the import, too, until the page is left. */
async function fetchFile(address: string): Promise<void> {
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(`status ${response.status}`);
    // Only a file that was read to its end is kept for the import.
    await response.arrayBuffer();
  } catch (cause) {
    throw new MissingFileError(`${address} has not arrived.`, { cause });
  }
}

/** Fails when one of the files does not arrive. The next call fetches that one again. Builds call it. @public */
export async function fetchFiles(files: readonly string[], importer: string): Promise<void> {
  arrived ??= namedByPage();
  const known = arrived;
  const fetchOnce = (address: string) => {
    const coming =
      known.get(address) ??
      fetchFile(address).catch((error: unknown) => {
        known.delete(address);
        throw error;
      });
    known.set(address, coming);
    return coming;
  };
  await Promise.all(files.map((file) => fetchOnce(new URL(file, importer).href)));
}

/** Calls when the network is back, with the next of these events, or after a while: whichever comes first. Answers the end. */
export function atNextChance(tryAgain: () => void, ...events: string[]): () => void {
  const waits = new AbortController();
  const { signal } = waits;
  const now = () => {
    waits.abort();
    tryAgain();
  };
  const timer = setTimeout(now, pause);
  signal.addEventListener('abort', () => clearTimeout(timer));
  for (const name of ['online', ...events]) addEventListener(name, now, { signal, capture: true });
  return () => waits.abort();
}

/** For what nobody asks for again: a press or a key may mean it. */
export const nextChance = (): Promise<void> =>
  new Promise((resolve) => {
    atNextChance(resolve, 'pointerdown', 'keydown');
  });

/** For a part that nobody can ask for again: it is tried until its files are there. */
export async function untilFetched(load: () => Promise<void>): Promise<void> {
  for (;;) {
    try {
      return await load();
    } catch (error) {
      if (!(error instanceof MissingFileError)) throw error;
      log.warn('tried again:', error);
      await nextChance();
    }
  }
}
