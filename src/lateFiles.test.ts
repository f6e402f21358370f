// @vitest-environment jsdom
import { whyMissing } from '@pelmora/basics';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchJSON, importPart, loadOnce, MissingFileError } from './lateFiles';

// With fake timers, waits of many seconds pass at once, and a request that never ends can be
// tested at all.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A network that takes its time over each request: so many milliseconds, or for ever. */
function network(...delays: number[]) {
  return vi.fn(
    (_address: string, { signal }: RequestInit) =>
      new Promise<Response>((resolve, reject) => {
        // As with the real `fetch`, an abort rejects with the signal's reason. For a request
        // without an answer this is the only way to end.
        signal?.addEventListener('abort', () => reject(signal.reason));
        // Each request takes the next delay from the list; when the list is used up, the answer
        // comes without delay.
        const delay = delays.shift() ?? 0;
        // No timer is set for an endless delay, because a real one would not wait for ever but
        // fire almost at once.
        if (delay < Number.POSITIVE_INFINITY)
          setTimeout(() => resolve(new Response('{"is":"there"}')), delay);
      }),
  );
}

const outcome = async (work: Promise<unknown>) => {
  // The outcome is caught before the timers run. A rejection while they run would otherwise have
  // no handler yet and be reported as unhandled.
  const settled = Promise.allSettled([work]);
  await vi.runAllTimersAsync();
  return (await settled)[0];
};

test('a request without an answer ends, and the next try asks anew and waits longer', async () => {
  // The first request never gets an answer and the second needs 20 seconds, so the second try
  // passes only if its limit is longer than that.
  const asked = network(Number.POSITIVE_INFINITY, 20_000);
  vi.stubGlobal('fetch', asked);
  const panel = loadOnce(() =>
    importPart(async () => 'panel', ['panel.js'], 'https://school.test/assets/index.js'),
  );
  // Two calls at the same time share one try, which is why a single request is counted afterwards.
  expect(await outcome(Promise.all([panel(), panel()]))).toMatchObject({
    reason: expect.any(MissingFileError),
  });
  expect(asked).toHaveBeenCalledOnce();
  expect(await outcome(panel())).toMatchObject({ status: 'fulfilled' });
  // Once loaded, the part is kept: this third round adds no request, and the count stays at two.
  await panel();
  expect(asked).toHaveBeenCalledTimes(2);
});

test("a login page in a data file's place is a file that is missing", async () => {
  // The status is 200 here, so only the text of the answer can show that it is no data file.
  vi.stubGlobal('fetch', async () => new Response('<!doctype html>'));
  await expect(fetchJSON('examples.json')).rejects.toThrow(MissingFileError);
});

test.each([
  ['a login page', new Response('<!doctype html><title>Sign in</title>')],
  ['half a file', new Response('export const panel = () =>')],
  ['an empty file', new Response(' ')],
  ['an error', new Response('', { status: 502 })],
])(
  "%s in a script's place is not taken for it, and the server is asked past the browser's store",
  async (_, first) => {
    vi.stubEnv('PROD', true);
    const answers = [first, new Response('export const panel = 1;\n/*!whole*/')];
    const asked = vi.fn(async (_address: string, _options: RequestInit) => answers.shift()!);
    vi.stubGlobal('fetch', asked);
    // The random part gives each case an address of its own, as three of the four share the status
    // 200.
    await importPart(async () => {}, ['lost.js'], `https://school.test/${first.status}/${Math.random()}/`);
    // The list also proves that there were exactly two requests. With 'reload' the browser skips
    // its stored copy, which could be the same wrong answer.
    expect(asked.mock.calls.map(([, { cache }]) => cache)).toEqual(['default', 'reload']);
  },
);

test('a part that has come and is lost on its way to the browser is asked for again, and then offered again', async () => {
  vi.stubGlobal('fetch', async () => new Response(sameVersion));
  // The first load fails and the second succeeds, so a single call of `panel` has to load twice.
  let losses = 1;
  const load = async () => {
    if (losses-- > 0) throw new TypeError('Failed to fetch dynamically imported module');
    return 'panel';
  };
  const panel = () => importPart(load, ['panel.js'], 'https://school.test/lost/');
  expect(await panel()).toBe('panel');
  // Four losses are used up by two calls with two loads each, so both fail and the call after them
  // succeeds.
  losses = 4;
  // In the end, only a new page helps.
  for (const reason of ['noAnswer', 'keptFailure']) {
    await expect(panel()).rejects.toThrow(MissingFileError);
    // The server answers the same throughout, so the change of reason comes from the repeated
    // failure alone.
    expect(await whyMissing()).toBe(reason);
  }
  expect(await panel()).toBe('panel');
  // After a success the count begins anew, and the reason is the first one again.
  expect(await whyMissing()).toBe('noAnswer');
});

/**
 * The tests read this only when they run, after the whole module has been evaluated, so it may
 * stand below its first use.
 */
const sameVersion = '<script src="./assets/index-1.js"></script><p id="app">';

test.each([
  ['noAnswer', () => Promise.reject(new TypeError('offline'))],
  ['noAnswer', async () => new Response(sameVersion)],
  ['noAnswer', async () => new Response('Bad gateway', { status: 502 })],
  ['newVersion', async () => new Response('<script src="./assets/index-2.js"></script><p id="app">')],
  ['otherPage', async () => new Response('<title>Sign in</title>')],
])('files are missing: %s', async (reason, fetch) => {
  // The page names its own script here, for comparison with the server's: index-1.js is the same
  // version and index-2.js a new one, while a page with neither script nor `app` element is
  // another page.
  document.head.innerHTML = '<script type="module" src="./assets/index-1.js"></script>';
  const asked = vi.fn<(address: string, options: RequestInit) => Promise<Response>>(fetch);
  vi.stubGlobal('fetch', asked);
  expect(await whyMissing()).toBe(reason);
  // The answer takes the place of the page that the browser keeps, and is there after a reload.
  expect(asked.mock.calls[0]?.[1].cache).toBe('reload');
});

test('a policy that lets no playground run is the reason, where the server has all files', async () => {
  vi.stubGlobal('fetch', async () => new Response(sameVersion));
  // Compiling throws as it does under a policy that forbids it. The server's page is the same
  // version, so nothing else can explain the missing files.
  vi.spyOn(WebAssembly, 'Module').mockImplementation(() => {
    throw new WebAssembly.CompileError('violates the following Content Security policy directive');
  });
  expect(await whyMissing()).toBe('forbidden');
});
