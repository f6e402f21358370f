/*
 * Playwright tests that put a simulated robot, reached as window.demoRobot, through lost links,
 * refused commands, updates and a low battery, and the page through closed tabs, files it cannot
 * open, a lost network and blocked storage. Typically a test loads the page, opens a program built
 * from block snippets, starts it, and then upsets one thing by changing demoRobot, a route or a
 * browser property. What follows is read from button names, dialog texts and polls of the robot's
 * movement. Routes and init scripts have to be in place before the page is loaded, because they do
 * not touch what has already happened.
 */
import { createHash } from 'node:crypto';
import { expect, type Page, test } from '@playwright/test';
import { openLine, withoutFileDialogs } from '../visit';
import {
  boxOf,
  button,
  choose,
  dialog,
  dragUnder,
  litBlock,
  openFile,
  paletteBlock,
  press,
  program,
  programBlock,
  robotLog,
  robotMoves,
  visit,
} from './people';
import {
  changeCount,
  count,
  driveOn,
  forever,
  honk,
  print,
  projectFile,
  stack,
  started,
  typed,
  wait,
} from './programs';

/** Opens a program and starts it on the robot. */
async function drive(page: Page, ...scripts: string[]): Promise<void> {
  // The scripts are joined into one project, so several stacks lie side by side in it. One of them
  // must hold a drive-forward block, because the next line waits for it. Pressing Start before
  // that block is visible could still concern the project that was open before.
  await openFile(page, 'Trip.dibbitblocks', projectFile(scripts.join('')));
  await expect(programBlock(page, /drive, forward/).first()).toBeVisible();
  await press(page, 'Start');
  await expect.poll(() => robotMoves(page)).toBe(true);
}

test('a robot that is lost while it drives is missed, comes back and drives again', async ({ page }) => {
  await visit(page);
  await drive(page, stack(started, driveOn));
  // Whoever is being shown round can answer, too.
  for (const name of ['Help', 'Show me round']) await press(page, name);
  await expect(dialog(page)).toContainText('Here are your blocks');
  // Without an argument the robot stays away until comeBack is called below. The tour is open at
  // this moment, so the news of the loss has to get past it.
  await page.evaluate(() => window.demoRobot.dropLink());
  await expect(dialog(page)).toContainText('The robot has gone, so the program has stopped.');
  await press(page, 'OK');
  await expect(button(page, 'Stop')).toBeDisabled();
  await page.evaluate(() => window.demoRobot.comeBack());
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
  // Nobody presses “Find my robot” again: the robot that came back must be usable as it is.
  await press(page, 'Start');
  await expect.poll(() => robotMoves(page)).toBe(true);
});

test('of two closed tabs one comes back at once, and the other is in the File menu', async ({
  page,
  context,
}) => {
  // The order matters. Dance is opened last, and it is the one expected back by itself, while Maze
  // has to be fetched from the menu.
  for (const name of ['Maze', 'Dance']) {
    const tab = await context.newPage();
    await visit(tab);
    await openFile(tab, `${name}.dibbitblocks`, projectFile(stack(started, print(typed('Hello')))));
    await program(tab).getByText('Hello').click();
    await tab.keyboard.type(`My ${name}`);
    await tab.keyboard.press('Enter');
    // Tabs of one context share localStorage. The tab may only be closed once its new text has
    // arrived there, or the edit could go down with the tab and the test would fail for the wrong
    // reason.
    await expect.poll(() => tab.evaluate(() => Object.values(localStorage).join())).toContain(`My ${name}`);
  }
  // Both tabs are closed before the first page loads the program, so that neither project is still
  // open elsewhere when it looks for something to bring back.
  for (const tab of context.pages()) if (tab !== page) await tab.close();
  await visit(page);
  await expect(program(page)).toContainText('My Dance');
  await choose(page, 'File', 'Open recent');
  // A string name matches as a part of the whole, so the bracket can stay open and whatever
  // follows “not saved” in the menu does not matter.
  await page.getByRole('menuitem', { name: 'Maze (not saved' }).click();
  await press(page, 'Save');
  await expect(program(page)).toContainText('My Maze');
});

/** Types the name of a new block into its dialog. */
async function nameBlock(page: Page, name: string): Promise<void> {
  // Leaves the dialog open with the name typed in; the caller presses OK when its own moment has
  // come. The callers visit with expandLogicCategory remembered as enabled before they use this.
  await page.getByRole('treeitem', { name: 'My Blocks' }).click();
  await page.getByText('Make a block', { exact: true }).click();
  // The keyboard types into whatever has the focus, so letters sent before the text box has it
  // would land somewhere else.
  await expect(dialog(page).getByRole('textbox')).toBeFocused();
  await page.keyboard.type(name);
}

test('a robot that does not do what the program says has not simply finished', async ({ page }) => {
  await visit(page);
  await drive(page, stack(started, driveOn));
  await press(page, 'Stop');
  // The wait of two seconds before the honk leaves time to arrange the refusal while the program
  // is already running.
  await openFile(page, 'Turn.dibbitblocks', projectFile(stack(started, wait(2), honk)));
  await press(page, 'Start');
  await expect(button(page, 'Stop')).toBeEnabled();
  // Set only after Stop is enabled, so the single refusal is kept for the honk and not spent on
  // something sent at the start. Because it is used up there, the second run below gets through to
  // its end.
  await page.evaluate(() => {
    window.demoRobot.commandsToRefuse = 1;
  });
  await expect(button(page, /Dibbit missed a part/)).toBeVisible();
  await press(page, 'Start');
  await expect(button(page, /Dibbit has finished/)).toBeVisible();
});

test('a robot that is lost while somebody makes a block does not take the words away', async ({ page }) => {
  await visit(page, { remembered: { expandLogicCategory: 'enabled' } });
  await drive(page, stack(started, driveOn));
  await nameBlock(page, 'dance');
  const stop = button(page, 'Stop');
  // Opening the dialog for a block must not stop the robot. This also makes sure that the loss on
  // the next line hits a running program.
  await expect(stop).toBeEnabled();
  await page.evaluate(() => window.demoRobot.dropLink());
  await expect(stop).toBeDisabled();
  // The first OK still belongs to the block's name. Only then may the news of the loss appear, and
  // the second OK answers that. The block at the end proves that the name survived.
  await press(page, 'OK');
  await expect(dialog(page)).toContainText('The robot has gone');
  await press(page, 'OK');
  await expect(dialog(page)).toHaveCount(0);
  await expect(programBlock(page, /define, dance/)).toBeVisible();
});

/** A school's server has new software of these kinds for the robot. */
async function publishUpdate(page: Page, ...kinds: ('' | 'BL_')[]): Promise<void> {
  // The catalog gives the length and the SHA-256 of this very image, so both agree with what is
  // served. For the kind 'BL_' the line reads NIMBREL_DIBBIT_BL_9_0_0_0, then 4, then the sum in
  // hex. Call this before the visit, or the page may have fetched its settings already.
  const image = Buffer.from([9, 0, 0, 0]);
  const sum = createHash('sha256').update(image).digest('hex');
  const catalog = kinds.map((kind) => `NIMBREL_DIBBIT_${kind}9_0_0_0 ${image.length} ${sum}\n`).join('');
  await page.route('**/settings.json', (route) =>
    route.fulfill({ json: { contentServer: 'https://content.test' } }),
  );
  // Only an address that ends in catalog.txt gets the list; every other one on this server gets
  // the image. The server is another origin than the page, so without the header the browser would
  // keep the answers from it.
  await page.route('https://content.test/**', (route, request) =>
    route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      body: request.url().endsWith('catalog.txt') ? catalog : image,
    }),
  );
}

test('a robot that needs two updates gets one after the other, and then drives at once', async ({ page }) => {
  await publishUpdate(page, 'BL_', '');
  await visit(page, { remembered: { HAS_RUN_A_PROGRAM: 'true' } });
  for (const name of ['Find my robot', 'Update now', 'Yes']) await press(page, name);
  await expect(dialog(page)).toContainText('The first part is done.');
  // The next one breaks off. Whoever has had enough is not asked again when the robot is back.
  await page.evaluate(() => {
    // The replacement puts the real receive back before it drops the link. So exactly one message
    // is lost and one update breaks off, and the later attempt meets a robot that listens as
    // usual. Unlike in the first test nobody calls comeBack here: the robot is expected to return
    // by itself.
    const { demoRobot } = window;
    const { receive } = demoRobot;
    demoRobot.receive = () => {
      demoRobot.receive = receive;
      demoRobot.dropLink(1000);
    };
  });
  await press(page, 'Update now');
  await expect(dialog(page)).toContainText('The update did not work');
  await press(page, 'Close');
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
  // The robot must drive although its second update is still due.
  await drive(page, stack(started, driveOn));
  // The pattern leaves out the last word, because the program is running now and the button need
  // not say “ready”.
  await button(page, /Dibbit is/).click();
  await press(page, 'Update');
  await expect(dialog(page)).toContainText('Your robot has its new software.');
  await press(page, 'OK');
  await press(page, 'Start');
  await expect.poll(() => robotMoves(page)).toBe(true);
});

test('a robot without software says what it needs, and gets it when it is lost meanwhile', async ({
  page,
}) => {
  await publishUpdate(page, '');
  // With this firmware the robot can be found but not used, so Start has to lead to the update and
  // not to a run.
  await visit(page, { robot: { firmware: [0, 0, 0, 0] } });
  await press(page, 'Find my robot');
  await expect(button(page, 'Dibbit needs an update')).toBeVisible();
  await press(page, 'Start');
  await expect(dialog(page)).toContainText('There is an update for your Dibbit.');
  // The link goes while the offer is on the screen, so “Update now” is pressed with no robot
  // there. The update has to wait for its return and then go through without another press.
  await page.evaluate(() => window.demoRobot.dropLink(1000));
  await press(page, 'Update now');
  await expect(dialog(page)).toContainText('Your robot has its new software.');
  await press(page, 'OK');
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
});

test('an update for the robot is offered once nobody answers anything else', async ({ page }) => {
  // A promise runs its function at once, so answer already holds resolve when the route below is
  // set up. The catalog is held back until the test calls it.
  let answer = () => {};
  const isWanted = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route('**/settings.json', (route) =>
    route.fulfill({ json: { contentServer: 'https://content.test' } }),
  );
  await page.route('https://content.test/**/catalog.txt', async (route) => {
    // No image has to match this line of the catalog, as the update is turned down with “Not now”.
    await isWanted;
    await route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      body: `NIMBREL_DIBBIT_9_0_0_0 10 ${'0'.repeat(64)}\n`,
    });
  });
  await visit(page, { remembered: { expandLogicCategory: 'enabled', HAS_RUN_A_PROGRAM: 'true' } });
  await press(page, 'Find my robot');
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
  await nameBlock(page, 'dance');
  // Listening starts before answer is called, since a response that came earlier would be missed
  // and the wait would never end.
  const news = page.waitForResponse(/catalog/);
  answer();
  await news;
  // The catalog is here by now, but this OK must still reach the dialog for the block's name. The
  // offer may come only after it, and the block at the end shows that nothing was swallowed.
  await press(page, 'OK');
  await expect(dialog(page)).toContainText('There is an update for your Dibbit');
  await press(page, 'Not now');
  await expect(programBlock(page, /define, dance/)).toBeVisible();
});

test('a robot on its way can be sent back without a word, and is not asked for again by Start', async ({
  page,
}) => {
  // The delay keeps the robot connecting long enough for the button to be seen and clicked in that
  // state.
  await visit(page, { robot: { latency: 150 } });
  await press(page, 'Start');
  await button(page, /^Connecting/).click();
  await press(page, 'Cancel');
  await press(page, 'Find my robot');
  await expect(button(page, /^Connecting/)).toBeVisible();
  // From here on a further request for a robot would be turned away. Had Start asked again, people
  // would read that the program needs a robot; the message about the empty program shows that it
  // used the connection already under way.
  await page.evaluate(() => {
    window.demoRobot.choice = 'cancel';
  });
  await press(page, 'Start');
  await expect(dialog(page)).toContainText('Nothing hangs under');
  await press(page, 'OK');
  // A program without blocks teaches nothing yet.
  await expect(page.getByText('Drag a block under “when started”.')).toBeVisible();
});

test('who asks for the robot before all of the program has come gets it a moment later', async ({ page }) => {
  // The part that talks to the robot is held back for three seconds, so the button is pressed well
  // before it is there. That press must be remembered, as there is no second one.
  await page.route(/OrvaneDibbitController/, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 3000));
    await route.continue();
  });
  await visit(page);
  await press(page, 'Find my robot');
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
});

test('Stop works in its usual place at the first press, whatever is open', async ({ page }) => {
  await visit(page);
  await drive(page, stack(started, forever(driveOn)));
  // Measured once, before anything is open. The mouse then goes to these coordinates, because a
  // click on the button itself would wait until nothing covers it and so hide the very thing that
  // is tested.
  const { x, y, width, height } = await boxOf(button(page, 'Stop'));
  const pressEscape = () => page.keyboard.press('Escape');
  // A menu goes with Stop; what covers the window waits for a word of its own, and what is typed is kept until then.
  const covers: [open: () => Promise<void>, leave?: () => Promise<void>, keyboard?: string][] = [
    [() => press(page, 'File')],
    [() => press(page, /Dibbit is running/)],
    [
      () => press(page, /^Project name/),
      async () => {
        // The robot has stopped by now, but the dialog is still open and has to take the typing.
        // Had the press on Stop closed it or taken the focus, the name would not arrive.
        await page.keyboard.type('Onward');
        await expect(dialog(page).getByRole('textbox')).toHaveValue('Onward');
        await press(page, 'Cancel');
      },
    ],
    [() => choose(page, 'File', 'Examples'), pressEscape, 'File'],
    [() => choose(page, 'Tools', 'Keyboard shortcuts', 'Blocks with the keyboard'), pressEscape, 'Tools'],
  ];
  // An entry says how to open something, how to leave it, and which button has the focus
  // afterwards. The two entries without a way to leave are menus that must vanish through Stop
  // alone.
  for (const [open, leave, keyboard] of covers) {
    await expect.poll(() => robotMoves(page)).toBe(true);
    await open();
    await expect(page.getByRole('dialog')).toBeVisible();
    await page.mouse.move(x + width / 2, y + height / 2);
    // Only pressed, not released: the robot has to stand still before the button comes up. A
    // handler that waits for a click would fail here.
    await page.mouse.down();
    await expect.poll(() => robotMoves(page)).toBe(false);
    // A hasty hand has slipped off by now.
    await page.mouse.move(x, y + 2 * height);
    // The mouse was moved to twice the button's height below its top. With a height of 40 that is
    // 40 pixels under its lower edge, so this release makes no click on Stop.
    await page.mouse.up();
    await leave?.();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    if (keyboard) await expect(button(page, keyboard)).toBeFocused();
    // Sets the robot going for the next entry, which begins by waiting until it moves.
    await press(page, 'Start');
  }
});

test('who types goes on typing after a hasty press on Stop, and no answer to a question brings the keyboard back to Start', async ({
  page,
}) => {
  await visit(page);
  await drive(page, stack(started, forever(driveOn, wait(5))));
  // The click opens the number for editing with its text selected, so the 1 replaces the 5 and
  // does not follow it.
  await program(page).getByText('5', { exact: true }).click();
  await page.keyboard.type('1');
  await button(page, 'Stop').hover();
  await page.mouse.down();
  // Let go over the program, so that the press on Stop never becomes a click.
  await program(page).hover();
  await page.mouse.up();
  await expect.poll(() => robotMoves(page)).toBe(false);
  // The 2 has to join the 1 in the field that is still open, which gives 12. If Stop had taken the
  // keyboard, the number would have stayed 1.
  await page.keyboard.type('2');
  await page.keyboard.press('Enter');
  await expect(program(page).getByText('12', { exact: true })).toBeVisible();

  // Asked for in time: a busy browser still shows its own window right after this.
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Start');
  await press(page, 'No');
  await expect.poll(() => robotMoves(page)).toBe(true);
  await expect(button(page, 'Start')).toBeFocused();
  await page.keyboard.press('ControlOrMeta+o');
  const other = { name: 'Other.dibbitblocks', mimeType: '', buffer: Buffer.from(projectFile('')) };
  await (await chooser).setFiles(other);
  await expect(dialog(page)).toBeVisible();
  // Stop is pressed while the question about the other file is still open. When Escape closes that
  // question, the focus must be on Stop; on Start, the next Enter or space would set the robot off
  // again.
  await press(page, 'Stop');
  await page.keyboard.press('Escape');
  await expect(dialog(page)).toHaveCount(0);
  await expect(button(page, 'Stop')).toBeFocused();
});

test('loose blocks do not count as a program, and Stop or Escape on the question to save calls the run off', async ({
  page,
}) => {
  await visit(page);
  await press(page, 'Start');
  await expect(dialog(page)).toContainText('Nothing hangs under “when started” yet.');
  await press(page, 'OK');
  await program(page).getByText('when started').click();
  await page.keyboard.press('Delete');
  await expect(page.getByText('“when started” is missing. You find it under “Logic”.')).toBeVisible();
  await press(page, 'Undo');
  // The turn is the one command in this project, so its absence from the robot's log at the end
  // proves that neither run began.
  await dragUnder(page, paletteBlock(page, /^turn, left, for/), programBlock(page, /when started/));
  // After Stop, the next key must not set the robot off.
  const ways: [leave: () => Promise<void>, keyboard: string][] = [
    [() => press(page, 'Stop'), 'Stop'],
    [() => page.keyboard.press('Escape'), 'Start'],
  ];
  // Both ways end the question, but they leave the keyboard in different places: Stop keeps it
  // after being pressed, while Escape gives it back to Start, where the question came from.
  for (const [leave, keyboard] of ways) {
    await press(page, 'Start');
    await expect(dialog(page)).toContainText('save your project');
    await leave();
    await expect(dialog(page)).toHaveCount(0);
    await expect(button(page, keyboard)).toBeFocused();
  }
  await expect(button(page, 'Stop')).toBeDisabled();
  await expect(button(page, /Dibbit is ready/)).toBeVisible();
  expect((await robotLog(page)).join()).not.toMatch(/turn/i);
});

test('Stop ends at once what would go on forever', async ({ page }) => {
  await visit(page);
  // The same stack is put in three times, so three endless scripts run side by side and one press
  // has to end them all.
  const busy = stack(started, forever(driveOn));
  await drive(page, busy, busy, busy);
  await press(page, 'Stop');
  const pressed = Date.now();
  // The usual steps between polls grow to half a second and more, too coarse for a limit of 500
  // milliseconds. Asking every 20 keeps the measurement close.
  await expect.poll(() => robotMoves(page), { intervals: [20] }).toBe(false);
  expect(Date.now() - pressed).toBeLessThan(500);
  await expect(litBlock(page)).toHaveCount(0);
});

test('a robot with an empty battery says so', async ({ page }) => {
  await visit(page, { robot: { battery: 12 } });
  await press(page, 'Find my robot');
  await button(page, /Please charge Dibbit.*12 %/).click();
  await expect(dialog(page)).toContainText('The battery is nearly empty.');
});

/**
 * Each entry holds a file name, the text of the file and words that the message must contain. The
 * broken one begins a block that is never closed and has lost the closing tag of the whole.
 */
const files: [string, string, string][] = [
  ['broken', projectFile('<block type="dibbit_ev').replace('</xml>', ''), 'broken'],
  ['of another robot', projectFile(started, { platform: 'Pello' }), 'another robot'],
  ['of a newer program', projectFile(started, { minVersion: '99.0.0' }), 'newer'],
];
test('files that cannot be opened leave the open project alone and say why', async ({ page }) => {
  await visit(page);
  // The added block makes the project worth a question before another is opened, and it is what
  // must still be there afterwards.
  await dragUnder(page, paletteBlock(page, /^turn, left, for/), programBlock(page, /when started/));
  for (const [name, text, words] of files) {
    await openFile(page, `${name}.dibbitblocks`, text);
    // Giving up the changes is not enough to lose them. Since the file turns out to be unusable,
    // the block has to stay, and the next file meets the same question again.
    await press(page, "Don't save");
    await expect(dialog(page)).toContainText(words);
    await press(page, 'OK');
    await expect(programBlock(page, /turn, left, for/)).toBeVisible();
  }
});

test('a program keeps its pace while its tab is hidden', async ({ page }) => {
  // Browsers let the timers of a hidden page run once a second at most.
  await page.addInitScript(() => {
    // The real function is kept before it is replaced, or slow would call itself. Whether the page
    // is hidden is read at each call: a wait of 100 milliseconds becomes 1000 then, and one of
    // 3000 stays as it is. Only the window's own timer is slowed; a worker has another.
    const { setTimeout } = window;
    const slow = (run: TimerHandler, ms = 0, ...rest: unknown[]) =>
      setTimeout(run, document.hidden ? Math.max(ms, 1000) : ms, ...rest);
    Object.assign(window, { setTimeout: slow });
  });
  await visit(page);
  const clock = stack(started, forever(wait(0.1), changeCount, print(count)));
  await openFile(page, 'Clock.dibbitblocks', projectFile(clock));
  await press(page, 'Start');
  await button(page, /^Console/).click();
  const newest = async () => {
    // The count only rises, so the greatest number in the console is the latest. With no number
    // yet the result is minus infinity, and a poll simply goes on.
    const text = await page.getByRole('region', { name: 'Console' }).innerText();
    return Math.max(...(text.match(/\d+/g) ?? []).map(Number));
  };
  await expect.poll(newest).toBeGreaterThan(1);
  // Changing the properties tells nobody, so the event has to be sent by hand for the page to
  // notice that it is hidden.
  await page.evaluate(() => {
    Object.defineProperties(document, { hidden: { value: true }, visibilityState: { value: 'hidden' } });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // Read after the page was hidden, so only turns made in that state count. With a wait of 0.1
  // seconds, thirty more take a little over three seconds, well within the ten allowed.
  const before = await newest();
  // At a turn a second it would take three times as long.
  await expect.poll(newest, { timeout: 10_000 }).toBeGreaterThan(before + 30);
  await press(page, 'Stop');
});

test('without Bluetooth, or when it is refused, people learn what to do', async ({ page }) => {
  await visit(page, { robot: { choice: 'cancel' } });
  await press(page, 'Find my robot');
  // Whoever closes the browser's list after “Find my robot” knows what they did and is not
  // lectured. After Start the same refusal needs an explanation, because the program did not run.
  await expect(button(page, 'Find my robot')).toBeEnabled();
  await expect(dialog(page)).toHaveCount(0);
  await press(page, 'Start');
  await expect(dialog(page)).toContainText('Your program needs a robot.');
  await press(page, 'OK');
  // The property on navigator itself hides the one that it inherits. The value is handed over as
  // an argument, as the function runs in the page and cannot see the test's variables; ending in
  // undefined keeps navigator from being sent back as the result.
  const bluetooth = (value: unknown) =>
    page.evaluate(
      (given) =>
        Object.defineProperty(navigator, 'bluetooth', { value: given, configurable: true }) && undefined,
      value,
    );
  await bluetooth(undefined);
  await press(page, 'Start');
  await expect(dialog(page)).toContainText('Please open this page in Chrome or Edge.');
  await press(page, 'OK');
  await expect(button(page, 'Start')).toBeEnabled();
});

test('the network goes: nothing is lost, and everything works again when it is back', async ({
  page,
  context,
}) => {
  // No part of the program is fetched ahead, however long the first steps take.
  await page.addInitScript(() => Object.assign(window, { requestIdleCallback: () => 0 }));
  await visit(page);
  await dragUnder(page, paletteBlock(page, /^turn, left, for/), programBlock(page, /when started/));
  // Opened while there is still a network, so that the button for the tour is there to be pressed
  // once it has gone.
  await press(page, 'Help');
  await expect(button(page, 'Show me round')).toBeVisible();
  await context.setOffline(true);
  await choose(page, 'File', 'Examples');
  await expect(dialog(page)).toContainText('This part could not be loaded.');
  await press(page, 'Back');
  await press(page, 'Show me round');
  await expect(dialog(page)).toContainText('This part could not be loaded.');
  await press(page, 'OK');
  await choose(page, 'Tools', 'Language');
  await page.getByRole('menuitemradio', { name: 'Deutsch' }).click();
  await expect(dialog(page)).toContainText('There is no internet right now.');
  await press(page, 'OK');
  await press(page, 'Start');
  await press(page, 'No');
  await expect(dialog(page)).toContainText('check the internet connection');
  await press(page, 'OK');
  // The page is not reloaded. What failed to load a moment ago has to be fetched anew at the next
  // press, or Start would go on failing.
  await context.setOffline(false);
  await press(page, 'Start');
  await expect.poll(() => robotMoves(page)).toBe(true);
});

test('blocks, their help and examples are whole after the network has gone', async ({ page, context }) => {
  // This request serves as the sign that everything is being fetched ahead. It is awaited from
  // before the visit, since it may come while the page is still opening.
  const last = page.waitForRequest(/PdfExport/);
  await visit(page, { remembered: { expandLogicCategory: 'enabled' } });
  await last;
  const missing: string[] = [];
  // A picture that fails leaves no trace in the texts checked below, so failures are gathered here
  // and compared with an empty list at the end.
  page.on('requestfailed', (request) => request.resourceType() === 'image' && missing.push(request.url()));
  await context.setOffline(true);
  await page.getByRole('treeitem', { name: 'Control' }).click();
  await dragUnder(page, paletteBlock(page, /^repeat, 4/), programBlock(page, /when started/));
  await press(page, 'Help');
  await program(page).getByText('when started').click();
  await expect(page.getByRole('heading', { name: 'Try it' })).toBeVisible();
  await nameBlock(page, 'dance');
  await press(page, 'Add a number');
  await press(page, 'OK');
  await choose(page, 'File', 'Examples');
  await expect(dialog(page).locator('img').first()).toBeVisible();
  expect(missing).toEqual([]);
});

test('a browser that stores nothing says so, and the project is saved as a file', async ({ page }) => {
  await page.addInitScript(() => {
    // The getter itself throws, so merely naming window.localStorage fails, as it does in a
    // browser that blocks storage. A test with a storage that is only full would not reach this
    // case.
    const deny = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError');
    };
    for (const name of ['localStorage', 'sessionStorage', 'indexedDB']) {
      Object.defineProperty(window, name, { get: deny, configurable: true });
    }
  });
  await withoutFileDialogs(page);
  await openLine(page);
  await press(page, 'OK');
  await press(page, 'Close the tour');
  await dragUnder(page, paletteBlock(page, /^turn, left, for/), programBlock(page, /when started/));
  await expect(page.getByText('This browser cannot keep your project')).toBeVisible();
  // The wait for the download starts together with the menu choice; begun afterwards, it could
  // miss the event.
  const [download] = await Promise.all([page.waitForEvent('download'), choose(page, 'File', 'Save')]);
  expect(download.suggestedFilename()).toBe('My Project.dibbitblocks');
});
