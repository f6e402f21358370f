/** A handful of roads in the browsers that the other tests do not visit. */
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from './page';

/**
 * Gives the words of the blocks in the workspace, and undefined instead of an error while there is
 * no workspace yet.
 */
const program = `document.querySelector('.blocklySvg > .blocklyWorkspace .blocklyBlockCanvas')?.textContent`;

for (const browser of ['Firefox', 'WebKit'] as const) {
  test(`${browser}: blocks are there after hasty reloads`, async ({ open }) => {
    const page = await open(browser);
    await page.visit('dibbit');
    const block = await page.place('.blocklyFlyout .blocklyDraggable');
    const start = await page.place('.blocklySvg > .blocklyWorkspace .blocklyDraggable');
    // Takes the block near its left top corner and lets go close under the start block: with that
    // one at left 300, top 100 and height 40, at (310, 144).
    await page.drag(
      { x: block.left + 6, y: block.top + 12 },
      { x: start.left + 10, y: start.top + start.height + 4 },
    );
    await expect.poll(() => page.read(program)).toContain('forward');
    // A reload does not wait for the page, so after 50 ms the next one may well interrupt a page
    // that is still loading.
    for (let times = 0; times < 5; times++) {
      await page.reload();
      await sleep(50);
    }
    await page.place('#file_menu');
    await expect.poll(() => page.read(program)).toContain('forward');
  });

  test(`${browser}: who presses twice finds open what the first press has opened`, async ({ open }) => {
    const page = await open(browser);
    await page.visit('kelda');
    await page.pressTwice('Console');
    // Time for the second press to do its harm. Without it the poll could be content with a
    // console that is open only for a moment.
    await sleep(300);
    await expect
      .poll(() => page.read(`document.querySelector('.console_dock').className`))
      .toContain('is_open');
    expect(await page.read('document.activeElement.tagName')).not.toBe('INPUT');
    await page.pressTwice('File');
    await sleep(300);
    // This finds its menu item only if the File menu has stayed open after both presses.
    await page.press('New text project');
    await page.place('[role=dialog] button', 'Python');
  });

  test(`${browser}: a dialog keeps the keyboard, and gives it back`, async ({ open }) => {
    // The code points by which WebDriver names Tab, Enter, Escape and Delete.
    const [tab, enter, leave, remove] = ['\uE004', '\uE007', '\uE00C', '\uE017'];
    // The first class of the nearest of these three around the focused element, so "dialog" for a
    // field in a dialog. Undefined when the focus is outside them all.
    const owner = () =>
      page.read(
        `document.activeElement.closest('.dialog, .main_panel, #tools_menu')?.className.split(' ')[0]`,
      );
    const page = await open(browser);
    await page.visit('dibbit');
    await page.read(`localStorage.expandLogicCategory = 'enabled'`);
    // Storage is only added to by a visit, so the setting is still there when the page loads anew.
    await page.visit('dibbit');
    await page.press('Tools');
    await page.press("What's new");
    await page.place('.dialog');
    await page.type(`${remove}${tab}${remove}${tab}`);
    expect(await owner()).toBe('dialog');
    await page.type(leave);
    // Without a window of its own, Firefox does not tell the page who has the keyboard.
    if (browser === 'Firefox') return;
    await expect.poll(() => page.read('document.activeElement.id')).toBe('tools_menu');

    // These are neither buttons nor menu items by role, which is all that `press` looks for. A
    // drag without a second place is a plain click.
    await page.drag(await page.place('.blocklyToolboxCategoryContainer', 'My Blocks'));
    await page.drag(await page.place('.blocklyFlyoutButton', 'Make a block'));
    await page.place('.dialog input');
    // The field's Enter, and before a slow page has moved on, one for the dialog. Delete reaches nothing behind it.
    await page.type(`turn${enter}${remove}${enter}`);
    // Either order will do, since the new definition may stand before or after the start block in
    // the canvas.
    await expect.poll(() => page.read(program)).toMatch(/when.started.*turn|turn.*when.started/);
    await expect.poll(owner).toBe('main_panel');
  });
}

for (const browser of ['Firefox', 'WebKit', 'Safari 16.0'] as const) {
  test(`${browser}: a block can be let go over the playground, and a typed program drives the robot in it`, async ({
    open,
  }) => {
    const page = await open(browser);
    await page.visit('lumora');
    await page.press('Open Playground');
    const { left, top } = await page.place('.blocklySvg > .blocklyWorkspace .blocklyDraggable');
    await page.drag({ x: left + 6, y: top + 12 }, await page.place('.lumora_window iframe'));
    // `read` wants a text, so null is made into one. A read that fails gives an empty text and
    // cannot pass for "null".
    expect(await page.read(`'' + document.querySelector('.blocklyDragging')`)).toBe('null');
    await page.press('Close the playground');
    await page.press('File');
    await page.press('New text project');
    await page.press('Open Grid');
    await page.press("Don't save");
    await page.place('.view-lines');
    // Keys go to whatever has the focus, and nothing clicks into the editor before: it has to take
    // the keyboard by itself.
    await page.type('\nprint(6 * 7)\n');
    await page.press('Start');
    // Would you like to save your project first?
    await page.press('No');
    // Nothing is printed before the robot has driven.
    const printed = () => page.read(`document.querySelector('.console_newest')?.textContent ?? ''`);
    await expect.poll(printed, { timeout: 90_000 }).toContain('42');
  });
}

test('WebKit: who looks for a robot is told at once that this browser has no way to it', async ({ open }) => {
  const page = await open('WebKit');
  await page.visit('kelda');
  await page.press('Find my robot');
  // Only the beginning of the paragraph is compared, so more words may follow these.
  await page.place('.device_panels p', 'This browser cannot talk to robots.');
});
