/** How a browser test comes to the page of a product line, with the robots, hosts and services that it wants around it. */
import { readFileSync } from 'node:fs';
import { test as base, expect, type Page } from '@playwright/test';
import type { LineId } from '../src/lines/types';
import { bundleOnce } from './bundle';

/** Puts a stand-in in its place, before the page loads. */
export type Peer = (page: Page) => Promise<unknown>;

/** A stand-in that runs in the page before the program does. It finds `globals` on `window`. */
export const inPage =
  (entry: URL, globals: Record<string, unknown> = {}): Peer =>
  async (page) =>
    page.addInitScript({
      content: `Object.assign(window, ${JSON.stringify(globals)});\n${await bundleOnce(entry)}`,
    });

/** No test can press the browser's own dialogs. Without them files are read and downloaded, as on most tablets. */
export const withoutFileDialogs: Peer = (page) =>
  page.addInitScript(() => {
    for (const name of ['showOpenFilePicker', 'showSaveFilePicker']) Reflect.deleteProperty(window, name);
  });

/** Laptops with Windows 7 or 8 stay at Chrome 109 or Firefox 115. What came later is taken away, so that nothing leans on it. */
const asInAnOldBrowser: Peer = (page) =>
  page.addInitScript(() => {
    const iterator = Object.getPrototypeOf(Object.getPrototypeOf([].values()));
    const later: [owner: object, names: string][] = [
      [Array.prototype, 'toReversed toSorted toSpliced with'],
      [iterator, 'drop every filter find flatMap forEach map reduce some take toArray'],
      [Set.prototype, 'difference intersection isSubsetOf union'],
      [Object, 'groupBy'],
      [Map, 'groupBy'],
      [Promise, 'try withResolvers'],
      [AbortSignal, 'any'],
      [Intl, 'Segmenter'],
      [Element.prototype, 'ariaPressed'],
      [HTMLElement.prototype, 'hidePopover showPopover togglePopover'],
      // Playwright's own sockets parse with `URL.parse`.
      [URL, 'canParse'],
    ];
    for (const [owner, names] of later)
      for (const name of names.split(' ')) Reflect.deleteProperty(owner, name);
  });

/** Firefox 115, which Debian 11 has, passes over style rules that ask for what an element holds. Playwright drives only its own. */
const withoutHas: Peer = (page) =>
  page.route('**/*.css', (route, request) => {
    const styles = readFileSync(`dist${new URL(request.url()).pathname}`, 'utf8');
    return route.fulfill({ contentType: 'text/css', body: styles.replaceAll(':has(', ':unknown(') });
  });

/** The tests also build Flenn under a name that the program does not know: see `tools/lines.mjs`. */
type BuildName = LineId | 'ninth';

/** What the browser of somebody who has been here before keeps: no news, no first tour. */
export const knownVisitor = (line: BuildName) => ({
  [`${line === 'lumora' ? 'pg' : line}version`]: '99.0.0.0',
  HAS_VIEWED_TOUR: 'true',
});

/**
 * A dialog moves to its place as it comes. Nobody has read it by then, but Playwright may press it on its way, and so near the last
 * press that the page takes both for one.
 */
const withDialogsInPlace: Peer = (page) =>
  page.addInitScript(() => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync('.dialog { animation: none !important; }');
    document.adoptedStyleSheets = [sheet];
  });

/** Opens a line's page. The server builds a line when it is first asked for, and that time is not the test's. */
export async function openLine(page: Page, line: BuildName = 'dibbit'): Promise<void> {
  const info = base.info();
  const { timeout } = info;
  const asked = Date.now();
  info.setTimeout(0);
  const answer = await page.request.get(`/${line}/`, { timeout: 0 });
  // A build that fails says why.
  expect(answer.ok(), answer.ok() ? '' : await answer.text()).toBe(true);
  info.setTimeout(timeout + Date.now() - asked);
  await withDialogsInPlace(page);
  await page.goto(`/${line}/`);
}

export interface Visit {
  line?: BuildName;
  peers?: Peer[];
  /** What the browser has kept of earlier visits. */
  remembered?: Record<string, string>;
  /** The browser writes into files, with dialogs that the test has put in. */
  writesFiles?: boolean;
}

/** Somebody who has been here before opens the page. Settles when the whole window is there. */
export async function visitWith(page: Page, options: Visit = {}): Promise<void> {
  const { line = 'dibbit', peers = [], remembered, writesFiles } = options;
  for (const peer of [asInAnOldBrowser, ...peers]) await peer(page);
  if (base.info().project.name === 'Firefox 115') await withoutHas(page);
  if (!writesFiles) await withoutFileDialogs(page);
  await page.addInitScript(
    (items) => {
      // A reload keeps what the program has stored since.
      for (const [key, value] of Object.entries(items)) localStorage[key] ??= value;
    },
    { ...knownVisitor(line), ...remembered },
  );
  await openLine(page, line);
  // The panels around the program come last, and the keyboard's shortcuts with them.
  await expect(page.locator('#file_menu')).toBeVisible();
  // The blocks are drawn again when their font is there.
  await page.evaluate(() => document.fonts.ready.then(() => {}));
}

export const test = base.extend<{ visit: (options?: Visit) => Promise<void> }>({
  visit: async ({ page }, use) => {
    const complaints: string[] = [];
    page.on('console', (message) => {
      if (message.text().includes('there is no text for')) complaints.push(message.text());
    });
    await use((options) => visitWith(page, options));
    expect(complaints).toEqual([]);
  },
});
export { expect };

/** Python takes its time on a busy machine. */
export const patient = expect.configure({ timeout: 90_000 });
