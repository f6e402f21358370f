/** Written help in the best language there is. Each language is loaded when it is first needed. */
import { i18n } from '../i18n';
import type { Load } from '../lines/types';
import { type BlockHelp, type HelpEntry, readHelpFile } from './helpTexts';

/** The last language of the list that has help wins: a regional code stands before its base language. */
export const systemLanguageHelpDoc = (
  available: ReadonlySet<string>,
  languages: readonly string[] = i18n.languages,
): string => languages.filter((code) => code !== 'en' && available.has(code)).at(-1) ?? 'en';

const languageOf = (path: string) => /\/help\/([^/]+)\//.exec(path)?.[1] ?? '';

/** `files` are texts below webapp/help, by their path. */
export function helpFiles(files: Record<string, Load<string>>) {
  const languages = new Set(Object.keys(files).map(languageOf));
  const loaded = new Map<string, Promise<BlockHelp>>();

  function inLanguage(language = systemLanguageHelpDoc(languages)): Promise<BlockHelp> {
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

  /** In English where the language has none. */
  const find = async (type: string): Promise<HelpEntry | undefined> =>
    (await inLanguage())[type] ?? (await inLanguage('en'))[type];

  return { inLanguage, find };
}
