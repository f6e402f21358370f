/*
 * Drives the block editor in a browser as a person would: blocks are dragged, buttons pressed, and
 * the outcome is read from the robot's log, the console, the side panel and the marked block. Each
 * test opens the page for itself and shares no state with the others. The long test opens the
 * ready project from programs, whose list, loop and broadcast fix the numbers and the order
 * expected here. The menu tests measure where entries lie and run no program.
 */
import { expect, test } from '@playwright/test';
import {
  boxOf,
  button,
  choose,
  dragInto,
  dragUnder,
  litBlock,
  openFile,
  paletteBlock,
  press,
  program,
  programBlock,
  robotLog,
  visit,
} from './people';
import { projectFile, realProgram } from './programs';

test("a block of one's own takes a number, and does with it what it is told", async ({ page }) => {
  await visit(page);
  await page.getByRole('treeitem', { name: 'Logic' }).click();
  // The wheel turns whatever lies under the mouse, so the mouse has to be over the palette first.
  await paletteBlock(page, /^wait, 1/).hover({ force: true });
  await page.mouse.wheel(0, 9000);
  await page.getByText('Make a block').click();
  await press(page, 'Add a number');
  await page.keyboard.type('size');
  await press(page, 'OK');
  await dragUnder(page, paletteBlock(page, /^my block, 1/), programBlock(page, /when started/));
  await page.getByRole('treeitem', { name: 'Drive' }).click();
  await dragUnder(page, paletteBlock(page, /^turn, left, for/), programBlock(page, /define, my block/));
  // The parameter replaces the 90 that the turn block brings along, so the angle now comes from
  // the call.
  await dragInto(page, programBlock(page, /^size/), program(page).getByText('90'));
  await program(page).getByText('1', { exact: true }).click();
  await page.keyboard.type('30');
  await page.keyboard.press('Enter');
  await press(page, 'Start');
  await press(page, 'No');
  // The 30 typed into the call arrives as -30 because the block turns left. The log fills while
  // the program runs, so it is asked repeatedly.
  await expect.poll(() => robotLog(page)).toContainEqual(expect.stringMatching(/^TURN_FOR -30/));
});

test('a program of several scripts runs, prints, shows its values, and goes block by block', async ({
  page,
}) => {
  await visit(page);
  await openFile(page, 'Corners.dibbitblocks', projectFile(realProgram));
  await press(page, 'Monitor');
  await choose(page, 'Add a value', 'Variables', 'count');
  const panel = page.getByRole('complementary', { name: 'Side panel' });
  await expect(panel).toContainText('count');

  await press(page, 'Start');
  // What is watched belongs to the project, and has changed.
  await press(page, 'No');
  await button(page, /^Console/).click();
  // The pattern's s flag lets it reach across lines, so it checks the order: two rounds of the
  // loop, then hooray, then ready, since the broadcast waits for its receiver.
  const console = page.getByRole('region', { name: 'Console' });
  // The clock's line comes whenever its second is over.
  await expect(console).toContainText(/10\.00.*20\.00.*hooray.*ready/s);
  await expect(console).toContainText('one second');
  // The loop is left when count is 2, and nothing changes it afterwards.
  await expect(panel).toContainText('2');
  await press(page, 'Stop');

  // The first step runs the first block; the next one is marked.
  const next = [
    /^set, .*count.*, 0/,
    /^change, .*count/,
    /^corner, item/,
    /^print, size/,
    /^turn, right, for, size/,
    /^if, .*count.*, =, 2/,
    /^change, .*count/,
  ];
  // The block must be lit and have the expected words at once. The seven steps end in the second
  // round of the loop, as count is still 1 when the condition is first tested.
  for (const words of next) {
    await press(page, 'Step');
    await expect(litBlock(page).and(programBlock(page, words))).toBeVisible();
  }
  // The rest runs on from there.
  await press(page, 'Start');
  await expect(button(page, /Dibbit has finished/)).toBeVisible();
});

test('a menu that opens at the lower edge of the program shows its last entry, too', async ({ page }) => {
  await visit(page);
  const { x, y, width, height } = await boxOf(program(page));
  // The menu would just fit into the window, but not into the program.
  await page.mouse.click(x + width / 2, y + height - 290, { button: 'right' });
  await expect(page.getByRole('menuitem', { name: 'Add a note' })).toBeInViewport({ ratio: 1 });
});

test('a menu that opens halfway down a small window shows all its entries', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 600 });
  await visit(page, { line: 'sarvik' });
  const move = /^move, forward, for/;
  await dragUnder(page, paletteBlock(page, move), programBlock(page, /when started/));
  // The pattern fits a single block in the program until this drop and two after it, hence the
  // last one below.
  await dragUnder(page, paletteBlock(page, move), programBlock(page, move));
  const { x, y } = await boxOf(programBlock(page, move).last());
  await page.mouse.click(x + 10, y + 25, { button: 'right' });
  const last = page.getByRole('menuitem').last();
  await boxOf(last);
  await expect(last).toBeInViewport({ ratio: 1 });
});
