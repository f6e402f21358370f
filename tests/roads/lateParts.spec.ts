/** Each part that is fetched late fails once, as in a school's network, and then arrives: nobody has to reload the page. */
import type { Locator, Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { controllerOnDesk } from '../controllers/page';
import { giveRobot } from '../robots/page';
import { expect, type Peer, test } from '../visit';
import { robotPanel } from './controllerPeople';
import { button, choose, dialog, paletteBlock, press } from './people';

/**
 * The first request for each late file gets no answer: from the start on for those that follow the robot, and for all others
 * from the moment that the window is there.
 */
async function failOnce(page: Page, follows?: RegExp): Promise<() => void> {
  const asked = new Set<string>();
  let isComplete = false;
  await page.route(/\/assets\/[^/]+\.(js|css)$/, (route, request) => {
    const url = request.url();
    const isFirst = !asked.has(url);
    asked.add(url);
    return isFirst && (isComplete || follows?.test(url)) ? route.abort() : route.continue();
  });
  return () => {
    isComplete = true;
  };
}

/** Presses "Try again" there for as long as it is offered. */
async function insist(place: Locator, wanted: Locator): Promise<void> {
  const again = place.getByRole('button', { name: 'Try again' }).first();
  const isThere = () => wanted.first().isVisible();
  await expect.poll(async () => (await again.isVisible()) || isThere(), { timeout: 60_000 }).toBe(true);
  while (!(await isThere())) {
    // It goes by itself when the next try has begun.
    if (await again.isVisible()) await again.click({ timeout: 1000 }).catch(() => {});
    await place.page().waitForTimeout(100);
  }
}

const tiles = (page: Page) => page.locator('.scene_tile');
const sidePanel = (page: Page) => page.locator('#right_panel');

interface Road {
  peers?: Peer[];
  /** What follows the robot from the start on. Nobody can ask for it again. */
  follows?: RegExp;
  walk(page: Page): Promise<void>;
}

const roads: Partial<Record<LineId, Road>> = {
  dibbit: {
    peers: [giveRobot],
    follows: /smallRobot-/,
    async walk(page) {
      await choose(page, 'File', 'Examples');
      await insist(dialog(page), tiles(page));
      await press(page, 'Back');
      await insist(page.getByRole('banner'), button(page, 'Find my robot'));
      await press(page, 'Find my robot');
      await expect(robotPanel(page)).toContainText('ready');
    },
  },
  kelda: {
    peers: [controllerOnDesk({ type: 'Kelda', granted: true })],
    follows: /followController-/,
    async walk(page) {
      await insist(page.getByRole('banner'), robotPanel(page));
      await expect(robotPanel(page)).toContainText('Kelda is ready');
      await press(page, 'Devices');
      await insist(sidePanel(page), sidePanel(page).locator('.rc_card'));
      await choose(page, 'File', 'New text project');
      await insist(dialog(page), dialog(page).getByRole('button', { name: 'Python', exact: true }));
    },
  },
  sarvik: {
    peers: [controllerOnDesk({ type: 'Sarvik', granted: true })],
    follows: /followController-/,
    async walk(page) {
      await insist(page.getByRole('banner'), robotPanel(page));
      await expect(robotPanel(page)).toContainText('Sarvik is ready');
      await press(page, 'Control');
      await insist(sidePanel(page), button(page, 'Add Sound 1'));
      await press(page, 'Add Sound 1');
      await insist(dialog(page), button(page, 'Fanfare'));
    },
  },
  lumora: {
    async walk(page) {
      await press(page, 'Select Playground');
      await insist(dialog(page), tiles(page));
      await button(page, /^Open Grid/)
        .first()
        .click();
      // The page in the frame has nothing that could say so itself.
      await insist(
        page.locator('.lumora_window'),
        page.frameLocator('.lumora_window iframe').locator('canvas'),
      );
    },
  },
};

for (const [line, { peers = [], follows, walk }] of Object.entries(roads)) {
  test(`${line}: what did not arrive comes with the next try`, async ({ page, visit }) => {
    test.slow();
    const failFromNowOn = await failOnce(page, follows);
    await visit({ line: line as LineId, peers });
    failFromNowOn();
    await walk(page);
  });
}

test('a request that a network has swallowed ends, and is sent again', async ({ page, visit }) => {
  const asked: string[] = [];
  await page.route('**/sampleFilesDataDibbit.json', (route, request) => {
    asked.push(request.url());
    return asked.length > 1 ? route.continue() : undefined;
  });
  await visit();
  await choose(page, 'File', 'Examples');
  await dialog(page).getByRole('button', { name: 'Try again' }).click();
  await expect(tiles(page).first()).toBeVisible();
});

test('a picture in Help that a network has lost is drawn when its files arrive', async ({ page, visit }) => {
  let isLost = true;
  await page.route('**/assets/blockPictures-*', (route) => (isLost ? route.abort() : route.continue()));
  await visit();
  await press(page, 'Help');
  const drive = paletteBlock(page, /^drive, forward, for/);
  await drive.click({ position: { x: 6, y: 12 } });
  await expect(sidePanel(page)).toContainText('The robot drives this far');
  await page.waitForTimeout(1000);
  isLost = false;
  await drive.click({ position: { x: 6, y: 12 } });
  await expect(sidePanel(page).locator('.block_picture svg').first()).toBeVisible();
});
