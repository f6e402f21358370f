/** Where the pictures on blocks and palettes are. */

/** The folder of the page's fixed files, as the page addresses it. */
const staticFolder = 'static/';

export const uiPictures = `${staticFolder}img/ui_imgs/`;
