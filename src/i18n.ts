/**
 * Texts. Keys are English sentences or identifiers; block texts have the namespace "blockeditor". English comes with the
 * program, every other language is loaded when it is chosen. Each area keeps its texts in a file of its own under
 * webapp/locales/<language>/. Those in the folder lines/ are loaded only by the product lines that name them.
 */
import { setNumberLanguage } from '@pelmora/basics';
import { english } from './englishTexts';
import { allLocales, supportedLanguages } from './languages';
import { currentLine } from './lines';
import { getLogger } from './logger';
import { storageInterface } from './StorageInterface';
import type { KnownKey, TextKey } from './textKeys';

type Texts = Record<string, string>;

const log = getLogger('i18n');
const languageKey = 'uiLanguage';
const blockTexts = 'blockeditor:';

const others = import.meta.glob<{ default: Texts }>([
  '../webapp/locales/*/*.json',
  '!../webapp/locales/en/*.json',
]);

const isBlockFile = (path: string) => path.includes('/blockeditor');

/** The texts of each language that is loaded. Those of blocks have names of their own. */
const catalogue: Record<string, { blocks: Texts; rest: Texts }> = {};
let current = 'en';

function addTexts(language: string, files: [path: string, texts: Texts][]): void {
  // What data names may be called like a member that every object has.
  catalogue[language] ??= { blocks: Object.create(null) as Texts, rest: Object.create(null) as Texts };
  const { blocks, rest } = catalogue[language];
  for (const [path, texts] of files) Object.assign(isBlockFile(path) ? blocks : rest, texts);
}

addTexts(
  'en',
  Object.entries(english).map(([path, file]) => [path, file.default]),
);

const findIn = (language: string, key: string): string | undefined =>
  key.startsWith(blockTexts)
    ? catalogue[language]?.blocks[key.slice(blockTexts.length)]
    : catalogue[language]?.rest[key];

/** In English where the language has no text. */
const find = (key: string, language = current): string | undefined =>
  findIn(language, key) || findIn('en', key);

/** The supported language nearest to the wanted one: the same code, or the same language of another region. */
function nearestLanguage(wanted: readonly string[], supported = supportedLanguages()): string {
  for (const code of wanted) {
    const exact = supported.find((each) => each.toLowerCase() === code.toLowerCase());
    const near = supported.find((each) => each.split('-')[0] === code.toLowerCase().split('-')[0]);
    if (exact ?? near) return exact ?? near ?? 'en';
  }
  return 'en';
}

/** The languages of this line that the menu can offer: English, and those whose texts are there. */
export const languagesWithTexts = (): string[] =>
  supportedLanguages().filter(
    (code) => code === 'en' || Object.keys(others).some((path) => path.includes(`/locales/${code}/`)),
  );

const listeners = new Set<(language: string) => void>();
let lastChoice = '';
const preparations = new Set<(language: string) => Promise<() => void>>();

export const i18n = {
  /** `params` fill the gaps of the text, such as "{{name}}". With `lng` it is that language's. */
  t<const Key extends string>(key: Key & KnownKey<Key>, params: Record<string, unknown> = {}): string {
    const text = find(key, params.lng as string | undefined);
    if (!text) log.error('there is no text for', key);
    return (text || key.replace(blockTexts, '')).replace(/\{\{(\w+)\}\}/g, (_, name: string) =>
      String(params[name] ?? ''),
    );
  },
  /** Whether the English catalogue or the current language has a text for the key. */
  exists: (key: string): key is TextKey => !!find(key),
  /** What data names, such as an example or a virtual device. Where the catalogue has no text for it, the name is shown as it is. */
  nameOf(name: string): string {
    return this.exists(name) ? this.t(name) : name;
  },
  /** The keys of the block texts that begin so. English has them all. */
  blockTextKeys: (beginning: string): string[] =>
    Object.keys(catalogue.en?.blocks ?? {}).filter((key) => key.startsWith(beginning)),
  get language(): string {
    return current;
  },
  get languages(): readonly string[] {
    return current === 'en' ? ['en'] : [current, 'en'];
  },
  dir: (language = current): 'ltr' | 'rtl' => allLocales[language]?.dir ?? 'ltr',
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
    current = language;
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
  addTexts(language, texts);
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
      .then(() => {
        current = language;
      })
      .catch((error: unknown) => log.warn('texts could not be loaded for', language, error));
  await Promise.all([loadTexts('en'), language !== 'en' && switchOver()]);
  applyToPage();
}
