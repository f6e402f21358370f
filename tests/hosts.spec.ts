import { expect, type Page, test } from '@playwright/test';
import { openInHost } from './hosts/page';
import { choose, dragUnder, firstBlock, paletteBlock } from './roads/people';
import { visitWith } from './visit';

/**
 * The text of a project file with one start block. `blocks` lands inside that block, so it has to
 * be a `<next>` element; without it the start block stands alone.
 */
const project = (blocks = '') =>
  JSON.stringify({
    mode: 'Blocks',
    platform: 'Dibbit',
    fileFormat: '4.60.0',
    appVersion: '4.67.0',
    workspace: `<xml><block type="dibbit_events_when_started" x="70" y="110">${blocks}</block></xml>`,
  });
const driveOn =
  '<next><block type="dibbit_drivetrain_drive"><field name="DIRECTION">fwd</field></block></next>';
const sayHello =
  '<next><block type="dibbit_console_print"><value name="DATA"><shadow type="math_number_string">' +
  '<field name="NUM">Hello</field></shadow></value></block></next>';

/**
 * The name must match whole, so that `Save` or `Start` finds no button with a longer name.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Opens the File menu once and then clicks down through the names: `Open recent`, `Maze` goes into
 * a submenu. Unlike in `press`, part of a name is enough here.
 */
async function menu(page: Page, ...names: string[]) {
  await press(page, 'File');
  for (const name of names) await page.getByRole('menuitem', { name }).click();
}
const projectField = (page: Page) => page.getByRole('button', { name: /Project name/ });

/**
 * Comes back right after the last click, so a caller who needs the new name in place has to wait
 * for it in the project field.
 */
async function rename(page: Page, name: string) {
  await projectField(page).click();
  await page.getByRole('textbox', { name: 'Project Name' }).fill(name);
  await press(page, 'Rename');
}

/**
 * The Android location is percent-encoded, and its name is read after decoding:
 * `primary%3AMy%20Maze` becomes `primary:My Maze`, and what follows the last slash or colon is `My
 * Maze`.
 */
const folders = { Android: 'content://docs/document/primary%3A', iOS: 'file:///Documents/' } as const;

for (const hostName of ['Android', 'iOS'] as const) {
  const folder = folders[hostName];
  // Android's locations often lack the file's ending.
  const maze = `${folder}My%20Maze${hostName === 'iOS' ? '.dibbitblocks' : ''}`;

  test(`${hostName}: a project is opened, renamed, shared and kept in its file`, async ({ browser }) => {
    const page = await openInHost(browser, hostName, {
      files: { [maze]: project(driveOn) },
      picks: [maze, `${folder}*`],
    });
    await menu(page, 'Open ...');
    // The name and the state stand in one button with no space between them, hence `My MazeSaved`.
    // Waiting for both means that the rename starts from a settled project.
    await expect(projectField(page)).toContainText('My MazeSaved');
    await rename(page, 'Big Maze');
    await expect(projectField(page)).toContainText('Big MazeSaved');
    // The map is turned into a plain object because `evaluate` brings back only what can be
    // serialised. The key looked for has `%20`, since the host encodes the name that it puts in
    // place of the star.
    const files = await page.evaluate(() => Object.fromEntries(window.phone.files));
    expect(files[`${folder}Big%20Maze.dibbitblocks`]).toContain('dibbit_drivetrain_drive');
    await menu(page, 'Save as PDF');
    // Five characters are enough to know a PDF: the name `Big Maze.pdf` and the start `%PDF-` are
    // joined into one text.
    const shared = () =>
      page.evaluate(() => window.phone.shared.map(({ name, data }) => name + data.slice(0, 5)));
    await expect.poll(shared).toEqual(['Big Maze.pdf%PDF-']);
    await expect(page.getByRole('dialog')).toContainText('Your project is shared.');
  });

  test(`${hostName}: Save gives a project that nobody has changed a file of its own`, async ({ browser }) => {
    const page = await openInHost(browser, hostName, { picks: [`${folder}*`] });
    await choose(page, 'File', 'Save');
    await expect(projectField(page)).toContainText('Saved');
    // The host began without files, so one file means that Save has written exactly one, under the
    // name put in place of the star.
    expect(await page.evaluate(() => window.phone.files.size)).toBe(1);
  });

  test(`${hostName}: the project is there again when the app starts anew`, async ({ browser }) => {
    const page = await openInHost(browser, hostName, { files: { [maze]: project(driveOn) }, picks: [maze] });
    await menu(page, 'Open ...');
    await expect(projectField(page)).toContainText('My Maze');
    // The new host has its first files and picks again, but an empty log. That the project comes
    // back without a click must therefore rest on what the page itself has kept.
    await page.reload();
    await expect(projectField(page)).toContainText('My Maze');
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });

  test(`${hostName}: a robot is found, driven, and stops when the app goes away`, async ({ browser }) => {
    const page = await openInHost(browser, hostName, {
      files: { [maze]: project(driveOn) },
      picks: [maze],
      robot: { name: 'Rosa' },
    });
    await menu(page, 'Open ...');
    await expect(projectField(page)).toContainText('My Maze');
    // No robot is connected yet, so Start leads through the search first, and the run begins after
    // Connect.
    await press(page, 'Start');
    await press(page, 'Rosa');
    await press(page, 'Connect');
    await expect.poll(() => page.evaluate(() => window.phone.robot.isMoving)).toBe(true);
    // The robot has to be moving before this, or its standing still afterwards would prove
    // nothing.
    await page.evaluate(() => window.phone.suspend());
    await expect.poll(() => page.evaluate(() => window.phone.robot.isMoving)).toBe(false);
    await page.evaluate(() => window.phone.resume());
    await expect(page.getByRole('button', { name: 'Find Dibbit again' })).toBeVisible();
    // Going away ends the run without a message, unlike a robot that is lost during a run, which
    // is told in a dialog.
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(page.getByRole('button', { name: 'Stop' })).toBeDisabled();
  });
}

test('who leaves the app while a run still asks something has lost no robot', async ({ browser }) => {
  const page = await openInHost(browser, 'iOS', { robot: { name: 'Rosa' } });
  await press(page, 'Find my robot');
  await press(page, 'Rosa');
  await press(page, 'Connect');
  await expect(page.getByRole('button', { name: 'Dibbit is ready' })).toBeVisible();
  // The added block changes the project, and so Start asks about saving before anything runs. The
  // app is left while that question is open.
  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), firstBlock(page));
  await press(page, 'Start');
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('save your project');
  await page.evaluate(() => window.phone.suspend());
  // This asks only that the button is in the document, not that it can be seen, for the question
  // may still be open.
  await expect(page.getByRole('button', { name: 'Find Dibbit again' })).toBeAttached();
  await page.evaluate(() => window.phone.resume());
  await expect(dialog).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Stop' })).toBeDisabled();
});

test('a project is shared although its font is out of reach', async ({ browser }) => {
  const page = await openInHost(browser, 'Android', {});
  await rename(page, 'Big Maze');
  // A route catches only requests made after it is laid, so it has to come before the PDF is asked
  // for.
  await page.route('**/*.woff2', (route) => route.abort());
  await menu(page, 'Save as PDF');
  await expect(page.getByRole('dialog')).toContainText('Your project is shared.');
});

test('iOS: a robot that is lost during a run ends it with a word', async ({ browser }) => {
  const page = await openInHost(browser, 'iOS', { files: { a: project(driveOn) }, picks: ['a'], robot: {} });
  await menu(page, 'Open ...');
  await press(page, 'Start');
  await press(page, 'Dibbit Demo');
  await press(page, 'Connect');
  // The connection is dropped only once the robot moves, so that the loss surely falls into a run.
  await expect.poll(() => page.evaluate(() => window.phone.robot.isMoving)).toBe(true);
  await page.evaluate(() => window.phone.radio.drop());
  await expect(page.getByRole('dialog')).toContainText('The robot has gone');
  await expect(page.getByRole('button', { name: 'Stop' })).toBeDisabled();
});

test('iOS: what a program prints is shared as a text file', async ({ browser }) => {
  const place = 'file:///Documents/Talk.dibbitblocks';
  const files = { [place]: project(sayHello) };
  const page = await openInHost(browser, 'iOS', { files, picks: [place], robot: {} });
  await menu(page, 'Open ...');
  await press(page, 'Start');
  await press(page, 'Dibbit Demo');
  await press(page, 'Connect');
  await press(page, 'Console');
  await press(page, 'Save');
  const shared = () => page.evaluate(() => window.phone.shared);
  await expect.poll(shared).toEqual([{ name: 'Talk_Logs.txt', data: 'Hello' }]);
  // Sharing is no saving: the files must be just those that the host was given, with the same
  // text.
  expect(await page.evaluate(() => Object.fromEntries(window.phone.files))).toEqual(files);
});

test('Android: refusals and silence end in plain words', async ({ browser }) => {
  // The file is there, but reading it is answered with a failure. The call to connect is taken and
  // logged, yet never answered, so only the page's own waiting time can end it.
  const page = await openInHost(browser, 'Android', {
    files: { a: project() },
    picks: ['a'],
    refuses: { readFile: 'EIO' },
    silent: ['BLEConnectToDevice'],
    robot: {},
  });
  await menu(page, 'Open ...');
  await expect(page.getByRole('dialog').filter({ hasText: 'project is still here' })).toBeVisible();
  await press(page, 'OK');
  await press(page, 'Find my robot');
  await press(page, 'Dibbit Demo');
  // The clock is replaced before Connect, so that the waiting time started there runs on it.
  // `runFor` then lets 25 seconds pass at once, and `resume` lets time flow by itself again.
  await page.clock.install();
  await press(page, 'Connect');
  await expect(page.getByRole('button', { name: 'Connecting ...' })).toBeVisible();
  await page.clock.runFor(25_000);
  await expect(page.getByRole('dialog')).toContainText('The robot does not answer');
  await page.clock.resume();
  await press(page, 'OK');
  await expect(page.getByRole('button', { name: 'Find my robot' })).toBeEnabled();
});

test('Android: each thing that is missing is asked for once, in plain words', async ({ browser }) => {
  const missing = ['isLocationOn', 'hasLocation', 'hasBluetooth', 'isBluetoothOn'] as const;
  const page = await openInHost(browser, 'Android', { missing: [...missing] });
  // The button is sought inside the dialog with the given title, because `Continue` and `Open
  // settings` each occur in more than one. The calls below must keep the order in which the page
  // asks.
  const answer = async (title: string, button: string) => {
    const dialog = page.getByRole('dialog', { name: title });
    await expect(dialog.getByRole('button', { name: button })).toBeVisible();
    await dialog.getByRole('button', { name: button }).click();
  };
  await answer('Please switch on location', 'Open settings');
  await answer('Please switch on location', 'Continue');
  await answer('Please allow Bluetooth', 'Continue');
  await answer('Please switch on Bluetooth', 'Open settings');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Only the calls that open settings or request a permission count; questions such as
  // `isLocationOn` are left out. The host goes on reporting all four as missing whatever is
  // answered, so a page that asked again would make this list longer.
  const asked = await page.evaluate(() =>
    window.phone.names().filter((name) => /^(open|request)/.test(name)),
  );
  expect(asked).toEqual([
    'openLocationSettings',
    'requestLocation',
    'requestBluetooth',
    'openBluetoothSettings',
  ]);
});

test('Android: on the first day one thing is said at a time', async ({ browser }) => {
  const page = await openInHost(browser, 'Android', { missing: ['isLocationOn', 'isBluetoothOn'] }, true);
  const answers = {
    "What's new": 'OK',
    'Please switch on location': 'Open settings',
    'Please switch on Bluetooth': 'Open settings',
    'Here are your blocks': 'Close the tour',
  };
  // The dialogs may come in any order: each round takes the entry whose title is on the screen and
  // strikes it off.
  const left = new Map(Object.entries(answers));
  const dialog = page.getByRole('dialog');
  while (left.size > 0) {
    await expect(dialog).toHaveCount(1);
    const words = await dialog.innerText();
    // For a dialog that is not in the list, its own words become the name of the button. No such
    // button is found, and the failure then shows what the dialog said.
    const [title, button] = [...left].find(([each]) => words.includes(each)) ?? ['', words];
    await press(page, button);
    // Without this wait the next round could read the dialog that is just closing and find no
    // entry for it.
    await expect(dialog.filter({ hasText: title })).toHaveCount(0);
    left.delete(title);
  }
  await expect(dialog).toHaveCount(0);
});

test('desktop: projects are opened and saved, and one that is gone is dropped with a word', async ({
  browser,
}) => {
  const [maze, copy] = ['/home/ann/Maze.dibbitblocks', '/home/ann/Copy.dibbitblocks'];
  const page = await openInHost(browser, 'desktop', {
    files: { [maze]: project(driveOn) },
    picks: [maze, '/home/ann/*'],
  });
  await menu(page, 'Open ...');
  await expect(projectField(page)).toContainText('MazeSaved');
  await rename(page, 'Copy');
  await expect(projectField(page)).toContainText('CopySaved');
  // A map keeps the order of its entries, so this also shows that the new name made a second file
  // and left the first in place.
  expect(await page.evaluate(() => [...window.shell.files.keys()])).toEqual([maze, copy]);
  await page.evaluate((path) => window.shell.files.delete(path), maze);
  await menu(page, 'Open recent', 'Maze');
  await expect(page.getByText('This file is not there any more.')).toBeVisible();
  await press(page, 'OK');
  await menu(page, 'Open recent');
  // Seeing `Copy` first proves that the list is open; otherwise `Maze` could be missing merely
  // because nothing is shown yet.
  await expect(page.getByRole('menuitem', { name: 'Copy' })).toBeVisible();
  await expect(page.getByRole('menuitem', { name: 'Maze' })).toHaveCount(0);
});

test('desktop: a robot is chosen from the list that the shell leaves to the page', async ({ browser }) => {
  const page = await openInHost(browser, 'desktop', { robot: { name: 'Rosa' } });
  // The request for a device stays pending until the page hands the shell an id. An empty id would
  // end it as a cancelled chooser.
  await press(page, 'Find my robot');
  await press(page, 'Rosa');
  await press(page, 'Connect');
  await expect(page.getByRole('button', { name: 'Dibbit is ready' })).toBeVisible();
});

test('desktop: an update is downloaded quietly and then offered; a skipped one is left alone', async ({
  browser,
}) => {
  const page = await openInHost(browser, 'desktop', { update: '4.68.0-1', downloads: [1] });
  const dialog = page.getByRole('dialog', { name: 'Pelmora update' });
  await expect(dialog).toContainText('4.68.0');
  await expect(dialog).not.toContainText('Loading');
  await dialog.getByRole('button', { name: 'Update now' }).click();
  const log = () => page.evaluate(() => window.shell.log);
  // `startUpdate` only writes to the log here, so the program keeps running and the same dialog
  // can still be used to skip the version.
  await expect.poll(log).toContain('install true');
  await dialog.getByRole('button', { name: 'Skip this version' }).click();
  // The new shell has an empty log and finds the same version again. Once `check` is logged, a
  // missing `download` shows that the skip was remembered.
  await page.reload();
  await expect.poll(log).toContain('check');
  expect(await log()).not.toContain('download');
});

test('desktop: people can look for an update themselves', async ({ browser }) => {
  const page = await openInHost(browser, 'desktop');
  await press(page, 'File');
  await page.getByRole('menuitem', { name: 'Check for updates' }).click();
  await expect(page.getByRole('dialog', { name: 'Pelmora update' })).toContainText(
    'You have the newest version.',
  );

  // No `downloads` are given, so the shell stays silent after the start and the test tells the
  // progress and the end itself. A fraction of 0.4 has to show as 40.
  const coming = await openInHost(browser, 'desktop', { update: '4.68.0-1' });
  await press(coming, 'File');
  await coming.getByRole('menuitem', { name: 'Check for updates' }).click();
  await press(coming, 'Show progress');
  // The page's callbacks replace empty functions in the shell; a message sent before that would be
  // lost, so the bar is awaited first.
  await expect(coming.getByRole('progressbar')).toBeVisible();
  await coming.evaluate(() => window.shell.progressed({ fraction: 0.4 }));
  await expect(coming.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '40');
  await coming.evaluate(() => window.shell.ended(1));
  await expect(coming.getByRole('button', { name: 'Update now' })).toBeVisible();
});

test.describe('an Android tablet that gives itself out as a computer', () => {
  test.use({ userAgent: 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 Chrome/126.0 Safari/537.36' });

  test('asks for a value in a dialog, which its keyboard does not cover', async ({ page }) => {
    // The user agent names a computer, and only the touch points tell of a tablet. The script must
    // be added before the visit, as it takes effect with the next page load.
    await page.addInitScript(() => Object.defineProperty(navigator, 'maxTouchPoints', { value: 10 }));
    await visitWith(page, { remembered: { LastProjectData: project(sayHello) } });
    await page.locator('.blocklyBlockCanvas').getByText('Hello').click();
    await page.getByRole('dialog').getByRole('textbox').fill('Hi');
    await page.keyboard.press('Enter');
    // Without `exact`, any text with `hi` in it would do, in capitals or not.
    await expect(page.locator('.blocklyBlockCanvas').getByText('Hi', { exact: true })).toBeVisible();
  });
});
