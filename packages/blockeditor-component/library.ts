/**
 * The one place where the block library is imported. What this program needs of it is offered by `BlockEditor`; types are
 * taken from here.
 */
import * as Blockly from 'blockly/core';
import * as englishModule from 'blockly/msg/en';

/** A block joins another one from this far away, about the height of a block: small hands don't aim better. */
const reach = 48;
Object.assign(Blockly.config, { snapRadius: reach, connectingSnapRadius: reach });

type Texts = Record<string, string>;

const translations: Record<string, () => Promise<unknown>> = {
  es: () => import('blockly/msg/es'),
  fr: () => import('blockly/msg/fr'),
  de: () => import('blockly/msg/de'),
  ar: () => import('blockly/msg/ar'),
  'zh-CN': () => import('blockly/msg/zh-hans'),
};

const english = { ...englishModule } as unknown as Texts;
Blockly.setLocale(english);

/**
 * Fetches the library's own texts of a language, and answers what puts them in place. `reword` answers better words for some of
 * them, by the texts' names.
 */
export async function fetchLibraryTexts(language: string, reword: () => Texts): Promise<() => void> {
  const translated = (await translations[language]?.()) as Texts | undefined;
  return () => Blockly.setLocale({ ...english, ...translated, ...reword() });
}

export { Blockly };
