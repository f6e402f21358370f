// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { HELPFUNCTION, helpIndexPort } from '../controls/help';
import { settings } from '../settings';
import {
  checkAPIAccess,
  followHelpSite,
  helpSiteStore,
  injectLanguageIntoURL,
  setAPIURL,
  showBlockPage,
  showCommandPage,
} from './sitePages';

const site = 'https://help.test/v5';
const languages = ['de', 'zh-TW'];
const answer = (status: number) => vi.stubGlobal('fetch', async () => new Response('', { status }));

// The store and the pin outlive a test, so each starts unpinned, with access and a known page. The
// last test connects an index and nothing takes it away again: tests that count on its absence
// must stand before it.
beforeEach(() => {
  settings.helpSite = site;
  helpSiteStore.set({ currentAPIUrl: `${site}/home/blocks/drive.html`, hasAccess: true, isOnline: true });
  HELPFUNCTION.setPinnedStatus(false);
  answer(404);
});

// In the second row "de" is dropped as a supported first segment before "zh-TW" goes in; in the
// last, "fr" is not in the list, so the English address is left.
test.each([
  ['home/drive.html', 'de', 'de/home/drive.html'],
  ['de/home/drive.html', 'zh-TW', 'zh-TW/home/drive.html'],
  ['de/home/drive.html', 'en', 'home/drive.html'],
  ['de/home/drive.html', 'fr', 'home/drive.html'],
])('the page %s in %s is %s', (page, language, expected) => {
  expect(injectLanguageIntoURL(`${site}/${page}`, language, languages)).toBe(`${site}/${expected}`);
});

test('a kept page withstands other pages, but not a whole address', () => {
  const kept = helpSiteStore.get().currentAPIUrl;
  HELPFUNCTION.setPinnedStatus(true);
  setAPIURL('home/turn.html', false, 'de', true);
  expect(helpSiteStore.get().currentAPIUrl).toBe(kept);
  // A whole address lifts the pin, which is why the path after it gets through.
  setAPIURL(`${site}/de/home/turn.html`, true);
  setAPIURL('home/stop.html', false, 'de', true);
  expect(helpSiteStore.get().currentAPIUrl).toBe(`${site}/de/home/stop.html`);
});

test('the landing page comes when the site answers again', async () => {
  await checkAPIAccess();
  expect(helpSiteStore.get().hasAccess).toBe(false);
  answer(200);
  await checkAPIAccess();
  expect(helpSiteStore.get()).toMatchObject({
    hasAccess: true,
    currentAPIUrl: `${site}/home/blocks/Help_Landing.html`,
  });
});

test('the page that was on show is there again when the panel opens', async () => {
  helpSiteStore.set({ hasAccess: true, isOnline: true, currentAPIUrl: 'https://help.test/blocks/drive' });
  // The listeners are gone at once, but the attempt already begun goes on; the wait lets it end
  // before the address is read.
  followHelpSite()();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(helpSiteStore.get().currentAPIUrl).toBe('https://help.test/blocks/drive');
});

test('a site without an index still shows the pages that are asked for', async () => {
  answer(200);
  // Access is already recorded, so the checks ask only for the languages again and leave the page.
  await showCommandPage('python', 'wait');
  await checkAPIAccess();
  expect(helpSiteStore.get().currentAPIUrl).toBe(`${site}/home/python/wait.html`);
});

test("the first block that is asked about gets its page, not the site's landing page", async () => {
  helpIndexPort.connect({
    getAPIFile: async () => ({ supported_languages: languages }),
    hasValidAPIFile: () => true,
  });
  // Without an address or access, showBlockPage waits for the first contact, which puts up the
  // landing page, and then replaces it. The later check finds access recorded and changes no page.
  helpSiteStore.set({ currentAPIUrl: '', hasAccess: false });
  answer(200);
  await showBlockPage('pello_motion_spin');
  await checkAPIAccess();
  expect(helpSiteStore.get().currentAPIUrl).toBe(`${site}/home/blocks/pello_motion_spin.html`);
});
