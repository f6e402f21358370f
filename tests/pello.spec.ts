/** The construction kit's roads: blocks, the Drive tab, and Python in its worker. */
import type { Page } from '@playwright/test';
import { button, choose, dialog, litBlock, press } from './roads/people';
import { expect, inPage, test } from './visit';

const kit = { line: 'pello' as const, peers: [inPage(new URL('./robots/pelloInPage.ts', import.meta.url))] };

const log = (page: Page) => page.evaluate(() => window.demoPello.log);
const sticks = (page: Page) => page.evaluate(() => window.demoPello.sticks);

test('a child steps through an example, runs it, and then drives by hand', async ({ page, visit }) => {
  await visit(kit);
  await expect(page.getByText('Press “Devices” and say what your robot is made of.')).toBeVisible();
  await choose(page, 'File', 'Examples');
  await button(page, /^Press to go/).click();
  await press(page, 'Find my robot');
  await expect(dialog(page)).toContainText('Calibrating Pello');
  await expect(dialog(page)).toBeHidden();

  await press(page, 'Step');
  await expect(litBlock(page)).toHaveCount(1);
  await press(page, 'Start');
  await expect.poll(() => log(page)).toContain('SET_SWITCH_LED 1 -100');
  await page.evaluate(() => window.demoPello.pressBumper());
  await expect.poll(() => log(page)).toContain('DRIVE_FOR 675 50');

  await page.getByRole('tab', { name: 'Drive' }).click();
  await expect.poll(() => log(page)).toContain('(stop)');
  await expect(page.getByText('Reconfiguring Pello Brain')).toBeVisible();
  await press(page, 'Split Arcade');
  await expect(page.getByText('Reconfiguring Pello Brain')).toBeHidden();
  await expect(page.getByRole('region', { name: 'Bumper' })).toContainText('TRUE');
  await page.keyboard.down('w');
  await page.getByRole('application', { name: /^Right stick/ }).hover({ position: { x: 20, y: 110 } });
  await page.mouse.down();
  await expect.poll(() => sticks(page)).toEqual([-100, 0, 0, 100]);
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await expect.poll(() => sticks(page)).toEqual([0, 0, 0, 0]);
  await page.mouse.up();
  await press(page, 'Boost');
  await expect.poll(() => log(page)).toContain('MAG_BOOST 2 500');

  await choose(page, 'File', 'Examples');
  await button(page, /^The arm moves a disk/).click();
  await expect(page.getByRole('tab', { name: 'Code' })).toHaveAttribute('aria-selected', 'true');
  await expect.poll(async () => (await log(page)).at(-1)).toBe('(port 4 motor)');
  expect((await log(page)).join()).not.toContain('refused');
});
