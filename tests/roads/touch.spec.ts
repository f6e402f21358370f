/** A finger on the page belongs to the program, and when room is short, what the hand needs comes first. */
import type { Locator, Page } from '@playwright/test';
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
import { driveOn, forever, honk, projectFile, stack, started } from './programs';

// Without this, Playwright refuses `tap()` and `touchscreen`, which many of these tests use beside
// raw touch events.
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
      // What a keyboard would leave free is a little less than half of the window: 344 pixels of
      // 768, or 472 of 1024.
      const left = height / 2 - 40;
      // No real keyboard comes up in this browser. An own property hides the built-in height of
      // the visual viewport, and the event tells the page to look at it again.
      await page.evaluate((seen) => {
        Object.defineProperty(visualViewport, 'height', { value: seen });
        visualViewport?.dispatchEvent(new Event('resize'));
      }, left);
      // The page may need a moment to move the dialog, so place and size are measured anew with
      // each try. The whole button has to fit between the upper edge and the keyboard.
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
  // The box is read again at each call, so the polls below see the list move.
  const top = async () => (await boxOf(first)).y;
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.wheel(0, 100);
  await expect.poll(top).toBe(y - 100);
  // The wheel has already moved the list by exactly 100. Ending above y - 150 asks for more than
  // 50 further pixels from a finger that goes 100, which leaves room for the part of its way that
  // scrolls nothing.
  await moveFinger(page, x + width / 2, y + height / 2, 0, -100);
  await expect.poll(top).toBeLessThan(y - 150);
  // Frames hear nothing while a button is down. The finger has gone, and a playground hears its next tap.
  await expect(page.locator('.has_mouse_down')).toHaveCount(0);
});

test('the groups of the palette follow the finger where they have too little room', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 844, height: 390 });
  await visit();
  const groups = page.getByRole('treeitem');
  const { x, y } = await boxOf(groups.nth(3));
  // The finger goes up by 100, and more than 40 of these must arrive at the fourth group. The
  // window is just 390 high, so the groups have little room.
  await moveFinger(page, x + 20, y + 20, 0, -100);
  await expect.poll(async () => (await boxOf(groups.nth(3))).y).toBeLessThan(y - 40);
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
  // The cursor has to be far down before the window shrinks. Near the first line it would stay in
  // sight even if the editor did not follow it.
  for (let line = 0; line < 16; line++) await page.keyboard.press('Enter');
  // The window loses 368 of its 768 pixels, as if a keyboard had come up. The editor must still
  // get more than 220 of the remaining 400, and the cursor must be wholly visible in it.
  await page.setViewportSize({ width: 1024, height: 400 });
  await expect(page.locator('.code_editor .cursor').first()).toBeInViewport({ ratio: 1 });
  await expect.poll(async () => (await boxOf(page.locator('.code_editor'))).height).toBeGreaterThan(220);
  await press(page, 'Help');
  await expect(button(page, 'Console')).toBeVisible();
});

test('a finger that rests on code gets its menu, and a thumb that holds the tablet does not', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await press(page, 'Code');
  const { x, y } = await boxOf(page.locator('.code_editor .view-lines'));
  const touch = await handsOn(page);
  const menu = page.locator('.monaco-menu');
  // Both touches rest for the same 900 ms and differ in their place alone. The one that must open
  // nothing comes first, as a menu left open by the other would be counted with it.
  for (const [left, menus] of [
    [1330, 0],
    [x + 100, 1],
  ] as const) {
    await touch(['touchStart', 1, left, y + 60], 900, ['touchEnd', 1, left, y + 60], 300);
    await expect(menu).toHaveCount(menus);
  }
});

test('two taps choose a word of a program, and what is typed takes its place', async ({ page, visit }) => {
  await visit({ line: 'kelda' });
  await choose(page, 'File', 'New text project');
  await press(page, 'Python');
  const lines = page.locator('.code_editor .view-lines');
  await lines.tap();
  await page.keyboard.press('ControlOrMeta+End');
  await page.keyboard.type('first second third');
  // Playwright's own tap is one whole touch. Here the touches are sent one by one through the
  // browser's protocol, so that two taps follow each other closely.
  const finger = await page.context().newCDPSession(page);
  // With its own font the line has another width.
  await page.evaluate(() => document.fonts.ready);
  // If the two taps have not selected anything within half a second, the place is measured again
  // and both are repeated.
  await expect(async () => {
    const { x, y, width, height } = await boxOf(lines.getByText('first second third'));
    // The text has 18 characters, and its middle lies after the ninth, inside "second". That is
    // the word which the typed 2 replaces, leaving "first 2 third".
    const place = { x: x + width / 2, y: y + height / 2 };
    // An empty list stands for a lifted finger, so these four entries are down, up, down, up.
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
  // The protocol counts in seconds. The events are sent without a pause, and the timestamps alone
  // tell the browser that the second tap came 450 ms after the first.
  const now = Date.now() / 1000;
  for (const timestamp of [now, now + 0.45]) {
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  }
  // If the second tap had closed the menu again, there would be nothing to click. The short limit
  // makes that show after five seconds.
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
      // Each button comes with the press before it, so they are tapped one after the other.
      for (const name of ['Devices', 'Add a device', 'Drivetrain, 2 motors']) await button(page, name).tap();
      const port = button(page, 'Port 8');
      await port.scrollIntoViewIfNeeded();
      // The port may be scrolled to, but Done must be wholly in sight at the same moment, without
      // any scrolling of its own.
      await expect(port).toBeInViewport({ ratio: 1 });
      await expect(button(page, 'Done')).toBeInViewport({ ratio: 1 });
    });

    test("the kit's sticks have room for a thumb", async ({ page, visit }) => {
      await visit({ line: 'pello' });
      await page.getByRole('tab', { name: 'Drive' }).tap();
      // The sticks are found by their role. Each must be wholly in the window and wider than 130
      // pixels, upright and lying down.
      for (const stick of await page.getByRole('application').all()) {
        await expect(stick).toBeInViewport({ ratio: 1 });
        expect((await boxOf(stick)).width).toBeGreaterThan(130);
      }
    });
  });
}

/**
 * A step is either a touch by a numbered finger at a place in the window, or a bare number, which
 * is a pause in milliseconds.
 */
type Step = ['touchStart' | 'touchMove' | 'touchEnd', finger: number, x: number, y: number] | number;

/**
 * Each finger has a number, and stays until it is lifted. Between the steps are pauses, in milliseconds, and for the page these are
 * all: how busy the machine is does not count.
 */
async function handsOn(page: Page) {
  // The session outlives a single call, so a finger that comes down in one call is still down in
  // the next ones. Tests rely on this to rest a thumb while other steps go on, and have to lift it
  // themselves if it should go.
  const session = await page.context().newCDPSession(page);
  return async (...steps: Step[]) => {
    // The clock is read once per call. After that a touch adds 10 ms and a pause adds its own
    // length, however long the sending takes. A tap has its start at 10 ms, pauses for 40, and
    // ends at 60, so the page sees a press of 50 ms.
    let timestamp = Date.now() / 1000;
    for (const step of steps) {
      timestamp += typeof step === 'number' ? step / 1000 : 0.01;
      if (typeof step === 'number') await page.waitForTimeout(step);
      else {
        const [type, id, x, y] = step;
        // The event names just the finger that changes. Its id ties it to its earlier events, and
        // other fingers stay as they are.
        await session.send('Input.dispatchTouchEvent', { type, timestamp, touchPoints: [{ id, x, y }] });
      }
    }
  };
}

/**
 * These are steps and no touch yet: they are spread into a call of what `handsOn` returns, alone
 * or among the steps of another finger.
 */
const tap = (finger: number, x: number, y: number): Step[] => [
  ['touchStart', finger, x, y],
  40,
  ['touchEnd', finger, x, y],
];

/**
 * The place is measured when this is called. As arguments are worked out before the first step is
 * sent, a target that appears or moves during a call needs a call of its own.
 */
async function middleOf(place: Locator): Promise<[x: number, y: number]> {
  const { x, y, width, height } = await boxOf(place);
  return [x + width / 2, y + height / 2];
}

const listRows = (page: Page) => page.locator('.blocklyDropDownDiv .blocklyMenuItem');

// The steps are functions of a place, since the field is measured once its program is open. A slip
// goes 14 pixels to the side, a rest lasts a second, and the second finger comes 45 to the right
// and 30 below, to be lifted before or after the first one.
for (const [what, steps] of [
  [
    'slips',
    (x, y) => [
      ['touchStart', 1, x, y],
      ['touchMove', 1, x + 14, y],
      ['touchEnd', 1, x + 14, y],
    ],
  ],
  ['rests', (x, y) => [['touchStart', 1, x, y], 1000, ['touchEnd', 1, x, y]]],
  [
    'has another one beside it',
    (x, y) => [['touchStart', 1, x, y], ...tap(2, x + 45, y + 30), ['touchEnd', 1, x, y]],
  ],
  [
    'goes before the one beside it',
    (x, y) => [
      ['touchStart', 1, x, y],
      ['touchStart', 2, x + 45, y + 30],
      ['touchEnd', 1, x, y],
      40,
      ['touchEnd', 2, x + 45, y + 30],
    ],
  ],
] as [what: string, steps: (x: number, y: number) => Step[]][])
  test(`a list in the program opens under a finger that ${what}`, async ({ page, visit }) => {
    // The file opens with a `drive` block that says forward. The finger acts on that word, and one
    // visible row is enough to show that its list has opened.
    await visit();
    await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, driveOn)));
    const touch = await handsOn(page);
    await touch(...steps(...(await middleOf(program(page).getByText('forward')))));
    await expect(listRows(page).first()).toBeVisible();
  });

// A fixed place will do for the empty program. The others are functions of the page, because
// blocks and scroll bar can be measured only after the file has been opened.
for (const [where, thumbOn] of [
  ['the program', () => [1200, 300]],
  ['a block', (page) => middleOf(program(page).getByText('when started'))],
  ['the palette', (page) => middleOf(paletteBlock(page, /^drive, forward, for/))],
  ['Start', (page) => middleOf(button(page, 'Start'))],
  [
    'the scroll bar',
    (page) => middleOf(page.locator('.blocklyScrollbarVertical .blocklyScrollbarHandle').last()),
  ],
] as [string, (page: Page) => Promise<[number, number]> | [number, number]][])
  test(`beside a thumb that rests on ${where}, the other hand does all that it wants`, async ({
    page,
    visit,
  }) => {
    await visit({ peers: [giveRobot] });
    // A second stack at y 1500 makes the program much taller than the window, so that there is
    // something to scroll and a handle for the thumb to rest on. `replace` changes the first
    // `<block` alone, so blocks inside the stack keep their places.
    const farBelow = honk.replace('<block', '<block y="1500"');
    await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, forever(driveOn)) + farBelow));
    const touch = await handsOn(page);
    const thumb = await thumbOn(page);
    // Finger 1 stays down from here until the last lines of the test, and everything in between is
    // done by finger 2.
    await touch(['touchStart', 1, ...thumb], 600);

    await touch(...tap(2, ...(await middleOf(program(page).getByText('forward')))));
    await touch(...tap(2, ...(await middleOf(listRows(page).getByText('backward')))));
    await expect(programBlock(page, /drive, backward/)).toBeVisible();
    await touch(...tap(2, ...(await middleOf(page.getByRole('treeitem', { name: 'Logic' })))));
    const wait = paletteBlock(page, /^wait/).first();
    const { x, y } = await boxOf(wait);
    // The first entry, with 0, sets the finger down 12 pixels inside the block, and the others
    // move it. The last one, with 600, reaches 612 to the right and 212 down, which is where the
    // finger is lifted afterwards.
    const way = [0, 40, 100, 300, 600].map(
      (far): Step => [far ? 'touchMove' : 'touchStart', 2, x + 12 + far, y + 12 + far / 3],
    );
    // The thumb has just slid a little.
    await touch(['touchMove', 1, thumb[0], thumb[1] + 12], ...way, ['touchEnd', 2, x + 612, y + 212]);
    await expect(programBlock(page, /wait/)).toBeVisible();
    // Children press twice.
    const consoleButton = await middleOf(button(page, 'Console'));
    // The second tap comes 100 ms after the first and must not undo it: the console has to be open
    // at the end.
    await touch(...tap(2, ...consoleButton), 100, ...tap(2, ...consoleButton));
    await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');

    // Whether to save first is asked.
    for (const name of ['Start', 'No']) await touch(...tap(2, ...(await middleOf(button(page, name)))));
    await expect.poll(() => robotMoves(page)).toBe(true);
    // The thumb may be resting on Start itself, and Stop still has to work for the other hand.
    await touch(...tap(2, ...(await middleOf(button(page, 'Stop')))));
    await expect.poll(() => robotMoves(page)).toBe(false);

    // It leaves nothing behind as it goes.
    await touch(['touchEnd', 1, ...thumb], 300);
    // The thumb has rested long enough for a context menu, and in one case it lies on Start.
    // Lifting it must open nothing and must not set the robot off again.
    await expect(page.locator('.blocklyContextMenu, [role=dialog]')).toHaveCount(0);
    expect(await robotMoves(page)).toBe(false);
  });

test('beside a thumb that slides or scrolls, the other hand presses and pulls', async ({ page, visit }) => {
  await visit();
  await press(page, 'Help');
  const { y } = await boxOf(page.locator('#helper_tab'));
  const touch = await handsOn(page);
  // A second finger comes with the first one, and the browser would zoom the page.
  const [left, top] = await middleOf(button(page, 'File'));
  // Finger 1 is the thumb and rests first. Finger 2 then comes down on File and stays there while
  // a third one joins it.
  await touch(['touchStart', 1, 1330, y + 300], 600, ['touchStart', 2, left, top], 50);
  // The third finger lands 30 to the right and 20 below, and the thumb slides up by 12 in the same
  // moment. The press on File has to survive both.
  await touch(['touchStart', 3, left + 30, top + 20], ['touchMove', 1, 1330, y + 288], 30);
  await touch(['touchEnd', 3, left + 30, top + 20], ['touchEnd', 2, left, top]);
  await expect(page.getByRole('menu')).toBeVisible();
  await page.keyboard.press('Escape');

  // The thumb goes on from where it was, up to y + 228, and is not lifted. The console, the
  // palette and the pulled block are all worked beside it.
  for (const far of [20, 40, 60]) await touch(['touchMove', 1, 1330, y + 288 - far], 30);
  await touch(600, ...tap(2, ...(await middleOf(button(page, 'Console')))));
  await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');
  await touch(...tap(2, ...(await middleOf(page.getByRole('treeitem', { name: 'Drive' })))));
  const block = await boxOf(paletteBlock(page, /^drive/).first());
  const way = [0, 40, 100, 300, 450].map(
    (far): Step => [far ? 'touchMove' : 'touchStart', 2, block.x + 12 + far, block.y + 12 + far / 3],
  );
  // The finger is lifted where its last move ended: 12 + 450 to the right and 12 + 150 down.
  await touch(...way, ['touchEnd', 2, block.x + 462, block.y + 162]);
  await expect(programBlock(page, /drive/)).toBeVisible();
});

test('beside a thumb that scrolls, the playground follows the other hand, and a swipe presses nothing', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora' });
  for (const name of ['Help', 'Open Playground']) await press(page, name);
  const { y } = await boxOf(page.locator('#helper_tab'));
  const touch = await handsOn(page);
  // The way is made in three moves, at 0.3, 0.6 and the whole of it. For -120 and -90 these end at
  // -36 and -27, -72 and -54, and -120 and -90.
  const swipe = (from: [number, number], right: number, down: number) =>
    touch(
      ['touchStart', 2, ...from],
      ...[0.3, 0.6, 1].map((part): Step => ['touchMove', 2, from[0] + right * part, from[1] + down * part]),
      ['touchEnd', 2, from[0] + right, from[1] + down],
    );
  // The thumb comes down on the help and scrolls it, and it stays down for the rest of the test.
  await touch(['touchStart', 1, 1330, y + 200]);
  for (const far of [20, 40, 60]) await touch(['touchMove', 1, 1330, y + 200 - far], 30);

  const grip = button(page, /^Open Grid: drag/);
  const before = await boxOf(grip);
  // More than 100 of the 120 pixels to the left have to arrive at the grip.
  await swipe(await middleOf(grip), -120, -90);
  await expect.poll(async () => (await boxOf(grip)).x).toBeLessThan(before.x - 100);
  // The same gesture begins on the File button, but moves 90 pixels down from it, so it must not
  // count as a press.
  await swipe(await middleOf(button(page, 'File')), 0, 90);
  // The library presses a moment later what the finger has not left.
  await page.waitForTimeout(300);
  await expect(page.getByRole('menu')).toHaveCount(0);
});

test('the examples scroll beside a thumb that rests on them, and who has zoomed in there can go back', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit();
  await choose(page, 'File', 'Examples');
  const [first, second] = [0, 1].map((nth) => dialog(page).getByRole('listitem').nth(nth));
  const [x, y] = await middleOf(second!);
  const { y: top } = await boxOf(first!);
  const touch = await handsOn(page);
  // The thumb rests for 600 ms before the finger comes, and stays until that has finished. Two
  // fingers on the list must not keep it from scrolling.
  await touch(['touchStart', 1, 960, 400], 600, ['touchStart', 2, x, y]);
  // Eight moves of 12 pixels make 96. The list needs to follow by just over 20 of them.
  for (let far = 12; far <= 96; far += 12) await touch(['touchMove', 2, x, y - far], 16);
  await touch(['touchEnd', 2, x, y - 96], ['touchEnd', 1, 960, 400]);
  await expect.poll(async () => (await boxOf(first!)).y).toBeLessThan(top - 20);

  const zoom = () => page.evaluate(() => visualViewport?.scale);
  // Both numbers are distances from x 500, so the fingers are twice as far apart. From 40 to 200
  // they go from 80 to 400 pixels, in ten equal parts of 16 on each side.
  const spread = async (from: number, to: number) => {
    await touch(['touchStart', 1, 500 - from, 400], ['touchStart', 2, 500 + from, 400]);
    for (let part = 0.1; part <= 1; part += 0.1) {
      const far = from + (to - from) * part;
      await touch(['touchMove', 1, 500 - far, 400], ['touchMove', 2, 500 + far, 400]);
      // A busy page would take several moves for one.
      await page.evaluate(() => new Promise(requestAnimationFrame));
    }
    await touch(['touchEnd', 1, 500 - to, 400], ['touchEnd', 2, 500 + to, 400]);
  };
  await spread(40, 200);
  await expect.poll(zoom).toBeGreaterThan(1.5);
  // Going from 600 pixels down to 40 closes the fingers much further than the first spread opened
  // them, so the zoom must come back to exactly 1.
  await spread(300, 20);
  await expect.poll(zoom).toBe(1);
});

test('Stop acts as a finger comes down, whatever else goes on, and as that finger goes, it presses nothing', async ({
  page,
  visit,
}) => {
  await visit({ peers: [giveRobot] });
  await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, forever(driveOn))));
  await press(page, 'Help');
  const touch = await handsOn(page);
  const { x, y } = await boxOf(page.locator('#helper_tab'));
  // Both places are measured before anything else is open, since the fingers come down on them
  // while a menu or a list covers or moves parts of the page.
  const [start, stop] = [await middleOf(button(page, 'Start')), await middleOf(button(page, 'Stop'))];
  const file = await middleOf(button(page, 'File'));
  // The finger goes up by `way` and is not lifted here. For 60 it ends at y + 340, for 200 at y +
  // 200, and these are the places where the moments below lift it.
  const swipe = (way: number): Step[] => [
    ['touchStart', 2, x + 60, y + 400],
    ...[0.1, 0.3, 0.6, 1].map((part): Step => ['touchMove', 2, x + 60, y + 400 - way * part]),
  ];
  // `before` may leave finger 2 on the page, and `after` then lifts it once Stop has acted. The
  // moments that lift it themselves have no `after`, and a pause of 0 takes its place.
  const moments: [what: string, before: Step[], after?: Step][] = [
    ['a finger has just come down elsewhere', [['touchStart', 2, 800, 450]], ['touchEnd', 2, 800, 450]],
    ['that hand has come down on Start, too', [['touchStart', 2, ...start]], ['touchEnd', 2, ...start]],
    ['a finger scrolls', swipe(60), ['touchEnd', 2, x + 60, y + 340]],
    ['a list rolls', [...swipe(200), ['touchEnd', 2, x + 60, y + 200]]],
    ['something else has just been pressed', tap(2, ...start)],
    ['a menu is open', tap(2, ...file)],
  ];
  // The 600 ms come first, to part this press from the one before. Without steps it just waits and
  // checks that the robot moves.
  const begin = async (...steps: Step[]) => {
    await touch(600, ...steps);
    await expect.poll(() => robotMoves(page)).toBe(true);
  };
  // Finger 1 comes down on Stop and remains there. The robot has to halt while it is still down,
  // so a Stop that waited for a click would fail here.
  const comeDownOnStop = async (...before: Step[]) => {
    await touch(600, ...before, ['touchStart', 1, ...stop]);
    await expect.poll(() => robotMoves(page)).toBe(false);
    // The next key would set the robot off again.
    await expect(button(page, 'Start')).not.toBeFocused();
  };
  // After the finger has gone, 300 ms leave time for a late click, so that the checks behind this
  // would notice one.
  const go = () => touch(600, ['touchEnd', 1, ...stop], 300);

  // Nothing runs yet.
  await touch(...tap(1, ...stop));
  for (const [what, before, after = 0] of moments)
    await test.step(what, async () => {
      // Every moment begins with a moving robot, and `go` lifts finger 1 at its end, so the next
      // one starts with no finger left on Stop.
      await begin(...tap(2, ...start));
      await comeDownOnStop(...before);
      await touch(after);
      await go();
      expect(await robotMoves(page)).toBe(false);
    });

  // A finger that slips off Stop has not scrolled: browsers would drop the next tap.
  const below = [stop[0], stop[1] + 90] as const;
  // In the first round nothing runs, and the tap on Start shows that it was not dropped after the
  // slip. In the second round the slip itself has to halt that run, and Start must count once
  // more.
  for (const _ of [1, 2]) {
    await touch(600, ['touchStart', 1, ...stop], ['touchMove', 1, ...below], ['touchEnd', 1, ...below]);
    await expect.poll(() => robotMoves(page)).toBe(false);
    await begin(...tap(2, ...start));
  }

  // A press beside a message closes it. Children press twice.
  await begin(...tap(2, ...start));
  await choose(page, 'Tools', 'Credits');
  // The dialog lies open while Stop is pressed twice, 100 ms apart. The robot must halt, and
  // neither press may count as one beside the dialog that closes it.
  await touch(600, ...tap(1, ...stop), 100, ...tap(1, ...stop), 300);
  await expect.poll(() => robotMoves(page)).toBe(false);
  await expect(dialog(page)).toBeVisible();
  await page.keyboard.press('Escape');

  // What begins under that finger runs on, whoever has started it.
  await touch(['touchStart', 1, ...stop]);
  await begin(...tap(2, ...start));
  await go();
  expect(await robotMoves(page)).toBe(true);
  // Finger 1 halts the robot and stays on Stop, with finger 2 resting elsewhere. This time the
  // keyboard starts the program, and lifting finger 1 must not end that run either.
  await comeDownOnStop(['touchStart', 2, 800, 450], 600);
  await page.keyboard.press('ControlOrMeta+Shift+Enter');
  await begin();
  await go();
  expect(await robotMoves(page)).toBe(true);
});

test('of two thumbs that come together, one steers the kit, and the other one switches its light', async ({
  page,
  visit,
}) => {
  await visit({ line: 'pello' });
  await page.getByRole('tab', { name: 'Drive' }).tap();
  const { x, y, width } = await boxOf(page.getByRole('application').last());
  const light = button(page, /green/i);
  const touch = await handsOn(page);
  // Neither finger is lifted before the checks. The first one touches the stick in the middle of
  // its width, 5 pixels below its upper edge, so the knob goes straight up and not sideways.
  await touch(['touchStart', 1, x + width / 2, y + 5], ['touchStart', 2, ...(await middleOf(light))]);
  await expect(page.locator('.joystick_knob').last()).toHaveCSS('translate', '0% -70%');
  // A string has to match the whole class attribute, so no other class may stand beside this one.
  await expect(light).toHaveClass('is_held');
});

test('fingers keep their block and their zoom while the mouse only moves', async ({ page, visit }) => {
  await visit();
  const block = programBlock(page, /when started/);
  const { x, y, width } = await boxOf(block);
  const touch = await handsOn(page);
  // The mouse moves between two moves of the finger. The block must not be dropped there: of the
  // 150 pixels that the finger goes in all, more than 120 have to arrive.
  await touch(['touchStart', 1, x + 6, y + 12], ['touchMove', 1, x + 56, y + 12]);
  await page.mouse.move(700, 400);
  await touch(
    ['touchMove', 1, x + 106, y + 12],
    ['touchMove', 1, x + 156, y + 12],
    ['touchEnd', 1, x + 156, y + 12],
  );
  await expect.poll(async () => (await boxOf(block)).x).toBeGreaterThan(x + 120);

  // The fingers start 260 pixels apart and end 380 apart, about 1.46 times as far. The block must
  // grow by more than a fifth, although the mouse moves after every step.
  await touch(600, ['touchStart', 1, 900, 350], ['touchStart', 2, 640, 350]);
  for (const far of [10, 20, 30, 40, 50, 60]) {
    await touch(['touchMove', 1, 900 + far, 350], ['touchMove', 2, 640 - far, 350]);
    await page.mouse.move(700 + far, 400);
  }
  await touch(['touchEnd', 1, 960, 350], ['touchEnd', 2, 580, 350]);
  await expect.poll(async () => (await boxOf(block)).width).toBeGreaterThan(width * 1.2);
});

test('the program and its playground hear the other hand beside a thumb that rests on one of them', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora' });
  await press(page, 'Open Playground');
  const playground = page.frameLocator('.lumora_window iframe');
  const pictures = playground.getByRole('button', { name: 'Pictures' });
  // Until the playground is there, something else lies over its buttons.
  await pictures.click({ trial: true });
  const touch = await handsOn(page);
  // The thumb rests in one of the two while the finger taps a button in the other, which lives in
  // a frame of its own.
  await touch(['touchStart', 1, 700, 600], 600, ...tap(2, ...(await middleOf(pictures))));
  await touch(['touchEnd', 1, 700, 600]);
  await expect(playground.getByRole('dialog', { name: 'Pictures' })).toBeVisible();
  await page.keyboard.press('Escape');

  // Now the roles change: the thumb rests at another place, and the other hand opens a group,
  // pulls a block out of it and opens the console.
  await touch(['touchStart', 1, 1300, 550], 600);
  await touch(...tap(2, ...(await middleOf(page.getByRole('treeitem', { name: 'Drivetrain' })))));
  const { x, y } = await boxOf(paletteBlock(page, /^drive, forward, for/));
  // This way is steeper than the others, with half of the distance downwards. Its end is 12 + 450
  // to the right and 12 + 225 down.
  const way = [0, 40, 200, 450].map(
    (far): Step => [far ? 'touchMove' : 'touchStart', 2, x + 12 + far, y + 12 + far / 2],
  );
  await touch(...way, ['touchEnd', 2, x + 462, y + 237]);
  await expect(programBlock(page, /drive/)).toBeVisible();
  await touch(...tap(2, ...(await middleOf(button(page, 'Console')))));
  await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');
});

test.describe('a tablet that is held by its right edge', () => {
  test.use({ viewport: { width: 768, height: 1024 } });

  test('keeps the palette and the list that the other hand has opened, until that presses beside them', async ({
    page,
    visit,
  }) => {
    await visit();
    await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, driveOn)));
    const touch = await handsOn(page);
    // A whole grip: the thumb comes 28 pixels from the right edge, rests for a second and goes.
    // The steps are kept so that they can be sent again later.
    const grip: Step[] = [['touchStart', 1, 740, 600], 1000, ['touchEnd', 1, 740, 600]];
    const drive = await middleOf(program(page).getByText('forward'));
    await touch(...tap(2, ...drive), 300, ...grip);
    await expect(listRows(page).first()).toBeVisible();
    // The list has outlived the grip, but a short tap on another block has to close it.
    await touch(...tap(2, ...(await middleOf(program(page).getByText('when started')))));
    await expect(listRows(page)).toHaveCount(0);
    await touch(600, ...tap(2, ...drive), 600);
    const backward = await middleOf(listRows(page).getByText('backward'));
    // Finger 2 is already on the row when the thumb comes, and it is lifted while the thumb still
    // rests. The row must be chosen all the same.
    await touch(
      ['touchStart', 2, ...backward],
      600,
      ['touchStart', 1, 740, 600],
      ['touchEnd', 2, ...backward],
    );
    await expect(programBlock(page, /drive, backward/)).toBeVisible();
    await touch(['touchEnd', 1, 740, 600], 600);

    await page.getByRole('treeitem', { name: 'Logic' }).tap();
    const palette = page.locator('.blocklyToolboxFlyout');
    await touch(300, ...grip);
    await expect(page.locator('.blocklyContextMenu')).toHaveCount(0);
    await expect(palette).toBeVisible();
    // The long grip has left the palette open; this short tap into the program closes it.
    await touch(...tap(2, 600, 800));
    await expect(palette).toBeHidden();
  });

  test('keeps a menu and a message that the other hand has opened, until that taps beside them', async ({
    page,
    visit,
  }) => {
    await visit({ peers: [giveRobot] });
    const touch = await handsOn(page);
    for (const [name, opened] of [
      ['File', page.getByRole('menu')],
      ['Start', dialog(page)],
    ] as const) {
      await touch(...tap(2, ...(await middleOf(button(page, name)))), 700);
      // The long rest and the tap below have the same place. What closes the menu or the message
      // is therefore the short press, and not where it lands.
      await touch(['touchStart', 1, 740, 600], 1000, ['touchEnd', 1, 740, 600], 600);
      await expect(opened).toBeVisible();
      await touch(...tap(2, 740, 600));
      await expect(opened).toBeHidden();
    }
  });

  test('keeps the program where it is while its scroll bar is only gripped', async ({ page, visit }) => {
    await visit();
    const farBelow = honk.replace('<block', '<block y="1500"');
    await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, driveOn) + farBelow));
    const touch = await handsOn(page);
    const top = async () => (await boxOf(programBlock(page, /when started/))).y;
    const handle = page.locator('.blocklyScrollbarVertical .blocklyScrollbarHandle').last();
    const { x, y, width, height } = await boxOf(handle);
    await touch(...tap(2, ...(await middleOf(program(page).getByText('forward')))), 600);
    const before = await top();
    const [left, middle] = [x + width / 2, y + height / 2];
    // Twelve pixels are still a grip. The open list has to stay, and the block must be at exactly
    // the same height as before.
    await touch(['touchStart', 1, left, middle], ['touchMove', 1, left, middle + 12], 600);
    await touch(['touchEnd', 1, left, middle + 12], 300);
    await expect(listRows(page).first()).toBeVisible();
    expect(await top()).toBe(before);

    const way = [30, 60, 90].map((far): Step => ['touchMove', 1, left, middle + far]);
    // With 90 pixels the handle is really pulled. The program goes up by more than 60, and the
    // middle of the handle must be within half a pixel of the finger.
    await touch(['touchStart', 1, left, middle], ...way, ['touchEnd', 1, left, middle + 90]);
    await expect.poll(top).toBeLessThan(before - 60);
    // It stays under the finger.
    expect((await middleOf(handle))[1]).toBeCloseTo(middle + 90, 0);
  });

  test('opens the example under the finger, whatever the thumb grips or moves meanwhile', async ({
    page,
    visit,
  }) => {
    await visit();
    await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, driveOn)));
    // Changing the direction leaves something unsaved, which makes the page ask before it opens an
    // example.
    await program(page).getByText('forward').click();
    await listRows(page).getByText('backward').click();
    const touch = await handsOn(page);
    const examples = dialog(page).getByRole('button', { name: /^\d\. / });
    await choose(page, 'File', 'Examples');
    // The number in front of the title is cut off, so that "1. " and what follows it can be
    // compared with the name of the project later on.
    const name = `${await examples.first().locator('strong').textContent()}`.replace(/^\d\. /, '');
    // The finger on the first example has to win, although it has waited for 600 ms and the thumb
    // lies on the list when it is lifted.
    const place = await middleOf(examples.first());
    // The thumb comes down on another example.
    await touch(['touchStart', 2, ...place], 600, ['touchStart', 1, 740, 600], 300, [
      'touchEnd',
      2,
      ...place,
    ]);
    const no = await middleOf(button(page, "Don't save"));
    // It slides, and the browser takes both fingers for a scroll.
    await touch(600, ['touchStart', 2, ...no], 50);
    for (const far of [12, 24, 36]) await touch(['touchMove', 1, 740, 600 - far], 30);
    // The finger is lifted first, and the thumb 300 ms later where its slide ended, 36 pixels
    // above its beginning. The answer to the question must have counted nevertheless.
    await touch(['touchEnd', 2, ...no], 300, ['touchEnd', 1, 740, 564]);
    await expect(page.locator('#project_name_field')).toContainText(name);
    await expect(dialog(page)).toHaveCount(0);
  });

  test('opens no example for a finger that scrolls there and back', async ({ page, visit }) => {
    await visit();
    await choose(page, 'File', 'Examples');
    const [x, y] = await middleOf(dialog(page).getByRole('button', { name: /^1\. / }));
    const touch = await handsOn(page);
    await touch(['touchStart', 1, 740, 900], 600, ['touchStart', 2, x, y]);
    // The finger goes up by 100 and comes back to where it began. Start and end are the same, so
    // the way between them has to tell the page that this was no press.
    for (const far of [10, 30, 60, 100, 60, 20, 0]) await touch(['touchMove', 2, x, y - far], 30);
    await touch(['touchEnd', 2, x, y], ['touchEnd', 1, 740, 900], 600);
    await expect(dialog(page)).toBeVisible();
  });

  test('gives a block to the other hand, whichever comes first', async ({ page, visit }) => {
    await visit();
    const touch = await handsOn(page);
    // `taken` is the number of the round from 0 and also tells how many blocks are in the program
    // already, so one, two and then three are expected. The rounds are: thumb first, thumb just
    // behind, and thumb 600 ms behind.
    for (const [taken, [isThumbFirst, pause]] of [
      [true, 0] as const,
      [false, 0] as const,
      [false, 600] as const,
    ].entries()) {
      await page.getByRole('treeitem', { name: 'Logic' }).tap();
      const { x, y } = await boxOf(paletteBlock(page, /^wait/).first());
      const both: Step[] = [['touchStart', 1, 740, 700], pause, ['touchStart', 2, x + 12, y + 12]];
      // The finger is already down from `both`, so 0 is a move on the spot here and no
      // `touchStart`. Turning `both` round swaps the hands and keeps the pause between them.
      const way = [0, 40, 100, 300, 450].map((far): Step => ['touchMove', 2, x + 12 + far, y + 12 + far / 3]);
      await touch(...(isThumbFirst ? both : both.toReversed()), ...way, ['touchEnd', 2, x + 462, y + 162]);
      await expect(programBlock(page, /wait/)).toHaveCount(taken + 1);
      await touch(['touchEnd', 1, 740, 700], 600);
    }
  });
});

test('a zoom button hears its finger, also where a thumb has just come down right beside it', async ({
  page,
  visit,
}) => {
  await visit();
  const block = programBlock(page, /when started/);
  const { width } = await boxOf(block);
  const [x, y] = await middleOf(page.locator('.blocklyZoomIn .blocklyFocusRing'));
  const touch = await handsOn(page);
  // The thumb lands 40 pixels to the left of the button, 50 ms ahead of the finger, and is lifted
  // after it. The tap has to zoom in as if it had been alone.
  await touch(['touchStart', 1, x - 40, y], 50, ...tap(2, x, y), ['touchEnd', 1, x - 40, y]);
  await expect.poll(async () => (await boxOf(block)).width).toBeGreaterThan(width * 1.1);

  // A thumb that lies on it while the other hand works means nothing.
  const zoomed = await boxOf(block);
  const consoleButton = await middleOf(button(page, 'Console'));
  await touch(
    600,
    ['touchStart', 1, x, y],
    600,
    ...tap(2, ...consoleButton),
    600,
    ['touchEnd', 1, x, y],
    600,
  );
  await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');
  // The thumb was on the button before and after the tap of the other hand. The width must be
  // exactly the same, since even one step of zoom would change it.
  expect((await boxOf(block)).width).toBe(zoomed.width);
});

for (const thumb of ['', ', also beside a thumb'])
  test(`a finger that slips off a button has pressed it${thumb}`, async ({ page, visit }) => {
    await visit();
    const [left, top] = await middleOf(paletteBlock(page, /^drive, forward, for/));
    // Pulling a block into the program gives Undo something to take back. Without a change, the
    // first button below would have nothing to do.
    await moveFinger(page, left, top, 500, 100);
    const touch = await handsOn(page);
    if (thumb) await touch(['touchStart', 2, 1340, 500], 600);
    for (const [name, opened] of [
      // Each press of this one counts.
      ['Undo', page.getByRole('button', { name: 'Redo', disabled: false })],
      ['Help', button(page, 'Close side panel')],
      ['File', page.getByRole('menuitem', { name: 'Examples' })],
    ] as const) {
      const { x, y, width, height } = await boxOf(button(page, name));
      // The finger comes down 8 pixels above the lower edge and slides 14, so it is lifted 6
      // pixels outside the button.
      const [middle, edge] = [x + width / 2, y + height - 8];
      await touch(
        ['touchStart', 1, middle, edge],
        ['touchMove', 1, middle, edge + 14],
        ['touchEnd', 1, middle, edge + 14],
      );
      await expect(opened).toBeVisible();
    }
  });

test('a button hears the finger on it, also where a thumb comes or goes meanwhile', async ({
  page,
  visit,
}) => {
  await visit();
  const touch = await handsOn(page);
  const consoleButton = button(page, 'Console');
  // The thumb comes in the first round and goes in the second, while the finger is on the button.
  // The console opens and then closes, so a press that was lost or counted twice would show in
  // either round.
  for (const [thumb, isOpen] of [
    ['touchStart', true],
    ['touchEnd', false],
  ] as const) {
    const place = await middleOf(consoleButton);
    await touch(600, ['touchStart', 1, ...place], 600, [thumb, 2, 1340, 500], 100, ['touchEnd', 1, ...place]);
    await expect(consoleButton).toHaveAttribute('aria-expanded', `${isOpen}`);
  }
  // The thumb now comes down on Help, which hears each press.
  await touch(600, ...tap(1, ...(await middleOf(button(page, 'Help')))));
  await expect(page.locator('#helper_tab')).toBeVisible();
  const place = await middleOf(consoleButton);
  const { y } = await boxOf(page.locator('#helper_tab'));
  // The finger has rested for 600 ms when the thumb lands in the help, 20 pixels below its top.
  // The press still has to open the console.
  await touch(600, ['touchStart', 1, ...place], 600, ['touchStart', 2, 1340, y + 20], 100, [
    'touchEnd',
    1,
    ...place,
  ]);
  await expect(consoleButton).toHaveAttribute('aria-expanded', 'true');
});

test('a group of the palette hears its finger, and the button above hears none that comes with it', async ({
  page,
  visit,
}) => {
  await visit();
  const group = page.getByRole('treeitem').first();
  // Another group is chosen first, so that the selection of the first one below can come from the
  // touch alone.
  await page.getByRole('treeitem', { name: 'Logic' }).tap();
  const { x, y } = await boxOf(group);
  const file = await boxOf(button(page, 'File'));
  const touch = await handsOn(page);
  // The second finger taps just inside the lower edge of File while the first one is on the group.
  // The group must be chosen, and the menu must stay shut.
  const second = tap(2, file.x + 10, file.y + file.height - 3);
  await touch(600, ['touchStart', 1, x + 40, y + 5], 50, ...second, ['touchEnd', 1, x + 40, y + 5], 300);
  await expect(group).toHaveAttribute('aria-selected', 'true');
  await expect(page.getByRole('menu')).toHaveCount(0);
});

test('the program hears the next finger after two hands have opened a menu and a list', async ({
  page,
  visit,
}) => {
  await visit();
  const touch = await handsOn(page);
  const name = await middleOf(page.locator('#project_name_field'));
  const list = await middleOf(page.locator('.blocklyToolboxFlyout').getByText('left').first());
  // The two presses overlap: the finger on the name is lifted while the other one still holds the
  // list in the palette.
  await touch(['touchStart', 1, ...name], 60, ['touchStart', 2, ...list], 60, ['touchEnd', 1, ...name]);
  await touch(['touchEnd', 2, ...list], 600);
  // Two things may be open, a menu and a list, so Escape is pressed twice.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(page.locator('.dropdownmenu_popover')).toHaveCount(0);
  const block = programBlock(page, /when started/);
  const { x } = await boxOf(block);
  // One finger on the empty program pulls it to the right. If the page still counted one of the
  // earlier fingers, the block would not follow like this.
  await moveFinger(page, 1000, 500, 100, 0);
  await expect.poll(async () => (await boxOf(block)).x).toBeGreaterThan(x + 50);
});

test('a button hears a slow press, and none that only holds the tablet', async ({ page, visit }) => {
  await visit();
  // Tablets make no click of one.
  await page.evaluate(() =>
    addEventListener('click', (event) => event.isTrusted && event.stopImmediatePropagation(), true),
  );
  const touch = await handsOn(page);
  // The listener above runs first, in the capture phase, and swallows the clicks made by the
  // browser. Clicks that a script makes are not trusted and pass, so the page has to recognise the
  // slow press by itself.
  for (const name of ['File', 'Console'] as const) {
    const place = await middleOf(button(page, name));
    await touch(['touchStart', 1, ...place], 1000, ['touchEnd', 1, ...place]);
    await expect(button(page, name)).toHaveAttribute('aria-expanded', 'true');
    // A field that loses the keyboard to it keeps what was typed.
    if (name === 'Console') await expect(button(page, name)).toBeFocused();
    await page.keyboard.press('Escape');
  }
  // The middle of this button is as far from the edge as a holding hand reaches.
  const { x, y, width, height } = await boxOf(button(page, 'Monitor'));
  const monitor = [x + width - 10, y + height / 2] as const;
  // The same place is pressed twice near the right end of the button. Two seconds count as holding
  // the tablet and open nothing, while one second is still a press and opens the panel.
  await touch(['touchStart', 1, ...monitor], 2000, ['touchEnd', 1, ...monitor], 300);
  await expect(button(page, 'Close side panel')).toHaveCount(0);
  await touch(['touchStart', 1, ...monitor], 1000, ['touchEnd', 1, ...monitor]);
  await expect(button(page, 'Close side panel')).toBeVisible();
});

test('a button hears the tap after a swipe over another one', async ({ page, visit }) => {
  await visit();
  const [x, y] = await middleOf(button(page, 'File'));
  const touch = await handsOn(page);
  // The swipe begins on File and goes 120 pixels sideways. Just 60 ms after it the tap on Console
  // follows, and that must not be taken for a part of the swipe.
  const way = [30, 60, 90, 120].map((far): Step => ['touchMove', 1, x + far, y]);
  await touch(['touchStart', 1, x, y], ...way, ['touchEnd', 1, x + 120, y]);
  await touch(60, ...tap(1, ...(await middleOf(button(page, 'Console')))));
  await expect(button(page, 'Console')).toHaveAttribute('aria-expanded', 'true');
});

for (const [where, x] of [
  ['in the middle', 900],
  ["at the tablet's edge", 1290],
] as const)
  test(`two fingers that move zoom, also where one has rested before, ${where}`, async ({ page, visit }) => {
    await visit();
    const block = programBlock(page, /when started/);
    const touch = await handsOn(page);
    // The first finger rests for 700 ms or for 50 before the second one comes. A long rest must
    // not turn the pair into something other than a zoom.
    for (const rest of [700, 50]) {
      // The width is measured anew in each round, because the first zoom has already made the
      // block larger. The fingers go from 260 to 380 pixels apart, and more than a tenth must
      // arrive.
      const { width } = await boxOf(block);
      await touch(['touchStart', 1, x, 350], rest, ['touchStart', 2, x - 260, 350]);
      for (const far of [10, 20, 30, 40, 50, 60])
        await touch(['touchMove', 1, x + far, 350], ['touchMove', 2, x - 260 - far, 350]);
      await touch(['touchEnd', 1, x + 60, 350], ['touchEnd', 2, x - 320, 350]);
      await expect.poll(async () => (await boxOf(block)).width).toBeGreaterThan(width * 1.1);
    }
  });

for (const opened of ['#file_menu', '#project_name_field', '#robot_panel'])
  test(`Start counts while ${opened} is open`, async ({ page, visit }) => {
    await visit({ peers: [giveRobot] });
    await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, forever(driveOn))));
    const touch = await handsOn(page);
    await press(page, 'Find my robot');
    await expect(page.locator('.robot_panel_ready')).toBeVisible();
    // Else this would be a second press on the same button.
    await page.waitForTimeout(600);
    await page.locator(opened).tap();
    const popup = page.locator('.dropdownmenu_popover');
    await expect(popup).toBeVisible();
    // One tap has to do both: close what is open and start the program. A tap that merely closed
    // the popup would leave the robot standing.
    await touch(...tap(1, ...(await middleOf(page.locator('.tool_play')))));
    await expect.poll(() => robotMoves(page)).toBe(true);
    await expect(popup).toHaveCount(0);
  });

test('Start does not count beside an open menu once somebody has pressed Stop, on a busy page, too', async ({
  page,
  visit,
}) => {
  await visit({ peers: [giveRobot] });
  await openFile(page, 'Drive.dibbitblocks', projectFile(stack(started, forever(driveOn))));
  await press(page, 'Find my robot');
  await expect(page.locator('.robot_panel_ready')).toBeVisible();
  await press(page, 'File');
  // The finger on Stop comes before the page has got round to Start.
  await page.evaluate(() => {
    const pressStop = () =>
      document
        .querySelector('.tool_stop')
        ?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' }));
    // The listener sits on the window in the capture phase, so Stop hears its finger while the
    // click on Start is still on its way down. `once` takes it away after that click.
    addEventListener('click', pressStop, { once: true, capture: true });
  });
  const touch = await handsOn(page);
  // A whole second passes after the tap, so that a start which was merely late would be seen in
  // the last check.
  await touch(...tap(1, ...(await middleOf(page.locator('.tool_play')))), 1000);
  await expect(page.getByRole('menu')).toHaveCount(0);
  expect(await robotMoves(page)).toBe(false);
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
  // Both swipes start on the palette and go 10 pixels sideways. The first scrolls it up by more
  // than 100; the second goes further back than that, and the palette stops exactly where it
  // began.
  await moveFinger(page, x + 6, y + 250, 10, -150);
  await expect.poll(async () => (await boxOf(first)).y).toBeLessThan(y - 100);
  await moveFinger(page, x + 6, y + 100, 10, 200);
  await expect.poll(async () => (await boxOf(first)).y).toBe(y);
  await expect(programBlock(page, /drive/)).toHaveCount(0);

  // This time the palette is at its beginning and the finger starts on the block itself. Though it
  // goes 250 down and just 30 across, the block has to come out.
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
  // The taps land 4 pixels above the lower edge of the categories and 2 pixels from their left
  // one. Neither may close the palette that the first group has opened.
  await page.touchscreen.tap(x + width / 2, y + height - 4);
  await page.touchscreen.tap(x + 2, y + height / 2);
  await expect(palette).toBeVisible();
});
