import { currentLine } from './lines';

/** Every language that the language menu can offer, under the name that its speakers know it by. */
export const allLocales: Record<string, { name: string }> = {
  en: { name: 'English' },
  es: { name: 'Español' },
  fr: { name: 'Français' },
  de: { name: 'Deutsch' },
  ar: { name: 'العربية' },
  'zh-CN': { name: '简体中文' },
};

/** The languages of this line, as far as its texts are translated. */
export const supportedLanguages = (): string[] => currentLine.languages;
