import { join } from '@pelmora/device-link';

/** A new buffer with the bytes of both; none when there are no bytes at all. */
export function appendArrayBuffer(
  buffer1?: ArrayBuffer | null,
  buffer2?: ArrayBuffer | null,
): ArrayBuffer | undefined {
  const bytes = join(...[buffer1, buffer2].map((buffer) => (buffer ? new Uint8Array(buffer) : [])));
  return bytes.length > 0 ? bytes.buffer : undefined;
}
