import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, type Page, test } from '@playwright/test';
import { lines } from '../tools/lines.mjs';

const vite = fileURLToPath(new URL('../node_modules/vite/bin/vite.js', import.meta.url));

/** The files of a build, as any web server would hand them out. */
async function serve(page: Page, folder: string): Promise<string> {
  const address = 'http://line.example/';
  await page.route(`${address}**`, (route) => {
    const path = join(folder, new URL(route.request().url()).pathname);
    return existsSync(path) ? route.fulfill({ path }) : route.fulfill({ status: 404 });
  });
  return `${address}index.html`;
}

for (const line of lines) {
  test(`${line}: the page opens without a complaint, and says what it can do`, async ({ page }, testInfo) => {
    const folder = testInfo.outputPath('page');
    execFileSync(process.execPath, [vite, 'build', '--logLevel', 'error', '--outDir', folder], {
      env: { ...process.env, PRODUCT_LINE: line },
    });
    const complaints: string[] = [];
    page.on('console', (message) => {
      if (['error', 'warning'].includes(message.type())) complaints.push(message.text());
    });
    page.on('pageerror', (error) => complaints.push(error.message));
    await page.goto(await serve(page, folder));
    const heading = line === 'dibbit' ? 'Welcome to Dibbit!' : 'is not ready yet';
    await expect(page.getByRole('heading', { name: heading })).toBeVisible();
    await page.waitForLoadState('networkidle');
    expect(complaints).toEqual([]);
  });
}

test('a program of which only a part arrives says so, and can be loaded again', async ({ page }) => {
  await page.route('**/assets/program-*', (route) => route.abort());
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Pelmora could not be loaded' })).toBeVisible();
  await page.unroute('**/assets/program-*');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('button', { name: 'Start', exact: true })).toBeVisible();

  await page.route('**/assets/index-*.js', (route) => route.abort());
  await page.reload();
  await expect(page.getByRole('status')).toContainText('could not be loaded');
});
