/*
 * These tests walk through tutorials in various product lines and window sizes and compare where
 * things lie on the screen. The card with the steps must cover neither the blocks nor what it
 * speaks of, and must stay inside the window. What a step speaks of carries the attribute
 * data-marked, so the tests find it without knowing the step. A test sets the window size before
 * the visit where size matters, opens the tutorial from the File menu, and measures boxes once the
 * card or mark is there.
 */
import { expect, test } from '../visit';
import { boxOf, button, choose, firstBlock, press } from './people';

for (const [line, tutorial, robot] of [
  ['dibbit', 'Getting started'],
  ['kelda', 'Getting started'],
  ['kelda', 'Getting started', 'Virtual robot in a playground'],
  ['pello', 'Getting started'],
  ['flenn', 'Getting started'],
  ['lumora', 'Watch the sensors'],
] as const)
  test(`${line}, ${tutorial}${robot ? `, ${robot}` : ''}: what each step names is marked, or it has a picture, and nothing of it is covered`, async ({
    page,
    visit,
  }) => {
    // Three times the usual time, because every step of the tutorial is visited in one test.
    test.slow();
    await page.setViewportSize({ width: 1024, height: 768 });
    await visit({ line });
    if (robot) {
      await choose(page, 'Tools', 'Robot');
      await page.getByText(robot).click();
    }
    await choose(page, 'File', 'Tutorials');
    await press(page, new RegExp(`^${tutorial}`));
    // A playground's panels are shown first.
    if (line === 'lumora') await press(page, 'Close the tour');
    const card = page.locator('.tutorial_card');
    const marked = page.locator('[data-marked]');
    // The number of steps is not known here. The loop ends after the step that shows “Done”, and
    // the number on the card proves that none was skipped.
    for (let step = 1, isLast = false; !isLast; step++) {
      await expect(card).toContainText(`Step ${step} of`);
      const title = await card.getByRole('heading').textContent();
      // Exactly one element may match, so a step with neither a mark nor a picture fails, and so
      // does one that has both.
      await expect(marked.or(card.locator('img')), `${title}`).toBeVisible();
      const words = `${await card.locator('p').textContent()}`;
      // Takes the first quoted words that do not begin with “when started”, or a bare “drive” if
      // that comes earlier. From “Drag “wait” under “when started”” it takes wait, which the
      // marked place must then contain.
      const [named = ''] = /(?<=“)(?!when started)[^”]+|drive/.exec(words) ?? [];
      if (await marked.count()) await expect(marked, `${title}`).toContainText(named);
      const { x, y, width, height } = await boxOf(card);
      for (const place of [page.locator('.blocklyToolboxFlyout'), ...(await marked.all())]) {
        const box = await boxOf(place);
        // Two boxes are apart as soon as one lies wholly to one side of the other. Touching is
        // allowed: a card at x 600 is clear of a list that reaches from 100 to 600.
        const isApart =
          x >= box.x + box.width || x + width <= box.x || y >= box.y + box.height || y + height <= box.y;
        expect(isApart, `${title}`).toBe(true);
      }
      isLast = await button(page, 'Done').isVisible();
      // Children look around, and press everything twice.
      await page.getByRole('treeitem', { name: 'Logic' }).click();
      // The next pass expects a number that is higher by one, so the second press of the pair must
      // not skip a step.
      if (!isLast) await button(page, 'Next').dblclick({ delay: 30 });
    }
  });

test('with Devices open the blocks are behind their categories, and those are marked', async ({
  page,
  visit,
}) => {
  test.slow();
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'kelda' });
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  const marked = page.locator('[data-marked]');
  await press(page, 'Devices');
  // The open panel has taken the room of the blocks, so the mark goes to the button that closes it
  // again.
  await expect(marked).toHaveAccessibleName('Devices');
  const card = page.locator('.tutorial_card');
  const panel = await boxOf(page.locator('#right_panel'));
  expect(panel.y + panel.height).toBeLessThanOrEqual((await boxOf(card)).y);
  // The width of a block shows the zoom. It is taken before the double press, as the second press
  // may hit what lies under the place where the card has just been.
  const { width } = await boxOf(firstBlock(page));
  await button(page, 'Next').dblclick({ delay: 30 });
  // The \b keeps the two lists apart: blocklyToolbox alone matches, but blocklyToolboxFlyout does
  // not, since a letter follows there.
  await expect(marked).toHaveClass(/blocklyToolbox\b/);
  await expect(marked).toHaveCSS('outline-style', 'solid');
  expect((await boxOf(firstBlock(page))).width, 'the zoom button was behind the card').toBe(width);
});

test('on a tablet that is turned, the categories are marked in place of the blocks that they hide', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'sarvik' });
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  const marked = page.locator('[data-marked]');
  await expect(marked).toHaveClass(/blocklyToolboxFlyout/);
  // Upright, the window is too narrow to keep the blocks in view. The mark has to move with the
  // tutorial already open, and to move back when the tablet is turned again.
  await page.setViewportSize({ width: 768, height: 1024 });
  await expect(marked).toHaveClass(/blocklyToolbox\b/);
  await page.setViewportSize({ width: 1024, height: 768 });
  await expect(marked).toHaveClass(/blocklyToolboxFlyout/);
});

// One screen is low and the other narrow, so the card is pressed for room in both directions.
for (const screen of [
  { width: 1024, height: 600 },
  { width: 360, height: 740 },
])
  test(`${screen.width} x ${screen.height}: the card stays in the window, also below the monitor and a playground`, async ({
    page,
    visit,
  }) => {
    test.slow();
    await page.setViewportSize(screen);
    await visit({ line: 'lumora' });
    await choose(page, 'File', 'Tutorials');
    await press(page, /^Watch the sensors/);
    await press(page, "Let's go!");
    await press(page, 'Open Playground');
    // Monitor and playground are both open before the card is measured, which is when the least
    // room is left for it.
    await press(page, 'Monitor');
    await expect(page.locator('.lumora_window')).toBeVisible();
    const { y, height } = await boxOf(page.locator('.tutorial_card'));
    expect(y + height).toBeLessThanOrEqual(screen.height);
  });

test('on a phone on its side the card leaves program and console their room', async ({ page, visit }) => {
  await page.setViewportSize({ width: 844, height: 390 });
  await visit();
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  await press(page, 'Console');
  // Of a height of 390 pixels, the program and the console must each keep more than 150 with the
  // card open.
  for (const part of ['.main_panel', '.console_text'])
    expect((await boxOf(page.locator(part))).height, part).toBeGreaterThan(150);
});

test("the arm's first tutorial begins with the tour, and then shows what the list has promised", async ({
  page,
  visit,
}) => {
  await visit({ line: 'torra' });
  await choose(page, 'File', 'New project');
  await press(page, 'Arm');
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  // The tour comes before the card, so the first step can only be seen after it is closed.
  await press(page, 'Close the tour');
  await expect(page.locator('.tutorial_card')).toContainText('1 of 5');
  // The brain's is about its devices, and an arm has none.
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Your first program/);
  await expect(page.locator('.tutorial_card')).toContainText('Press “New project” in the File menu');
});

test('in a text project a tutorial first asks for one with blocks, and goes on there', async ({
  page,
  visit,
}) => {
  await visit({ line: 'flenn' });
  await choose(page, 'File', 'New text project');
  await expect(page.locator('.blocklyToolbox')).toBeHidden();
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  const card = page.locator('.tutorial_card');
  await expect(card).toContainText('Press “New project” in the File menu');
  // The blocks are hidden in a text project, so the mark points at the menu where the way out
  // begins.
  await expect(page.locator('[data-marked]')).toHaveAccessibleName('File');
  await choose(page, 'File', 'New project');
  await expect(page.locator('.blocklyToolbox')).toBeVisible();
  // The tutorial stayed open while the project changed, so it carries on with its next step and
  // does not start over.
  await press(page, 'Next');
  await expect(card).toContainText('Make room');
});
