/*
 * Drives the window the way people do who use the keyboard, a screen reader, strong colours, less
 * motion or a script that runs from right to left. The tests open the page through visit or
 * visitWith, act through the shared helpers, and then check where the focus is, what live regions
 * say, or what the browser has computed for styles and boxes. Several compare keys with the mouse,
 * since rings and hints depend on which was used last. Each test gets a page of its own, so none
 * relies on another, but within a test the order of steps matters because focus carries over from
 * one to the next.
 */
import { expect, type Page, test } from '@playwright/test';
import { expectAccessible } from '../axe';
import { giveRobot } from '../robots/page';
import { visitWith } from '../visit';
import { blocksOfType, control, forEveryone, keys, pressAll, pressByKeys, said } from './keyboard';
import { closeAndComeBack, stopByKeys, tellOfLeaving } from './mishaps';
import {
  boxOf,
  button,
  choose,
  dialog,
  firstBlock,
  openFile,
  press,
  robotLog,
  robotMoves,
  visit,
} from './people';
import { driveOn, forever, projectFile, stack, started } from './programs';

test('for everyone: the first program is built, run and stopped, and outlives its tab', async ({ page }) => {
  test.slow();
  // The same settings serve the first visit and the return at the end, so both tabs open alike.
  const pupil = forEveryone({ peers: [giveRobot] });
  const turn = 'dibbit_drivetrain_turn_for';
  await visitWith(page, pupil);
  await expect(firstBlock(page)).toBeVisible();
  await keys(page, 'Control+b', 'Onward', 'Enter');
  const hint = page.locator('.blocklyToast');
  await expect(hint).toContainText(/الأسهم.*Enter/);
  await keys(page, 'Enter');
  // Three seconds is less than the usual patience of an expectation, so a hint that lingers after
  // the block is placed makes the test fail.
  await expect(hint).toBeHidden({ timeout: 3000 });
  await keys(page, 't', 'Onward', 'ArrowDown');
  // Another width leaves the keyboard where it is.
  const offered = blocksOfType(page, turn, '.blocklyToolboxFlyout');
  await page.setViewportSize({ width: 1200, height: 768 });
  // Nothing visible tells that the window has finished adapting to its new width. Without the
  // pause the focus could be checked before the change had any effect, and the check would pass
  // for nothing.
  await page.waitForTimeout(300);
  await expect(offered).toBeFocused();
  await keys(page, 'Enter', 'Enter');
  await expect(blocksOfType(page, turn)).toBeFocused();
  await keys(page, 'Onward', 'Onward', 'Enter');
  await page.keyboard.type('45');
  await keys(page, 'Enter', 'Control+Shift+Enter');
  await expect(dialog(page)).toContainText(said('Would you like to save your project'));
  // The offer to save is answered with the control that lies before the focused one, and the
  // program must run after that.
  await keys(page, 'Shift+Tab', 'Enter');
  await expect(page.locator('.dibbit_drivetrain_drive_for.block_active')).toBeAttached();
  // 45 was typed and the robot hears -45, so the sign is added on the way from the block to the
  // robot.
  await expect.poll(() => robotLog(page)).toContainEqual(expect.stringMatching(/^TURN_FOR -45/));
  await expectAccessible(page);
  await stopByKeys(page);
  await expect(control(page, 'Stop')).toBeDisabled();

  await pressAll(page, 'Start');
  await expect.poll(() => robotMoves(page)).toBe(true);
  // The robot has to be moving before the page is told that it is being left, otherwise its
  // standing still afterwards would show nothing.
  await tellOfLeaving(page);
  await expect(control(page, 'Stop')).toBeDisabled();
  await expect.poll(() => robotMoves(page)).toBe(false);
  // From here on only the returned page counts. The 45 in its turn block shows that the work was
  // kept although this test never saved it to a file.
  const next = await closeAndComeBack(page, pupil);
  await expect(next.locator(`.blocklySvg .${turn}`)).toContainText('45');
});

test('a double click opens a list and chooses nothing; lists and panels that close give the keyboard back', async ({
  page,
}) => {
  await visit(page);
  // The first time, the examples come later than the second click.
  for (const _ of ['first', 'again']) {
    await press(page, 'File');
    // The second click of the pair falls on whatever the first one has opened under the pointer.
    // If it counted, an example would be chosen and the list would be gone.
    await page.getByRole('menuitem', { name: 'Examples' }).dblclick({ delay: 40 });
    await expect(button(page, /Drive a square/)).toBeVisible();
    await expect(button(page, 'Back')).toBeFocused();
    await page.keyboard.press('Escape');
    await expect(button(page, 'File')).toBeFocused();
  }
  await button(page, 'Monitor').focus();
  await page.keyboard.press('Enter');
  await expect(button(page, 'Monitor')).toBeFocused();
  // The first Enter opens the panel and leaves the keyboard on Monitor. The second closes it, and
  // the keyboard is then expected on Help.
  await page.keyboard.press('Enter');
  await expect(button(page, 'Help')).toBeFocused();
  await pressAll(page, 'Find my robot');
  // The button gets another name once the robot is found, and the focus has to outlast that
  // change.
  await expect(button(page, /^Dibbit is ready/)).toBeFocused();
});

test('each group of the palette that the keyboard is on has a ring, also when a screen reader leads there', async ({
  page,
}) => {
  await visit(page);
  const group = (name: string) => control(page, name, ['treeitem']);
  // The focus sits on the tree item, but the ring is drawn on its direct child, so that is where
  // the outline is read.
  const ring = (name: string) => group(name).locator('> .blocklyToolboxCategory');
  await keys(page, 'Control+b');
  for (const name of ['Act', 'Sound']) {
    await keys(page, 'ArrowDown');
    await expect(group(name)).toBeFocused();
    await expect(ring(name)).toHaveCSS('outline-style', 'solid');
  }
  await keys(page, 'Onward');
  // Focus is set by script here, without any arrow key, as a screen reader may do it. The next key
  // must then lead into the blocks of Drive and not into those of Sound, where the arrow keys had
  // been.
  await group('Drive').focus();
  await keys(page, 'Onward');
  await expect(blocksOfType(page, 'dibbit_drivetrain_drive_for', '.blocklyToolboxFlyout')).toBeFocused();
});

test('who hears the window is told which project is open, that it is saved, what Delete and Undo take and bring, and one sentence of help for a block', async ({
  page,
}) => {
  await visit(page);
  await openFile(page, 'Two.dibbitblocks', projectFile(stack(started, driveOn)));
  // Exactly one live region may hold the words: none would mean silence, and two would have the
  // same thing read out twice.
  const heard = (words: string | RegExp) =>
    expect(page.locator('[role=status], [aria-live=polite]').filter({ hasText: words })).toHaveCount(1);
  await heard('The project “Two” is open.');
  await keys(page, 'Control+b', 'w', 'ArrowDown', 'ArrowDown');
  await expect(blocksOfType(page, 'dibbit_drivetrain_drive')).toBeFocused();
  await keys(page, 'Delete');
  await heard('“drive forward” is gone.');
  await keys(page, 'Control+z');
  await heard('“drive forward” is back.');
  await keys(page, 'Control+y');
  await heard('“drive forward” is gone.');
  // The wait begins before the keys are pressed, because a download that starts at once would
  // otherwise be missed.
  const saving = page.waitForEvent('download');
  await keys(page, 'Control+s');
  await saving;
  await heard(/^Saved$/);
  await pressAll(page, 'Help');
  await keys(page, 'Control+b', 'Onward');
  // Tied at both ends, the pattern allows this one sentence and no more, while the Help region
  // itself holds the longer text.
  await heard(/^The robot drives this far, then it stops\.$/);
  // All of it is there for whoever goes there.
  await expect(page.getByRole('region', { name: 'Help' })).toContainText('Try it');
});

test('nothing cuts off the ring around what the Tab key has reached', async ({ page }) => {
  await visit(page);
  const rings: string[] = [];
  // The loop presses Tab until the focus falls back to the body. Each result is added after its
  // round, so the list ends with “left the page”.
  for (let ring: string | undefined; ring !== 'left the page'; rings.push(ring)) {
    await keys(page, 'Tab');
    ring = await page.evaluate(() => {
      const stop = document.activeElement ?? document.body;
      if (stop === document.body) return 'left the page';
      const { outlineStyle, outlineWidth, outlineOffset } = getComputedStyle(stop);
      // A ring reaches out from its element by its width plus its offset. With 3px and 2px that is
      // 5px, so an element that starts at 10 has a ring from 5, and a container that starts at 6
      // would cut it.
      const reach = Number.parseFloat(outlineWidth) + Number.parseFloat(outlineOffset);
      const { left, right, top, bottom } = stop.getBoundingClientRect();
      const cutsOff = (around: Element) => {
        const room = around.getBoundingClientRect();
        const isInside = left - reach >= room.left && right + reach <= room.right;
        return !isInside || top - reach < room.top || bottom + reach > room.bottom;
      };
      // The blocks have rings of their own.
      let isWhole = true;
      // Every ancestor is looked at, not just the parent, as any of them may clip. One with
      // visible overflow cannot, and once one has cut the ring the answer stays false.
      for (let around = stop.parentElement; around && outlineStyle !== 'none'; around = around.parentElement)
        isWhole &&= getComputedStyle(around).overflow === 'visible' || !cutsOff(around);
      return `${isWhole ? 'whole' : 'cut off'}: ${stop.getAttribute('aria-label') ?? stop.textContent}`;
    });
  }
  // This makes sure that the walk got as far as the console. If Tab had led nowhere, the empty
  // list of cut rings would prove nothing.
  expect(rings).toContain('whole: Console');
  expect(rings.filter((ring) => ring.startsWith('cut off'))).toEqual([]);
});

test('a menu leaves a ring round its button for the keys, and none for the mouse', async ({ page }) => {
  await visit(page);
  // Opened and chosen from with the mouse, the menu gives the focus back without a ring. Enter and
  // Escape afterwards count as use of the keys, and the ring must appear on the very same button.
  await choose(page, 'Tools', 'Silence the blocks');
  await expect(button(page, 'Tools')).toBeFocused();
  await expect(button(page, 'Tools')).toHaveCSS('outline-style', 'none');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  await expect(button(page, 'Tools')).toHaveCSS('outline-style', 'solid');
  await pressAll(page, 'Tools', "What's new");
  await expect(dialog(page)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(button(page, 'Tools')).toHaveCSS('outline-style', 'solid');
  await choose(page, 'File', 'Examples');
  await expect(button(page, 'Back')).toBeFocused();
  await expect(button(page, 'Back')).toHaveCSS('outline-style', 'none');
});

test('the frame that shows the keyboard to be in the program goes with a press', async ({ page }) => {
  await visit(page);
  const frame = page.locator('.main_panel .blocklyWorkspaceFocusRing').last();
  await keys(page, 'Control+b', 'w', 'ArrowDown');
  await expect(frame).not.toHaveCSS('stroke', 'none');
  await page.locator('.main_panel .blocklyMainBackground').click();
  await expect(frame).toHaveCSS('stroke', 'none');
});

test('arrow keys that come faster than the screen is drawn do not lose the keyboard', async ({ page }) => {
  await visit(page);
  // The second block gets a place of its own at y 200, so the project has two separate stacks
  // rather than one.
  await openFile(
    page,
    'Two.dibbitblocks',
    projectFile(started + driveOn.replace('<block', '<block x="0" y="200"')),
  );
  await expect(page.locator('.main_panel .blocklySvg .dibbit_drivetrain_drive')).toBeVisible();
  await keys(page, 'Control+b', 'w');
  // A slow computer hands over the keys that have waited all at once.
  const laterMoves = await page.evaluate(async () => {
    // The timer set inside the frame callback fires after that frame's callbacks are done, so work
    // the page had put off until the next drawing has had its turn.
    const picture = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    const down = { key: 'ArrowDown', keyCode: 40, bubbles: true };
    // Both keys are sent without a frame in between. The focused element is looked up anew for
    // each, since the first key may already have moved the focus.
    for (const _ of [1, 2]) document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', down));
    await picture();
    let moves = 0;
    // Counting starts only after the first picture, so the moves that the two keys rightly cause
    // are left out. Anything counted from here on is the focus jumping late.
    document.addEventListener('focusin', () => moves++);
    await picture();
    return moves;
  });
  expect(laterMoves).toBe(0);
  await expect(blocksOfType(page, 'dibbit_drivetrain_drive')).toBeFocused();
});

test('a block that is moved with the keyboard stays where it is seen, whatever is pressed next, and each move is one step for Undo', async ({
  page,
}) => {
  await visitWith(page, { peers: [giveRobot] });
  await expect(firstBlock(page)).toBeVisible();
  const driven = blocksOfType(page, 'dibbit_drivetrain_drive_for');
  const hint = page.locator('.next_step');
  await keys(page, 'Control+b', 'Onward', 'Enter');
  await expect(hint).toContainText('Enter puts it there');
  // With aria-live off, a screen reader does not read this hint out each time it changes.
  await expect(hint).toHaveAttribute('aria-live', 'off');
  // Leaving in the middle of a move must keep the block, so there is one now. The next round
  // places a second with Enter, and the third is placed by the keys that start the program.
  await keys(page, 'Shift+Tab');
  await expect(hint).toContainText('Find my robot');
  await expect(driven).toHaveCount(1);
  await keys(page, 'Control+b', 'Onward', 'Enter', 'Enter');
  await keys(page, 'Control+b', 'Onward', 'Enter', 'Control+Shift+Enter');
  await expect(dialog(page).locator(':focus')).toBeVisible();
  await expect(driven).toHaveCount(3);
  await keys(page, 'Escape');
  await expect(dialog(page)).toHaveCount(0);
  // Three blocks stand there, and each Undo may take just one: 3 becomes 2, then 1. If a move
  // counted as several steps, the numbers would lag behind.
  await keys(page, 'w', 'Control+z');
  await expect(driven).toHaveCount(2);
  await keys(page, 'Control+z');
  await expect(driven).toHaveCount(1);
});

test('the next stack gets the keyboard while a block is being placed above it', async ({ page }) => {
  await visit(page);
  // At y 60 the second stack lies close below the first, where a block that is being placed can
  // get in its way.
  const below = driveOn.replace('<block', '<block x="0" y="60"');
  await openFile(page, 'Near.dibbitblocks', projectFile(started + below));
  await expect(blocksOfType(page, 'dibbit_drivetrain_drive')).toBeVisible();
  await keys(page, 'Control+b', 'Onward', 'Enter', 'n');
  await expect(blocksOfType(page, 'dibbit_drivetrain_drive')).toBeFocused();
});

test('whoever goes through the window by keys is led by them, and not told to drag', async ({ page }) => {
  await visit(page);
  await keys(page, 'Tab');
  await expect(page.locator('.next_step')).toHaveText(/^Ctrl\+B goes to the blocks/);
  await pressAll(page, 'File', 'Tutorials');
  await pressByKeys(button(page, /^Getting started/));
  const card = page.getByRole('region', { name: 'Getting started' });
  await expect(card.getByRole('status')).toBeFocused();
  await pressAll(card, 'Next', 'Next');
  await expect(card).toContainText(/Take a blue .*Ctrl\+B goes to the blocks/);
  // Going one step on and back again with the mouse shows the same step as before, but now without
  // the keys in its text.
  await button(page, 'Next').click();
  await button(page, 'Back').click();
  await expect(card).toContainText('Take a blue');
  await expect(card).not.toContainText('Ctrl+B');
  await pressAll(card, 'Next', 'Next', 'Next', 'Done');
  // The tutorial was reached through the File menu, so its button gets the keyboard back when the
  // tutorial is done.
  await expect(page.locator('#file_menu')).toBeFocused();
});

test('what lies over the window keeps the keys to itself', async ({ page }) => {
  await visit(page);
  await choose(page, 'Tools', "What's new");
  await expect(dialog(page)).toBeVisible();
  // These keys start the program when nothing lies over the window, as the first test here shows.
  // With the dialog open they must do nothing, so after Escape the window looks as it did before.
  await page.keyboard.press('Control+Shift+Enter');
  await page.keyboard.press('Escape');
  await expect(button(page, 'Find my robot')).toBeVisible();

  await choose(page, 'File', 'Examples');
  await expect(dialog(page)).toBeVisible();
  // A block behind it wants the keyboard.
  await page
    .locator('.blocklyBlockCanvas .blocklyPath')
    .first()
    .evaluate((block: SVGElement) => {
      // An SVG path cannot be focused by default. A tabIndex of -1 lets a script focus it without
      // making it a stop for Tab.
      block.tabIndex = -1;
      block.focus();
    });
  await expect(dialog(page).and(page.locator(':focus, :has(:focus)'))).toHaveCount(1);
  const examples = await dialog(page).getByRole('button').count();
  // Two presses more than there are buttons carry the focus past the last one and round again, so
  // the way back in is tested as well.
  for (let stops = 0; stops < examples + 2; stops++) {
    await page.keyboard.press('Tab');
    // Behind the last example the keyboard leaves the page, and comes in again at the top.
    await expect(page.locator(':focus:not([role=dialog] *)')).toHaveCount(0);
  }
  await dialog(page).click({ position: { x: 600, y: 30 } });
  await page.keyboard.press('Escape');
  await expect(dialog(page)).toHaveCount(0);
});

/**
 * The order of the rows matters: “tools” and “row” are written in the language that is in force
 * before the choice, so the second row is in German because the first has just switched to it.
 */
const languages = [
  {
    tools: 'Tools',
    row: 'Language',
    name: 'Deutsch',
    workspace: 'Arbeitsfläche für Blöcke.',
    zoom: 'Größer',
    project: 'Mein Projekt',
  },
  {
    tools: 'Werkzeuge',
    row: 'Sprache',
    name: 'العربية',
    workspace: 'مساحة البرنامج.',
    zoom: 'كبّر',
    project: 'مشروعي',
  },
];
test('a newly chosen language is everywhere at once, also in what only screen readers tell', async ({
  page,
}) => {
  await visit(page);
  for (const { tools, row, name, workspace, zoom, project } of languages) {
    await choose(page, tools, row);
    await page.getByRole('menuitemradio', { name }).click();
    // The name of this region is not visible text; it is there for screen readers. The page is not
    // reloaded between the choices, so each change has to reach it at once.
    await expect(page.getByRole('region', { name: workspace, exact: true })).toBeVisible();
    await expect(button(page, zoom)).toBeVisible();
    await expect(page.getByRole('banner')).toContainText(project);
  }
});

test('a screen reader finds a name on every button and hears what the robot does', async ({ page }) => {
  await visit(page);
  const heard = page.getByRole('status');
  await button(page, /^Console/).click();
  for (const panel of ['Help', 'Monitor']) {
    await button(page, panel).click();
    for (const each of await page.getByRole('button').all()) await expect(each).toHaveAccessibleName(/\S/);
  }
  // The program repeats forever, so it is still running when the announcement is looked for and
  // ends only with Stop.
  await openFile(page, 'On.dibbitblocks', projectFile(stack(started, forever(driveOn))));
  await press(page, 'Start');
  await expect(heard.filter({ hasText: 'Dibbit is running' })).toHaveCount(1);
  await press(page, 'Stop');
  await expect(heard.filter({ hasText: 'Dibbit is ready' })).toHaveCount(1);
  await page.evaluate(() => window.demoRobot.dropLink());
  await expect(heard.filter({ hasText: 'Looking for Dibbit' })).toHaveCount(1);
});

/** Words of the window whose contrast with what lies behind them is too low to be read well: less than 4.5 to 1. */
const faintWords = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    // Painting one pixel and reading it back turns whatever notation the browser uses for a colour
    // into four numbers from 0 to 255.
    const paint = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
    const rgba = (color: string): number[] => {
      // Without clearing, a colour that lets light through would mix with the one painted before
      // it.
      paint?.clearRect(0, 0, 1, 1);
      if (paint) paint.fillStyle = color;
      paint?.fillRect(0, 0, 1, 1);
      return [...(paint?.getImageData(0, 0, 1, 1).data ?? [])];
    };
    // Gives the brightness the eye perceives, from 0 for black to 1 for white. White on black thus
    // comes to 1.05 / 0.05, a contrast of 21.
    const light = ([r = 0, g = 0, b = 0]: number[]) => {
      const [red = 0, green = 0, blue = 0] = [r, g, b].map((part) =>
        part <= 10 ? part / 3294 : ((part / 255 + 0.055) / 1.055) ** 2.4,
      );
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
    };
    // Climbs until a background is fully opaque, passing over see-through ones without mixing them
    // in. Where no ancestor has one, white is assumed.
    const behind = (element: Element | null): number[] => {
      const color = element ? rgba(getComputedStyle(element).backgroundColor) : [255, 255, 255, 255];
      return color[3] === 255 ? color : behind(element?.parentElement ?? null);
    };
    // Only text directly inside the element counts. Otherwise each container would be judged by
    // its own colour for words that its children paint differently.
    const hasWords = (element: Element) =>
      [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim());
    return [...document.querySelectorAll('#master_wrapper *:not(svg *)')].flatMap((element) => {
      if (!hasWords(element) || element.closest('[aria-disabled]') || !element.checkVisibility()) return [];
      const [one, other] = [light(rgba(getComputedStyle(element).color)), light(behind(element))];
      // The unrounded value decides: grey 118 on white gives 4.54 and passes, while grey 119 gives
      // 4.48 and is listed, though it is printed as 4.5.
      const contrast = (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);
      return contrast < 4.5 ? [`${element.textContent} ${contrast.toFixed(1)}`] : [];
    });
  });

test('words stand out in every choice of colours, and the choice stays', async ({ page }) => {
  await visit(page, { robot: { battery: 10 }, remembered: { expandLogicCategory: 'enabled' } });
  await press(page, 'Find my robot');
  await expect(button(page, /Please charge Dibbit/)).toBeVisible();
  await page.getByRole('treeitem', { name: 'Variables' }).click();
  for (const colours of ['Bright', 'Quiet', 'High contrast']) {
    await choose(page, 'Tools', 'Colours');
    await page.getByRole('menuitemradio', { name: colours }).click();
    await press(page, 'Monitor');
    expect(await faintWords(page)).toEqual([]);
    await press(page, 'Close side panel');
    // Words inside an SVG are left out by faintWords, so this label in the palette is checked by
    // its fill.
    await expect(page.getByText('Make a variable', { exact: true })).toHaveCSS('fill', 'rgb(255, 255, 255)');
  }
  await page.reload();
  // “High contrast” was the last choice in the loop, so that is the one a reload has to bring
  // back.
  await expect(page.locator('html')).toHaveAttribute('data-theme', 'contrast');
});

test('written from right to left, the whole window is turned round and the program stays in view', async ({
  page,
}) => {
  await visit(page, { remembered: { uiLanguage: 'ar' } });
  const palette = page.locator('.blocklyToolboxFlyout');
  for (const panel of ['closed', 'open']) {
    // There is room for all three.
    if (panel === 'open') {
      await page.setViewportSize({ width: 1680, height: 1050 });
      await page.locator('#top_help_button').click();
    }
    const [blocks, start] = [await boxOf(palette), await boxOf(firstBlock(page))];
    // Turned round, the program begins to the left of the palette. If the palette starts at 900,
    // the right edge of the first block must lie between 800 and 900: not covered, and not far off
    // either.
    expect(start.x + start.width).toBeLessThan(blocks.x);
    expect(start.x + start.width).toBeGreaterThan(blocks.x - 100);
  }
  const [file, stop] = [await boxOf(page.locator('#file_menu')), await boxOf(page.locator('.tool_stop'))];
  expect(stop.x).toBeLessThan(file.x);
});

test('who asks for less motion gets none', async ({ page }) => {
  // The wish is set before the visit, so the window knows of it from its very first drawing.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await visit(page);
  const moving = () => page.evaluate(() => document.getAnimations().length);
  await press(page, 'File');
  // The count is taken right after the press, without waiting, because an animation would still be
  // under way at that moment and would be over a little later.
  expect(await moving()).toBe(0);
  await page.getByRole('menuitem', { name: 'Examples' }).click();
  expect(await moving()).toBe(0);
});
