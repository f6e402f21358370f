/** A small window, a panel beside the program or another category change nothing but the room for the program. */
import type { Frame, Page } from '@playwright/test';
import { controllerOnDesk } from '../controllers/page';
import { expect, test } from '../visit';
import { openProject } from './controllerPeople';
import {
  boxOf,
  button,
  choose,
  dialog,
  dragInto,
  dragUnder,
  firstBlock,
  openFile,
  paletteBlock,
  press,
  program,
  programBlock,
  spilledWords,
  visit,
} from './people';
import { block, honk, input, projectFile, stack, started, typed } from './programs';

/**
 * Pairs of width and height in CSS pixels. They drive the suites just below and also open the list
 * in the test of covered parts, so a size added here lengthens both.
 */
const sizes = [
  [1024, 768],
  [1366, 768],
  [768, 1024],
] as const;

const categories = (page: Page) => page.getByRole('treeitem');
const help = (page: Page) => page.getByRole('complementary', { name: 'Side panel' });

for (const [width, height] of sizes) {
  test.describe(`${width} x ${height}`, () => {
    // Without hasTouch, Playwright's tap() throws, and the palette test below would fail before it
    // reached the program.
    test.use({ viewport: { width, height }, hasTouch: true });

    test('the first program stands beside the palette, whichever category is open', async ({
      page,
      visit,
    }) => {
      await visit({ line: 'kelda', remembered: { uiLanguage: 'fr' } });
      // Measured once, before a category is opened. Comparing with this one place instead of the
      // previous round's catches small shifts that add up from category to category.
      const place = await boxOf(firstBlock(page));
      for (const category of await categories(page).all()) {
        await category.click();
        expect(await boxOf(firstBlock(page)), `${await category.textContent()}`).toEqual(place);
        const palette = await boxOf(page.locator('.blocklyToolboxFlyout'));
        expect(palette.x + palette.width).toBeLessThan(place.x);
      }
    });

    test('a press on a block in the palette shows its help, with a finger too', async ({ page }) => {
      await visit(page);
      await press(page, 'Help');
      await categories(page).first().tap();
      // Counted from the top left corner of the block. Playwright would otherwise aim at the
      // middle of the element.
      const tap = { position: { x: 6, y: 12 } };
      await paletteBlock(page, /^drive, forward, for/).tap(tap);
      await expect(help(page)).toContainText('The robot drives this far, then it stops.');
      await paletteBlock(page, /^turn, left, for/).click(tap);
      await expect(help(page)).toContainText('The robot turns on the spot, then it stops.');
      // The child selectors count the outermost groups of the main canvas and leave out the
      // palette's own blocks. One group means that neither press added a block to the program.
      await expect(page.locator('.blocklySvg > .blocklyWorkspace > .blocklyBlockCanvas > g')).toHaveCount(1);
    });

    test('an example with two scripts has both in view, one below the other', async ({ page }) => {
      await visit(page);
      await choose(page, 'File', 'Examples');
      await press(page, /Ask the robot/);
      const scripts = page.locator('.blocklySvg > .blocklyWorkspace > .blocklyBlockCanvas > g');
      await expect(scripts).toHaveCount(2);
      const [first, second] = [await boxOf(scripts.first()), await boxOf(scripts.last())];
      // With 0 digits, toBeCloseTo accepts a difference below 0.5: left edges at 70 and 70.4 count
      // as aligned, 70 and 70.5 do not.
      expect(second.x).toBeCloseTo(first.x, 0);
      expect(second.y).toBeGreaterThan(first.y + first.height);
      const room = await boxOf(page.locator('.main_panel_workspace'));
      for (const { x, width } of [first, second]) expect(x + width).toBeLessThan(room.x + room.width);
    });

    test('a side panel leaves the program and its signs as they were', async ({ page, visit }) => {
      await visit({ line: 'kelda' });
      const lift = '<block type="kelda_motion_spin"><field name="MOTOR">Lift</field></block>';
      const workspace = `<xml><block type="kelda_events_when_started" x="70" y="110"><next>${lift}</next></block></xml>`;
      const project = { mode: 'Blocks', platform: 'Kelda', fileFormat: '4.60.0', rerozIonfig: [], workspace };
      await openFile(page, 'Lift.keldablocks', JSON.stringify(project));
      const sign = program(page).locator('.blocklyIconGroup');
      await expect(sign).toBeVisible();
      // The handle holds this very DOM node, whereas a locator would look it up again and find a
      // successor. The local name block hides the imported helper of that name inside this test.
      const [before, block] = [await boxOf(firstBlock(page)), await firstBlock(page).elementHandle()];
      await press(page, 'Help');
      await expect(button(page, 'Close side panel')).toBeVisible();
      await boxOf(firstBlock(page));
      await press(page, 'Close side panel');
      expect(await boxOf(firstBlock(page))).toEqual(before);
      // A program that was drawn anew could have the same box as before, so equal boxes are not
      // enough. If the old node had been replaced, isConnected would be false here.
      expect(await block?.evaluate((each) => each.isConnected)).toBe(true);
      await expect(sign).toBeVisible();
    });
  });
}

test("the first project has its name and state whole and clear of the window's edge, however wide that is", async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda', remembered: { uiLanguage: 'de' } });
  const words = page.locator('.project_name_ticker, .save_state > :last-child');
  // Given a list, toHaveText wants exactly these two elements in this order. It also waits for
  // them, which the measuring in the loop does not.
  await expect(words).toHaveText(['Mein Projekt', 'Unverändert']);
  // Small steps find a width at which the layout switches too late. The loop runs from 1100 down
  // to 704, which is 67 widths; the next, 698, ends it.
  for (let width = 1100; width >= 700; width -= 6) {
    await page.setViewportSize({ width, height: 768 });
    // Text that is cut off still counts in scrollWidth but not in clientWidth, so the number of
    // elements where the first is larger is the number of cut texts.
    const cut = await words.evaluateAll(
      (all) => all.filter((each) => each.scrollWidth > each.clientWidth).length,
    );
    expect(cut, `${width} pixels`).toBe(0);
    // boundingBox gives null for an element that is not visible. The y is then undefined, and the
    // comparison below fails instead of passing unnoticed.
    const field = await page.locator('#project_name_field').boundingBox();
    expect(field?.y, `${width} pixels`).toBeGreaterThan(0);
  }
});

test('Undo stays where it is when the words for the saved state change', async ({ page }) => {
  await visit(page);
  const state = page.locator('.save_state');
  await expect(state).toHaveText('No changes yet');
  const place = await boxOf(button(page, 'Undo'));
  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), firstBlock(page));
  // This wait has to come before the second measurement. Without it, Undo could be measured while
  // the old words still stand there.
  await expect(state).toHaveText('Remember to save');
  expect(await boxOf(button(page, 'Undo'))).toEqual(place);
});

test('after a reload, the end of a program is not under the hint that comes later', async ({ page }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit(page);
  // Thirteen equal blocks hang under the start block. The count on the next line makes sure they
  // have arrived before the page is loaded again.
  await openFile(page, 'Long.dibbitblocks', projectFile(stack(started, ...Array(13).fill(honk))));
  await expect(programBlock(page, /play/)).toHaveCount(13);
  await page.reload();
  const hint = await boxOf(page.locator('.next_step', { hasText: 'Find my robot' }));
  const last = await boxOf(programBlock(page, /play/).last());
  // The lower edge of the last block may touch the hint but not reach under it.
  expect(last.y + last.height).toBeLessThanOrEqual(hint.y);
});

// The third entry names a button that the test waits for before it reads the recorded places, so
// the recording spans the time until that button shows.
for (const [line, width, late] of [
  ['dibbit', 768, 'Find my robot'],
  ['kelda', 768, 'Find my robot'],
  ['kelda', 390, 'Find my robot'],
  ['lumora', 360, 'Select Playground'],
] as const)
  test(`${line}, ${width} pixels wide: groups, Start and the menus stay while the rest of the window comes`, async ({
    page,
    visit,
  }) => {
    await page.setViewportSize({ width, height: 1024 });
    // An init script runs in the new document before the page's own scripts, so the recording
    // misses nothing that is drawn early. It is sent to the browser as text and cannot use
    // variables of the test.
    await page.addInitScript(() => {
      const places: Record<string, string[]> = {};
      const look = () => {
        for (const each of document.querySelectorAll('[role="treeitem"], .tool_play, #file_menu')) {
          const { left, top } = each.getBoundingClientRect();
          // Rounding keeps tiny differences out: 100.2 and 100.4 both become 100.
          const place = `${Math.round(left)}, ${Math.round(top)}`;
          // The Set drops repeats and accepts undefined at the first sight of an id. An element
          // that stays at "0, 56" keeps a list of one; after a move to "0, 60" the list has two.
          // Elements that share an id would share a list and look like one that moves.
          places[each.id] = [...new Set(places[each.id]).add(place)];
        }
        // Looks again before the next frame is drawn, so a place that lasts for a single frame is
        // recorded too.
        requestAnimationFrame(look);
      };
      look();
      // The window gets the same object that later frames go on filling, so the test can read it
      // at any time.
      Object.assign(window, { places });
    });
    await visit({ line });
    await expect(button(page, late)).toBeVisible();
    const places = await page.evaluate(
      () => (window as never as { places: Record<string, string[]> }).places,
    );
    // Filtering down to the elements with several places makes a failure print their ids and where
    // they stood.
    expect(Object.entries(places).filter(([, known]) => known.length > 1)).toEqual([]);
  });

test('a frame that was hidden while it loaded shows the program as any other page', async ({
  page,
  visit,
}) => {
  await visit();
  // Kept for two uses below: a path is appended to it directly, so it has to end in a slash, and
  // it becomes the source of the frame.
  const address = page.url();
  const parts = '.blocklyFlyout .blocklyDropdownRect, .blocklySvg > .blocklyWorkspace .blocklyPath';
  // Page and Frame both offer locator(), so one function measures the program in either. Every
  // part becomes a text such as "12,80,140,48", with x, y, width and height rounded to whole
  // pixels.
  const look = (place: Page | Frame) =>
    place.locator(parts).evaluateAll((all) =>
      all.map((each) => {
        const { x, y, width, height } = each.getBoundingClientRect();
        return [x, y, width, height].map(Math.round).join();
      }),
    );
  await boxOf(firstBlock(page));
  const usual = await look(page);
  // Guards the comparison at the end: if the selector found nothing, two empty lists would count
  // as equal.
  expect(usual.length).toBeGreaterThan(5);

  // A picture's page has nothing of its own.
  await page.goto(`${address}appicons/dibbit-app.png`);
  await page.evaluate((src) => {
    const frame = Object.assign(document.createElement('iframe'), { src });
    // Fixed at all four edges and without a border, the frame gets the size of the window, so its
    // boxes can be compared with those of the page. With display set to none, the program inside
    // loads without any layout to measure.
    frame.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%; border: 0; display: none';
    document.body.replaceChildren(frame);
  }, address);
  // The first entry of frames() is the page's main frame, the second the one just inserted.
  const frame = page.frames()[1]!;
  // The default state, visible, cannot come true while the frame is hidden, so the wait asks for
  // presence in the document.
  await frame.locator('#file_menu').waitFor({ state: 'attached' });
  await page.locator('iframe').evaluate((each) => each.style.removeProperty('display'));
  // The frame lays itself out some time after it is shown, hence the repeated look instead of a
  // single one.
  await expect.poll(() => look(frame)).toEqual(usual);
});

for (const { line, width, uiLanguage } of [
  { line: 'sarvik', width: 390, uiLanguage: 'es' },
  { line: 'dibbit', width: 360, uiLanguage: 'de' },
  { line: 'dibbit', width: 360, uiLanguage: 'es' },
  { line: 'lumora', width: 390, uiLanguage: 'ar' },
] as const)
  test(`on a phone ${width} pixels wide, ${line} in ${uiLanguage}: hint and buttons leave the program free, and the first row holds Undo`, async ({
    page,
    visit,
  }) => {
    await page.setViewportSize({ width, height: 844 });
    await visit({ line, remembered: { uiLanguage } });
    const editor = await boxOf(page.locator('.main_panel_workspace'));
    const hint = await boxOf(page.locator('.next_step'));
    expect(editor.y + editor.height).toBeLessThanOrEqual(hint.y);
    const display = await boxOf(page.locator('.side_panel_buttons > :last-child'));
    expect(display.y + display.height).toBeLessThanOrEqual((await boxOf(firstBlock(page))).y);
    const [menus, undo] = [
      await boxOf(page.locator('#file_menu')),
      await boxOf(page.locator('.topmenu_undo')),
    ];
    // Tops less than half a pixel apart mean that Undo shares a row with the File menu. Had it
    // wrapped, it would stand lower.
    expect(undo.y).toBeCloseTo(menus.y, 0);
  });

test('on a phone, the buttons of the side panel stay beside the commands of a text project', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await visit({ line: 'sarvik', remembered: { uiLanguage: 'ar' } });
  await choose(page, 'ملف', 'مشروع نصي جديد');
  const { x } = await boxOf(page.locator('.command_toolbox'));
  const first = await boxOf(page.locator('.side_panel_btn').first());
  expect(first.x + first.width).toBeLessThan(x);
});

test('a block that grows in a narrow window stays whole in sight, and a high one where it is', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 768, height: 1024 });
  await visit({ line: 'kelda' });
  // The forty waits inside the loop make this the high program. The 4 typed into its TIMES input
  // is the text that the click below looks for.
  const waits = stack(...Array(40).fill(block('kelda_control_wait')));
  const loop = block(
    'kelda_control_repeat',
    input('TIMES', typed(4, 'number')),
    `<statement name="SUBSTACK">${waits}</statement>`,
  );
  const workspace = `<xml>${stack(block('kelda_events_when_started'), loop)}</xml>`;
  await openProject(page, 'kelda', 'blocks', { workspace });
  const place = await boxOf(firstBlock(page));
  await program(page).getByText('4', { exact: true }).click();
  await page.keyboard.type('7');
  await page.keyboard.press('Enter');
  // Undo becomes available once the edit has reached the program. Measuring earlier could compare
  // the old state with itself.
  await expect(button(page, 'Undo')).toBeEnabled();
  expect(await boxOf(firstBlock(page))).toEqual(place);

  await page.getByRole('treeitem', { name: 'Console' }).click();
  await dragUnder(page, paletteBlock(page, /^print/).first(), firstBlock(page));
  // Replacing 5 characters by 22 makes the print block much wider, which is the growth that this
  // second half of the test needs.
  await program(page).getByText('Hello', { exact: true }).click();
  await page.keyboard.type('Good morning, children');
  await page.keyboard.press('Enter');
  const room = await boxOf(page.locator('.main_panel_workspace'));
  // Takes the right edge of the checkbox in the program as the end of the block. It is measured
  // afresh at every poll, since the program may still be moving.
  const end = async () => {
    const { x, width } = await boxOf(program(page).getByRole('checkbox'));
    return x + width;
  };
  await expect.poll(end).toBeLessThan(room.x + room.width);
});

for (const [line, uiLanguage] of [
  ['kelda', 'de'],
  ['lumora', 'ar'],
] as const)
  test(`magnified, or on a small phone, ${line} in ${uiLanguage} has whole words or signs, and Stop in sight`, async ({
    page,
    visit,
  }) => {
    await visit({ line, remembered: { uiLanguage } });
    // The first three are a window of 1366 x 768 magnified two, three and four times: 1366 / 4 is
    // 341.5 and 768 / 4 is 192.
    for (const [width, height] of [
      [683, 384],
      [455, 256],
      [341, 192],
      [320, 256],
      [360, 740],
    ] as const) {
      await page.setViewportSize({ width, height });
      await expect.poll(() => spilledWords(page), `${width} x ${height}`).toEqual([]);
      // A ratio of 1 asks for the whole button; by default a sliver in the window would do.
      await expect(page.locator('.tool_stop')).toBeInViewport({ ratio: 1 });
    }
  });

test('magnified four times, a sign says whether the brain is there', async ({ page, visit }) => {
  await page.setViewportSize({ width: 341, height: 192 });
  await visit({ line: 'kelda', peers: [controllerOnDesk({ granted: true })] });
  await expect(page.locator('.robot_panel_ready svg:visible')).toHaveCount(1);
});

test('magnified four times, the buttons below a field leave it free', async ({ page }) => {
  await page.setViewportSize({ width: 341, height: 192 });
  await visit(page);
  await press(page, /^Project name/);
  // A trial click runs Playwright's checks without clicking, among them that nothing else would
  // receive the press at that point. A button over the middle of the field makes it fail after
  // five seconds.
  await page.getByRole('textbox').click({ trial: true, timeout: 5000 });
});

test('in a small window Stop lies beside a dialog, whose words and buttons stay whole', async ({
  page,
  visit,
}) => {
  // An own property on navigator hides the browser's getter, which a plain assignment would not
  // replace. An empty object is enough here, as the test looks at the dialog's buttons and does
  // not connect.
  const withBluetooth = () =>
    page.addInitScript(() => Object.defineProperty(navigator, 'bluetooth', { value: {} }));
  const peers = [controllerOnDesk({ unplugged: true }), withBluetooth];
  await visit({ line: 'sarvik', remembered: { uiLanguage: 'de' }, peers });
  await press(page, 'Start');
  for (const [width, height] of [
    [683, 384],
    [341, 192],
    [256, 171],
    [360, 640],
    [507, 678],
  ] as const) {
    await page.setViewportSize({ width, height });
    // The free space between the dialog's right edge and Stop: a dialog at 10 that is 200 wide and
    // a button at 215 give 5. Below zero they overlap. The inner width is the dialog's and hides
    // the window's from the loop.
    const gap = async () => {
      const { x, width } = await boxOf(dialog(page));
      return (await boxOf(button(page, 'Stopp'))).x - x - width;
    };
    await expect.poll(gap, `${width}`).toBeGreaterThanOrEqual(0);
    await expect(button(page, 'Stopp')).toBeInViewport({ ratio: 1 });
    const secondLine = { x: 20, y: 30 };
    await dialog(page)
      .getByText('Schließe Sarvik')
      .click({ position: secondLine, trial: true, timeout: 5000 });
  }
  // The loop ended at 507 x 678, so the small size has to be set again before the buttons are
  // checked.
  await page.setViewportSize({ width: 341, height: 192 });
  for (const name of ['Abbrechen', 'Bluetooth nutzen', 'Verbinden'])
    await expect(button(page, name)).toBeInViewport({ ratio: 1 });
  await press(page, 'Stopp');
  await expect(dialog(page)).toBeHidden();
  await expect(button(page, 'Stopp')).toBeDisabled();
});

test('magnified four times, the window can be moved up to its last row, where the console opens to be read', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 342, height: 192 });
  await visit();
  const last = button(page, 'Console');
  // Shows that there is something to scroll to. A click would make Playwright scroll by itself, so
  // the wheel has to prove first that a person can get there.
  await expect(last).not.toBeInViewport();
  await page.mouse.wheel(0, 400);
  await expect(last).toBeInViewport({ ratio: 1 });
  await last.click();
  await expect(page.getByText('What your program prints is shown here.')).toBeInViewport({ ratio: 1 });
});

test('a block that is put down beside the program leaves its start where it is', async ({ page, visit }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'flenn' });
  await page.getByRole('treeitem', { name: 'Console' }).click();
  const place = await boxOf(firstBlock(page));
  // The Help button serves merely as a place to let go, away from the program, so that the block
  // does not join it.
  await dragInto(page, paletteBlock(page, /^print/).first(), button(page, 'Help'));
  await expect(button(page, 'Undo')).toBeEnabled();
  expect(await boxOf(firstBlock(page))).toEqual(place);
});

test('a long German block comes whole into sight where it is let go, and its menu says “Strg”', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 768, height: 1024 });
  await visit({ line: 'kelda', remembered: { uiLanguage: 'de' } });
  await page.getByRole('treeitem', { name: 'Konsole' }).click();
  await dragUnder(page, paletteBlock(page, /^schreibe/).first(), firstBlock(page));
  const room = await boxOf(page.locator('.main_panel_workspace'));
  await expect
    .poll(async () => {
      const { x, width } = await boxOf(page.getByRole('checkbox'));
      return x + width;
    })
    .toBeLessThan(room.x + room.width);
  await page.mouse.click(300, 600, { button: 'right' });
  await expect(page.getByRole('menuitem', { name: 'Rückgängig' })).toContainText('Strg + Z');
});

/** Parts of the window that lie on each other or reach out of it. */
const findCovered = (page: Page) =>
  page.evaluate(() => {
    const names = ['.topmenu', '.main_panel_workspace', '.next_step', '.console_dock', '#right_panel'];
    // A part that is absent or has no width is left out, so the same list serves whatever happens
    // to be open.
    const parts = [...names, '.lumora_window', '.tutorial_card'].flatMap((name) => {
      const box = document.querySelector(name)?.getBoundingClientRect();
      return box?.width ? [{ name, box }] : [];
    });
    const isOut = ({ box }: (typeof parts)[number]) =>
      box.left < 0 || box.top < 0 || box.right > innerWidth || box.bottom > innerHeight;
    // Each pair is compared once, since slice starts behind the current part. The comparisons are
    // strict: a part that ends at 300 and one that begins at 300 touch without covering each
    // other.
    const covers = parts.flatMap(({ name, box: a }, nth) =>
      parts
        .slice(nth + 1)
        .filter(({ box: b }) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom)
        .map((other) => `${name} and ${other.name}`),
    );
    return [...covers, ...parts.filter(isOut).map(({ name }) => `${name} and the edge`)];
  });

test('whatever is open, nothing covers anything, in every size of the window', async ({ page, visit }) => {
  test.slow();
  await visit({ line: 'lumora' });
  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), firstBlock(page));
  // What counts here is its place, and drawing it takes long.
  await page.route(/LumoraWindow\.html/, (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  const expectWithinReach = async (words: string) => {
    // Where the mouse rests on a block, that block's tooltip covers the next one.
    await page.mouse.move(0, 0);
    await program(page).getByText(words).click({ trial: true, timeout: 15_000 });
  };
  for (const open of ['Open Playground', 'Monitor', 'Console', 'Tutorials']) {
    // The round before ended at 360 x 740, so the wide window is restored before the next part is
    // opened.
    await page.setViewportSize({ width: 1366, height: 768 });
    if (open === 'Tutorials') {
      await press(page, 'Console');
      await choose(page, 'File', open);
      await press(page, /^Watch the sensors/);
      await press(page, 'Close the tour');
    } else await press(page, open);
    // Three shared sizes and four more make seven for each of the four parts, 28 in all, which is
    // why the test asks for the longer time limit.
    for (const [width, height] of [...sizes, [1280, 600], [844, 390], [390, 844], [360, 740]] as const) {
      await page.setViewportSize({ width, height });
      await expect.poll(() => findCovered(page), `${open}, ${width} x ${height}`).toEqual([]);
      await expectWithinReach('when started');
      // The zoom buttons leave the block below free.
      if (open === 'Open Playground') await expectWithinReach('200');
    }
  }
  // A phone has no room for both. Start calls for the playground, too.
  const view = page.locator('.lumora_window');
  // The window still has the 360 x 740 of the last round, the phone on which one view has to give
  // way to the other.
  await press(page, 'Monitor');
  await expect(view).toHaveClass(/is_folded/);
  await press(page, 'Open Playground');
  await expect(view).not.toHaveClass(/is_folded/);
  expect(await findCovered(page)).toEqual([]);
});

test('on a small phone the side panel leaves the tabs, the program and the console their room', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 360, height: 740 });
  await visit({ line: 'pello' });
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  await press(page, 'Help');
  await expect(page.locator('#right_panel')).toBeVisible();
  expect(await findCovered(page)).toEqual([]);
});
