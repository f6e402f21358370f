/** What people do in the window, by the names and roles that they see or hear. */
import { readFile } from 'node:fs/promises';
import { type Browser, expect, type Locator, type Page } from '@playwright/test';
import { giveRobot } from '../robots/page';
import { type Visit, visitWith } from '../visit';

type Box = NonNullable<Awaited<ReturnType<Locator['boundingBox']>>>;
type RobotOptions = Parameters<typeof giveRobot>[1];

/** Somebody who has been here before, with a floor robot nearby. */
export async function visit(
  page: Page,
  { robot, ...rest }: Visit & { robot?: RobotOptions } = {},
): Promise<void> {
  await visitWith(page, { ...rest, peers: [(each) => giveRobot(each, robot)] });
  await expect(firstBlock(page)).toBeVisible();
}

export const newVisitor = async (browser: Browser): Promise<Page> => (await browser.newContext()).newPage();

export const button = (page: Page, name: string | RegExp): Locator =>
  page.getByRole('button', { name, exact: true });
export const press = (page: Page, name: string | RegExp): Promise<void> => button(page, name).click();

/** Opens a menu and goes through its rows to the last one. */
export async function choose(page: Page, menu: string, ...rows: string[]): Promise<void> {
  await press(page, menu);
  for (const name of rows) await page.getByRole('menuitem', { name, exact: true }).click();
}

export async function chooseFile(
  page: Page,
  opening: Promise<void>,
  name: string,
  buffer: Buffer,
): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), opening]);
  await chooser.setFiles({ name, mimeType: '', buffer });
}

export const openFile = (page: Page, name: string, text: string): Promise<void> =>
  chooseFile(page, choose(page, 'File', 'Open ...'), name, Buffer.from(text));

/** The project as its file holds it. */
export async function saved(page: Page) {
  const [download] = await Promise.all([page.waitForEvent('download'), choose(page, 'File', 'Save')]);
  return JSON.parse(await readFile(await download.path(), 'utf8'));
}

export const dialog = (page: Page): Locator => page.getByRole('dialog');

export const paletteBlock = (page: Page, words: RegExp): Locator => page.getByRole('option', { name: words });
export const program = (page: Page): Locator => page.getByRole('region', { name: 'Blocks workspace.' });
export const programBlock = (page: Page, words: RegExp): Locator =>
  program(page).getByRole('figure', { name: words });

/** The same in every language. */
export const firstBlock = (page: Page): Locator =>
  page.locator('.blocklySvg > .blocklyWorkspace .blocklyPath').first();

/** The block that runs, or that the next step runs, as a screen reader tells it. */
export const litBlock = (page: Page): Locator =>
  page.locator('.block_active > .blocklyPath, .block_queued > .blocklyPath');

/** Where it is, once it stands still. */
export async function boxOf(place: Locator): Promise<Box> {
  let before: Box | null = null;
  for (;;) {
    const box = await place.boundingBox();
    if (box && JSON.stringify(box) === JSON.stringify(before)) return box;
    before = box;
    await place.page().waitForTimeout(50);
  }
}

/** Takes a block near its upper left corner and lets it go there. */
async function drag(page: Page, block: Locator, x: number, y: number): Promise<void> {
  const from = await boxOf(block);
  await page.mouse.move(from.x + 6, from.y + 12);
  await page.mouse.down();
  await page.mouse.move(from.x + 40, from.y + 20, { steps: 3 });
  await page.mouse.move(x + 6, y + 12, { steps: 5 });
  await page.mouse.up();
}

export async function dragUnder(page: Page, block: Locator, above: Locator): Promise<void> {
  const { x, y, height } = await boxOf(above);
  await drag(page, block, x + 4, y + height - 6);
}

export async function dragInto(page: Page, block: Locator, place: Locator): Promise<void> {
  const { x, y } = await boxOf(place);
  await drag(page, block, x, y);
}

export const robotLog = (page: Page): Promise<string[]> => page.evaluate(() => window.demoRobot.log);
export const robotMoves = (page: Page): Promise<boolean> => page.evaluate(() => window.demoRobot.isMoving);

/** The top bar's buttons that reach out of the window or lie over one another. */
export const crowdedButtons = (page: Page) =>
  page
    .getByRole('banner')
    .getByRole('button')
    .evaluateAll((buttons) =>
      buttons.flatMap((each) => {
        const { left, right, top, height } = each.getBoundingClientRect();
        const isClear = [left + 4, right - 4].every(
          (x) =>
            document.elementsFromPoint(x, top + height / 2).some((found) => found === each) &&
            !buttons.some(
              (other) => other !== each && document.elementsFromPoint(x, top + height / 2).includes(other),
            ),
        );
        return isClear ? [] : [each.textContent];
      }),
    );

/** The top bar's buttons that reach out of it, and their words that reach out of them. */
export const spilledWords = (page: Page) =>
  page.getByRole('banner').evaluate((bar) => {
    const isInside = (inner: Element, outer: DOMRect) => {
      const { left, right, top, bottom } = inner.getBoundingClientRect();
      return (
        left >= outer.left - 1 &&
        right <= outer.right + 1 &&
        top >= outer.top - 1 &&
        bottom <= outer.bottom + 1
      );
    };
    return [...bar.querySelectorAll('button')].flatMap((button) => [
      ...(isInside(button, bar.getBoundingClientRect()) ? [] : [button.textContent]),
      ...[...button.querySelectorAll('span:not(.only_spoken)')]
        .filter((words) => words.checkVisibility() && !isInside(words, button.getBoundingClientRect()))
        .map((words) => words.textContent),
    ]);
  });

/** A finger that moves over the page. */
export async function moveFinger(
  page: Page,
  x: number,
  y: number,
  right: number,
  down: number,
): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', [{ x, y }]);
  for (let step = 1; step <= 20; step++) {
    await touch('touchMove', [{ x: x + (right * step) / 20, y: y + (down * step) / 20 }]);
    await page.waitForTimeout(16);
  }
  await touch('touchEnd', []);
}
