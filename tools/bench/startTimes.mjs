/**
 * Measures how soon pages can be used, in a browser that nobody else controls: with a debugger at it, a browser reads scripts
 * again for every error object that they make, and people's browsers don't.
 */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { contentTypes, lines } from '../lines.mjs';

/** What the browser of someone who has been here before keeps: no greeting stands in front of the program. */
export const knownVisitor = {
  ...Object.fromEntries(lines.map((line) => [`${line === 'lumora' ? 'pg' : line}version`, '99.0.0.0'])),
  HAS_VIEWED_TOUR: 'true',
};

/** What a bare page is compared with has its library's files as they come, and these want more types than a build does. */
const types = { ...contentTypes, '.mjs': 'text/javascript', '.wasm': 'application/wasm' };

/** A page that takes longer, in milliseconds, will never be usable. */
const limit = 60_000;

/**
 * Runs in the page before all else. Once everything wanted can be seen and the page has time for who presses it, it tells how
 * long that took, and goes on to the next page. With `press`, one or several places one after the other, what counts is the time
 * from the last press to the answer.
 */
async function measure(wanted, stored, press, isAnswered) {
  Object.assign(localStorage, stored);
  const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  const wait = (time) => new Promise((resolve) => setTimeout(resolve, time));
  const until = async (isThere) => {
    do await frame();
    while (!isThere());
  };
  await until(() => wanted.every((selector) => document.querySelector(selector)?.checkVisibility()));
  // The next frame shows it; what is left to do before a press would be answered ends by then.
  await frame();
  await wait(0);
  let began = 0;
  if (press) {
    // People look at the page first, and put their blocks together.
    await wait(2000);
    for (const place of [press].flat()) {
      await until(() => document.querySelector(place));
      began = performance.now();
      document.querySelector(place).click();
    }
    await until(isAnswered);
  }
  const time = performance.now() - began;
  // What the page still does belongs to it, not to the next one.
  await wait(500);
  const answer = await fetch('/usable', { method: 'POST', body: String(time) });
  location.href = await answer.text();
}

/** Compressed beforehand, as web servers keep their files. */
function readFile({ folder, file, wanted, remembered, press, isAnswered }, path) {
  const isPage = path === '/';
  const place = join(folder, isPage ? file : path);
  if (!existsSync(place)) return undefined;
  const given = [wanted, { ...knownVisitor, ...remembered }, press ?? null].map((each) =>
    JSON.stringify(each),
  );
  const script = isPage ? `<!doctype html><script>(${measure})(${given}, ${isAnswered})</script>` : '';
  const body = gzipSync(Buffer.concat([Buffer.from(script), readFileSync(place)]));
  return { body, type: types[extname(place)] ?? 'application/octet-stream' };
}

/**
 * Opens the built pages in turn, so that what else the machine does falls on all of them. Each is opened as if for the first
 * time. Answers the times of each page in milliseconds.
 */
export async function startTimes(executablePath, pages, turns) {
  const times = pages.map(() => []);
  const files = pages.map(() => new Map());
  // The first turn warms up browser and server, and does not count.
  const order = Array.from({ length: turns + 1 }, () => [...pages.keys()]).flat();
  let opened = -1;
  let finish;
  let fail;
  let timer;
  const finished = new Promise((resolve, reject) => {
    finish = resolve;
    fail = reject;
  });

  /** A name of its own for each opening: the browser then begins with a new process and nothing in store. */
  const next = () => {
    clearTimeout(timer);
    opened++;
    if (opened === order.length) {
      finish();
      return 'about:blank';
    }
    timer = setTimeout(() => fail(new Error(`${pages[order[opened]].file} did not become usable`)), limit);
    return `http://turn${opened}.localhost:${server.address().port}/`;
  };
  const server = createServer(async (request, response) => {
    const { pathname } = new URL(request.url, 'http://localhost');
    if (pathname === '/first') {
      response.setHeader('content-type', 'text/html');
      response.end(`<script>setTimeout(() => { location.href = '${next()}'; }, 1000)</script>`);
    } else if (pathname === '/usable') {
      const time = Number(Buffer.concat(await request.toArray()).toString());
      if (opened >= pages.length) times[order[opened]].push(time);
      response.end(next());
    } else {
      const page = order[opened];
      // Browsers also ask for an icon of the page that goes before the first one.
      if (page === undefined) return response.writeHead(404).end();
      if (!files[page].has(pathname)) files[page].set(pathname, readFile(pages[page], decodeURI(pathname)));
      const found = files[page].get(pathname);
      if (!found) return response.writeHead(404).end();
      response.writeHead(200, {
        'content-type': found.type,
        'content-encoding': 'gzip',
        'cache-control': 'no-store',
      });
      response.end(found.body);
    }
  });
  await new Promise((resolve) => server.listen(0, resolve));

  const profile = mkdtempSync(join(tmpdir(), 'start-times-'));
  const browser = spawn(
    executablePath,
    [
      '--headless=new',
      '--no-sandbox',
      '--no-first-run',
      '--disable-extensions',
      '--disable-background-networking',
      '--window-size=1366,768',
      `--user-data-dir=${profile}`,
      `http://localhost:${server.address().port}/first`,
    ],
    { stdio: 'ignore' },
  );
  const ended = new Promise((resolve) => browser.once('exit', resolve));
  try {
    await Promise.race([
      finished,
      ended.then(() => {
        throw new Error('the browser has ended');
      }),
    ]);
  } finally {
    clearTimeout(timer);
    browser.kill();
    await ended;
    server.closeAllConnections();
    server.close();
    // The browser's helpers may still write there for a moment.
    await new Promise((resolve) => setTimeout(resolve, 500));
    rmSync(profile, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
  return times;
}
