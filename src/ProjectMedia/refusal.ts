import { waitms } from '../helpers';
import type { TextKey } from '../textKeys';

/** A file cannot go into a slot. The message is for the log; `messageKey` tells people what to do. */
export class MediaRefusedError extends Error {
  override readonly name = 'MediaRefusedError';

  constructor(
    message: string,
    readonly messageKey: TextKey,
  ) {
    super(message);
  }
}

/** The largest file that is taken in, in bytes. */
export const MAX_UPLOAD_SIZE = 10_000_000;

/** A file of the person's own, or the address of one that comes with the program. */
export type MediaSource = Blob | string;

export async function readSource(source: MediaSource): Promise<Uint8Array<ArrayBuffer>> {
  const content = typeof source === 'string' ? await fetch(source) : source;
  if ('ok' in content && !content.ok)
    throw new MediaRefusedError(`status ${content.status}`, 'media.notRead');
  if ('size' in content && content.size > MAX_UPLOAD_SIZE)
    throw new MediaRefusedError(`${content.size} bytes`, 'media.tooLarge');
  return new Uint8Array(await content.arrayBuffer());
}

/** Long work gives the page a turn after so many milliseconds. */
const LONGEST_TURN = 12;

/** Answers what to await between small pieces of long work. */
export function takingTurns(): () => Promise<void> {
  let since = performance.now();
  return async () => {
    if (performance.now() - since < LONGEST_TURN) return;
    await waitms(0);
    since = performance.now();
  };
}
