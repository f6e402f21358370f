/** Children press everything twice, and mean it once. See `packages/basics/presses.ts`. */

import type { Page } from '@playwright/test';
import { boxOf, button, choose, firstBlock, press, program, programBlock } from './roads/people';
import { expect, test } from './visit';

test('a double click opens a group of commands and the console, and types nowhere', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  // The delay holds each press down for 30 ms. If both presses counted, the second would close
  // what the first had opened.
  await button(page, 'Console').dblclick({ delay: 30 });
  await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');
  await expect(page.getByRole('textbox', { name: 'Type a line for your program' })).not.toBeFocused();

  await choose(page, 'File', 'New text project');
  await press(page, 'Python');
  const groups = page.locator('.categoryItem');
  const headings = page.locator('.toolbox_heading');
  await groups.nth(3).dblclick({ delay: 30 });
  // Groups and headings are matched by their index, so both lists have to stand in the same order.
  await expect(headings.nth(3)).toHaveAttribute('aria-expanded', 'true');
  await expect(page.locator('.toolbox_command').first()).toBeVisible();
});

/**
 * Sends raw touch events over the DevTools protocol, so that the browser itself makes taps and
 * gestures out of them. Such a session exists only in Chromium.
 */
async function fingerOn(page: Page) {
  const finger = await page.context().newCDPSession(page);
  // The points are the fingers that are down after the event, so a touchEnd without points lifts
  // them all.
  return (type: string, ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints } as never);
}

test('who taps a block can pull it at once, and then tap a button', async ({ page, visit }) => {
  await visit();
  await expect(firstBlock(page)).toBeVisible();
  const block = programBlock(page, /when started/);
  const { x, y } = await boxOf(block);
  const touch = await fingerOn(page);
  await touch('touchStart', { x: x + 6, y: y + 12 });
  await touch('touchEnd');
  // Follows the tap without a wait and only 2 px beside it, where it could pass for the second
  // half of a double tap.
  await touch('touchStart', { x: x + 8, y: y + 12 });
  for (const way of [20, 60, 100]) await touch('touchMove', { x: x + 8 + way, y: y + 12 });
  await touch('touchEnd');
  const { x: left, y: top } = await boxOf(button(page, 'Console'));
  await touch('touchStart', { x: left + 60, y: top + 20 });
  await touch('touchEnd');
  await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');
  // The finger travels 100 px from where it came down the second time. Asking for more than 80
  // leaves some slack for the start of the drag.
  await expect.poll(async () => (await boxOf(block)).x).toBeGreaterThan(x + 80);
  await expect(program(page).locator('.blocklyDragging')).toHaveCount(0);
});

test('who takes a block again, by the same word, gets one each time', async ({ page, visit }) => {
  await visit();
  await expect(firstBlock(page)).toBeVisible();
  // Measured once, before the loop: each round has to find the word at the very same spot.
  const word = await boxOf(
    page.locator('.blocklyFlyout .blocklyDraggable text', { hasText: 'drive' }).first(),
  );
  for (const count of [1, 2, 3]) {
    await page.mouse.move(word.x + 9, word.y + 9);
    await page.mouse.down();
    // The blocks are dropped at heights of 340, 430 and 520, so that no new one lands on the one
    // before.
    await page.mouse.move(600, 250 + 90 * count, { steps: 8 });
    await page.mouse.up();
    await expect(programBlock(page, /drive/)).toHaveCount(count);
  }
});

test('who has tapped the program can zoom it at once', async ({ page, visit }) => {
  await visit();
  const block = await boxOf(programBlock(page, /when started/));
  const touch = await fingerOn(page);
  const [x, y] = [900, 500];
  await touch('touchStart', { x, y });
  await touch('touchEnd');
  await touch('touchStart', { x, y });
  // The first round puts a second finger down 40 px beside the first, and the others move it to 80
  // and 120. The distance grows threefold, of which the block must show at least a fifth more
  // width.
  for (const way of [40, 80, 120])
    await touch(way === 40 ? 'touchStart' : 'touchMove', { x, y }, { x: x + way, y });
  await touch('touchEnd');
  await expect
    .poll(async () => (await boxOf(programBlock(page, /when started/))).width)
    .toBeGreaterThan(block.width * 1.2);
});

test('a finger that has missed a button presses it with its next tap', async ({ page, visit }) => {
  await visit();
  await expect(firstBlock(page)).toBeVisible();
  const { x, y, width, height } = await boxOf(button(page, 'File'));
  const touch = await fingerOn(page);
  // The first tap lands 14 px below the button's lower edge, the second 4 px above it. With a
  // height of 40 that is 54 and 36, near enough to each other to look like a double tap.
  for (const place of [height + 14, height - 4]) {
    await touch('touchStart', { x: x + width / 2, y: y + place });
    await touch('touchEnd');
  }
  await expect(page.getByRole('menuitem', { name: 'Open ...' })).toBeVisible();
});

test('the playground takes no block out of the hand, and leaves open what a double click opens', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora' });
  await press(page, 'Open Playground');
  const playground = page.frameLocator('.lumora_window iframe');
  await expect(playground.getByRole('button', { name: 'Pictures' })).toBeVisible();
  await page.getByRole('treeitem').first().click();
  const block = await boxOf(page.locator('.blocklyFlyout .blocklyDraggable').first());
  const picture = await boxOf(page.locator('.lumora_window iframe'));
  await page.mouse.move(block.x + 6, block.y + 12);
  await page.mouse.down();
  // The block is let go over the iframe, which is a document of its own, and the drag has to end
  // there all the same.
  await page.mouse.move(picture.x + 50, picture.y + 250, { steps: 5 });
  await page.mouse.up();
  await expect(program(page).locator('.blocklyDragging')).toHaveCount(0);

  await playground.getByRole('button', { name: 'Pictures' }).dblclick({ delay: 30 });
  await expect(playground.getByRole('dialog', { name: 'Pictures' })).toBeVisible();
});
