/*
 * Plays a beginner's part in a real browser, from the first look at the project to a changed
 * program that is still there after the tab was closed. The early tests look at layout alone: what
 * lies on top at a given point, and which words leave their boxes. The later ones follow the tour
 * and the hints in the order in which the page gives them, so a step there relies on the one
 * before it. Both tour tests call giveRobot before openLine, and the last one reads the robot's
 * log and movement to see what the program really did.
 */
import { expect, test } from '@playwright/test';
import { giveRobot } from '../robots/page';
import { openLine, withoutFileDialogs } from '../visit';
import { closeAndComeBack } from './mishaps';
import {
  boxOf,
  button,
  dialog,
  dragInto,
  dragUnder,
  litBlock,
  paletteBlock,
  press,
  program,
  programBlock,
  robotLog,
  robotMoves,
  spilledWords,
  visit,
} from './people';

const windows: [number, number][] = [
  [1920, 1080],
  [1366, 768],
  [768, 1024],
  [844, 390],
];
test('the first project is in view at every window size, and nothing lies on the zoom buttons', async ({
  page,
}) => {
  for (const [width, height] of windows) {
    await page.setViewportSize({ width, height });
    // The size is set before the visit, so what is checked is the layout as it is first drawn in
    // that window.
    await visit(page);
    const start = programBlock(page, /when started/);
    const { x, y, ...size } = await boxOf(start);
    // Asks what is topmost at the block's centre: a block at x 100 that is 80 wide is probed at
    // 140. A point outside the window gives null, which no element contains, so a block out of
    // view fails just as a covered one does. The parent is asked so that a hit on a sibling in the
    // same group also counts.
    const isOnTop = await start.evaluate(
      (block, [left = 0, top = 0]) => block.parentNode?.contains(document.elementFromPoint(left, top)),
      [x + size.width / 2, y + size.height / 2],
    );
    expect(isOnTop, `${width} x ${height}`).toBe(true);
    const covered = await page.getByRole('button', { name: /^(Zoom|Normal size)/ }).evaluateAll((buttons) =>
      buttons.flatMap((each) => {
        // The button's picture is cut out of a larger one, which counts in its size.
        const { x, y, width, height } = each.querySelector('rect')!.getBoundingClientRect();
        // Whatever belongs to the drawing counts as the button itself and adds nothing. Anything
        // else at this point, or no element at all, puts the button's label in the list, so a
        // failure names the buttons concerned.
        const top = document.elementFromPoint(x + width / 2, y + height / 2);
        return top?.closest('.blocklySvg') ? [] : [each.getAttribute('aria-label')];
      }),
    );
    expect(covered, `${width} x ${height}`).toEqual([]);
  }
});

test('a program that is drawn larger stays where it begins', async ({ page }) => {
  await visit(page);
  const start = programBlock(page, /when started/);
  const { x, y, width } = await boxOf(start);
  for (let step = 0; step < 5; step++) await page.getByRole('button', { name: 'Zoom in' }).press('Enter');
  const larger = await boxOf(start);
  // Shows that the five presses took effect. Without this the next check would also pass on a
  // drawing that never grew.
  expect(larger.width).toBeGreaterThan(2 * width);
  // The distance the top left corner may move, in a straight line: 3 pixels across and 4 down make
  // exactly 5, which is already too far.
  expect(Math.hypot(larger.x - x, larger.y - y)).toBeLessThan(5);
});

test('where the browser cannot tell which blocks are in view, they are all there', async ({ page }) => {
  // Chrome 109 measures no part of a drawing.
  await page.addInitScript(() => {
    const unmeasured = { isIntersecting: false, boundingClientRect: new DOMRect() };
    // Only entries for SVG elements are replaced, and they keep nothing but their real target.
    // Entries for HTML elements pass through as they are.
    const asSeen = (entry: IntersectionObserverEntry) =>
      entry.target instanceof SVGElement ? { ...unmeasured, target: entry.target } : entry;
    // The class extends the browser's own observer, which is looked up before the assignment
    // replaces it. An init script runs ahead of the page's scripts, so observers made by the page
    // get the wrapped callback.
    window.IntersectionObserver = class extends IntersectionObserver {
      constructor(tell: IntersectionObserverCallback, options?: IntersectionObserverInit) {
        super(
          (entries, observer) => tell(entries.map(asSeen) as IntersectionObserverEntry[], observer),
          options,
        );
      }
    };
  });
  await visit(page);
  await expect(programBlock(page, /when started/)).toBeVisible();
});

test('the top bar keeps its words in their boxes and its buttons in the window', async ({ page }) => {
  await visit(page, { robot: { battery: 12 }, remembered: { uiLanguage: 'de' } });
  await page.locator('#robot_panel').click();
  // The long German message has to be in the bar before anything is measured, or its words would
  // not be tested.
  await expect(button(page, /Dibbit bitte aufladen/)).toBeVisible();
  // The last size, 390 x 844, also stays in force for the menu steps after the loop.
  for (const [width, height] of [...windows, [900, 700], [800, 600], [683, 384], [390, 844]] as const) {
    await page.setViewportSize({ width, height });
    expect(await spilledWords(page), `${width} x ${height}`).toEqual([]);
  }
  // On a phone a menu's own menus have no room beside it.
  await page.locator('#tools_menu').click();
  await page.getByRole('menuitem', { name: 'Sprache', exact: true }).click();
  await page.getByRole('menuitemradio', { name: 'English' }).click();
  await expect(button(page, /Please charge Dibbit/)).toBeVisible();
});

test('where the blocks are put away, the first hint leads to them', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await visit(page);
  const hint = page.getByRole('status').filter({ hasText: 'Press “Drive” to see its blocks.' });
  await expect(hint).toBeVisible();
  await page.getByRole('treeitem', { name: 'Drive' }).click();
  await expect(page.getByText('Drag a block under “when started”.')).toBeVisible();
  await expect(hint).toHaveCount(0);
});

test('the tour gives way to who reaches for what it shows', async ({ page }) => {
  await giveRobot(page);
  await openLine(page);
  await press(page, 'OK');
  await expect(dialog(page)).toContainText('your blocks');
  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), programBlock(page, /when started/));
  await expect(dialog(page)).toHaveCount(0);
  await expect(page.getByText('Now press “Find my robot”.')).toBeVisible();

  await press(page, 'Help');
  await press(page, 'Show me round');
  // Small children press everything twice.
  await button(page, 'Next').dblclick();
  // A double click on "Next" has to count as one step. Two steps would already show the card about
  // switching the robot on.
  await expect(dialog(page)).toContainText('Your program starts here');
  await press(page, 'Next');
  await expect(dialog(page)).toContainText('Switch the robot on and press here.');
  // Presses the very button the card points at, with the card still open; that too must end the
  // tour.
  await press(page, 'Find my robot');
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
  await expect(dialog(page)).toHaveCount(0);
});

test('a child builds a first program, runs it, changes it, stops the robot and closes the tab', {
  tag: '@Chrome109',
}, async ({ page }) => {
  await giveRobot(page);
  await withoutFileDialogs(page);
  await openLine(page);
  await press(page, 'OK');
  for (const words of ['your blocks', 'starts here', 'Find your robot', 'Start your program']) {
    await expect(dialog(page)).toContainText(words);
    await press(page, /^(Next|Let's go!)$/);
  }

  const hint = (words: string) => page.getByRole('status').filter({ hasText: words });
  await expect(hint('Drag a block under “when started”.')).toBeVisible();
  // What misses the program is not lost under the parts around it, and one Undo takes it away.
  const missed = programBlock(page, /turn, left, for/);
  await dragInto(page, paletteBlock(page, /^turn, left, for/), button(page, 'Start'));
  const start = await boxOf(button(page, 'Start'));
  // The block is dropped on "Start" and has to come to rest below that button's lower edge. It is
  // polled because the block may still be on its way.
  await expect.poll(async () => (await boxOf(missed)).y).toBeGreaterThan(start.y + start.height);
  await press(page, 'Undo');
  await expect(missed).toHaveCount(0);
  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), programBlock(page, /when started/));
  await expect(hint('Now press “Find my robot”.')).toBeVisible();
  await dragUnder(page, paletteBlock(page, /^turn, left, for/), programBlock(page, /drive, forward, for/));
  // The lookahead passes over the palette's blocks with "for" or "until" and leaves the one that
  // drives without an end. The program therefore goes on until "Stop" is pressed.
  await dragUnder(
    page,
    paletteBlock(page, /^drive, forward(?!, (for|until))/),
    programBlock(page, /turn, left/),
  );

  await press(page, 'Find my robot');
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
  await expect(hint('Press “Start” and watch your robot.')).toBeVisible();
  await press(page, 'Start');
  await dialog(page).getByRole('button', { name: 'No' }).click();
  await expect(litBlock(page)).toHaveAttribute('aria-label', /drive, forward, for, 1, step\b/);
  await expect.poll(() => robotMoves(page)).toBe(true);
  await expect(litBlock(page)).toHaveAttribute('aria-label', /turn, left, for, 90/);
  await press(page, 'Stop');
  await expect.poll(() => robotMoves(page)).toBe(false);

  await program(page).getByText('90').click();
  await page.keyboard.type('45');
  await page.keyboard.press('Enter');
  await press(page, 'Start');
  await expect(dialog(page)).toHaveCount(0);
  // A turn to the left is logged as a negative angle, so the 45 just typed appears as -45.
  await expect.poll(() => robotLog(page)).toContainEqual(expect.stringMatching(/^TURN_FOR -45/));
  await expect.poll(() => robotLog(page)).toContainEqual(expect.stringMatching(/^DRIVE \d/));
  await expect(button(page, /Dibbit is still moving/)).toBeVisible();
  await press(page, 'Stop');
  await expect.poll(() => robotMoves(page)).toBe(false);
  await expect(button(page, 'Start')).toBeEnabled();
  // What follows happens in the page returned here. The changed angle must have been kept without
  // anyone saving it by hand.
  const next = await closeAndComeBack(page, {});
  await expect(programBlock(next, /turn, left, for, 45/)).toBeVisible();
});
