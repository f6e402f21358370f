/*
 * Opens the built pages in a browser and checks how they start, both undisturbed and when files
 * fail, come late or are replaced. One test is made for each line; it compares the scripts that
 * the page requested with the module lists in `dist`, so a build has to exist first. The other
 * tests mostly catch single files with `page.route` and look for the message, the retry or the
 * fallback. Routes and init scripts are set before the page opens or reloads, as they do not touch
 * what has already been loaded.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from '@playwright/test';
import type { LineId } from '../src/lines/types';
import { lines } from '../tools/lines.mjs';
import { openLine } from './visit';

/** The names under which each line's palette, generators and devices are filed, and those that it borrows. */
const ownNames: Record<LineId, string[]> = {
  dibbit: ['dibbit'],
  pello: ['pello'],
  kelda: ['kelda'],
  mibo: ['mibo'],
  torra: ['torra', 'wendal'],
  sarvik: ['sarvik'],
  flenn: ['flenn', 'sarvik'],
  lumora: ['pg', 'playground', 'kelda', 'mibo'],
};
/**
 * Only in these folders does a file's name say whose it is. A module elsewhere may carry another
 * line's name without being counted as stray.
 */
const filedByLine = /^(src\/BlockEditor\/(Blocks|Generators)|src\/codeGen|packages\/robot-(config|api))\//;
/**
 * These count as stray for every line, since no start page should load them.
 */
const heavyLibrary = /node_modules\/(monaco-editor|pyodide|three|@dimforge|jspdf|js-interpreter|wasm-media)/;

/**
 * Gives the modules inside the requested scripts that are a heavy library or belong to another
 * line. Requests without an entry in the list, such as styles, add nothing.
 */
function strayModules(line: LineId, scripts: string[]): string[] {
  const modules: Record<string, string[]> = JSON.parse(readFileSync(`dist/${line}.modules.json`, 'utf8'));
  // Borrowed names are taken out by name, not by line: for `flenn`, `sarvik` is no stranger,
  // although it is also a line of its own.
  const others = Object.values(ownNames)
    .flat()
    .filter((name) => !ownNames[line].includes(name));
  // The name must be a whole folder or a whole file: `/Torra/` and `/torra.ts` match,
  // `/torraTools.ts` does not.
  const ofOthers = new RegExp(`/(${others.join('|')})(/|\\.ts$)`, 'i');
  return scripts
    .flatMap((script) => modules[script] ?? [])
    .filter((id) => heavyLibrary.test(id) || (filedByLine.test(id) && ofOthers.test(id)));
}

for (const line of lines as LineId[]) {
  test(`${line}: the page opens without a complaint and without what other lines need`, async ({ page }) => {
    const complaints: string[] = [];
    page.on('console', (message) => {
      if (['error', 'warning'].includes(message.type()))
        complaints.push(`${message.text()} ${message.location().url}`);
    });
    // Uncaught errors do not come as console messages, so they are gathered separately.
    page.on('pageerror', (error) => complaints.push(error.message));
    const scripts: string[] = [];
    // Keeps the path below the line's folder, which is how the module list and `dist` name a
    // script. Addresses outside it become an empty string.
    page.on('request', (request) => scripts.push(request.url().split(`/${line}/`)[1] ?? ''));
    // Nothing is fetched ahead, however long the start takes.
    await page.addInitScript(() => Object.assign(window, { requestIdleCallback: () => 0 }));
    await openLine(page, line);
    await expect(page.locator('#file_menu')).toBeVisible();
    // Scripts that are requested late have to be in the list before it is judged.
    await page.waitForLoadState('networkidle');
    expect(complaints).toEqual([]);
    expect(strayModules(line, scripts)).toEqual([]);
    // A file that was requested twice counts once.
    const first = [...new Set(scripts.filter((script) => script.endsWith('.js')))];
    // A school's network takes its time over each file.
    expect(first.length).toBeLessThan(20);
    // One wide letter, and a browser keeps and reads the whole script at twice its size.
    const isWide = (script: string) => /[^\0-\xff]/.test(readFileSync(`dist/${line}/${script}`, 'utf8'));
    expect(first.filter(isWide)).toEqual([]);
    // Safari before 16.4 refuses these. The code editor's library makes such patterns only where it needs them.
    const isRefused = (script: string) =>
      /\bstatic ?\{|\(\?<[=!]/.test(readFileSync(`dist/${line}/${script}`, 'utf8'));
    // Looks at all scripts that were built, not only at those of the start, because a later one
    // would fail just the same.
    const ownScripts = readdirSync(`dist/${line}`, { recursive: true, encoding: 'utf8' }).filter(
      (file) => file.endsWith('.js') && !/\/(TextEditorFiles|editor\.worker)-/.test(file),
    );
    expect(ownScripts.filter(isRefused)).toEqual([]);
  });
}

// Two cases: first the program's part is missing and the page offers another try, then the entry
// script itself is missing and only the status can tell.
test('a program of which only a part arrives says so, and can be loaded again', async ({ page }) => {
  await page.route('**/assets/program-*', (route) => route.abort());
  await openLine(page);
  await expect(page.getByRole('heading', { name: 'Pelmora could not be loaded' })).toBeVisible();
  // The way has to be free before the click, or the second try would fail like the first.
  await page.unroute('**/assets/program-*');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('button', { name: 'Start', exact: true })).toBeVisible();

  await page.route('**/assets/index-*.js', (route) => route.abort());
  await page.reload();
  await expect(page.getByRole('status')).toContainText('could not be loaded');
});

test.describe('in a German browser', () => {
  test.use({ locale: 'de-AT' });
  test('a program that does not arrive says so in German', async ({ page }) => {
    await page.route('**/assets/index-*.js', (route) => route.abort());
    await openLine(page);
    await expect(page.getByRole('status')).toContainText('konnte nicht geladen werden');
  });

  test('a browser that is too old for the program says so in German, and opens nothing', async ({ page }) => {
    // As Chrome 104 and Safari 15.6 answer.
    await page.addInitScript(() => {
      // Says yes to everything but container queries, so that this one lack decides.
      CSS.supports = (name: string) => !name.startsWith('container');
    });
    await openLine(page);
    await expect(page.getByText('Dieser Browser ist zu alt')).toBeVisible();
    await expect(page.locator('#app')).toHaveCount(0);
  });
});

test('on a slow line the first screen says that it loads, and how far it is', async ({ page }) => {
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/assets/program-*.js', (route) => arrival.then(() => route.continue()));
  await openLine(page);
  const status = page.getByRole('status');
  await expect(status).toContainText('Loading');
  // From 0.1 to just under 1: something has arrived, but not everything.
  await expect(status.getByRole('progressbar')).toHaveAttribute('value', /^0\.[1-9]/);
  arrive();
  await expect(page.getByRole('button', { name: 'Start', exact: true })).toBeVisible();
});

for (const name of ['index-*', 'program-*'])
  test(`a sign-in page that the browser has kept for ${name} gives way to the program`, async ({ page }) => {
    const fetched: string[] = [];
    await page.route(`**/assets/${name}.js`, (route, request) => {
      // Only requests made by `fetch` are counted; the browser's own loading of the script is not.
      if (request.resourceType() === 'fetch') fetched.push(request.url());
      // What the browser has kept also answers the first question for the file. The second goes past it.
      const isRenewed = fetched.indexOf(request.url()) !== fetched.lastIndexOf(request.url());
      return isRenewed ? route.continue() : route.fulfill({ contentType: 'text/html', body: 'Sign in' });
    });
    await openLine(page);
    await expect(page.getByRole('button', { name: 'Start', exact: true })).toBeVisible();
  });

test('a new version keeps the header that a school has copied, as its page holds the same script', async ({
  page,
}) => {
  await openLine(page);
  const built = await (await page.request.get('/dibbit/')).text();
  // Takes the first script tag without attributes; the `s` flag lets the match run over several
  // lines.
  const scriptOf = (html: string) => /<script>(.*?)<\/script>/s.exec(html)?.[1];
  expect(scriptOf(built)).toBe(scriptOf(readFileSync('webapp/index.html', 'utf8')));
});

test('styles and panels that did not arrive come by themselves', async ({ page }) => {
  const asked = new Set<string>();
  await page.route(/assets\/(index-[^/]+\.css|panels-[^/]+)$/, (route, request) => {
    // Each file fails exactly once, so a page that asks again gets it.
    if (asked.has(request.url())) return route.continue();
    asked.add(request.url());
    return route.abort();
  });
  await openLine(page);
  const start = page.getByRole('button', { name: 'Start', exact: true });
  // Without its styles the page begins with a picture as wide as the window.
  await expect(start).toBeInViewport({ ratio: 1 });
  await expect(page.locator('#file_menu')).toBeVisible({ timeout: 20_000 });
  // At least three different files were held back, so the test did not pass merely because the
  // pattern met nothing.
  expect(asked.size).toBeGreaterThan(2);
});

test('a font that did not arrive comes with the next try, and the blocks take its widths', async ({
  page,
}) => {
  let isOpen = false;
  // The flag is read at each request, so fonts can be let through later without a new route.
  await page.route('**/*.woff2', (route) => (isOpen ? route.continue() : route.abort()));
  await openLine(page);
  const block = page.locator('.blocklyBlockCanvas > .blocklyDraggable').first();
  await expect(page.locator('#file_menu')).toBeVisible();
  // The width while the font is missing, to compare with below.
  const before = await block.boundingBox();
  isOpen = true;
  await page.keyboard.press('Shift');
  // The font loads and the blocks are measured again some time after the key press, so the width
  // is asked for until it changes.
  await expect.poll(async () => (await block.boundingBox())?.width).not.toBe(before?.width);
  expect(await page.evaluate(() => document.fonts.check('700 12pt Nunito'))).toBe(true);
});

test.describe('a browser in German', () => {
  test.use({ locale: 'de-DE' });

  test('shows the program in English while the German words cannot be had', async ({ page }) => {
    // Stops both kinds of German files, those that begin with `de-` and those with `texts-de-`.
    await page.route(/assets\/(texts-)?de-/, (route) => route.abort());
    await openLine(page);
    await expect(page.getByRole('button', { name: 'Find my robot' })).toBeVisible();
  });
});
