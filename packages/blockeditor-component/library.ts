/**
 * The one place where the block library is imported. What this program needs of it is offered by `BlockEditor`; types are
 * taken from here.
 */
import * as Blockly from 'blockly/core';
import * as english from 'blockly/msg/en';

type Texts = Record<string, string>;

const translations: Record<string, () => Promise<unknown>> = {
  es: () => import('blockly/msg/es'),
  fr: () => import('blockly/msg/fr'),
  de: () => import('blockly/msg/de'),
  ar: () => import('blockly/msg/ar'),
  'zh-CN': () => import('blockly/msg/zh-hans'),
};

Blockly.setLocale(english as unknown as Texts);

/** Puts the library's own texts into the language. `reword` may answer better words for a text, by its name. */
export async function setLibraryLanguage(
  language: string,
  reword: (name: string) => string | undefined,
): Promise<void> {
  const translated = (await translations[language]?.()) as Texts | undefined;
  Blockly.setLocale({ ...(english as unknown as Texts), ...translated });
  for (const name of Object.keys(Blockly.Msg)) Blockly.Msg[name] = reword(name) ?? Blockly.Msg[name] ?? '';
}

export { Blockly };
