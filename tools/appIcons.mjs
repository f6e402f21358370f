/** Draws the pictures that greet people on each line, into webapp/public/appicons: `node tools/appIcons.mjs`. */
import { chromium } from '@playwright/test';
import { box, disc, line, paper } from './examples/pictures.mjs';
import { ensureChromium, root } from './prepare.mjs';

/**
 * Two wheels at one height, 32 to either side of 96, the middle of a picture 192 wide.
 */
const wheels = (y) => [64, 128].map((x) => disc(x, y, 14, paper)).join('');

/** A ground colour, and white shapes on it. */
const icons = {
  kelda: [
    '#c23b3b',
    (ground) => box(42, 58, 108, 76, 12, paper) + box(56, 72, 62, 48, 6, ground) + disc(134, 96, 7, ground),
  ],
  torra: [
    '#0f766e',
    () =>
      box(44, 136, 64, 14, 7, paper) +
      line('M76 138V98L112 58L146 84', paper, 14) +
      line('M146 84V108', paper, 8),
  ],
  mibo: [
    '#6d43b8',
    (ground) => box(46, 56, 100, 58, 12, paper) + box(66, 70, 60, 28, 6, ground) + wheels(136),
  ],
  pello: [
    '#1f8a48',
    (ground) =>
      box(46, 68, 100, 46, 10, paper) +
      [56, 86, 116].map((x) => box(x, 54, 20, 18, 5, paper) + disc(x + 10, 92, 6, ground)).join('') +
      wheels(136),
  ],
  sarvik: [
    '#b45309',
    (ground) => disc(96, 96, 54, paper) + disc(96, 96, 28, ground) + disc(105, 87, 9, paper),
  ],
  flenn: [
    '#0369a1',
    (ground) =>
      line('M60 60L132 132M132 60L60 132', paper, 10) +
      [60, 132]
        .flatMap((x) => [60, 132].map((y) => disc(x, y, 22, paper) + disc(x, y, 13, ground)))
        .join('') +
      box(80, 80, 32, 32, 9, paper),
  ],
  lumora: [
    '#be2f78',
    () => line('M96 42L144 69V123L96 150L48 123V69ZM48 69L96 96L144 69M96 96V150', paper, 10),
  ],
};

const browser = await chromium.launch({ executablePath: ensureChromium() });
/**
 * The window is as large as the drawing, so a plain screenshot of the page is the icon, 192 by
 * 192.
 */
const page = await browser.newPage({ viewport: { width: 192, height: 192 } });
// Each drawing is handed its ground colour, because holes are shapes in that colour painted over
// white ones. SVG shows later shapes on top, so the order within a drawing matters.
for (const [name, [ground, draw]] of Object.entries(icons)) {
  // The margin that a browser gives a body would shift the drawing and cut it off.
  await page.setContent(
    `<body style="margin:0"><svg width="192" height="192">${box(0, 0, 192, 192, 48, ground)}${draw(ground)}</svg>`,
  );
  // Without the browser's white backdrop, what the ground leaves uncovered at its rounded corners
  // stays transparent.
  await page.screenshot({ path: `${root}webapp/public/appicons/${name}-app.png`, omitBackground: true });
}
await browser.close();
