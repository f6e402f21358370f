/**
 * Each file that is fetched late goes wrong twice, as in a school's network: the program asks a second time by itself. Then it
 * arrives, and nobody has to reload the page. `MISHAP=half` does the same to all files.
 */
import { readFileSync } from 'node:fs';
import type { Locator, Page, Route } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { controllerOnDesk } from '../controllers/page';
import { giveRobot } from '../robots/page';
import { expect, type Peer, patient, test } from '../visit';
import { robotPanel } from './controllerPeople';
import { button, choose, dialog, dragUnder, openFile, paletteBlock, press, programBlock } from './people';

/**
 * What can happen to one request. The keys are also the values that MISHAP takes.
 */
const mishaps: Record<string, (route: Route) => Promise<void>> = {
  broken: (route) => route.abort(),
  empty: (route) => route.fulfill({ body: '' }),
  // Like "empty", this is answered with status 200, so only the type and the content show that it
  // is not the file.
  replaced: (route) =>
    route.fulfill({ contentType: 'text/html', body: '<!doctype html><title>Sign in</title>' }),
  missing: (route) => route.fulfill({ status: 404, body: 'Not found' }),
  async half(route) {
    // The real answer is fetched first, so the status and headers are genuine and only the body is
    // cut. Of 1001 bytes the first 500 arrive.
    const response = await route.fetch();
    const body = await response.body();
    await route.fulfill({ response, body: body.subarray(0, body.length / 2) });
  },
  async late(route) {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    await route.continue();
  },
};
/**
 * A name in MISHAP has to be one of the keys above; for another there would be no function to
 * call.
 */
const ways = process.env.MISHAP ? [process.env.MISHAP] : Object.keys(mishaps);

const lateFiles =
  /\/(assets\/[^/]+\.(js|css|wasm)|python\/.+|LumoraWindow\.html|static\/[^/]+\/[^/]+\.json)(\?.*)?$/;

/** Each file has its own way, whatever else is fetched beside it and in whichever order. */
function wayOf(url: string): string {
  const [name = ''] = /[^/]+$/.exec(url) ?? [];
  // Cuts the build's eight-character hash and all that follows it, so a file keeps its way when
  // its content changes: "app-12345678.js" becomes "app".
  const letters = [...name.replace(/-[\w-]{8}\..*/, '')];
  // Adds up the character codes and takes the remainder. With all six ways "app" gives 97 + 112 +
  // 112 = 321, and 321 % 6 = 3, which is "missing".
  return ways[letters.reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % ways.length]!;
}

/** Call this when the window is there. */
async function failTwice(page: Page): Promise<void> {
  const asked = new Map<string, number>();
  await page.route(lateFiles, (route, request) => {
    const type = request.resourceType();
    // The type is part of the key, so a file that is fetched and later loaded as a script is
    // counted separately for each.
    const key = `${type} ${request.url()}`;
    const count = asked.get(key) ?? 0;
    asked.set(key, count + 1);
    // Counts 0 and 1 go wrong and the third fetch gets through. What the browser loads itself,
    // such as a script or a style, is lost once and arrives the second time.
    if (type === 'fetch' && count < 2) return mishaps[wayOf(request.url())]!(route);
    // What has come may be lost on its way to the browser, which asks for it on its own account.
    return type !== 'fetch' && count < 1 ? route.abort() : route.continue();
  });
}

/** Presses "Try again" there for as long as it is offered. */
async function insist(place: Locator, wanted: Locator): Promise<void> {
  const again = place.getByRole('button', { name: 'Try again' }).first();
  const isThere = () => wanted.first().isVisible();
  // Waits until there is either something to press or nothing left to do; a file may simply arrive
  // after the page's own second try.
  await expect.poll(async () => (await again.isVisible()) || isThere(), { timeout: 60_000 }).toBe(true);
  // One press may not be enough, since several files can fail one after the other. A click that
  // misses because the button has just gone is ignored, and the loop looks again.
  while (!(await isThere())) {
    // It goes by itself when the next try has begun.
    if (await again.isVisible()) await again.click({ timeout: 1000 }).catch(() => {});
    await place.page().waitForTimeout(100);
  }
}

const tiles = (page: Page) => page.locator('.scene_tile');
const sidePanel = (page: Page) => page.locator('#right_panel');

/** A program for the virtual robot: drive forward for 250 mm. */
function trip(): string {
  // The line's default project supplies the remaining fields; the model and the workspace are then
  // written over it.
  const project = readFileSync('src/FileSys/DefaultProjects/lumora/blocks.json', 'utf8');
  const number = '<shadow type="math_number"><field name="NUM">250</field></shadow>';
  const drive = `<block type="pg_drivetrain_drive_for"><value name="AMOUNT">${number}</value></block>`;
  const workspace = `<xml><block type="pg_events_when_started" x="40" y="40"><next>${drive}</next></block></xml>`;
  return JSON.stringify({ ...JSON.parse(project), robotModel: 'lumora', workspace });
}

interface Road {
  peers?: Peer[];
  walk(page: Page): Promise<void>;
}

/**
 * A line without an entry gets no test here, and one without peers starts with none.
 */
const roads: Partial<Record<LineId, Road>> = {
  dibbit: {
    peers: [giveRobot],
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
    // The controller has been granted already, so the robot gets ready without any "Connect". The
    // panel in the top bar is itself a late part and has to be waited for first.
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
      const playground = page.frameLocator('.lumora_window iframe').locator('body');
      const view = page.locator('.lumora_window');
      // First the window around the playground has to offer the next try, then the playground's
      // own page inside the frame, which fetches files of its own.
      await insist(view, playground.locator('#app > *'));
      await insist(playground, playground.locator('canvas'));
      await openFile(page, 'Trip.lumorablocks', trip());
      // A dialog says what the program still lacks.
      const arrived = playground.locator('.engine_board').getByText('250');
      // A press on "Start" either brings the 250 from the program onto the board or opens a
      // dialog. The dialog is closed and "Start" pressed again until the number is there.
      while (!(await arrived.isVisible())) {
        await press(page, 'Start');
        await patient
          .poll(async () => (await arrived.isVisible()) || (await button(page, 'OK').isVisible()))
          .toBe(true);
        if (await button(page, 'OK').isVisible()) await press(page, 'OK');
      }
    },
  },
};

for (const [line, { peers = [], walk }] of Object.entries(roads)) {
  test(`${line}: what did not arrive comes with the next try`, async ({ page, visit }) => {
    test.slow();
    await visit({ line: line as LineId, peers });
    await failTwice(page);
    await walk(page);
    // What is still under way would fail with the page.
    await page.unrouteAll({ behavior: 'ignoreErrors' });
  });
}

test('a request that a network has swallowed ends, and is sent again', async ({ page, visit }) => {
  const asked: string[] = [];
  // The first request is neither answered nor refused, so it stays open; later ones go through.
  await page.route('**/sampleFilesDataDibbit.json', (route, request) => {
    asked.push(request.url());
    return asked.length > 1 ? route.continue() : undefined;
  });
  // The clock is installed before the visit so that the page's timers run on it from the
  // beginning.
  await page.clock.install();
  await visit();
  await choose(page, 'File', 'Examples');
  await expect.poll(() => asked.length).toBe(1);
  // Moves on only after the request has been seen, because its time limit cannot run out before it
  // was sent. The page must have given up within these 15 seconds.
  await page.clock.fastForward(15_000);
  await dialog(page).getByRole('button', { name: 'Try again' }).click();
  await expect(tiles(page).first()).toBeVisible();
});

test('a picture in Help that a network has lost is drawn when its files arrive', async ({ page, visit }) => {
  let isLost = true;
  await page.route('**/assets/blockPictures-*', (route) => (isLost ? route.abort() : route.continue()));
  await visit();
  await press(page, 'Help');
  await page.getByRole('treeitem').first().click();
  const drive = paletteBlock(page, /^drive, forward, for/);
  await drive.click({ position: { x: 6, y: 12 } });
  await expect(sidePanel(page)).toContainText('The robot drives this far');
  // Gives the lost files time to fail. If the way were opened at once, the first try might succeed
  // and nothing would have been tested.
  await page.waitForTimeout(1000);
  isLost = false;
  // The same block is pressed again, so a failure that was remembered for good would show here.
  await drive.click({ position: { x: 6, y: 12 } });
  await expect(sidePanel(page).locator('.block_picture svg').first()).toBeVisible();
});

test('a page that a newer version has overtaken is loaded again, and the project is there', async ({
  page,
  visit,
}) => {
  // Nothing is fetched ahead.
  await page.addInitScript(() => Object.assign(window, { requestIdleCallback: () => 0 }));
  await visit();
  const drive = programBlock(page, /^drive, forward, for/);
  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), programBlock(page, /when started/));
  await expect(drive).toBeVisible();
  // From now on the files of the loaded page are gone, and the page's own address names a
  // different script. Help has not been opened yet, so it needs a file that no longer exists.
  await page.route('**/assets/*', (route) => route.fulfill({ status: 404 }));
  await page.route('**/dibbit/', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: '<script src="./assets/index-new.js"></script><p id="app">',
    }),
  );
  await press(page, 'Help');
  await expect(sidePanel(page)).toContainText('has been updated');
  // The routes have to go before the page is loaded again, or it would get the made-up page
  // without a program.
  await page.unrouteAll();
  await press(page, 'Load the page again');
  await expect(drive).toBeVisible();
  await press(page, 'Help');
  await expect(sidePanel(page).getByRole('button', { name: 'Try again' })).toHaveCount(0);
});

test('pictures that did not arrive come with the next key', async ({ page, visit }) => {
  await page.route('**/robot_config/**', (route) => route.abort());
  await visit({ line: 'kelda' });
  await press(page, 'Devices');
  const picture = sidePanel(page).locator('img.rc_icon').first();
  // A picture that is complete and has no width has failed; one that is still loading is not
  // complete yet.
  const isBroken = () => picture.evaluate((img: HTMLImageElement) => img.complete && img.naturalWidth === 0);
  await expect.poll(isBroken).toBe(true);
  await page.unrouteAll();
  // Shift writes nothing and moves nothing, so the key press alone has to bring the pictures back.
  // The route is removed first, so that this try can succeed.
  await page.keyboard.press('Shift');
  await expect.poll(isBroken).toBe(false);
});
