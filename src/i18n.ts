/**
 * Texts. Keys are English sentences or identifiers; block texts have the namespace "blockeditor". English comes with the
 * program, every other language is loaded when it is chosen. Each area keeps its texts in a file of its own under
 * webapp/locales/<language>/. Those in the folder lines/ are loaded only by the product lines that name them.
 */
import { setNumberLanguage } from '@pelmora/basics';
import i18next from 'i18next';
import { allLocales, supportedLanguages } from './languages';
import { currentLine } from './lines';
import { getLogger } from './logger';
import { storageInterface } from './StorageInterface';
import type { KnownKey, TextKey } from './textKeys';

type Texts = Record<string, string>;

const log = getLogger('i18n');
const languageKey = 'uiLanguage';
const blockTexts = 'blockeditor';

const english = import.meta.glob<{ default: Texts }>('../webapp/locales/en/*.json', { eager: true });
const others = import.meta.glob<{ default: Texts }>([
  '../webapp/locales/*/*.json',
  '!../webapp/locales/en/*.json',
]);

const isBlockFile = (path: string) => path.split('/').pop()?.startsWith(blockTexts) ?? false;

/** Joins the files of one language into its two namespaces. */
function merge(files: [path: string, texts: Texts][]): Record<string, Texts> {
  const merged: Record<string, Texts> = { translation: {}, [blockTexts]: {} };
  for (const [path, texts] of files)
    Object.assign(merged[isBlockFile(path) ? blockTexts : 'translation'] ?? {}, texts);
  return merged;
}

/** The supported language nearest to the wanted one: the same code, or the same language of another region. */
function nearestLanguage(wanted: readonly string[], supported = supportedLanguages()): string {
  for (const code of wanted) {
    const exact = supported.find((each) => each.toLowerCase() === code.toLowerCase());
    const near = supported.find((each) => each.split('-')[0] === code.toLowerCase().split('-')[0]);
    if (exact ?? near) return exact ?? near ?? 'en';
  }
  return 'en';
}

void i18next.init({
  lng: 'en',
  fallbackLng: 'en',
  ns: ['translation', blockTexts],
  defaultNS: 'translation',
  nsSeparator: ':',
  // Keys are sentences with dots and colons in them; only the block namespace stands before a colon.
  keySeparator: false,
  interpolation: { escapeValue: false },
  returnEmptyString: false,
  initAsync: false,
  saveMissing: true,
  missingKeyHandler: (_languages, namespace, key) => log.error('there is no text for', `${namespace}:${key}`),
  resources: { en: merge(Object.entries(english).map(([path, file]) => [path, file.default])) },
});

/** The languages of this line that the menu can offer: English, and those whose texts are there. */
export const languagesWithTexts = (): string[] =>
  supportedLanguages().filter(
    (code) => code === 'en' || Object.keys(others).some((path) => path.includes(`/locales/${code}/`)),
  );

const listeners = new Set<(language: string) => void>();
let lastChoice = '';
const preparations = new Set<(language: string) => Promise<() => void>>();

export const i18n = {
  t<const Key extends string>(key: Key & KnownKey<Key>, params?: Record<string, unknown>): string {
    const isBlockText = key.startsWith(`${blockTexts}:`);
    return i18next.t(isBlockText ? key.slice(blockTexts.length + 1) : key, {
      ...params,
      ns: isBlockText ? blockTexts : 'translation',
      nsSeparator: false,
    }) as string;
  },
  /** Whether the English catalogue or the current language has a text for the key. */
  exists(key: string): key is TextKey {
    const isBlockText = key.startsWith(`${blockTexts}:`);
    const options = { ns: isBlockText ? blockTexts : 'translation', nsSeparator: false as const };
    return i18next.exists(isBlockText ? key.slice(blockTexts.length + 1) : key, options);
  },
  /** What data names, such as an example or a virtual device. Where the catalogue has no text for it, the name is shown as it is. */
  nameOf(name: string): string {
    return this.exists(name) ? this.t(name) : name;
  },
  /** The keys of the block texts that begin so. English has them all. */
  blockTextKeys(beginning: string): string[] {
    const texts: Texts = i18next.getResourceBundle('en', blockTexts);
    return Object.keys(texts).filter((key) => key.startsWith(beginning));
  },
  get language(): string {
    return i18next.language;
  },
  get languages(): readonly string[] {
    return i18next.languages;
  },
  dir: (language = i18next.language): 'ltr' | 'rtl' => i18next.dir(language),
  on(_event: 'languageChanged', callback: (language: string) => void): void {
    listeners.add(callback);
  },
  off(_event: 'languageChanged', callback: (language: string) => void): void {
    listeners.delete(callback);
  },
  /**
   * For texts that do not stand in the catalogue, such as a library's own. `prepare` fetches them and answers what puts them in
   * place, which is called before anybody hears of the change.
   */
  beforeChange(prepare: (language: string) => Promise<() => void>): void {
    preparations.add(prepare);
  },
  /**
   * Loads the language's texts, switches to it, remembers the choice and then tells the listeners. Fails, with everything as
   * it was, when the texts cannot be loaded.
   */
  async changeLanguage(language: string): Promise<void> {
    if (!(language in allLocales)) return;
    lastChoice = language;
    const fetched = [...preparations].map((prepare) => prepare(language));
    const [, ...prepared] = await Promise.all([loadTexts(language), ...fetched]);
    // Another language was chosen while these texts were on their way.
    if (lastChoice !== language) return;
    for (const putInPlace of prepared) putInPlace();
    await i18next.changeLanguage(language);
    storageInterface.writeKey(languageKey, language);
    applyToPage();
    for (const listener of [...listeners]) listener(language);
  },
};

const loadedLanguages = new Set<string>();

async function loadTexts(language: string): Promise<void> {
  if (loadedLanguages.has(language)) return;
  const own = currentLine.texts.length > 0 ? (await import('./lineTexts')).default : {};
  const files = Object.entries({ ...others, ...own }).filter(([path]) => {
    const [, ofLanguage, ofLines] = /locales\/([^/]+)\/(?:lines\/(.+)\.json)?/.exec(path) ?? [];
    return ofLanguage === language && (!ofLines || currentLine.texts.includes(ofLines));
  });
  const texts = await Promise.all(
    files.map(async ([path, load]): Promise<[string, Texts]> => [path, (await load()).default]),
  );
  for (const [namespace, bundle] of Object.entries(texts.length > 0 ? merge(texts) : {})) {
    // "Deep" adds to the texts that are there. Else both are copied, which takes longer than reading them.
    i18next.addResourceBundle(language, namespace, bundle, true, true, { skipCopy: true });
  }
  loadedLanguages.add(language);
}

function applyToPage(): void {
  setNumberLanguage(i18n.language);
  if (typeof document === 'undefined') return;
  document.documentElement.lang = i18n.language;
  document.documentElement.dir = i18n.dir();
}

/**
 * Switches to the remembered language, or the browser's, before the page is drawn. English stays if texts are missing; the start
 * fails without the line's English ones.
 */
export async function startLanguage(): Promise<void> {
  const remembered = storageInterface.readKey(languageKey);
  const language = nearestLanguage(remembered ? [remembered] : (globalThis.navigator?.languages ?? []));
  const switchOver = () =>
    loadTexts(language)
      .then(() => i18next.changeLanguage(language))
      .catch((error: unknown) => log.warn('texts could not be loaded for', language, error));
  await Promise.all([loadTexts('en'), language !== 'en' && switchOver()]);
  applyToPage();
}
