/** The product line's built-in help, in the best language there is. Each language is loaded when it is first needed. */
import { i18n } from '../i18n';
import { type BlockHelp, readHelpFile } from './helpTexts';

const files = import.meta.glob<string>('../../webapp/help/*/*.md', { query: '?raw', import: 'default' });
const languageOf = (path: string) => path.split('/').at(-2) ?? '';

/** Whether there are help texts, by UI language code. */
export const helpLanguages: Record<string, boolean> = Object.fromEntries(
  Object.keys(files).map((path) => [languageOf(path), true]),
);

const loaded = new Map<string, Promise<BlockHelp>>();

function loadHelp(language: string): Promise<BlockHelp> {
  const known = loaded.get(language);
  if (known) return known;
  const texts = Object.entries(files)
    .filter(([path]) => languageOf(path) === language)
    .map(([, load]) => load());
  const help = Promise.all(texts).then((all): BlockHelp => Object.assign({}, ...all.map(readHelpFile)));
  loaded.set(language, help);
  // After a failure, such as a moment without the internet, the next request tries again.
  help.catch(() => loaded.delete(language));
  return help;
}

/** The last language of the list that has help wins: a regional code stands before its base language. */
export const systemLanguageHelpDoc = (
  available = helpLanguages,
  languages: readonly string[] = i18n.languages,
): string => languages.filter((code) => code !== 'en' && available[code]).at(-1) ?? 'en';

export const getBlocksData = (): Promise<BlockHelp> => loadHelp(systemLanguageHelpDoc());
export const getEnBlocks = (): Promise<BlockHelp> => loadHelp('en');

/** The help text of a block type: English where the language has none, and a word of apology where there is none at all. */
export async function findMarkdownByID(id: string): Promise<string> {
  const entry = (await getBlocksData())[id] ?? (await getEnBlocks())[id];
  return entry?.markdown ?? i18n.t('Help not implemented', { blockId: id });
}
