/*
 * Checks which news record a page shows: the one from the content server, the one kept in the
 * database, or the built-in one. A test first sets what the network answers, then loads a page
 * with fresh modules, starts it and reads the first blurb. Loading twice within a test plays a
 * second visit, as the database outlives the modules.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import type { WhatsNewRecord } from './records';

const blurb = (content: string) => ({ img: '', content, url: '' });
const record = (timestamp: number, data: WhatsNewRecord['data']): WhatsNewRecord => ({
  forVersion: '9.0.0',
  timestamp,
  data,
});
/**
 * Has to lie above the timestamp of the built-in record, just as the 1 of the older record has to
 * lie below it.
 */
const newest = 4_000_000_000;

/** A page that has just been loaded, with the browser's database as the last one left it. */
const loadPage = async () => {
  // After the reset, imports give new instances. The settings must therefore be imported after it,
  // or the server would be set on an object that the new page does not use.
  vi.resetModules();
  const { settings } = await import('../settings');
  settings.contentServer = 'https://content.test';
  return import('./WhatsNewData');
};

beforeEach(async () => {
  vi.stubGlobal('navigator', { onLine: true });
  // The deletion is not awaited: IndexedDB queues a later opening of the same name behind it.
  for (const { name } of await indexedDB.databases()) indexedDB.deleteDatabase(name ?? '');
});

/**
 * A new Response is made for each call, because a body can be read only once.
 */
const answer = (body: string, status = 200) =>
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => new Response(body, { status })),
  );

const shownText = async (page: Awaited<ReturnType<typeof loadPage>>, languages = ['en']) =>
  (await page.getWhatsNewData(languages))?.blurbs[0]?.content;

// The built-in text is recognised by the word "stability". The fourth row has a timestamp that
// would win, so it is the shape of its data that must rule it out.
test.each([
  ['a newer record', JSON.stringify(record(newest, { en: { a: blurb('fresh') } })), 200, 'fresh'],
  ['an older record', JSON.stringify(record(1, { en: { a: blurb('stale') } })), 200, /stability/],
  ['an error page in JSON', '{"error":"not found"}', 404, /stability/],
  ['another JSON document', '{"timestamp":4000000000,"data":{"en":"hello"}}', 200, /stability/],
  ['a page that is no JSON', '<html>', 200, /stability/],
])('%s from the content server', async (_name, body, status, expected) => {
  answer(body, status);
  const page = await loadPage();
  await page.startWhatsNew();
  expect(await shownText(page)).toMatch(expected);
});

test('without the internet, what was kept is shown again', async () => {
  answer(JSON.stringify(record(newest, { en: { a: blurb('fresh') } })));
  // Awaited, so that the record has been fetched before the next visit begins.
  await (await loadPage()).startWhatsNew();
  vi.stubGlobal('navigator', { onLine: false });
  const later = await loadPage();
  // Deliberately not awaited: the reading below has to wait for the kept record by itself.
  void later.startWhatsNew();
  expect(await shownText(later)).toBe('fresh');
});

test('without a database the built-in record is shown', async () => {
  vi.stubGlobal('indexedDB', undefined);
  const page = await loadPage();
  void page.startWhatsNew();
  expect(await shownText(page)).toMatch(/stability/);
});

test('nobody waits for a database that never opens', async () => {
  vi.stubGlobal('indexedDB', { open: () => new IDBOpenDBRequest() });
  const page = await loadPage();
  // The clock is replaced after the page has loaded, since its imports take real time.
  vi.useFakeTimers();
  void page.startWhatsNew();
  const show = vi.fn();
  void page.getWhatsNewData(['en']).then(show);
  // A tenth of the limit in `databaseOpener`, so the built-in record has to come without that
  // limit running out.
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ forVersion: page.getBaseData().forVersion }));
});

test('the base language wins over the regional one, and English serves the rest', async () => {
  const data = { en: { a: blurb('hi') }, 'pt-BR': { a: blurb('oi') }, pt: { a: blurb('olá') } };
  answer(JSON.stringify(record(newest, data)));
  const page = await loadPage();
  await page.startWhatsNew();
  // The record has a text for pt-BR, which is also first in the list, yet pt is chosen. For fr it
  // has none, so the next call falls through to en.
  expect(await shownText(page, ['pt-BR', 'pt', 'en'])).toBe('olá');
  expect(await shownText(page, ['fr', 'en'])).toBe('hi');
});
