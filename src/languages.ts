import {
  targetIsDibbit,
  targetIsFlenn,
  targetIsKelda,
  targetIsMibo,
  targetIsPello,
  targetIsPlaygrounds,
  targetIsSarvik,
  targetIsTorra,
} from './targetPlatform';

/** Every language that the language menu can offer, under the name that its speakers know it by. */
export const allLocales: Record<string, { name: string }> = {
  en: { name: 'English' },
  es: { name: 'Español' },
  fr: { name: 'Français' },
  de: { name: 'Deutsch' },
  ar: { name: 'العربية' },
  'zh-CN': { name: '简体中文' },
};

const all = Object.keys(allLocales);

/** The languages of each line, as far as its texts are translated. */
const byLine: [boolean, string[]][] = [
  [targetIsDibbit, all],
  [targetIsPello, ['en']],
  [targetIsMibo, ['en']],
  [targetIsTorra, ['en']],
  [targetIsKelda, ['en']],
  [targetIsPlaygrounds, ['en']],
  [targetIsSarvik, ['en']],
  [targetIsFlenn, ['en']],
];

export const supportedLanguages = (): string[] => byLine.find(([isLine]) => isLine)?.[1] ?? all;
