export class SilentServerError extends Error {
  override readonly name = 'SilentServerError';
}

/**
 * A file's bytes. Fails on any status but success, and when the server says nothing for so many milliseconds, however slow the
 * line is.
 */
export async function fetchBytes(
  address: string,
  silenceLimit: number,
  { cache, progress }: { cache?: RequestCache; progress?: (received: number, size: number) => void } = {},
): Promise<Uint8Array<ArrayBuffer>> {
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const heard = () => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(new SilentServerError(address)), silenceLimit);
  };
  try {
    heard();
    const response = await fetch(address, { cache, signal: silence.signal });
    if (!response.ok || !response.body) throw new Error(`${address}: status ${response.status}`);
    const size = Number(response.headers.get('content-length'));
    const reader = response.body.getReader();
    const chunks: Uint8Array<ArrayBuffer>[] = [];
    let received = 0;
    for (let read = await reader.read(); !read.done; read = await reader.read()) {
      heard();
      chunks.push(read.value);
      received += read.value.length;
      progress?.(received, size);
    }
    // A blob would join them too, but Chromium never lets go of a frame that is closed while it reads one.
    const bytes = new Uint8Array(received);
    let end = 0;
    for (const chunk of chunks) {
      bytes.set(chunk, end);
      end += chunk.length;
    }
    return bytes;
  } finally {
    clearTimeout(timer);
  }
}
