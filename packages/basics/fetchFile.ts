/** Everything that a page fetches of its own build passes here. */
import { fetchBytes } from './fetchBytes';

/** Milliseconds in which the server must send something. Some networks swallow a request, and it would wait for ever. */
const silenceLimit = 15_000;

export class MissingFileError extends Error {
  override readonly name = 'MissingFileError';
}

/** Other networks read a whole file before they pass it on: what was given up in silence gets more time with each try. */
const tries = new Map<string, number>();

export async function fetchFile(address: string): Promise<Uint8Array<ArrayBuffer>> {
  const count = (tries.get(address) ?? 0) + 1;
  tries.set(address, count);
  try {
    const bytes = await fetchBytes(address, count * silenceLimit);
    tries.delete(address);
    return bytes;
  } catch (cause) {
    throw new MissingFileError(`${address} has not arrived.`, { cause });
  }
}
