/** Where nothing scrolls sideways, browsers turn a swiped page back. */
import type { Page } from '@playwright/test';
import { wholeBrowser } from '../browser';
import { expect, test } from '../visit';
import { boxOf, choose, dialog, moveFinger } from './people';

test.use({ hasTouch: true, launchOptions: wholeBrowser });

/** A finger that moves 400 px to the right, as one that would turn a page back. */
async function swipe(page: Page, x: number, y: number): Promise<void> {
  await moveFinger(page, x, y, 400, 0);
  // The browser goes a moment after the finger.
  await page.waitForTimeout(500);
  expect(page.url(), `after a swipe from ${x}, ${y}`).toContain('http');
}

for (const [width, height] of [
  [1024, 768],
  [768, 1024],
] as const)
  test.describe(`${width} x ${height}`, () => {
    test.use({ viewport: { width, height } });

    test('a swipe to the right leads back to no other page', async ({ page, visit }) => {
      await page.goto('data:text/html,before');
      await visit({ remembered: { expandLogicCategory: 'enabled' } });
      const { x, y } = await boxOf(page.getByRole('treeitem').first());
      await swipe(page, 300, 8);
      await swipe(page, x + 10, y + 10);
      await swipe(page, x + 10, height - 120);
      await page.getByRole('treeitem', { name: 'Variables' }).click();
      await page.getByText('Make a variable', { exact: true }).click();
      await swipe(page, 20, height - 20);
      const title = await boxOf(dialog(page).getByRole('heading'));
      await swipe(page, title.x, title.y);
      await page.keyboard.press('Escape');
      await choose(page, 'File', 'Examples');
      await expect(dialog(page)).toBeVisible();
      await swipe(page, 200, height / 2);
    });
  });
