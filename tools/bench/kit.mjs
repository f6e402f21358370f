/** What the files of the bench share: the list of figures, built pages, and a browser. */
import { spawn } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { chromium } from '@playwright/test';
import { build, createServer, preview } from 'vite';
import { buildLine } from '../lines.mjs';
import { ensureChromium, root } from '../prepare.mjs';
import { knownVisitor } from './startTimes.mjs';

// Else the first development server of a run sets it, and all later pages are built with their libraries' slow checks.
process.env.NODE_ENV = 'production';

export const executablePath = ensureChromium();
const configFile = `${root}vite.config.ts`;

export const results = [];
/** `goal` is the most that the figure may be, or with `atLeast` the least. */
export const report = (name, value, goal, unit, { digits = 1, detail = '', atLeast = false } = {}) =>
  results.push({ name, value, goal, unit, digits, detail, atLeast });
export const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

export function reportRatio(name, goal, ourTimes, bareTimes) {
  const [our, its] = [median(ourTimes), median(bareTimes)];
  const detail = `, ${our.toFixed(0)} ms against ${its.toFixed(0)} ms`;
  report(name, our / its, goal, 'times', { digits: 2, detail });
}

async function address(options) {
  const server = await preview({ configFile, ...options, preview: { port: 0, host: 'localhost' } });
  return server.resolvedUrls.local[0];
}

/** Builds a page with these settings of the build tool, as a part of the given line, and answers its address. */
export async function serve(options, line = 'dibbit') {
  process.env.PRODUCT_LINE = line;
  await build({ configFile, logLevel: 'error', ...options });
  return address(options);
}

const served = new Map();

export const bareRunFolder = `${root}dist/bench-bare-run`;

/** Python, the physics and the 3D library alone: see `tests/bench/bareRun.ts`. */
export const serveBareRun = () =>
  serve({
    configFile: false,
    root: `${root}tests/bench`,
    publicDir: `${root}node_modules/pyodide`,
    build: { outDir: bareRunFolder, rolldownOptions: { input: `${root}tests/bench/bareRun.html` } },
  });

/** The address of a line as it is delivered. It is built once. */
export function serveLine(line) {
  if (!served.has(line))
    served.set(
      line,
      buildLine(line).then(() => address({ build: { outDir: `${root}dist/${line}` } })),
    );
  return served.get(line);
}

/** Answers a module of the project to this script, types and all. */
export async function load(path, line = 'dibbit') {
  process.env.PRODUCT_LINE = line;
  const server = await createServer({
    configFile,
    logLevel: 'warn',
    server: { middlewareMode: true, hmr: false, ws: false },
    optimizeDeps: { noDiscovery: true, include: [] },
    cacheDir: `${root}node_modules/.vite-bench`,
    appType: 'custom',
  });
  const loaded = await server.ssrLoadModule(root + path);
  return { ...loaded, end: () => server.close() };
}

export const browser = await chromium.launch({ executablePath });

export async function newPage() {
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 } });
  const page = await context.newPage();
  await page.addInitScript((stored) => void Object.assign(localStorage, stored), knownVisitor);
  return page;
}

/** Ends by itself: nobody else would end it after an interrupted bench. */
const busyMinute = 'for (const end = Date.now() + 60_000; Date.now() < end; );';

/**
 * Does the work while two other programs keep a core busy each, as on a school's old laptop. One core is left to the page: of a
 * machine's two, one is busy, and on a single one the work goes on as it does otherwise.
 */
export async function whileBusy(work) {
  const count = Math.min(2, availableParallelism() - 1);
  // Systems share their time out by session, and other programs have sessions of their own.
  const others = Array.from({ length: count }, () =>
    spawn(process.execPath, ['-e', busyMinute], { detached: true, stdio: 'ignore' }),
  );
  try {
    return await work();
  } finally {
    for (const other of others) other.kill();
  }
}
