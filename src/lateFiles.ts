/**
 * Everything that comes late passes here: its tries, the limit of each, and when to try again. `PanelGuard` has the words.
 *
 * `tools/lateFiles.mjs` puts `importPart` around each `import()` of a build. Firefox keeps a script that it could not fetch as failed
 * until the page is left, whatever is tried later. So it is asked to run a part only when all its files are there.
 */
import { fetchFile, lostParts, MissingFileError, type Obstacle } from '@pelmora/basics';
import type { Load } from './lines/types';
import { getLogger } from './logger';
import type { TextKey } from './textKeys';

export { MissingFileError };

const log = getLogger('lateFiles');

/** What keeps files away although the server answers. */
export const obstacleWords: Partial<Record<Obstacle, TextKey>> = {
  newVersion: 'panel.newVersion',
  otherPage: 'panel.otherPage',
  forbidden: 'panel.forbidden',
  keptFailure: 'panel.failed',
};

/** For these the page has to be loaded again. The button beside the words does it, and the project comes back. */
export const needsNewPage = (reason: Obstacle): boolean =>
  reason === 'newVersion' || reason === 'keptFailure';

/** Milliseconds between two tries that nobody asks for. */
const pause = 10_000;

/** Reads a data file that lies beside the page. */
export const fetchJSON = (path: string): Promise<unknown> =>
  fetchFile(path, { read: (bytes): unknown => JSON.parse(new TextDecoder().decode(bytes)) });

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

/** A browser leaves a picture broken that did not arrive. It is asked for again, as all late files are. Called once. */
export const insistOnPictures = (): void =>
  addEventListener(
    'error',
    async ({ target: picture }) => {
      const name = picture instanceof SVGImageElement ? 'href' : 'src';
      const address =
        picture instanceof Element && /^(img|image)$/i.test(picture.tagName) && picture.getAttribute(name);
      if (!address || /^(data|blob):/.test(address)) return;
      await nextChance();
      if (picture.getAttribute(name) === address) picture.setAttribute(name, address);
    },
    true,
  );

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

/** The addresses of what a page names, and its browser therefore loads with it. */
const namedBy = (page: Document): string[] =>
  [...page.querySelectorAll('script[src], link:is([rel=modulepreload], [rel=stylesheet])')].map(
    (each) => each.getAttribute('src') ?? each.getAttribute('href') ?? '',
  );

let arrived: Map<string, Promise<void>> | undefined;

/** Fails when one of the files does not arrive. The next call fetches that one again. */
async function fetchFiles(files: readonly string[], importer: string): Promise<void> {
  // What the page itself names has come with it.
  arrived ??= new Map(
    namedBy(document).map((address) => [new URL(address, document.baseURI).href, Promise.resolve()]),
  );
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

/**
 * Runs a part when all its files have come. Where a browser may keep none of them, it asks the network for each once more, and that can
 * go wrong, too: it is asked a second time, and then the part is missing like any other. Builds call it. @public
 */
export async function importPart<Part>(
  load: Load<Part>,
  files: readonly string[],
  importer: string,
): Promise<Part> {
  await fetchFiles(files, importer);
  const [name = importer] = files;
  try {
    const part = await load().catch(load);
    lostParts.delete(name);
    return part;
  } catch (cause) {
    lostParts.set(name, (lostParts.get(name) ?? 0) + 1);
    throw new MissingFileError(`${name} has come and does not run.`, { cause });
  }
}

/** Fetches another page of the program with all that it names. Whoever shows it then finds it with the browser. */
export async function fetchPage(path: string): Promise<void> {
  const address = new URL(path, document.baseURI).href;
  const page = await fetchFile(address, {
    read(bytes) {
      const parsed = new DOMParser().parseFromString(new TextDecoder().decode(bytes), 'text/html');
      if (!parsed.getElementById('app')) throw new Error('another page came in its place');
      return parsed;
    },
  });
  await fetchFiles(namedBy(page), address);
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
