/*
 * Runs the app in Arabic and checks what must not be mirrored: stored places, numbers, typed words
 * and program text. Order on the screen is measured from the positions of single characters,
 * because the text content is the same whichever way it is drawn. The language is handed over as a
 * remembered setting when a page is visited, so it holds from the first load. The last test also
 * fills the browser's memory with old projects, to see how menus fit a small window.
 */
import { readFile } from 'node:fs/promises';
import { expect, type Locator, type Page, test } from '@playwright/test';
import { controllerOnDesk } from '../controllers/page';
import { visitWith } from '../visit';
import { boxOf, choose, dialog, newVisitor, press, visit } from './people';

const arabic = { remembered: { uiLanguage: 'ar' } };

/** Where the first script begins, by the project's file. */
async function storedPlace(page: Page, ...save: [menu: string, row: string]): Promise<string | undefined> {
  // Waiting for the download starts before the menu is used, so that a quick download is not
  // missed.
  const [download] = await Promise.all([page.waitForEvent('download'), choose(page, ...save)]);
  const { workspace } = JSON.parse(await readFile(await download.path(), 'utf8'));
  return /x="[^"]*" y="[^"]*"/.exec(workspace)?.[0];
}

test('a program is stored in the same place as from left to right, however the window looks', async ({
  page,
  browser,
}) => {
  await visit(page, arabic);
  // Control and the wheel zoom at the mouse, so it must lie over the program first. Neither the
  // zoom nor the opened help may change the stored place.
  await page.mouse.move(400, 400);
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -300);
  await page.keyboard.up('Control');
  await press(page, 'مساعدة');
  // A second visitor with an untouched window gives the place to compare with.
  const english = await newVisitor(browser);
  await visit(english);
  expect(await storedPlace(page, 'ملف', 'حفظ')).toBe(await storedPlace(english, 'File', 'Save'));
});

/** Those characters of a drawn text that are there, from left to right. */
const fromTheLeft = (drawn: Locator, characters: string) =>
  drawn.evaluate((text: SVGTextElement, wanted) => {
    const all = text.textContent ?? '';
    // A character that occurs twice is measured at its first place only, so the wanted ones should
    // be unique in the text.
    const placeOf = (character: string) => text.getExtentOfChar(all.indexOf(character)).x;
    // Characters that are not drawn yet are left out, as asking for the place of a missing one
    // would throw and end the polling.
    const there = [...wanted].filter((character) => all.includes(character));
    return there.sort((a, b) => placeOf(a) - placeOf(b)).join('');
  }, characters);

test('typed words keep their order beside names in other letters and numbers', async ({ page }) => {
  await visit(page, arabic);
  await page.locator('.blocklyToolboxCategory', { hasText: 'شاشة النص' }).click();
  const words = page.locator('.blocklyToolboxFlyout .blocklyText', { hasText: 'مرحبا' });
  // The second entry is what must be seen from left to right. In the last case the Arabic word
  // lies left of the number, as the line begins at the right, but the minus still stands before
  // the 5.
  for (const [typed, characters] of [
    ['مرحبا Dibbit', 'Dم'],
    ['مرحبا 3 - 5 = 2', '3-5=2م'],
    ['-5 مرحبا', 'م-5'],
  ] as const) {
    // The field is looked up by its Arabic word each time, so every typed text has to contain that
    // word.
    await words.click();
    await page.keyboard.type(typed);
    await page.keyboard.press('Enter');
    await expect.poll(() => fromTheLeft(words, characters)).toBe(characters);
    // Nobody types so fast: the next press would count as a second one.
    await page.waitForTimeout(500);
  }
});

test('-5 is -5 in every kind of field for numbers', async ({ page }) => {
  await visitWith(page, {
    line: 'torra',
    ...arabic,
    peers: [controllerOnDesk({ type: 'Torra', arm: {}, granted: true, userPortFirst: true })],
  });
  const onBlock = page.locator('.blocklyToolboxFlyout .blocklyNumberField .blocklyText').first();
  await onBlock.click();
  // This is the typographic minus sign, not the hyphen of the expected text. If the field kept it,
  // the hyphen would not be found and the result would be just 5.
  await page.keyboard.type('−5');
  await page.keyboard.press('Enter');
  await expect.poll(() => fromTheLeft(onBlock, '-5')).toBe('-5');

  await press(page, 'الأجهزة');
  await press(page, 'إضافة جهاز');
  await press(page, 'حسّاس GPS');
  await press(page, 'المنفذ 1');
  const offset = page.getByRole('textbox', { name: 'إزاحة X' });
  // Here a blank follows as well, and the field must drop it when Enter is pressed.
  await offset.fill('−5 ');
  await expect(offset).toHaveCSS('direction', 'ltr');
  await offset.press('Enter');
  await expect(offset).toHaveValue('-5');
});

test('the programs in the help of a command read from left to right', async ({ page }) => {
  await visit(page, { line: 'kelda', ...arabic });
  await choose(page, 'ملف', 'مشروع نصي جديد');
  await dialog(page).getByRole('button', { name: 'Python', exact: true }).click();
  await press(page, /^مساعدة عن .*clear_?screen/i);
  const example = page.locator('pre', { hasText: 'brain.screen.clear_screen()' }).first();
  // Compares the first letter with the closing bracket, the character right after the measured
  // prefix. Read from right to left, that bracket would jump to the other side. The NaN only
  // satisfies the type: a comparison with it fails.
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

test('on a small laptop the File menu tells when each project was left, and a third menu only covers it for a press', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  // Thirteen projects, left between 40 and 52 days ago. Each gives two remembered entries, its
  // data and its note, so flattening one level yields 26 pairs of key and value.
  const left = Array.from({ length: 13 }, (_, child) => {
    const note = {
      name: 'A race against the clock',
      work: 'unsaved',
      refusedBy: 'people',
      time: Date.now() - (40 + child) * 86_400_000,
      kept: Date.now(),
    };
    return [
      [`LastProjectData${child}`, 'theirs'],
      [`LastProjectNote${child}`, JSON.stringify(note)],
    ];
  });
  await visit(page, { remembered: { ...arabic.remembered, ...Object.fromEntries(left.flat()) } });
  await page.locator('#file_menu').click();
  // Looked up anew at each use, so it means the rows of whichever menu was opened last: first the
  // File menu, then the 13 projects, then the single entry of the third menu.
  const rows = page.getByRole('menu').last().getByRole('menuitem');
  await rows.nth(2).click();
  await expect(rows).toHaveCount(13);
  const isCut = ({ scrollWidth, clientWidth }: Element) => scrollWidth > clientWidth;
  expect(await rows.first().locator('.option_label').evaluate(isCut)).toBe(false);
  // The mouse comes past the row of a month.
  await rows.last().hover();
  // Long enough for a menu that opens on hovering to appear. Afterwards there must still be only
  // two.
  await page.waitForTimeout(500);
  await rows.nth(11).hover();
  await expect(page.getByRole('menu')).toHaveCount(2);
  await rows.last().click();
  await expect(rows).toHaveCount(1);
  expect((await boxOf(rows)).x).toBeGreaterThan(0);
});
