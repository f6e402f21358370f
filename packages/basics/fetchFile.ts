/** Everything that a page fetches of its own build passes here: it arrives whole, or is missing. */
import { fetchBytes, SilentServerError } from './fetchBytes';

/** Milliseconds in which the server must send something. Some networks swallow a request, and it would wait for ever. */
const silenceLimit = 15_000;

export class MissingFileError extends Error {
  override readonly name = 'MissingFileError';
}

/** `tools/lateFiles.mjs` ends the files of a build with this. A login page does not have it, nor has half a file. */
const lastWords = '/*!whole*/';
/** Some networks add a few words of their own. */
const tail = 1000;

function whole(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const end = new TextDecoder().decode(bytes.subarray(-tail));
  if (import.meta.env.PROD && !end.includes(lastWords)) throw new Error('something else came in its place');
  return bytes;
}

/** Other networks read a whole file before they pass it on: what was given up in silence gets more time with each try. */
const tries = new Map<string, number>();

interface Reading<Content> {
  /** Fails at what is not the file. Without it, the file is one that the build has written. */
  read?(bytes: Uint8Array<ArrayBuffer>): Content | Promise<Content>;
  /** Hears how many bytes have come by now. */
  progress?(received: number): void;
}

export async function fetchFile<Content = Uint8Array<ArrayBuffer>>(
  address: string,
  { read = whole as NonNullable<Reading<Content>['read']>, progress }: Reading<Content> = {},
): Promise<Content> {
  const count = (tries.get(address) ?? 0) + 1;
  tries.set(address, count);
  const attempt = async (cache: RequestCache) =>
    read(await fetchBytes(address, count * silenceLimit, { cache, progress }));
  try {
    const content = await attempt('default').catch((error: unknown) => {
      if (error instanceof SilentServerError) throw error;
      // The line broke once, or the browser has kept what had come in the file's place.
      return attempt('reload');
    });
    tries.delete(address);
    return content;
  } catch (cause) {
    throw new MissingFileError(`${address} has not arrived.`, { cause });
  }
}

/** How long a person waits for the reason, in milliseconds. */
const reasonLimit = 5000;

export type Obstacle = 'noAnswer' | 'newVersion' | 'otherPage' | 'forbidden' | 'keptFailure';

/**
 * Parts that did not run although their files had come, and how often. Some browsers keep what came to them in a script's place,
 * whatever is tried later, until the page is left.
 */
export const lostParts = new Map<string, number>();
const isKept = () => [...lostParts.values()].some((times) => times > 1);

/** Playgrounds and Python are machine code for browsers. A school's server may have a policy that lets none run. */
function isCodeForbidden(): boolean {
  try {
    new WebAssembly.Module(Uint8Array.of(0, 0x61, 0x73, 0x6d, 1, 0, 0, 0));
    return false;
  } catch {
    return true;
  }
}

/**
 * Why files are missing. Asks for this very page again: it names its first script, and that name changes with each version. The
 * browser keeps the answer. Some servers that are back at an older version call a newer page unchanged, and it would stay for ever.
 */
export async function whyMissing(): Promise<Obstacle> {
  const script = document.querySelector('script[type="module"][src]')?.getAttribute('src') ?? '';
  try {
    const signal = AbortSignal.timeout(reasonLimit);
    const response = await fetch(location.pathname + location.search, {
      cache: 'reload',
      redirect: 'manual',
      signal,
    });
    const page = await response.text();
    if (response.status === 404 || response.status >= 500) return 'noAnswer';
    if (page.includes(script) && isCodeForbidden()) return 'forbidden';
    if (page.includes(script)) return isKept() ? 'keptFailure' : 'noAnswer';
    return page.includes('id="app"') ? 'newVersion' : 'otherPage';
  } catch {
    return 'noAnswer';
  }
}
