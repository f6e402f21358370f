// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchFiles, fetchJSON, loadOnce, MissingFileError } from './lateFiles';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A network that takes its time over each request: so many milliseconds, or for ever. */
function network(...delays: number[]) {
  return vi.fn(
    (_address: string, { signal }: RequestInit) =>
      new Promise<Response>((resolve, reject) => {
        signal?.addEventListener('abort', () => reject(signal.reason));
        const delay = delays.shift() ?? 0;
        if (delay < Number.POSITIVE_INFINITY)
          setTimeout(() => resolve(new Response('{"is":"there"}')), delay);
      }),
  );
}

const outcome = async (work: Promise<unknown>) => {
  const settled = Promise.allSettled([work]);
  await vi.runAllTimersAsync();
  return (await settled)[0];
};

test('a request without an answer ends, and the next try asks anew and waits longer', async () => {
  const asked = network(Number.POSITIVE_INFINITY, 20_000);
  vi.stubGlobal('fetch', asked);
  const panel = loadOnce(() => fetchFiles(['panel.js'], 'https://school.test/assets/index.js'));
  expect(await outcome(Promise.all([panel(), panel()]))).toMatchObject({
    reason: expect.any(MissingFileError),
  });
  expect(asked).toHaveBeenCalledOnce();
  expect(await outcome(panel())).toMatchObject({ status: 'fulfilled' });
  await panel();
  expect(asked).toHaveBeenCalledTimes(2);
});

test("a login page in a data file's place is a file that is missing", async () => {
  vi.stubGlobal('fetch', async () => new Response('<!doctype html>'));
  await expect(fetchJSON('examples.json')).rejects.toThrow(MissingFileError);
});
