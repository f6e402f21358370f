/*
 * Checks in a browser that the editor stays usable by keyboard, by screen reader and on a small
 * screen, and that leaving far stacks undrawn never hides one that is needed. Projects are put
 * together as XML, wrapped by `projectFile` and opened like a file of the user. A block counts as
 * drawn when its element is in the page, so the tests scroll, drag and undo, and then count
 * elements. The heights given to the stacks decide what is drawn, and have to be changed together
 * with the scroll distances.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { expect, test } from '../visit';
import {
  boxOf,
  button,
  choose,
  dialog,
  dragUnder,
  litBlock,
  openFile,
  press,
  program,
  programBlock,
  visit,
} from './people';
import { block, forever, honk, projectFile, realProgram, stack, started } from './programs';

/**
 * Exact, as the name of a category may also be part of another one.
 */
const category = (page: Page, name: string) => page.getByRole('treeitem', { name, exact: true });

test('axe finds nothing serious in the palette, the menus of blocks, the tour and a new block', async ({
  page,
}) => {
  // Triples the time limit, as axe goes over the page four times.
  test.slow();
  await visit(page, { remembered: { expandLogicCategory: 'enabled' } });
  await press(page, 'Help');
  await press(page, 'Show me round');
  await expect(page.locator('.driver-active-element:not([aria-expanded])')).toBeAttached();
  await expectAccessible(page);
  await press(page, 'Close the tour');
  await openFile(page, 'Real.dibbitblocks', projectFile(realProgram));
  await category(page, 'Sensing').click();
  // `force` skips the check that nothing covers the middle of the block, where blocks inside it
  // may lie.
  await programBlock(page, /when started/)
    .first()
    .click({ button: 'right', force: true });
  await expect(page.getByRole('menu')).toBeVisible();
  await expectAccessible(page);
  await page.keyboard.press('Escape');
  await program(page).locator('.blocklyDropdownField', { hasText: 'cheer' }).first().click();
  await expect(page.locator('.blocklyDropdownMenu')).toBeVisible();
  await expectAccessible(page);
  await page.keyboard.press('Escape');
  await category(page, 'My Blocks').click();
  await page.getByText('Make a block', { exact: true }).click();
  // The focus shows that the dialog is ready; axe should not judge one that is still opening.
  await expect(dialog(page).getByRole('textbox')).toBeFocused();
  await expectAccessible(page);
});

test('a stack far out of sight costs no drawing, and is there when the keyboard goes to it', async ({
  page,
}) => {
  // With the view at its start, the hats at 110 and 1000 are near enough to be drawn, and the one
  // at 6000 is not.
  const hats = [110, 1000, 6000].map((y) => `<block type="dibbit_events_when_started" x="70" y="${y}"/>`);
  await visit(page);
  await openFile(page, 'Tall.dibbitblocks', projectFile(hats.join('')));
  const stacks = programBlock(page, /when started/);
  await expect(stacks).toHaveCount(2);
  // Gives the keyboard to the first stack. Two presses of n then lead over the second to the
  // third, which has to be drawn to take the focus.
  await stacks.first().click({ position: { x: 6, y: 30 }, force: true });
  await page.keyboard.press('n');
  await page.keyboard.press('n');
  await expect(page.locator('.blocklyActiveFocus')).toBeInViewport();
  // Now the first one is far away.
  await expect(stacks).toHaveCount(1);
});

test('a stack that was far out of sight is drawn when Undo gives it back the part that reaches into view', async ({
  page,
}) => {
  let chain = '';
  // Built from the inside out: each round puts the chain so far under a new block, which makes 40
  // blocks in one stack.
  for (let count = 0; count < 40; count++)
    chain = `<block type="dibbit_act_act"><next>${chain}</next></block>`;
  const hat = `<block type="dibbit_events_when_started" x="70" y="110"><next>${chain}</next></block>`;
  await visit(page);
  await openFile(page, 'Long.dibbitblocks', projectFile(hat));
  const blocks = programBlock(page, /act/);
  await expect(blocks).toHaveCount(40);
  // The fourth block takes along all that hangs below it, so 37 blocks move and 3 stay under the
  // hat.
  const { x, y } = (await blocks.nth(3).boundingBox())!;
  await page.mouse.move(x + 8, y + 20);
  await page.mouse.down();
  await page.mouse.move(x + 250, y + 40, { steps: 5 });
  await page.mouse.up();
  await page.mouse.wheel(0, 1300);
  // The short stack is now far above the view and loses its 3 blocks, while the long one still
  // reaches into it.
  await expect(blocks).toHaveCount(37);
  await page.mouse.click(x + 600, y + 100);
  await page.keyboard.press('Control+z');
  await expect(blocks).toHaveCount(40);
});

/**
 * Replaces only the first `<block`, so the outermost block gets the place and those inside keep
 * hanging on it.
 */
const at = (y: number, blocks: string) => blocks.replace('<block', `<block x="70" y="${y}"`);

/**
 * A positive distance shows what stands lower, a negative one goes back up.
 */
async function scrollProgram(page: Page, by: number): Promise<void> {
  // The stack that has the keyboard stays drawn.
  await page.mouse.click(1240, 300);
  await page.mouse.wheel(0, by);
}

test('a block that Undo takes out of a stack far out of sight is drawn', async ({ page }) => {
  await visit(page);
  // The honk starts at 700, in view. Under the hat at 1300 it will be too far down to be drawn
  // when the view is back at its start.
  const hats = [110, 1300, 3000].map((y) => at(y, started));
  await openFile(page, 'Moved.dibbitblocks', projectFile(at(700, honk) + hats.join('')));
  const honks = programBlock(page, /honk/);
  await expect(honks).toHaveCount(1);
  await scrollProgram(page, 500);
  // `last` counts drawn hats only. After scrolling by 500 that is the one at 1300, as the one at
  // 3000 is still too far away.
  await dragUnder(page, honks, programBlock(page, /when started/).last());
  await scrollProgram(page, -500);
  await expect(honks).toHaveCount(0);
  await page.keyboard.press('Control+z');
  await expect(honks).toHaveCount(1);
});

test('a loop that Undo opens again far out of sight is drawn where it reaches into view', async ({
  page,
}) => {
  await visit(page);
  // Forty blocks make the loop tall enough to reach into view even when its hat is 900 px further
  // up.
  const loop = stack(started, forever(...Array(40).fill(honk)));
  await openFile(page, 'Small.dibbitblocks', projectFile(at(110, loop) + at(3000, started)));
  await expect(programBlock(page, /honk/)).toHaveCount(40);
  await programBlock(page, /forever/)
    .first()
    .click({ button: 'right', position: { x: 8, y: 20 }, force: true });
  await page.getByRole('menuitem', { name: 'Make small' }).click();
  // Only the hat of the loop; the one at 3000 is not drawn.
  await expect(programBlock(page, /started/)).toHaveCount(1);
  await scrollProgram(page, 900);
  // The closed loop now ends far above the view, and the other hat is still some 2100 px down, so
  // neither is drawn.
  await expect(programBlock(page, /started/)).toHaveCount(0);
  await page.keyboard.press('Control+z');
  await expect(programBlock(page, /started/)).toHaveCount(1);
});

test('the window claims nothing that it cannot know or do, and nothing cuts through a tutorial', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit(page);
  await press(page, 'Find my robot');
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
  // Nobody reads so fast: the next press would count as a second one.
  await page.waitForTimeout(500);
  await press(page, /Dibbit is ready/);
  await expect(dialog(page).last()).toContainText('Software');
  await expect(dialog(page).last()).not.toContainText('State');
  await dialog(page).last().press('Escape');
  await press(page, 'Tools');
  await expect(page.getByRole('menuitem', { name: 'Language' })).toBeVisible();
  await expect(page.getByRole('menuitem', { name: 'Feedback' })).toHaveCount(0);
  await page.keyboard.press('Escape');
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  const { x, y, width, height } = await boxOf(page.locator('.tutorial_card'));
  // A hundred points from 4 px inside the left edge on. A card 408 px wide is probed every 4 px,
  // up to 8 px before its right edge.
  const across = Array.from({ length: 100 }, (_, at) => x + 4 + (at * (width - 8)) / 100);
  // Asks the page what lies on top at each point, and keeps those where it is not the card. The
  // function runs in the browser, so it sees only what is handed to it.
  const covered = await page.evaluate(
    ({ across, middle }) =>
      across.filter((at) => !document.elementFromPoint(at, middle)?.closest('.tutorial_card')),
    { across, middle: y + height / 3 },
  );
  expect(covered).toEqual([]);
});

test('a block is read out as it stands: with its sign, and with no gaps where it is filled', async ({
  page,
}) => {
  await visit(page);
  const filled = ['NUM1', 'NUM2'].map(
    (name) => `<value name="${name}"><shadow type="math_number"><field name="NUM">7</field></shadow></value>`,
  );
  await openFile(page, 'Rest.dibbitblocks', projectFile(block('dibbit_operator_remainder_image', ...filled)));
  // The sign has to be read between the two numbers, and at most a comma may follow the last.
  await expect(programBlock(page, /remainder of/)).toHaveAccessibleName(/remainder of, 7, ÷, 7,?\s*$/);
});

test('on a small screen every example is seen whole, and Step brings its block into view', async ({
  page,
}) => {
  test.slow();
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit(page);
  // The child selectors leave out the canvas of the palette, which has blocks of its own.
  const blocks = page.locator('.main_panel .blocklySvg > .blocklyWorkspace > .blocklyBlockCanvas');
  const room = await boxOf(page.locator('.main_panel_workspace'));
  const examples = JSON.parse(
    readFileSync('webapp/public/static/sample_files/sampleFilesDataDibbit.json', 'utf8'),
  );
  for (const { name } of examples.blocks) {
    await choose(page, 'File', 'Examples');
    // The row may begin with a number, such as "1. ", before the name.
    await press(page, new RegExp(`^(\\d\\. )?${name}`));
    // Waits for the new project, or the blocks of the one before would be measured.
    await expect(page.locator('#project_name_field')).toContainText(name.slice(0, 10));
    const { x, y, width, height } = await boxOf(blocks);
    // A soft check lets the loop go on, so that one run names all examples that are too large.
    expect
      .soft([x + width <= room.x + room.width, y + height <= room.y + room.height], name)
      .toEqual([true, true]);
  }
  await openFile(page, 'Long.dibbitblocks', projectFile(stack(started, ...Array(40).fill(honk))));
  await expect(programBlock(page, /honk/)).toHaveCount(40);
  await page.mouse.move(900, 400);
  await page.mouse.down();
  // Pulls the program up by 300 px, so that Step has to bring the block back.
  await page.mouse.move(900, 100, { steps: 3 });
  await page.mouse.up();
  await press(page, 'Find my robot');
  await press(page, 'Step');
  await expect.poll(async () => (await boxOf(litBlock(page).last())).y).toBeGreaterThan(room.y);
});
