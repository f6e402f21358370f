/** The languages that the texts are written in, each under the name that its speakers know it by. */
export const allLocales: Record<string, { name: string; dir?: 'rtl' }> = {
  en: { name: 'English' },
  es: { name: 'Español' },
  fr: { name: 'Français' },
  de: { name: 'Deutsch' },
  ar: { name: 'العربية', dir: 'rtl' },
  'zh-CN': { name: '简体中文' },
};
export const languages = Object.keys(allLocales);

/** What every line needs that puts programs into a slot. */
const downloadTexts = [
  'help',
  'tutorials',
  'text',
  'blockeditor-text',
  'programs',
  'palettes',
  'blockeditor-controllers',
  'blockeditor-devices',
  'download',
  'firmware',
  'vision',
];

export const controllerTexts = [...downloadTexts, 'brainExamples', 'devices', 'python'];

export const cameraRobotTexts = (line: 'sarvik' | 'flenn') => [
  ...downloadTexts,
  'blockeditor-cameraRobots',
  `blockeditor-${line}`,
  'cameraRobots',
];
