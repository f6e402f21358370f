import { expect, test } from '@playwright/test';
import type { LineId } from '../src/lines/types';
import { lines } from '../tools/lines.mjs';
import { openLine } from './visit';

for (const line of lines as LineId[]) {
  test(`${line}: the page opens without a complaint, and greets`, async ({ page }) => {
    const complaints: string[] = [];
    page.on('console', (message) => {
      if (['error', 'warning'].includes(message.type())) complaints.push(message.text());
    });
    page.on('pageerror', (error) => complaints.push(error.message));
    await openLine(page, line);
    await expect(page.getByRole('heading', { name: new RegExp(`Welcome to ${line}`, 'i') })).toBeVisible();
    await page.waitForLoadState('networkidle');
    expect(complaints).toEqual([]);
  });
}

test('a program of which only a part arrives says so, and can be loaded again', async ({ page }) => {
  await page.route('**/assets/program-*', (route) => route.abort());
  await openLine(page);
  await expect(page.getByRole('heading', { name: 'Pelmora could not be loaded' })).toBeVisible();
  await page.unroute('**/assets/program-*');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('button', { name: 'Start', exact: true })).toBeVisible();

  await page.route('**/assets/index-*.js', (route) => route.abort());
  await page.reload();
  await expect(page.getByRole('status')).toContainText('could not be loaded');
});
