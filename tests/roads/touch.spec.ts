/** A finger on the page belongs to the program, and when room is short, what the hand needs comes first. */
import { giveRobot } from '../robots/page';
import { expect, test } from '../visit';
import {
  boxOf,
  button,
  choose,
  dialog,
  moveFinger,
  openFile,
  paletteBlock,
  press,
  program,
  programBlock,
  robotMoves,
  spilledWords,
} from './people';
import { driveOn, forever, projectFile, stack, started } from './programs';

test.use({ hasTouch: true });

const tablets = [
  [1024, 768],
  [768, 1024],
] as const;

for (const [width, height] of tablets) {
  test.describe(`${width} x ${height}`, () => {
    test.use({ viewport: { width, height } });

    test('a keyboard that lies over the page leaves a dialog and its buttons in sight', async ({
      page,
      visit,
    }) => {
      await visit({ remembered: { expandLogicCategory: 'enabled' } });
      await page.getByRole('treeitem', { name: 'Variables' }).click();
      await page.getByText('Make a variable', { exact: true }).click();
      await expect(dialog(page).getByRole('textbox')).toBeFocused();
      const left = height / 2 - 40;
      await page.evaluate((seen) => {
        Object.defineProperty(visualViewport, 'height', { value: seen });
        visualViewport?.dispatchEvent(new Event('resize'));
      }, left);
      await expect(async () => {
        const { y, height } = await boxOf(button(page, 'OK'));
        expect(y).toBeGreaterThan(0);
        expect(y + height).toBeLessThan(left);
      }).toPass();
    });
  });
}

test('the examples follow the wheel and the finger above their pictures', async ({ page, visit }) => {
  await page.setViewportSize({ width: 1366, height: 657 });
  await visit();
  await choose(page, 'File', 'Examples');
  const first = dialog(page).getByRole('listitem').first();
  const { x, y, width, height } = await boxOf(first);
  const top = async () => (await boxOf(first)).y;
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.wheel(0, 100);
  await expect.poll(top).toBe(y - 100);
  await moveFinger(page, x + width / 2, y + height / 2, 0, -100);
  await expect.poll(top).toBeLessThan(y - 150);
  // Frames hear nothing while a button is down. The finger has gone, and a playground hears its next tap.
  await expect(page.locator('.has_mouse_down')).toHaveCount(0);
});

test('who writes Python above a keyboard on the screen sees the line, and what has nothing to say gives way', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'kelda' });
  await choose(page, 'File', 'New text project');
  await press(page, 'Python');
  const lines = page.locator('.code_editor .view-lines');
  // A mistake has opened it.
  await press(page, 'Console');
  await lines.tap();
  await page.keyboard.press('ControlOrMeta+End');
  for (let line = 0; line < 16; line++) await page.keyboard.press('Enter');
  await page.setViewportSize({ width: 1024, height: 400 });
  await expect(page.locator('.code_editor .cursor').first()).toBeInViewport({ ratio: 1 });
  await expect.poll(async () => (await boxOf(page.locator('.code_editor'))).height).toBeGreaterThan(220);
  await press(page, 'Help');
  await expect(button(page, 'Console')).toBeVisible();
});

test('two taps choose a word of a program, and what is typed takes its place', async ({ page, visit }) => {
  await visit({ line: 'kelda' });
  await choose(page, 'File', 'New text project');
  await press(page, 'Python');
  const lines = page.locator('.code_editor .view-lines');
  await lines.tap();
  await page.keyboard.press('ControlOrMeta+End');
  await page.keyboard.type('first second third');
  const finger = await page.context().newCDPSession(page);
  // With its own font the line has another width.
  await page.evaluate(() => document.fonts.ready);
  await expect(async () => {
    const { x, y, width, height } = await boxOf(lines.getByText('first second third'));
    const place = { x: x + width / 2, y: y + height / 2 };
    for (const touchPoints of [[place], [], [place], []])
      await finger.send('Input.dispatchTouchEvent', {
        type: touchPoints[0] ? 'touchStart' : 'touchEnd',
        touchPoints,
      });
    await expect(page.locator('.code_editor .selected-text').first()).toBeVisible({ timeout: 500 });
  }).toPass();
  await page.keyboard.type('2');
  await expect(lines).toContainText('first 2 third');
});

test('a menu stays open after two taps of a child, who takes longer than the browser waits', async ({
  page,
  visit,
}) => {
  await visit();
  const { x, y, width, height } = await boxOf(button(page, 'File'));
  const finger = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
  const now = Date.now() / 1000;
  for (const timestamp of [now, now + 0.45]) {
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  }
  await page.getByRole('menuitem', { name: 'Examples' }).click({ timeout: 5000 });
  await expect(dialog(page)).toBeVisible();
});

for (const [width, height] of [
  [390, 844],
  [844, 390],
] as const) {
  test.describe(`a phone, ${width} x ${height}`, () => {
    test.use({ viewport: { width, height } });

    test('the top bar has all its buttons in the window beside those for playgrounds', async ({
      page,
      visit,
    }) => {
      await visit({ line: 'lumora' });
      await expect(button(page, 'Open Playground')).toBeVisible();
      expect(await spilledWords(page)).toEqual([]);
    });

    test('the ports of a drivetrain have room to be chosen', async ({ page, visit }) => {
      await visit({ line: 'kelda' });
      for (const name of ['Devices', 'Add a device', 'Drivetrain, 2 motors']) await button(page, name).tap();
      const port = button(page, 'Port 8');
      await port.scrollIntoViewIfNeeded();
      await expect(port).toBeInViewport({ ratio: 1 });
      await expect(button(page, 'Done')).toBeInViewport({ ratio: 1 });
    });

    test("the kit's sticks have room for a thumb", async ({ page, visit }) => {
      await visit({ line: 'pello' });
      await page.getByRole('tab', { name: 'Drive' }).tap();
      for (const stick of await page.getByRole('application').all()) {
        await expect(stick).toBeInViewport({ ratio: 1 });
        expect((await boxOf(stick)).width).toBeGreaterThan(130);
      }
    });
  });
}

test('the first tap on Stop counts, also while a list still rolls', async ({ page, visit }) => {
  await visit({ peers: [giveRobot] });
  await openFile(page, 'Tour.dibbitblocks', projectFile(stack(started, forever(driveOn))));
  await press(page, 'Start');
  await expect.poll(() => robotMoves(page)).toBe(true);
  // The browser makes no click of a tap that halts a list.
  await page.evaluate(() => addEventListener('click', (event) => event.stopImmediatePropagation(), true));
  await button(page, 'Stop').tap();
  await expect.poll(() => robotMoves(page)).toBe(false);
});

test('a list opens under a finger that slips', async ({ page, visit }) => {
  await visit();
  await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, driveOn)));
  const { x, y, width, height } = await boxOf(program(page).getByText('forward'));
  const finger = await page.context().newCDPSession(page);
  const place = { x: x + width / 2, y: y + height / 2 };
  for (const [type, ...touchPoints] of [
    ['touchStart', place],
    ['touchMove', { ...place, x: place.x + 9 }],
    ['touchEnd'],
  ] as const)
    await finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  await expect(page.locator('.blocklyDropDownDiv .blocklyMenuItem').first()).toBeVisible();
});

test('on a phone, a finger pulls a block steeply down out of the palette, and swipes through it', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 360, height: 740 });
  await visit();
  await page.getByRole('treeitem').first().tap();
  const first = paletteBlock(page, /^drive, forward, for/);
  const { x, y } = await boxOf(first);
  await moveFinger(page, x + 6, y + 250, 10, -150);
  await expect.poll(async () => (await boxOf(first)).y).toBeLessThan(y - 100);
  await moveFinger(page, x + 6, y + 100, 10, 200);
  await expect.poll(async () => (await boxOf(first)).y).toBe(y);
  await expect(programBlock(page, /drive/)).toHaveCount(0);

  await moveFinger(page, x + 6, y + 12, 30, 250);
  await expect(programBlock(page, /drive/)).toBeVisible();
});

test('a tap beside the categories changes nothing', async ({ page, visit }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await visit();
  await page.getByRole('treeitem').first().tap();
  const palette = page.locator('.blocklyToolboxFlyout');
  await expect(palette).toBeVisible();
  const { x, y, width, height } = await boxOf(page.locator('.blocklyToolbox'));
  await page.touchscreen.tap(x + width / 2, y + height - 4);
  await page.touchscreen.tap(x + 2, y + height / 2);
  await expect(palette).toBeVisible();
});
