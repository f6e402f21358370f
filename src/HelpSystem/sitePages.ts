/** The help site of the lines that have one: which of its pages is on show, and whether it can be reached. */
import { appState, isForFirstGeneration } from '../AppInfo';
import { HELPFUNCTION, helpIndexPort, helpStore } from '../controls/help';
import { get_API_URL } from '../helpers';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import { canAccessWithError } from '../online';
import { settings } from '../settings';
import { createStore } from '../store';

const log = getLogger('HelpRenderer');

/**
 * Without a site every line shows its built-in help. Decided anew each time: the classroom controller's second generation has
 * its help on the site, the first has not.
 */
export const usesHelpSite = (): boolean =>
  settings.helpSite !== '' && currentLine.hasHelpSite === true && !isForFirstGeneration();

/** The same page in another language: its code stands right after the site's address, and English has none. */
export function injectLanguageIntoURL(url: string, language: string, supported: readonly string[]): string {
  const base = settings.helpSite;
  if (!url.startsWith(base)) return url;
  const [first = '', ...rest] = url.slice(base.length).split('/').filter(Boolean);
  const path = supported.includes(first) ? rest : [first, ...rest].filter(Boolean);
  const segment = language !== 'en' && supported.includes(language) ? [language] : [];
  return [base, ...segment, ...path].join('/');
}

export function getDefaultAPI_URL(supported: readonly string[]): string {
  const language = supported.includes(i18n.language) ? i18n.language : 'en';
  const page = appState.getAppState().mode === 'Blocks' ? 'blocks' : 'python';
  return `${injectLanguageIntoURL(get_API_URL(true), language, supported)}/home/${page}/Help_Landing.html`;
}

/** None when the index cannot be had: the site then shows its English pages. */
export async function getSupportedLanguages(): Promise<string[]> {
  const index = helpIndexPort.current;
  try {
    const languages = (await index?.getAPIFile())?.supported_languages;
    if (index?.hasValidAPIFile() && Array.isArray(languages)) return languages.map(String);
  } catch (error) {
    log.error('[API] Error fetching API file:', error);
  }
  return [];
}

export const helpSiteStore = createStore({
  currentAPIUrl: '',
  supportedLanguages: [] as string[],
  /** Not known before the first test has ended. */
  hasAccess: undefined as boolean | undefined,
  isOnline: true,
});

const isIndexValid = () => helpIndexPort.current?.hasValidAPIFile() ?? false;

/** Goes back to the landing page. */
export async function refetchAPIData(): Promise<void> {
  const supportedLanguages = await getSupportedLanguages();
  helpSiteStore.set({ supportedLanguages, currentAPIUrl: getDefaultAPI_URL(supportedLanguages) });
}

export async function checkAPIAccess(): Promise<void> {
  const { hasAccess: hadAccess, isOnline: wasOnline, currentAPIUrl } = helpSiteStore.get();
  const hasAccess =
    settings.helpSite !== '' &&
    (await canAccessWithError(currentAPIUrl).catch((error) => {
      log.info('the help site does not answer:', error);
      return false;
    }));
  helpSiteStore.set(hasAccess ? { hasAccess, isOnline: true } : { hasAccess });
  if (!hasAccess) return;
  if (!hadAccess || !wasOnline) await refetchAPIData();
  // Every page that is asked for tests a site without an index anew. The landing page would replace them all.
  else if (!isIndexValid()) helpSiteStore.set({ supportedLanguages: await getSupportedLanguages() });
}

/** Shows a page: a path on the site, which a kept page withstands, or a whole address, which always comes through. */
export function setAPIURL(
  url: string,
  rawLink = false,
  currentLanguage = 'en',
  languageSupported = false,
): void {
  const { hasAccess, isOnline } = helpSiteStore.get();
  if (!hasAccess || !isOnline || !isIndexValid()) void checkAPIAccess();
  if (rawLink) {
    HELPFUNCTION.setPinnedStatus(false);
    helpSiteStore.set({ currentAPIUrl: url });
  } else if (helpStore.get().pinned) {
    log.info('[API] HelpRenderer is pinned. Not changing URL.');
  } else {
    const segment = languageSupported && currentLanguage !== 'en' ? [currentLanguage] : [];
    helpSiteStore.set({ currentAPIUrl: [settings.helpSite, ...segment, url].join('/') });
  }
}

async function showPage(folder: string, name: string): Promise<void> {
  // The first answer of the site leads to its landing page, which would take the place of this one.
  if (!helpSiteStore.get().hasAccess) await reachSite();
  const isSupported = helpSiteStore.get().supportedLanguages.includes(i18n.language);
  setAPIURL(`home/${folder}/${encodeURIComponent(name)}.html`, false, i18n.language, isSupported);
}

/** The site files a block's page under its type, and a command's under its language and its key. */
export const showBlockPage = (type: string): Promise<void> => showPage('blocks', type);
export const showCommandPage = (language: string, key: string): Promise<void> => showPage(language, key);

/** Between blocks and text no page is of use any more, not even a kept one. */
export function showLandingPage(): void {
  const { currentAPIUrl, supportedLanguages } = helpSiteStore.get();
  HELPFUNCTION.setPinnedStatus(false);
  if (currentAPIUrl) helpSiteStore.set({ currentAPIUrl: getDefaultAPI_URL(supportedLanguages) });
}

let reaching: Promise<void> | undefined;

/** One attempt at a time. The page that was on show when the panel closed is still the one to show. */
function reachSite(): Promise<void> {
  const test = () =>
    helpSiteStore.get().currentAPIUrl ? checkAPIAccess() : refetchAPIData().then(checkAPIAccess);
  reaching ??= test().finally(() => {
    reaching = undefined;
  });
  return reaching;
}

async function onLanguageChange(): Promise<void> {
  HELPFUNCTION.setPinnedStatus(false);
  const supported = await getSupportedLanguages();
  const { currentAPIUrl } = helpSiteStore.get();
  setAPIURL(injectLanguageIntoURL(currentAPIUrl, i18n.language, supported), true);
}

const onOffline = () => helpSiteStore.set({ isOnline: false });
function onOnline(): void {
  helpSiteStore.set({ isOnline: true });
  void checkAPIAccess();
}

/** Follows the network and the language until the answered operation is called. */
export function followHelpSite(): () => void {
  window.addEventListener('online', onOnline);
  window.addEventListener('offline', onOffline);
  i18n.on('languageChanged', onLanguageChange);
  void reachSite();
  return () => {
    window.removeEventListener('online', onOnline);
    window.removeEventListener('offline', onOffline);
    i18n.off('languageChanged', onLanguageChange);
  };
}
