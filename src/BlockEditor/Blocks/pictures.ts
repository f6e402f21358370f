/** Where the pictures on blocks and palettes are. */

/** The folder of the page's fixed files, as the page addresses it. */
const staticFolder = 'static/';

export const uiPictures = `${staticFolder}img/ui_imgs/`;

/** Categories that have a picture; the others show their colour only. */
const drawn = new Set([
  'drivetrain',
  'actions',
  'motion',
  'movement',
  'message',
  'inertial',
  'arm',
  'controller',
  'screen',
  'vision',
  'ai_vision',
  'magnet',
  'leds',
  'pen',
  'sounds',
  'looks',
  'sensing',
  'console',
  'event',
  'control',
  'operators',
  'data',
  'myblocks',
  'comment',
  'mixed',
]);

/** The picture on a category's disc: white, or black on the light colours of the high-contrast theme. */
export const categoryIcon = (style: string, themeSuffix: string): string | undefined =>
  drawn.has(style) ? `${staticFolder}img/blocks/categories/${style}${themeSuffix}.svg` : undefined;
