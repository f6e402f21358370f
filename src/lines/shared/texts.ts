/** The languages that the texts are written in. */
export const languages = ['en', 'es', 'fr', 'de', 'ar', 'zh-CN'];

/** The texts of a controller that has virtual robots too. */
export const controllerAndPlaygroundTexts = [
  'help',
  'tutorials',
  'brainExamples',
  'text',
  'blockeditor-text',
  'playground',
  'python',
  'programs',
  'blockeditor-controllers',
  'palettes',
  'blockeditor-devices',
  'devices',
  'download',
  'firmware',
  'vision',
];

export const cameraRobotTexts = (line: 'sarvik' | 'flenn') => [
  'help',
  'tutorials',
  'text',
  'blockeditor-text',
  'programs',
  'palettes',
  'blockeditor-controllers',
  'blockeditor-devices',
  'blockeditor-cameraRobots',
  `blockeditor-${line}`,
  'cameraRobots',
  'download',
  'firmware',
  'vision',
];
