import { readFile } from 'node:fs/promises';
import { expect, type Page, test } from '@playwright/test';
import { choose, dialog, newVisitor, press, visit } from './people';

const arabic = { remembered: { uiLanguage: 'ar' } };

/** Where the first script begins, by the project's file. */
async function storedPlace(page: Page, ...save: [menu: string, row: string]): Promise<string | undefined> {
  const [download] = await Promise.all([page.waitForEvent('download'), choose(page, ...save)]);
  const { workspace } = JSON.parse(await readFile(await download.path(), 'utf8'));
  return /x="[^"]*" y="[^"]*"/.exec(workspace)?.[0];
}

test('a program is stored in the same place as from left to right, however the window looks', async ({
  page,
  browser,
}) => {
  await visit(page, arabic);
  await page.mouse.move(400, 400);
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -300);
  await page.keyboard.up('Control');
  await press(page, 'مساعدة');
  const english = await newVisitor(browser);
  await visit(english);
  expect(await storedPlace(page, 'ملف', 'حفظ')).toBe(await storedPlace(english, 'File', 'Save'));
});

test('typed words keep their order beside names in other letters', async ({ page }) => {
  await visit(page, arabic);
  await page.locator('.blocklyToolboxCategory', { hasText: 'شاشة النص' }).click();
  const words = page.locator('.blocklyToolboxFlyout .blocklyText', { hasText: 'مرحبا' });
  await words.click();
  await page.keyboard.type('مرحبا Dibbit');
  await page.keyboard.press('Enter');
  const places = await words.evaluate((drawn: SVGTextElement) =>
    ['م', 'D'].map((letter) => drawn.getExtentOfChar(drawn.textContent?.indexOf(letter) ?? -1).x),
  );
  expect(places[0]).toBeGreaterThan(places[1] ?? Number.NaN);
});

test('the programs in the help of a command read from left to right', async ({ page }) => {
  await visit(page, { line: 'kelda', ...arabic });
  await choose(page, 'ملف', 'مشروع نصي جديد');
  await dialog(page).getByRole('button', { name: 'Python', exact: true }).click();
  await press(page, /^مساعدة عن .*clear_?screen/i);
  const example = page.locator('pre', { hasText: 'brain.screen.clear_screen()' }).first();
  const [first = Number.NaN, last] = await example.evaluate(({ firstChild }) =>
    [0, 'brain.screen.clear_screen('.length].map((at) => {
      const letter = new Range();
      letter.setStart(firstChild as Text, at);
      letter.setEnd(firstChild as Text, at + 1);
      return letter.getBoundingClientRect().x;
    }),
  );
  expect(last).toBeGreaterThan(first);
});
