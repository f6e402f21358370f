/** A finger on the page belongs to the program, and when room is short, what the hand needs comes first. */
import type { Page } from '@playwright/test';
import { expect, test } from '../visit';
import { boxOf, choose, dialog } from './people';

const tablets = [
  [1024, 768],
  [768, 1024],
] as const;

/** A finger that moves 400 px to the right, as one that would turn a page back. */
async function swipe(page: Page, x: number, y: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', [{ x, y }]);
  for (let way = 20; way <= 400; way += 20) {
    await touch('touchMove', [{ x: x + way, y }]);
    await page.waitForTimeout(16);
  }
  await touch('touchEnd', []);
  // The browser goes a moment after the finger.
  await page.waitForTimeout(500);
  expect(page.url(), `after a swipe from ${x}, ${y}`).toContain('http');
}

for (const [width, height] of tablets) {
  test.describe(`${width} x ${height}`, () => {
    test.use({ viewport: { width, height }, hasTouch: true });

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
}
