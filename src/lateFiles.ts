/**
 * Everything that comes late passes here: its tries, the limit of each, and when to try again. `PanelGuard` has the words.
 *
 * `tools/lateFiles.mjs` puts this before each `import()` of a build. A browser that could not fetch a script keeps it as failed
 * until the page is left, whatever is tried later. So it is asked to run a part only when all its files are there.
 */
import { fetchFile, MissingFileError } from '@pelmora/basics';
import type { Load } from './lines/types';
import { getLogger } from './logger';

export { MissingFileError };

const log = getLogger('lateFiles');

/** Milliseconds between two tries that nobody asks for. */
const pause = 10_000;

/** Reads a data file that lies beside the page. */
export async function fetchJSON(path: string): Promise<unknown> {
  const bytes = await fetchFile(path);
  try {
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch (cause) {
    throw new MissingFileError(`${path} holds something else.`, { cause });
  }
}

/** Browsers forget a picture that nobody holds, and ask the network for it again. */
const pictures = new Set<HTMLImageElement>();

/** Keeps pictures that lie beside the page for whatever shows them later. */
export async function fetchPictures(addresses: string[]): Promise<void> {
  const fetchPicture = async (src: string) => {
    const picture = Object.assign(new Image(), { src });
    await picture.decode();
    pictures.add(picture);
  };
  await Promise.all([...new Set(addresses)].map(fetchPicture));
}

/** A part that is loaded on the first call and then stays. After a failure, the next call loads it anew. */
export interface Late<Value> extends Load<Value> {
  /** The part, once it is there. */
  now?: Value;
}

const parts = new WeakMap<Load<unknown>, Late<unknown>>();

/** Calls that come while it is loading wait for the same load. The same loader always answers the same part. */
export function loadOnce<Value>(load: Load<Value>): Late<Value> {
  const known = parts.get(load) as Late<Value> | undefined;
  if (known) return known;
  let loading: Promise<Value> | undefined;
  const part: Late<Value> = () => {
    loading ??= load().then(
      (value) => {
        part.now = value;
        return value;
      },
      (error: unknown) => {
        loading = undefined;
        throw error;
      },
    );
    return loading;
  };
  parts.set(load, part);
  parts.set(part, part);
  return part;
}

/** A part that came with the page. */
export const atHand = <Value>(value: Value): Late<Value> =>
  Object.assign(
    loadOnce(async () => value),
    { now: value },
  );

let arrived: Map<string, Promise<void>> | undefined;

/** What the page itself names has come with it. */
function namedByPage(): Map<string, Promise<void>> {
  const elements = document.querySelectorAll<HTMLElement>(
    'script[src], link:is([rel=modulepreload], [rel=stylesheet])',
  );
  const addresses = [...elements].map((each) => each.getAttribute('src') ?? each.getAttribute('href') ?? '');
  return new Map(addresses.map((address) => [new URL(address, document.baseURI).href, Promise.resolve()]));
}

/** Fails when one of the files does not arrive. The next call fetches that one again. Builds call it. @public */
export async function fetchFiles(files: readonly string[], importer: string): Promise<void> {
  arrived ??= namedByPage();
  const known = arrived;
  const fetchOnce = (address: string) => {
    const coming =
      known.get(address) ??
      fetchFile(address).then(
        () => {},
        (error: unknown) => {
          known.delete(address);
          throw error;
        },
      );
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
export async function untilFetched<Value>(load: Load<Value>): Promise<Value> {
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
