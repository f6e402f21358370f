/*
 * Tries what opens over or beside the program in a running page: dialogs, menus, block lists,
 * notes and the monitor. The tests share no state, and each loads the page anew, with remembered
 * settings or answers for the network put in place before that. Most then look at one of three
 * things: where the focus is, whether something is covered or cut off, and what a second click or
 * a repeated key does. Positions are polled where the layout settles late, as a single look could
 * come too early.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { keys } from './roads/keyboard';
import {
  boxOf,
  button,
  choose,
  dialog,
  dragInto,
  dragUnder,
  openFile,
  paletteBlock,
  press,
  program,
  programBlock,
  visit,
} from './roads/people';
import { honk, projectFile, stack, started } from './roads/programs';

const palette = { expandLogicCategory: 'enabled' };

const openGroup = (page: Page, name: string) => page.getByRole('treeitem', { name }).click();
const make = (page: Page, what: string) => page.getByText(what, { exact: true }).click();

/**
 * Compares left and right edges and leaves height aside. An inner box from 10 to 60 is inside an
 * outer one from 0 to 60, as touching counts. A box that is not drawn has no bounds and gives
 * false, so a poll goes on waiting for it.
 */
const isInside = async (inner: Locator, outer: Locator): Promise<boolean> => {
  const [a, b] = [await inner.boundingBox(), await outer.boundingBox()];
  return !!a && !!b && a.x >= b.x && a.x + a.width <= b.x + b.width;
};

test('a long form on a phone keeps its buttons in sight, and says that it could not be sent', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 660 });
  // Set before the visit, so that the page finds the feedback service in its settings when it
  // loads. The name given there ends in a reserved domain which does not exist, and here nothing
  // answers in its place, so sending fails.
  await page.route('**/settings.json', (route) =>
    route.fulfill({ json: { feedbackService: 'https://a.test' } }),
  );
  await visit(page);
  await choose(page, 'Tools', 'Feedback');
  await expect(dialog(page).getByRole('textbox', { name: 'What happened?' })).toBeFocused();
  for (const name of ['Cancel', 'Send']) await expect(button(page, name)).toBeInViewport({ ratio: 1 });
  await page.keyboard.type('It does not drive');
  await press(page, 'Send');
  const failure = dialog(page).getByRole('alert');
  await expect(failure).toContainText('could not be sent');
  // Asks which element is on top at the middle of the message. A point outside the window gives
  // null, and contains(null) is false, so a message that is scrolled away counts as unseen just
  // like one that is covered.
  const isSeen = (element: Element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  };
  await expect.poll(() => failure.evaluate(isSeen)).toBe(true);
});

test('facts sent along with a report tell why the robot did not come', async ({ page }) => {
  await page.route('**/settings.json', (route) =>
    route.fulfill({ json: { feedbackService: 'https://a.test' } }),
  );
  // Here the service does answer, so the report goes out and its content can be read.
  await page.route('https://a.test/slack', (route) => route.fulfill({ json: {} }));
  await visit(page);
  await page.evaluate(() => {
    // Replaced after the visit, as loading the page would bring the browser's own function back,
    // and before the search for the robot, which is to fail by it.
    navigator.bluetooth.requestDevice = () => Promise.reject(new Error('no radio'));
  });
  await press(page, 'Find my robot');
  await press(page, 'OK');
  await choose(page, 'Tools', 'Feedback');
  await press(page, 'I do not like it');
  await dialog(page).getByRole('checkbox').check();
  // Waiting begins before the press. Begun after it, a quick request could already have gone by.
  // The page's settings are fetched with GET and do not match.
  const sent = page.waitForRequest((request) => request.method() === 'POST');
  await press(page, 'Send');
  // The log is searched for the page's own words about the failure, not for the "no radio" of the
  // error.
  expect((await sent).postDataJSON().diagnostics.log).toContain('Bluetooth is not allowed');
});

test("a block of one's own stays in its box when the tablet is turned", async ({ page }) => {
  await visit(page, { remembered: palette });
  await openGroup(page, 'My Blocks');
  await make(page, 'Make a block');
  const box = dialog(page).locator('.my_block_workspace');
  const block = box.locator('.blocklyDraggable').first();
  // Checked before the turn as well, so that the second poll tells about the turn and not about a
  // block that was outside from the start.
  await expect.poll(() => isInside(block, box)).toBe(true);
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(() => isInside(block, box)).toBe(true);
});

test("the name of a block of one's own stays in its box while it is typed, and Tab leads on", async ({
  page,
}) => {
  await visit(page, { remembered: palette });
  await openGroup(page, 'My Blocks');
  await make(page, 'Make a block');
  const name = dialog(page).getByRole('textbox');
  await expect(name).toBeFocused();
  await page.keyboard.type('drive round the whole classroom and come back to your own table again');
  await expect.poll(() => isInside(name, dialog(page).locator('.my_block_workspace'))).toBe(true);
  await page.keyboard.press('Tab');
  await expect(button(page, 'Add a number')).toBeFocused();
  await page.keyboard.press('Enter');
  // The locator is looked up anew, so it means the one text field that is open now. Adding a
  // number must therefore lead straight back to typing.
  await expect(name).toBeFocused();
  await page.keyboard.press('Enter');
  // Not in the program behind it, where Delete would take a block away.
  await expect(button(page, 'OK')).toBeFocused();
});

test("help with a block of one's own lies over the box in which it is made, and leads back there", async ({
  page,
}) => {
  await visit(page, { remembered: palette });
  await openGroup(page, 'My Blocks');
  await make(page, 'Make a block');
  // Nothing is clicked first: the letters reach the name because its field has the focus as soon
  // as the dialog opens.
  await page.keyboard.type('dance');
  await page.keyboard.press('Enter');
  const block = dialog(page).locator('.my_block_workspace .blocklyDraggable').first();
  // Two dialogs are open at once, and this text tells the help from the box behind it.
  const help = dialog(page).filter({ hasText: 'make gaps' });
  for (const close of ['Enter', 'Escape']) {
    await block.click({ button: 'right', position: { x: 8, y: 8 } });
    await page.getByRole('menuitem', { name: 'Help with this block' }).click();
    await expect(help.getByRole('button', { name: 'OK' })).toBeFocused();
    await expect(help).toBeInViewport({ ratio: 1 });
    await page.keyboard.press(close);
    await expect(help).toHaveCount(0);
    // The focus has to be on or in the block again, not merely somewhere in the dialog. The next
    // round and the last Escape start from there.
    await expect(block.locator(':focus')).toHaveCount(1);
  }
  // Closing the help with Escape took away the help alone. It needs another Escape to close the
  // box itself.
  await page.keyboard.press('Escape');
  await expect(dialog(page)).toHaveCount(0);
});

test('a palette over the program stays open behind its dialog, and shows what was made', async ({ page }) => {
  await page.setViewportSize({ width: 700, height: 700 });
  await visit(page, { remembered: palette });
  const group = page.getByRole('treeitem', { name: 'My Blocks' });
  await group.focus();
  // ArrowRight goes from the group into its open palette, and Enter presses the block that has the
  // focus there.
  await keys(page, 'ArrowRight', 'Enter');
  await expect(dialog(page).getByRole('textbox')).toBeFocused();
  await keys(page, 'Escape', 'Escape');
  await expect(dialog(page)).toHaveCount(0);
  // The focus returns to the block in the palette that opened the dialog, which also shows that
  // the palette has not closed meanwhile.
  await expect(paletteBlock(page, /^Make a block/)).toBeFocused();
  await make(page, 'Make a block');
  await press(page, 'OK');
  await expect(paletteBlock(page, /^my block/)).toBeInViewport();
});

test('a double click opens what is typed into, and a key that is held down does not close what has not been read', async ({
  page,
}) => {
  await visit(page, { remembered: palette });
  await openGroup(page, 'Variables');
  // The first round makes the variable. The second types the same name, which is refused with a
  // message.
  for (const _ of ['new', 'taken']) {
    await page.getByText('Make a variable', { exact: true }).dblclick();
    await page.keyboard.type('speed');
    // Without a key up in between, Playwright marks every press after the first as a repeat, here
    // eight of nine. The first one sends the name, and the repeats must not close the message that
    // follows.
    for (let repeat = 0; repeat < 9; repeat++) await page.keyboard.down('Enter');
    await page.keyboard.up('Enter');
  }
  await expect(dialog(page)).toContainText('already something called “speed”');
  await press(page, 'OK');
  // After the message the refused name still stands in its field and can be corrected.
  await expect(dialog(page).getByRole('textbox')).toHaveValue('speed');
});

test('while a Chinese word is composed, Escape and Enter are about the word and not the dialog', async ({
  page,
}) => {
  await visit(page, { remembered: palette });
  await openGroup(page, 'Variables');
  await make(page, 'Make a variable');
  // Composing is done through the DevTools protocol, which Playwright offers for Chromium alone.
  const hand = await page.context().newCDPSession(page);
  await expect(dialog(page).getByRole('textbox')).toBeFocused();
  for (const key of ['Escape', 'Enter']) {
    // The caret stands behind all five characters, the gap included. The word is composed anew for
    // each key, so both meet an unfinished one.
    await hand.send('Input.imeSetComposition', { text: 'su du', selectionStart: 5, selectionEnd: 5 });
    // The number is that of every key which an input method takes.
    await hand.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, windowsVirtualKeyCode: 229 });
    await page.keyboard.up(key);
    await expect(dialog(page).getByRole('textbox')).toHaveValue('su du');
  }
  // This ends the composing. The same Enter that was kept from the dialog before now belongs to it
  // and closes it.
  await hand.send('Input.insertText', { text: '速度' });
  await page.keyboard.press('Enter');
  await expect(dialog(page)).toBeHidden();
  await expect(page.getByText('速度').first()).toBeVisible();
});

test("a block's long list can be used to its end while the console is open", { tag: '@Firefox115' }, async ({
  page,
}) => {
  await visit(page, { line: 'sarvik' });
  await press(page, 'Console');
  await openGroup(page, 'Emoji');
  await dragUnder(page, paletteBlock(page, /^show face/), programBlock(page, /when started/));
  await program(page).locator('.blocklyDropdownField').first().click();
  const last = page.locator('.blocklyDropdownMenu').getByRole('option').last();
  // A click first scrolls the row into sight and then needs it uncovered. The last row is the one
  // to try, as a list that reaches under the console would hide its end.
  await last.click({ timeout: 5000 });
  await expect(last).toBeHidden();
});

test("a long program stays in its place while a block's list is open", async ({ page }) => {
  await visit(page);
  await openFile(page, 'Long.dibbitblocks', projectFile(stack(started, ...Array(20).fill(honk))));
  // Counting starts at 0, so this is the eleventh list, in the middle of twenty blocks.
  const list = program(page).locator('.blocklyDropdownField').nth(10);
  await list.click({ timeout: 5000 });
  await expect(page.locator('.blocklyDropdownMenu')).toBeVisible();
  const below = button(page, 'Console');
  // The position for hover counts from the button's own corner. A list at 340 and a button at 60
  // give 280, the spot on the console's button straight below the list.
  const x = (await boxOf(list)).x - (await boxOf(below)).x;
  // Hovering needs the button itself to be on top at that spot. It fails if the program or its
  // list has come to lie over it.
  await below.hover({ position: { x, y: 20 }, timeout: 5000 });
});

test("a double click leaves a menu, a block's list, the field for the name and the side panel open, and hides the palette", async ({
  page,
}) => {
  await visit(page);
  await button(page, 'File').dblclick();
  // Hovering waits until the row can be reached, so it shows that the second click has not closed
  // the menu.
  await page.getByRole('menuitem', { name: 'New project' }).hover();
  await page.keyboard.press('Escape');

  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), programBlock(page, /when started/));
  const direction = program(page).locator('.blocklyDropdownField').first();
  await direction.dblclick();
  await page.getByRole('option', { name: 'backward' }).click();
  await expect(direction).toContainText('backward');

  await button(page, /^Project name/).dblclick();
  await page.keyboard.type('Rover');
  await page.keyboard.press('Enter');
  await expect(button(page, /^Project name/)).toContainText('Rover');

  // These buttons switch their display on and off. Two quick clicks must count as one, or the
  // second would close what the first has opened.
  for (const display of ['Help', 'Monitor']) {
    await button(page, display).dblclick({ delay: 30 });
    await expect(button(page, display)).toHaveAttribute('aria-pressed', 'true');
  }
  await button(page, 'Close side panel').dblclick({ delay: 30 });
  await expect(button(page, 'Close side panel')).toBeHidden();
  await button(page, 'Hide the palette').dblclick({ delay: 30 });
  await expect(button(page, 'Show the palette')).toBeVisible();
  await button(page, 'Console').dblclick({ delay: 30 });
  await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');

  // Undo means each click: the choice in the list, and the block.
  await button(page, 'Undo').dblclick({ delay: 30 });
  // Two steps back reach the taking of the block, so the renaming and the panels in between are no
  // steps of their own.
  await expect(direction).toBeHidden();
});

test('the field for the name and the facts about the robot have room, with no scroll bar', async ({
  page,
}) => {
  await visit(page);
  await press(page, 'Find my robot');
  for (const name of [/^Project name/, /^Dibbit is ready/]) {
    await press(page, name);
    // The dialog's parent is measured, as that is where a scroll bar would appear. The difference
    // is 0 when the content is no higher than its frame.
    const room = dialog(page).last().locator('..');
    await expect
      .poll(() => room.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight))
      .toBe(0);
    await page.keyboard.press('Escape');
  }
});

test('a double click on the row of a menu or list does not open the list of a block behind it', async ({
  page,
}) => {
  await visit(page);
  const start = programBlock(page, /when started/);
  // Each block goes directly under the start and pushes the earlier ones down. With three of them
  // there are further lists behind the one that opens.
  for (let blocks = 0; blocks < 3; blocks++)
    await dragUnder(page, paletteBlock(page, /^drive, forward, for/), start);
  await program(page).locator('.blocklyDropdownField').first().click();
  // The list closes with the first click, so the second could fall through to a block at the same
  // spot. The point near the row's upper edge is part of the case.
  await page.getByRole('option', { name: 'backward' }).dblclick({ position: { x: 30, y: 4 } });
  await expect(program(page).getByText('backward')).toBeVisible();
  await expect(page.locator('.blocklyDropdownMenu')).toHaveCount(0);
});

test('a note beside the blocks shows a sentence, and takes every letter while the blocks change their colours', async ({
  page,
}) => {
  await visit(page);
  await program(page).click({ button: 'right', position: { x: 800, y: 300 } });
  await page.getByRole('menuitem', { name: 'Add a note' }).click();
  const words = page.locator('textarea');
  await expect(words).toBeFocused();
  await page.keyboard.type('Today Dibbit drives a square.');
  // Asking for more contrast makes the blocks change their colours in the middle of a sentence.
  // The field must keep both its words and the focus, or the second half would be lost.
  await page.emulateMedia({ contrast: 'more' });
  // The page hears of it with its next picture.
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
  await page.keyboard.type(' How often does it turn?');
  await expect(words).toHaveValue('Today Dibbit drives a square. How often does it turn?');
  expect(await words.evaluate((field) => field.scrollHeight - field.clientHeight)).toBeLessThanOrEqual(0);
  // One that is let go over the console does not stay under it.
  const note = page.locator('.blocklyCommentTopbarBackground');
  const bar = button(page, 'Console');
  await dragInto(page, note, bar);
  const { y } = await boxOf(bar);
  // The note has to come to rest more than 20 pixels above the console: with the console's upper
  // edge at 700, its bar must be above 680.
  await expect.poll(async () => (await boxOf(note)).y).toBeLessThan(y - 20);
});

test("a block's note shows a sentence, is moved by its upper edge, and closes or opens by a double click", async ({
  page,
}) => {
  await visit(page);
  await program(page).getByText('when started').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Add a note' }).click();
  const words = page.locator('textarea');
  await expect(words).toBeFocused();
  await page.keyboard.type('Here Dibbit drives: count its steps aloud.');
  expect(await words.evaluate((field) => field.scrollHeight - field.clientHeight)).toBeLessThanOrEqual(0);
  const note = page.locator('.blocklyTextInputBubble .blocklyDraggable');
  const { x, y, width } = await boxOf(note);
  await page.mouse.move(x + width / 2, y + 11);
  await page.mouse.down();
  // Eight steps give the page moves along the way, as a hand would, and not one jump of 100
  // pixels.
  await page.mouse.move(x + width / 2, y + 111, { steps: 8 });
  await page.mouse.up();
  // A precision of -1 allows a difference of less than 5 pixels, half of ten.
  expect((await boxOf(note)).y).toBeCloseTo(y + 100, -1);

  for (const isOpen of [false, true]) {
    await program(page).locator('.blocklyCommentIcon').dblclick({ delay: 30 });
    // By then the next click counts as a first one.
    await page.waitForTimeout(600);
    // isVisible looks once and does not wait, so it depends on the pause before it. The first
    // double click closes the note and the second opens it again.
    expect(await note.isVisible()).toBe(isOpen);
  }
});

test('a sensing block that is dropped on the monitor is watched, any other is refused', async ({ page }) => {
  await visit(page);
  // Counted first and compared at the end. The refused block must be back in the program, and the
  // watched ones must not have been left there as well.
  const before = await program(page).locator('.blocklyBlock').count();
  await dragInto(page, programBlock(page, /when started/), button(page, 'Monitor'));
  await expect(dialog(page)).toContainText('This block has no value to watch.');
  await press(page, 'OK');
  await openGroup(page, 'Sensing');
  await dragInto(page, paletteBlock(page, /^distance in/), button(page, 'Monitor'));
  await expect(page.locator('.monitor_tiles')).toContainText(/distance/i);
  // Now it is open, and takes them all over.
  await openGroup(page, 'Sensing');
  // The target is now the open monitor itself, where before it was the button that opens it.
  await dragInto(page, paletteBlock(page, /^hue in/), page.locator('.monitor'));
  await expect(page.locator('.monitor_tiles')).toContainText(/hue/i);
  await expect(program(page).locator('.blocklyBlock')).toHaveCount(before);
});
