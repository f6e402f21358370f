/** Words on the screen are whole, in the language that needs the most room. */
import { test as base, expect, type Visit } from '../visit';
import { press } from './people';

/** Tests hide scroll bars otherwise; here they take their room, as on most computers. */
const test = base.extend({
  launchOptions: [
    async ({ launchOptions }, use) => {
      // Given as a list, ignoreDefaultArgs drops this one flag and keeps Playwright's others. The
      // fixture has worker scope because a browser is launched per worker, not per test.
      await use({ ...launchOptions, ignoreDefaultArgs: ['--hide-scrollbars'] });
    },
    { scope: 'worker' },
  ],
});
test.use({ viewport: { width: 1024, height: 600 } });

/** Those that stand on two lines, or reach out of their place. */
function brokenWords(labels: Element[]): string[] {
  // Runs inside the page through evaluateAll, so it may use nothing from this module.
  return labels.flatMap((label) => {
    const text = label.firstChild;
    const words = [...(text?.textContent ?? '').matchAll(/[^\s\u00ad]+/g)];
    const isWhole = ({ 0: word, index }: RegExpExecArray) => {
      const range = document.createRange();
      range.setStart(text!, index);
      range.setEnd(text!, index + word.length);
      const { left, right } = label.closest('[role=treeitem]')!.getBoundingClientRect();
      const box = range.getBoundingClientRect();
      // A range has one rectangle for each line it touches, so two of them mean a word broken in
      // the middle. The box also has to stay within the category's row.
      return range.getClientRects().length === 1 && box.left >= left && box.right <= right;
    };
    return words.filter((word) => !isWhole(word)).map(([word]) => word);
  });
}

const visits: Visit[] = [
  { line: 'sarvik', remembered: { uiLanguage: 'es' } },
  { line: 'sarvik', remembered: { uiLanguage: 'fr' } },
  { line: 'kelda', remembered: { uiLanguage: 'de' } },
];
for (const each of visits) {
  test(`no name of a category is broken on ${each.line} in ${each.remembered?.uiLanguage}`, async ({
    page,
    visit,
  }) => {
    await visit(each);
    const labels = page.locator('.blocklyToolboxCategoryLabel');
    // evaluateAll does not wait. Without this line it could run on an empty list and find nothing
    // broken.
    await expect(labels.first()).toBeVisible();
    expect(await labels.evaluateAll(brokenWords)).toEqual([]);
  });
}

test('a project has its whole name in the top bar while there is room', async ({ page, visit }) => {
  await visit();
  await page.getByRole('button', { name: /Project name/ }).click();
  await page.getByRole('textbox', { name: 'Project name' }).fill('Into the high goal');
  await press(page, 'Rename');
  const name = page.locator('#project_name_field').getByText('Into the high goal');
  await expect(name).toBeVisible();
  // The difference is the width that is cut off, 0 for a name that fits.
  expect(await name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBeLessThan(1);
});

test('beside the demo robot of a laptop, the project and its state are whole in German too', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1106, height: 768 });
  await visit({ line: 'flenn', remembered: { uiLanguage: 'de' } });
  // The anchors admit only elements whose whole text is one of the two.
  const words = page.locator('#project_name_field').getByText(/^(Mein Projekt|Unverändert)$/);
  await expect(words).toHaveCount(2);
  const missing = ({ scrollWidth, clientWidth }: Element) => scrollWidth - clientWidth;
  for (const each of await words.all()) expect(await each.evaluate(missing)).toBeLessThan(1);
});
