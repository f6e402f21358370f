/** The construction kit's roads: blocks, the Drive tab, and Python in its worker. */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expectAccessible } from './axe';
import { openInHost } from './hosts/page';
import { control, forEveryone, keys, pressAll, pressByKeys, said, takeBlock } from './roads/keyboard';
import { closeAndComeBack, expectWord, stopByKeys, tellOfLeaving } from './roads/mishaps';
import { boxOf, button, choose, dialog, litBlock, openFile, press, program } from './roads/people';
import { expect, inPage, test } from './visit';

const kit = { line: 'pello' as const, peers: [inPage(new URL('./robots/pelloInPage.ts', import.meta.url))] };

/**
 * Each call fetches a copy of the list as it is at that moment. Whoever waits for a command has to
 * ask again, hence the polls around it.
 */
const log = (page: Page) => page.evaluate(() => window.demoPello.log);
const isMoving = (page: Page) => page.evaluate(() => window.demoPello.isMoving);
const sticks = (page: Page) => page.evaluate(() => window.demoPello.sticks);

const dropLink = (page: Page) => page.evaluate(() => window.demoPello.dropLink());
const comeBack = (page: Page) => page.evaluate(() => window.demoPello.comeBack());
/** The kit takes some seconds over each configuration, and Python over its start. */
const patiently = { timeout: 30_000 };

/** Once for each connection, behind a dialog. */
async function calibrated(page: Page, commands: () => Promise<string[]>): Promise<void> {
  // The commands come from a function so that a caller can leave out the older ones. On a second
  // connection the whole log still has the heading of the first, and this wait would be over at
  // once.
  await expect.poll(commands, patiently).toContain('SET_HEADING 0');
  await expect(dialog(page)).toHaveCount(0);
}

test('for everyone: a build is picked and driven by hand, its blocks are stepped, and then run as Python', async ({
  page,
  visit,
}) => {
  test.slow();
  const pupil = forEveryone(kit);
  await visit(pupil);
  await pressAll(page, 'Devices', 'Add a device', 'Trundle');
  await expectAccessible(page);
  await pressAll(page, 'Done', 'Close side panel', 'Drive', 'Connect Pello');

  await test.step('by hand: Stop is stronger than a held key, and a lost robot is missed', async () => {
    const stop = control(page, 'Stop');
    await expect(stop).toBeEnabled(patiently);
    // The keys go to whatever has the focus, so it has to be in the remote control before w is
    // pressed.
    await expect(page.locator('.remote_control :focus')).toBeAttached();
    await page.keyboard.down('w');
    await expect.poll(() => isMoving(page)).toBe(true);
    await pressByKeys(stop);
    // Down without an up before it is a repeat of the held key, as a keyboard sends it. It must
    // not set the robot going again after Stop; after a real release, the next press does.
    await page.keyboard.down('w');
    await expect.poll(() => isMoving(page)).toBe(false);
    await expectAccessible(page);
    expect(await sticks(page)).toEqual([0, 0, 0, 0]);
    await page.keyboard.up('w');
    await page.keyboard.down('w');
    await expect.poll(() => isMoving(page)).toBe(true);
    await dropLink(page);
    await expect(page.getByText(said('pello.drive.noRobot'))).toBeVisible();
    await comeBack(page);
    // The key is still down, and the robot does not race off with it.
    await expect(stop).toBeEnabled(patiently);
    await pressAll(page, 'Boost');
    await expect.poll(() => log(page)).toContain('MAG_BOOST 2 500');
    // The boost in the log shows that commands reach the robot again. Checked earlier, standing
    // still could just mean that nothing had arrived yet.
    expect(await isMoving(page)).toBe(false);
    await page.keyboard.up('w');
  });

  await test.step('blocks: one step after the other', async () => {
    await pressByKeys(control(page, 'Program', ['tab']));
    await calibrated(page, () => log(page));
    await takeBlock(page, 'Drivetrain', 'pello_drivetrain_drive_for');
    await takeBlock(page, 'Drivetrain', 'pello_drivetrain_turn');
    await pressAll(page, 'Step', 'No');
    // The first step has done the drive, and the turn is marked as the next one without having
    // been sent. The second press on Step sends it.
    await expect(page.locator('.pello_drivetrain_turn.block_queued')).toBeAttached(patiently);
    await expectAccessible(page);
    expect(await log(page)).not.toContain('TURN 25');
    await pressAll(page, 'Step');
    await expect.poll(() => log(page)).toContain('TURN 25');
    await stopByKeys(page);
    await expect.poll(() => isMoving(page)).toBe(false);
  });

  await test.step('Python: Stop and a lost link while it loads, and a lost link during the run', async () => {
    // Python's files are held back until the test lets them through.
    let letThrough = () => {};
    // The function given to a Promise runs at once, so letThrough is the real one before any file
    // is asked for. Every held request waits for the same promise, and one call frees them all.
    const held = new Promise<void>((resolve) => {
      letThrough = resolve;
    });
    await page.context().route('**/python/**', (route) => held.then(() => route.continue()));
    await pressByKeys(control(page, 'Code', ['button']));
    await pressAll(page, 'Convert to text project', 'Convert', "Don't save");
    await expect(page.locator('.main_panel .view-lines')).toContainText('drivetrain.turn(RIGHT)');
    // The turn of the blocks is in the log already. Counting from here on, TURN 25 can come from
    // Python alone, and the heading from the new connection.
    const { length } = await log(page);
    const sinceThen = async () => (await log(page)).slice(length);
    const waiting = page.getByText(said('python.loading'));
    await keys(page, 'ControlOrMeta+Shift+Enter');
    await expect(waiting).toBeVisible();
    await expectAccessible(page);
    await stopByKeys(page);
    await expect(waiting).toBeHidden();
    await keys(page, 'ControlOrMeta+Shift+Enter');
    await expect(waiting).toBeVisible();
    await dropLink(page);
    await expectWord(page, 'run.robotLost');
    // Python may now finish loading for a run that was given up when the link was lost. The robot
    // is back and could obey, so a missing DRIVE_FOR 225 25 shows that this run did not start
    // after all.
    letThrough();
    await comeBack(page);
    await calibrated(page, sinceThen);
    expect(await sinceThen()).not.toContain('DRIVE_FOR 225 25');
    await keys(page, 'ControlOrMeta+Shift+Enter');
    await expect.poll(sinceThen, patiently).toContain('TURN 25');
    await dropLink(page);
    await expectWord(page, 'run.robotLost');
    expect(await isMoving(page)).toBe(false);
  });

  // The text project and the chosen build both have to be there again in the page that is opened
  // next.
  const next = await closeAndComeBack(page, pupil);
  await expect(next.locator('.view-lines')).toContainText('drivetrain.turn(RIGHT)', patiently);
  await keys(next, 'Escape');
  await pressAll(next, 'Devices');
  await expect(next.locator('#right_panel')).toContainText('Trundle');
});

test('the sticks stay in sight beside an open panel and console', async ({ page, visit }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ ...kit, remembered: { uiLanguage: 'de' } });
  await page.locator('#top_help_button').click();
  await page.locator('.console_dock_toggle').click();
  await page.getByRole('tab', { name: 'Fahren' }).click();
  // A ratio of 1 means that the whole control is in view, not just an edge of it. The panel and
  // the console are both open at this point and take their room from it.
  for (const control of await page.locator('.joystick, .remote_arrows button').all()) {
    await expect(control).toBeInViewport({ ratio: 1 });
  }
  await page.locator('.console_dock_toggle').click();
  await page.setViewportSize({ width: 853, height: 427 });
  for (const stick of await page.locator('.joystick').all())
    expect((await boxOf(stick)).width, 'enlarged for the class').toBeGreaterThan(64);
});

test('a child steps through an example, runs it, and then drives by hand', async ({ page, visit }) => {
  await visit(kit);
  await expect(page.getByText('Press “Devices” and say what your robot is made of.')).toBeVisible();
  await choose(page, 'File', 'Examples');
  await button(page, /Press to go/).click();
  await expect(page.getByRole('treeitem', { name: 'Drivetrain' })).toHaveAttribute('aria-selected', 'true');
  await press(page, 'Find my robot');
  await expect(dialog(page)).toContainText('Calibrating Pello');
  await expect(dialog(page)).toBeHidden();

  await press(page, 'Step');
  await expect(litBlock(page)).toHaveCount(1);
  // Start goes on from where the one step has stopped. The program then waits for the bumper: the
  // long drive comes after it is pressed, and it stays pressed for the monitor and the Drive tab
  // below.
  await press(page, 'Start');
  await expect.poll(() => log(page)).toContain('SET_SWITCH_LED 1 -100');
  await page.evaluate(() => window.demoPello.pressBumper());
  await expect.poll(() => log(page)).toContain('DRIVE_FOR 675 50');

  await press(page, 'Monitor');
  await choose(page, 'Add a value', 'Robot', 'bumper is pressed?');
  await expect(page.getByRole('complementary', { name: 'Side panel' })).toContainText(/is pressed\?\s*true/i);
  await page
    .getByRole('complementary', { name: 'Side panel' })
    .getByRole('button', { name: /^Close/ })
    .click();

  await page.getByRole('tab', { name: 'Drive' }).click();
  // Changing to the Drive tab ends the program that is still running, before the robot is
  // configured for driving by hand.
  await expect.poll(() => log(page)).toContain('(stop)');
  await expect(page.getByText('Reconfiguring Pello Brain')).toBeVisible();
  await press(page, 'Split Arcade');
  await expect(page.getByText('Reconfiguring Pello Brain')).toBeHidden();
  await expect(page.getByRole('region', { name: 'Bumper' })).toContainText('TRUE');
  await page.keyboard.down('w');
  await page.getByRole('application', { name: /^Right stick/ }).hover({ position: { x: 20, y: 110 } });
  await page.mouse.down();
  // A key and the mouse work at the same time, one for each stick. Two of the four values are 100
  // away from zero, and neither input resets the other.
  await expect.poll(() => sticks(page)).toEqual([-100, 0, 0, 100]);
  // A window that loses the focus is not told when a key is let go. So all four values have to be
  // zero although w and the mouse button are still down.
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await expect.poll(() => sticks(page)).toEqual([0, 0, 0, 0]);
  await page.mouse.up();
  await page.keyboard.up('w');
  await page.keyboard.down('w');
  await expect.poll(() => isMoving(page)).toBe(true);
  await tellOfLeaving(page);
  await expect.poll(() => isMoving(page)).toBe(false);

  await press(page, 'Boost');
  await expect.poll(() => log(page)).toContain('MAG_BOOST 2 500');

  await choose(page, 'File', 'Examples');
  await button(page, /^The arm moves a disk/).click();
  // What is watched belongs to the project.
  await press(page, "Don't save");
  await expect(page.getByRole('tab', { name: 'Program' })).toHaveAttribute('aria-selected', 'true');
  // The last entry is asked for again at each poll, since the configuration of the new project
  // arrives bit by bit. The line after it then looks through the whole log for anything that the
  // robot has refused.
  await expect.poll(async () => (await log(page)).at(-1)).toBe('(port 4 motor)');
  expect((await log(page)).join()).not.toContain('refused');
});

test('Python drives the robot, names its errors, and cannot keep Stop from working', async ({
  page,
  visit,
}) => {
  // Python is loaded several times.
  test.slow();
  const examples = readFileSync('webapp/public/static/sample_files/sampleFilesDataPello.json', 'utf8');
  const { python, blocks } = JSON.parse(examples);
  const { file } = python[0];
  const header: string = file.textContent.split('def main')[0];
  // Each program gets a name of its own. When the button with that name is there, the new file is
  // open, and Start cannot run the one before.
  let count = 0;
  async function run(...lines: string[]) {
    const name = `Program ${++count}`;
    await openFile(
      page,
      `${name}.pellopython`,
      JSON.stringify({ ...file, textContent: header + lines.join('\n') }),
    );
    await expect(button(page, new RegExp(name))).toBeVisible();
    await press(page, 'Start');
  }
  const output = page.getByRole('log');
  const elsewhere: string[] = [];
  // Listening begins before the visit and on the whole context, so the requests of the page's
  // start count as well. The list is looked at once, at the very end.
  page.context().on('request', (request) => {
    if (/^https?:\/\/(?!localhost)/.test(request.url())) elsewhere.push(request.url());
  });
  await visit(kit);

  // This line never lets the worker read its messages.
  await run('drivetrain.turn(LEFT)', 'sum(range(10**12))');
  // From then on it is silent, and the page ends it by itself after three seconds: a busy test might come too late.
  const stopAtOnce = () => {
    // This runs inside the page, so Stop is clicked in the same moment in which the turn is seen.
    // Asking from the test and then clicking would cost time that the busy worker does not leave.
    const hasTurned = window.demoPello.log.includes('TURN -25');
    if (hasTurned) document.querySelector<HTMLElement>('.tool_stop')?.click();
    return hasTurned;
  };
  await page.waitForFunction(stopAtOnce, undefined, { timeout: 30_000 });
  await expect.poll(() => isMoving(page)).toBe(false);

  await run(
    'import pyodide_js',
    'for way in ("import(`https://elsewhere.test/`)", "new FontFace(`a`, `url(https://elsewhere.test/)`).load()"):',
    '    try: pyodide_js.constructor.constructor(way)()',
    '    except Exception: print("no way out")',
    'drivetrain.drive_for(FORWARD, 10, MM)',
    'drivetrain.fly()',
  );
  // The words come once for each of the two ways, and touch because the text of the log has
  // nothing between its entries.
  await expect(output).toContainText('no way outno way out', { timeout: 30_000 });
  await expect(output).toContainText(`line ${header.split('\n').length + 5}`);
  await expect(output).toContainText('AttributeError');
  await expect(button(page, 'Stop')).toBeDisabled();

  // Blocks with a line of Python among them run as Python, and can still be stepped.
  const line = (code: string, next = '') =>
    `<next><block type="mixed_singleline"><value name="SINGLELINE_INPUT"><shadow type="mixed_singleline_text">
      <field name="INPUT">${code}</field></shadow></value>${next}</block></next>`;
  // The second line of Python sits inside the next of the first, as blocks that hang under each
  // other are written. The turn comes first and the print after it.
  const lines = line('drivetrain.turn(RIGHT)', line('print(1111 * 1111, "is it")'));
  const workspace = `<xml><block type="pello_events_when_started">${lines}</block></xml>`;
  await openFile(page, 'Mixed.pelloblocks', JSON.stringify({ ...blocks[0].file, workspace }));
  const code = program(page).getByText(/1111/);
  const words = await boxOf(code);
  const outline = await boxOf(code.locator('xpath=../../*[contains(@class, "blocklyPath")]').first());
  expect(words.width).toBeLessThan(outline.width);
  await press(page, 'Step');
  await expect(litBlock(page)).toHaveCount(1, { timeout: 30_000 });
  expect(await log(page)).not.toContain('TURN 25');
  await press(page, 'Start');
  // The product is not written anywhere in the program, so it can be in the log only if Python has
  // worked it out.
  await expect(output).toContainText('1234321 is it');
  expect(await log(page)).toContain('TURN 25');
  await press(page, 'Stop');
  await expect.poll(() => isMoving(page)).toBe(false);
  expect(elsewhere).toEqual([]);
});

test('on iOS a tap on the Drive tab ends any selection, and leaves nothing behind', async ({ browser }) => {
  const page = await openInHost(browser, 'iOS', {}, false, 'pello');
  await page.getByRole('tab', { name: 'Drive' }).tap();
  const notice = page.locator('.remote_notice');
  await notice.focus();
  await notice.evaluate((words: HTMLElement) => {
    // Unlike iOS, this browser selects nothing where the styles forbid it.
    words.style.userSelect = 'text';
    getSelection()?.selectAllChildren(words);
  });
  const selected = () => page.evaluate(() => String(getSelection()));
  // Without this check, the empty selection after the touch would prove nothing.
  expect(await selected()).not.toBe('');
  await notice.dispatchEvent('touchend');
  expect(await selected()).toBe('');
  await expect(notice).toBeFocused();
  await expect(page.locator('body > input')).toHaveCount(0);
  // This page comes from the browser and not from the test's own page fixture, so its context is
  // closed by hand.
  await page.context().close();
});
