/** The languages that the texts are written in. */
export const languages = ['en', 'es', 'fr', 'de', 'ar', 'zh-CN'];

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
