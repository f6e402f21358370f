/**
 * Measures speed against its goals, all in one run on this machine: `npm run bench`. Ends with an error when a goal is
 * missed. What is compared with the bare block library is measured beside it, turn by turn.
 */
import { gzipSync } from 'node:zlib';
import { ensureChromium, installPackages, root } from './prepare.mjs';

await installPackages();
const executablePath = ensureChromium();
const { build, createServer, preview } = await import('vite');
const { chromium } = await import('@playwright/test');
const configFile = `${root}vite.config.ts`;

const results = [];
const report = (name, value, goal, unit, digits = 1) => results.push({ name, value, goal, unit, digits });
const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

/** Runs a measurement of each page in turn, so that what else the machine does falls on both. */
async function side(by, turns) {
  const times = by.map(() => []);
  for (let turn = 0; turn < turns; turn++) {
    for (const [index, measure] of by.entries()) times[index].push(await measure());
  }
  return times.map(median);
}

async function serve(options) {
  await build({ configFile, logLevel: 'error', ...options });
  const server = await preview({ configFile, ...options, preview: { port: 0, host: 'localhost' } });
  return server.resolvedUrls.local[0];
}

/** Answers a module of the project to this script, types and all. */
async function load(path) {
  const server = await createServer({
    configFile,
    server: { middlewareMode: true, hmr: false },
    optimizeDeps: { noDiscovery: true, include: [] },
    cacheDir: `${root}node_modules/.vite-bench`,
    appType: 'custom',
  });
  const loaded = await server.ssrLoadModule(root + path);
  return { ...loaded, end: () => server.close() };
}

async function benchVM() {
  const { benchBlockVM, end } = await load('packages/blockvm/bench.ts');
  report('block VM, one common block', await benchBlockVM(), 2, 'µs', 2);
  await end();
}

const usable = '.blocklyToolbox, .blocklyToolboxDiv, .blocklyToolboxCategoryContainer';

const program = await serve({ build: { outDir: `${root}dist/bench-program` } });
const pages = await serve({
  root: `${root}tests/bench`,
  build: {
    outDir: `${root}dist/bench-pages`,
    rollupOptions: { input: ['bare.html', 'window.html'].map((name) => `${root}tests/bench/${name}`) },
  },
});

const browser = await chromium.launch({ executablePath });

/** A window of someone who has been here before: no greeting stands in front of the program. */
async function newContext() {
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 } });
  await context.addInitScript(() => {
    localStorage.setItem('dibbitversion', '99.0.0.0');
    localStorage.setItem('HAS_VIEWED_TOUR', 'true');
  });
  return context;
}
const openPage = async (address) => {
  const context = await newContext();
  const page = await context.newPage();
  await page.goto(address);
  await page.locator(usable).first().waitFor();
  return page;
};

async function benchStart() {
  const open = (address) => async () => {
    const context = await newContext();
    const page = await context.newPage();
    const start = performance.now();
    await page.goto(address, { waitUntil: 'commit' });
    await page.locator(`${usable} >> visible=true`).first().waitFor();
    const time = performance.now() - start;
    await context.close();
    return time;
  };
  const [ours, bare] = await side([open(program), open(`${pages}bare.html`)], 9);
  report('start page usable, against a bare page with the block library', ours / bare, 1.5, 'times', 2);
}

async function benchStartSize() {
  const context = await newContext();
  const page = await context.newPage();
  const scripts = new Map();
  page.on('response', async (response) => {
    if (response.request().resourceType() === 'script') scripts.set(response.url(), response.body());
  });
  await page.goto(program, { waitUntil: 'networkidle' });
  let bytes = 0;
  for (const body of scripts.values()) bytes += gzipSync(await body).length;
  report('script of the start page, compressed', bytes / 1024, 550, 'KB', 0);
  await context.close();
}

/** The longest time between two drawn frames while a block is dragged about. */
async function drag(page) {
  const block = await page.locator('.blocklyBlockCanvas > .blocklyDraggable').first().boundingBox();
  await page.mouse.move(block.x + 20, block.y + 20);
  await page.mouse.down();
  await page.mouse.move(block.x + 60, block.y + 60, { steps: 4 });
  await page.evaluate(() => {
    window.frames_ = [];
    let last = performance.now();
    const frame = (now) => {
      window.frames_.push(now - last);
      last = now;
      if (window.frames_) requestAnimationFrame(frame);
    };
    requestAnimationFrame(frame);
  });
  for (let step = 0; step < 60; step++) {
    await page.mouse.move(block.x + 60 + 3 * step, block.y + 60 + 2 * (step % 20));
    await page.waitForTimeout(8);
  }
  const frames = await page.evaluate(() => window.frames_.slice(1));
  await page.mouse.up();
  return frames.toSorted((a, b) => a - b)[Math.floor(frames.length * 0.95)];
}

async function benchEditor() {
  const ours = await openPage(`${pages}window.html`);
  const bare = await openPage(`${pages}bare.html`);
  const open = (page) => async () => {
    await page.bringToFront();
    return page.evaluate(() => window.bench.openProject(1000));
  };
  const [ourTime, bareTime] = await side([open(ours), open(bare)], 7);
  report('opening a project of 1,000 blocks, against the bare library', ourTime / bareTime, 1.3, 'times', 2);
  await ours.bringToFront();
  report('dragging a block in it, 95 of 100 frames within', await drag(ours), 34, 'ms');
  await ours.context().close();
  await bare.context().close();
}

async function benchConsole() {
  const page = await openPage(`${pages}window.html`);
  await page
    .getByRole('button', { name: /console/i })
    .first()
    .click();
  const longest = await page.evaluate(async () => {
    let worst = 0;
    const observer = new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) worst = Math.max(worst, entry.duration);
    });
    observer.observe({ entryTypes: ['longtask'] });
    for (let burst = 0; burst < 100; burst++) {
      window.bench.print(100);
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
    await new Promise((resolve) => setTimeout(resolve, 500));
    return worst;
  });
  // The browser reports tasks from 50 ms on; no report means that none was that long.
  report('10,000 console lines in bursts, longest hold of the page', longest, 50, 'ms', 0);
  await page.context().close();
}

async function benchStop() {
  const { giveRobot, end } = await load('tests/robots/page.ts');
  const context = await newContext();
  const page = await context.newPage();
  await giveRobot(page);
  await page.goto(`${pages}window.html`);
  await page.locator(usable).first().waitFor();
  await page.evaluate(() => {
    const script =
      '<block type="dibbit_events_when_started"><next><block type="dibbit_control_forever"><statement name="SUBSTACK">' +
      '<block type="dibbit_drivetrain_turn"><field name="TURNDIRECTION">left</field></block></statement></block></next></block>';
    return window.bench.loadProgram(`<xml>${script.repeat(4)}</xml>`);
  });
  const times = [];
  for (let turn = 0; turn < 5; turn++) {
    await page.getByRole('button', { name: 'Start', exact: true }).click();
    await page.waitForTimeout(1500);
    times.push(
      await page.evaluate(async () => {
        const { received } = window.demoRobot;
        const before = received.length;
        const button = [...document.querySelectorAll('button')].find(
          (each) => each.textContent.trim() === 'Stop',
        );
        const pressed = Date.now();
        button.click();
        while (!received.slice(before).some(({ text }) => /stop|END/i.test(text))) {
          await new Promise((resolve) => setTimeout(resolve, 1));
          if (Date.now() - pressed > 2000) return 2000;
        }
        return received.slice(before).find(({ text }) => /stop|END/i.test(text)).time - pressed;
      }),
    );
    await page.waitForTimeout(700);
  }
  report('from Stop to the stop message at the robot, four scripts looping', Math.max(...times), 50, 'ms', 0);
  await context.close();
  await end();
}

await benchVM();
await benchStartSize();
await benchStart();
await benchEditor();
await benchConsole();
await benchStop();
await browser.close();

let isMissed = false;
for (const { name, value, goal, unit, digits } of results) {
  const isMet = value <= goal;
  isMissed ||= !isMet;
  console.log(
    `${isMet ? 'met   ' : 'MISSED'}  ${name}: ${value.toFixed(digits)} ${unit} (goal: at most ${goal})`,
  );
}
process.exit(isMissed ? 1 : 0);
