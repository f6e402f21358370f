/** The palettes of the controllers: they follow the project's robot. */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../visit';
import {
  boxOf,
  button,
  dragUnder,
  firstBlock,
  openFile,
  paletteBlock,
  press,
  program,
  programBlock,
  saved,
} from './people';
import { block, honk, projectFile, stack, started } from './programs';

/**
 * fwd and rev are the names that the motor gives its two directions, such as "raise" and "lower".
 * The blocks must show these words.
 */
const motor = (name: string, port: number, fwd: string, rev: string) => ({
  deviceType: 'Motor',
  name,
  customName: true,
  port: [port],
  setting: { fwd, rev },
});

/**
 * What is given in more comes last and replaces the defaults, so { target: 'Virtual' } wins over
 * 'Physical'. The start block takes its prefix from the platform in small letters: 'Kelda' gives
 * kelda_events_when_started.
 */
const project = (platform: string, more: object) =>
  JSON.stringify({
    mode: 'Blocks',
    platform,
    fileFormat: '4.60.0',
    appVersion: '4.67.0',
    minVersion: '4.60.0',
    target: 'Physical',
    hardwareTarget: 'brain',
    rerozIonfig: [],
    workspace: `<xml><block type="${platform.toLowerCase()}_events_when_started" x="70" y="110"></block></xml>`,
    ...more,
  });

/**
 * A name given as text matches any part of the label, whatever its case, so it must not occur in
 * the label of a second category.
 */
const category = (page: Page, name: string) => page.getByRole('treeitem', { name });

test('motors bring their blocks, and a direction has the name that its motor gives it', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await expect(category(page, 'Screen')).toBeVisible();
  await expect(category(page, 'Motors')).toBeHidden();

  // The two motors name their directions differently, so a change from Lift to Claw must also turn
  // "raise" into "open".
  const rerozIonfig = [motor('Lift', 1, 'raise', 'lower'), motor('Claw', 2, 'open', 'close')];
  await openFile(page, 'Crane.keldablocks', project('Kelda', { rerozIonfig }));
  await expect(category(page, 'Motors')).toHaveAttribute('aria-selected', 'true');
  await dragUnder(page, paletteBlock(page, /spin.*Lift.*raise/).first(), firstBlock(page));
  await program(page).getByText('Lift').click();
  await page.getByRole('option', { name: 'Claw', exact: true }).click();
  await expect(program(page).getByText('open')).toBeVisible();
});

test('the reporters of a virtual robot have check boxes, those of a real one have none', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await category(page, 'Sensing').click();
  // The palette has to be there first, or the count of 0 below would hold simply because nothing
  // was drawn yet.
  await expect(paletteBlock(page, /battery level/)).toBeVisible();
  await expect(page.locator('.block_watch_box')).toHaveCount(0);

  await openFile(
    page,
    'Skills.keldablocks',
    project('Kelda', { target: 'Virtual', robotModel: 'halvard24' }),
  );
  await expect(category(page, 'Drivetrain')).toBeVisible();
  await expect(page.getByRole('checkbox', { name: /GPS heading/ })).toBeAttached();
  const box = page.getByRole('checkbox').first();
  // An opened project has its palette built once more, which may just have taken the pressed box away.
  await expect(async () => {
    // Read anew on each try, since a try that failed halfway may have left the box changed.
    const wasChecked = await box.isChecked();
    // Children press everything twice.
    await box.dblclick({ delay: 30 });
    // A double press counts as one: an empty box ends up checked, where two full presses would
    // have emptied it again. The short timeout leaves time for another try.
    await expect(box).toBeChecked({ checked: !wasChecked, timeout: 1000 });
    await expect(box).toBeFocused({ timeout: 1000 });
  }).toPass();
});

test('a project for the arm has the palette of the arm', async ({ page, visit }) => {
  await visit({ line: 'torra' });
  // Screen is seen before the project is opened, so that its absence afterwards is the work of the
  // arm's project.
  await expect(category(page, 'Screen')).toBeVisible();
  await openFile(page, 'Sorter.wendalblocks', project('Torra', { hardwareTarget: 'arm' }));
  await expect(category(page, 'Signal tower')).toBeVisible();
  await expect(category(page, 'Screen')).toBeHidden();
  await expect(paletteBlock(page, /move.*arm.*to x/).first()).toBeVisible();
});

test('every category can be pressed, even twice, and nothing cuts or covers its blocks', async ({
  page,
  visit,
}) => {
  await visit({ line: 'sarvik' });
  await category(page, 'Python').dblclick();
  await expect(paletteBlock(page, /print/).first()).toBeVisible();

  await category(page, 'Logic').click();
  // The wheel scrolls what is under the pointer, so the pointer has to rest on the palette first.
  await paletteBlock(page, /^forever/).hover({ force: true });
  await page.mouse.wheel(0, 900);
  await expect(paletteBlock(page, /^forever/)).not.toBeInViewport();
  // A press on the category of a palette that was scrolled away brings its blocks back into sight
  // instead of closing it.
  await category(page, 'Logic').click();
  await expect(paletteBlock(page, /^forever/)).toBeInViewport();

  // A narrow window with the help open leaves the palette the least room.
  await page.setViewportSize({ width: 940, height: 768 });
  await press(page, 'Help');
  await category(page, 'Screen').dblclick({ delay: 30 });
  const longest = await boxOf(paletteBlock(page, /draw rectangle/));
  const editor = await boxOf(page.getByRole('main'));
  expect(longest.x + longest.width).toBeLessThan(editor.x + editor.width);
  const palette = await boxOf(page.locator('.blocklyToolboxFlyout'));
  // The palette may touch the hint below it but not reach over it.
  expect(palette.y + palette.height).toBeLessThanOrEqual((await boxOf(page.locator('.next_step'))).y);
  // Screen is already open, so this single press closes it. The quick double press above had to
  // leave it open.
  await category(page, 'Screen').click();
  await expect(paletteBlock(page, /draw rectangle/)).toBeHidden();
});

test('beside a side panel the longest block is whole, large enough for a finger, and can be taken', {
  tag: ['@Chrome109', '@Firefox115'],
}, async ({ page, visit }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'kelda' });
  // Built from a motor for its name and port. The device type and the empty setting come after the
  // spread and replace the motor's own.
  const arm = { ...motor('ArmOnTheLeftSide', 1, '', ''), deviceType: 'RoboticArm', setting: {} };
  await openFile(page, 'Arm.keldablocks', project('Kelda', { rerozIonfig: [arm] }));
  await press(page, 'Help');
  await category(page, 'Arm').click();
  const longest = paletteBlock(page, /straight to x.*angle/);
  const { x, y, width, height } = await boxOf(longest);
  // A finger needs about 44 pixels to hit a block surely.
  expect(height).toBeGreaterThanOrEqual(44);
  // Runs in the page and asks which element lies on top at this point. If the side panel covered
  // the block, the answer would not lie within an option of the palette. A point outside the
  // window gives null, and so false.
  const isOnTop = ([x, y]: number[]) => Boolean(document.elementFromPoint(x!, y!)?.closest('[role=option]'));
  // Four pixels inside the right edge, at half height: a block at x 300 and y 200, 400 wide and 44
  // high, is tested at (696, 222). The right end is what a panel would cover first.
  expect(await page.evaluate(isOnTop, [x + width - 4, y + height / 2])).toBe(true);

  await dragUnder(page, longest, firstBlock(page));
  await expect(program(page).getByText('ArmOnTheLeftSide')).toBeVisible();
  await expect(longest).toBeHidden();
});

test('a finger that moves down takes a block out of a short palette, and scrolls a long one', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  // Real touches are sent through the browser's debugging protocol, which Playwright offers in
  // Chromium only.
  const touch = await page.context().newCDPSession(page);
  const moveDown = async (block: Locator) => {
    const { x, y } = await boxOf(block);
    const send = (
      type: 'touchStart' | 'touchMove' | 'touchEnd',
      ...touchPoints: { x: number; y: number }[]
    ) => touch.send('Input.dispatchTouchEvent', { type, touchPoints });
    await send('touchStart', { x: x + 6, y: y + 12 });
    // Ten moves of 1 pixel to the right and 20 down, 200 down in all: steep enough to be a scroll
    // where there is something to scroll.
    for (let step = 1; step <= 10; step++)
      await send('touchMove', { x: x + 6 + step, y: y + 12 + 20 * step });
    // The end of a touch is sent without points, because no finger is left on the screen.
    await send('touchEnd');
  };
  await press(page, 'Hide the palette');
  await category(page, 'Console').click();
  await moveDown(paletteBlock(page, /^print/).first());
  await expect(programBlock(page, /^Begin stack, print/)).toBeVisible();

  await category(page, 'Screen').click();
  // The same movement as before. In this longer palette it must scroll, so no block may arrive in
  // the program.
  await moveDown(paletteBlock(page, /set cursor to row/));
  await expect(paletteBlock(page, /set cursor to row/)).toBeVisible();
  await expect(programBlock(page, /set cursor/)).toHaveCount(0);
});

test('a long list of categories is in sight as a whole, and the program stays when another one is opened', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1366, height: 700 });
  await visit({ line: 'sarvik' });
  const last = await boxOf(category(page, 'Python'));
  // One pixel is allowed for rounding.
  expect(last.y + last.height).toBeLessThanOrEqual((await boxOf(button(page, 'Hide the palette'))).y + 1);
  const { x } = await boxOf(firstBlock(page));
  for (const name of ['Message', 'Screen', 'Logic']) {
    await category(page, name).click();
    // The name is given along so that a failure tells which category moved the program.
    expect((await boxOf(firstBlock(page))).x, name).toBe(x);
  }

  // A lower window has no room for all of them. The last one then scrolls out from under the button.
  await page.setViewportSize({ width: 1280, height: 640 });
  // Playwright scrolls the category into view and presses it only where nothing lies over it, so a
  // press that succeeds shows that the button doesn't cover it.
  await category(page, 'Python').click();
  await expect(category(page, 'Python')).toHaveAttribute('aria-selected', 'true');
});

test('the program stays where it is while a block is taken, and a block that is let go nearby joins it', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora' });
  const start = await boxOf(firstBlock(page));
  const block = await boxOf(paletteBlock(page, /^drive, forward, for/));
  await page.mouse.move(block.x + 6, block.y + 12);
  await page.mouse.down();
  // The block was gripped 6 pixels from its left and 12 from its top, so its corner ends up 20 to
  // the right of the start block and 20 below it: near, but not touching.
  await page.mouse.move(start.x + 26, start.y + start.height + 32, { steps: 5 });
  // Measured with the mouse still down, as the program must not shift during the drag either.
  expect(await boxOf(firstBlock(page))).toEqual(start);
  await page.mouse.up();
  // This hint shows that the block has joined the program and isn't just lying beside it.
  await expect(page.getByText('Press “Start” and watch your robot.')).toBeVisible();
});

test('a block that passes the place above a loop on its way still goes into the loop', async ({
  page,
  visit,
}) => {
  await visit();
  await openFile(
    page,
    'Loop.dibbitblocks',
    projectFile(stack(started, honk, block('dibbit_control_forever'))),
  );
  const loop = await boxOf(programBlock(page, /forever/));
  const taken = await boxOf(paletteBlock(page, /^drive, forward, for/));
  // Takes the place for the block's corner and adds the grip of 6 and 12 pixels, the same on
  // picking up and on carrying, so the corner lands on x and y.
  const carryTo = (x: number, y: number) => page.mouse.move(x + 6, y + 12);
  await carryTo(taken.x, taken.y);
  await page.mouse.down();
  await carryTo(taken.x + 40, taken.y + 20);
  await carryTo(loop.x, loop.y);
  // The loop moves down to make room above itself. The test waits for this, since it is the state
  // from which the block must still find its way into the loop.
  await expect.poll(async () => (await boxOf(programBlock(page, /forever/))).y).toBeGreaterThan(loop.y);
  // Counted from where the loop stood before it made room: 13 to the right and 39 down lies inside
  // its mouth.
  await carryTo(loop.x + 13, loop.y + 39);
  await page.mouse.up();
  // The drive block must follow directly on the opening of SUBSTACK, which means that it is the
  // first block inside the loop and not one above it.
  expect((await saved(page)).workspace).toMatch(/name="SUBSTACK"><block type="dibbit_drivetrain_drive/);
});
