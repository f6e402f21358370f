/*
 * Drives the whole editor in a browser and checks how it works together with the playground, which
 * is shown in an iframe inside `.lumora_window` or in a window of its own. Each test enters
 * through `visit`, and many then load a project made here as JSON, run it from the top bar and
 * read the result off the playground's board. The board, the lit block, the dialogs and the
 * browser's storage are the evidence; the program's inner state is not looked at. Sizes, network
 * rules and scripts that must hold from the first load are set before `visit` or handed to it as
 * peers.
 */
import { readFileSync } from 'node:fs';
import type { FrameLocator, Page } from '@playwright/test';
import { scoreService } from '../playground/scoreService';
import { expect, type Peer, patient, test } from '../visit';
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
  saved,
} from './people';
import { stack } from './programs';

/**
 * Looked up anew at each use, so it stays valid when the iframe is reloaded or put back into the
 * page.
 */
const playground = (page: Page) => page.frameLocator('.lumora_window iframe');
/**
 * Finds the entry of the board that holds exactly this label and returns its value. The label is
 * searched from the same `place`, because `has` needs both locators in one frame. `place` is the
 * iframe for the docked playground and a Page for the one in its own window.
 */
const figure = (place: Page | FrameLocator, label: string) =>
  place.locator('.engine_board > div', { has: place.getByText(label, { exact: true }) }).locator('dd');
/**
 * For tests that need no program to run to its end. Pressing Start then leads to a dialog about
 * Python, which one test below relies on.
 */
const withoutPython: Peer = (page) => page.route('**/python/**', (route) => route.abort());
/**
 * A disabled Stop button is the sign that no program runs. It is disabled before a run too, so
 * where a run might not have begun yet, wait for some trace of it first.
 */
const isIdle = (page: Page) => patient(button(page, 'Stop')).toBeDisabled();

const inPlayground = (page: Page, name: string) =>
  playground(page).getByRole('button', { name, exact: true }).click();

/**
 * The wait for the download is set up together with the click, since an event that came before
 * anybody listened would be lost. The name and buffer that come back have the shape that `upload`
 * takes, so a saved file can be loaded again.
 */
async function downloaded(page: Page, label: string) {
  const [download] = await Promise.all([page.waitForEvent('download'), inPlayground(page, label)]);
  return { name: download.suggestedFilename(), buffer: readFileSync(await download.path()) };
}

async function upload(page: Page, label: string, file: { name: string; buffer: Buffer }): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), inPlayground(page, label)]);
  // The type is given for PNG files alone; a maze file goes in without one. It stands after the
  // spread, so it would win over a type in `file`.
  await chooser.setFiles({ ...file, mimeType: file.name.endsWith('.png') ? 'image/png' : '' });
}

/** What the browser would show after a reload. */
const keptProject = (page: Page) =>
  page.evaluate(() => {
    // Joins the values of all matching keys, so callers can search the text without knowing the
    // full key. While nothing is stored the text is empty, and a poll simply goes on.
    const keys = Object.keys(localStorage).filter((key) => key.startsWith('LastProjectData'));
    return keys.map((key) => localStorage[key]).join('');
  });

/**
 * The number sits in a shadow block, as a typed value does. On the board, Y grows by `way`:
 * `drive(100)` and then `drive(200)` end at 300.
 */
const drive = (way: number) =>
  `<block type="pg_drivetrain_drive_for"><value name="AMOUNT"><shadow type="math_number"><field name="NUM">${way}</field></shadow></value></block>`;

/**
 * Opens a program through the File menu, with the given blocks stacked after “when started”.
 * Everything else comes from the default project, and the later keys replace its own. The variable
 * is declared in each program, as the monitor list names it by its id even where no block uses it.
 * The file name matters as well: a dialog further down must call the project “Trip”.
 */
function openProgram(page: Page, ...blocks: string[]): Promise<void> {
  // The path is relative, so the tests have to be started from the root of the project.
  const project = JSON.parse(readFileSync('src/FileSys/DefaultProjects/lumora/blocks.json', 'utf8'));
  const variables = '<variables><variable id="way">my way</variable></variables>';
  const workspace = `<xml>${variables}${stack('<block type="pg_events_when_started" x="40" y="40"></block>', ...blocks)}</xml>`;
  const monitorList = { sensorList: ['locationPositionInMMY'], variableList: ['way'], complexVarList: [] };
  return openFile(
    page,
    'Trip.lumorablocks',
    JSON.stringify({ ...project, robotModel: 'lumora', workspace, monitorList }),
  );
}

// One long visit, in which each part builds on the state that the part before has left: stepping,
// running on, stopping and resetting, folding, and at last the separate window.
test('from the playground list to a finished run, with Step and Stop, in the floating view and in a window', async ({
  page,
  visit,
}) => {
  test.setTimeout(240_000);
  await visit({ line: 'lumora' });
  await press(page, 'Select Playground');
  await page.getByRole('button', { name: /^Open Grid/ }).click();
  const where = '<block type="pg_sensing_position"><field name="LOCATION">Y</field></block>';
  // The position is read between the two drives, once to print it and once to keep it in `my way`.
  // Both must therefore show 100, while the robot itself ends at 300.
  await openProgram(
    page,
    drive(100),
    `<block type="kelda_looks_print_virtual"><value name="DATA">${where}</value></block>`,
    `<block type="pg_variables_set_variable"><field name="VARIABLE" id="way">my way</field><value name="VALUE">${where}</value></block>`,
    drive(200),
  );
  await press(page, 'Monitor');

  // The first Step halts before the drive block: it is lit, and Y is still 0. The second one
  // carries it out, so Y is 100 and the light is on the print block.
  await press(page, 'Step');
  await patient(litBlock(page)).toHaveAccessibleName(/drive/);
  await expect(button(page, 'Step')).toBeEnabled();
  await expect(figure(playground(page), 'Y')).toHaveText('0');
  await press(page, 'Step');
  await expect(litBlock(page)).toHaveAccessibleName(/print/);
  await expect(figure(playground(page), 'Y')).toHaveText('100');
  await press(page, 'Start');
  await isIdle(page);
  await expect(page.locator('.console_dock')).toContainText('100');
  // The sensor shows where the robot is now, 100 + 200 = 300, and the variable keeps the 100 from
  // between the drives.
  await expect(page.locator('#right_panel')).toContainText(/Position Y\s*300.*my way\s*100/);

  await openProgram(page, '<block type="pg_drivetrain_turn"></block>');
  // The robot stood at 300, so this also shows that opening another program puts it back.
  await expect(figure(playground(page), 'Y')).toHaveText('0');
  await press(page, 'Start');
  // The heading has to leave 0° before Stop, or the same 0° after the reset would prove nothing.
  await expect(figure(playground(page), 'Heading')).not.toHaveText('0°');
  await press(page, 'Stop');
  await playground(page).getByRole('button', { name: 'Reset the playground' }).click();
  await expect(figure(playground(page), 'Heading')).toHaveText('0°');

  await press(page, 'Fold the playground away');
  await expect(page.locator('.lumora_window iframe')).toBeHidden();
  // The button that enlarges the playground is also the way back from the folded state.
  await press(page, 'Make the playground larger');
  await expect(page.locator('.lumora_window iframe')).toBeVisible();

  // The popup is awaited along with the click that opens it. From here on `own` is a Page, and
  // `figure` reads its board directly.
  const [own] = await Promise.all([
    page.waitForEvent('popup'),
    press(page, 'Open the playground in its own window'),
  ]);
  await expect(page.locator('.lumora_window')).toHaveCount(0);
  await press(page, 'Start');
  // A first digit from 1 to 9 rules out “0°”, so the robot is turning and a program is under way
  // when the window goes.
  await patient(figure(own, 'Heading')).toHaveText(/^[1-9]/);
  // A reload counts as closing: the dialog appears and the run ends. The window itself is still
  // usable, so the next Start turns the robot in it again, until it is really closed.
  await own.reload();
  await expect(dialog(page)).toContainText('The playground was closed');
  await press(page, 'OK');
  await isIdle(page);
  await press(page, 'Start');
  await patient(figure(own, 'Heading')).toHaveText(/^[1-9]/);
  await own.close();
  await expect(dialog(page)).toContainText('The playground was closed');
  await press(page, 'OK');
  await isIdle(page);
});

test('what the pen draws is there at once, and still there after the browser has lost its graphics', async ({
  page,
  visit,
}) => {
  test.setTimeout(180_000);
  await visit({ line: 'lumora' });
  await openProgram(
    page,
    '<block type="pg_looks_move_pen"><field name="POSITION">down</field></block>',
    drive(700),
  );
  await press(page, 'Start');
  // The drawing is compared byte by byte below, so the robot must have arrived and the run must be
  // over before the first picture is taken.
  await patient(figure(playground(page), 'Y')).toHaveText('700');
  await isIdle(page);
  const canvas = playground(page).locator('.engine > canvas');
  const drawn = await canvas.screenshot();
  await canvas.evaluate(async (each: HTMLCanvasElement) => {
    const change = (name: string) => new Promise((resolve) => each.addEventListener(name, resolve));
    // Asking once more for the same kind of context returns the one that the canvas already uses,
    // so the loss hits the real drawing.
    const graphics = each.getContext('webgl2')?.getExtension('WEBGL_lose_context');
    // Listens for the return before the loss is caused, so that the event cannot slip by. It comes
    // only if the page has cancelled the default action of the loss event; otherwise this waits
    // until the test times out.
    const restored = change('webglcontextrestored');
    graphics?.loseContext();
    // Listening after `loseContext` is early enough, because the browser sends the event later and
    // not within that call.
    await change('webglcontextlost');
    // Not before the browser has told everybody.
    setTimeout(() => graphics?.restoreContext());
    await restored;
  });
  // The redrawing may take some frames, so pictures are taken until one equals the first in every
  // byte.
  await expect.poll(async () => drawn.equals(await canvas.screenshot())).toBe(true);
});

test('a busy page makes the playground slower, and the robot stops at the same place', async ({
  page,
  visit,
}) => {
  test.setTimeout(240_000);
  await visit({ line: 'lumora' });
  const where = '<block type="pg_sensing_position"><field name="LOCATION">Y</field></block>';
  // The comparison Y > 200, which ends the wait in the program below. The sign is written as an
  // entity because this is XML.
  const isThere = `<block type="pg_operator_comparison"><field name="COMPARISON">&gt;</field><value name="NUM1">${where}</value><value name="NUM2"><shadow type="math_number_string"><field name="NUM">200</field></shadow></value></block>`;
  await openProgram(
    page,
    '<block type="pg_drivetrain_drive"></block>',
    `<block type="pg_control_wait_until"><value name="CONDITION">${isThere}</value></block>`,
    '<block type="pg_drivetrain_stop_driving"></block>',
    // On a busy page the score board is a moment behind.
    '<block type="pg_control_wait"><value name="DURATION"><shadow type="math_number"><field name="NUM">2</field></shadow></value></block>',
  );
  // Runs the program once, returns the Y at which the robot stopped, and resets the playground so
  // that the next run starts from 0 as well.
  const stopsAt = async () => {
    await press(page, 'Start');
    // The clock must have left 0.0 first: Stop is disabled before a run too, and `isIdle` alone
    // could pass before the program has begun.
    await patient(figure(playground(page), 'Time')).not.toHaveText('0.0');
    await isIdle(page);
    // This reads the text once and does not retry, so it has to come after the run is over.
    const place = await figure(playground(page), 'Y').textContent();
    await inPlayground(page, 'Reset the playground');
    await expect(figure(playground(page), 'Y')).toHaveText('0');
    return Number(place);
  };
  const usual = await stopsAt();
  expect(usual).toBeGreaterThan(200);
  await page.evaluate(() => {
    // Every 160 ms the page is blocked for 150 ms, which leaves about 10 ms for all other work.
    setInterval(() => {
      for (const end = performance.now() + 150; performance.now() < end; );
    }, 160);
  });
  // The places must be equal, not just close. That holds only if the robot's way does not depend
  // on how fast the page gets its turns.
  expect(await stopsAt()).toBe(usual);
});

test('a Kelda project drives a virtual robot, and the score service receives its score', async ({
  page,
  visit,
}) => {
  test.setTimeout(180_000);
  const received: unknown[] = [];
  await visit({ line: 'kelda', peers: [scoreService(received)] });
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Virtual robot in a playground').click();
  await choose(page, 'File', 'Examples');
  await page.getByRole('button', { name: /^Into the high goal/ }).click();
  // Opens the menu without `choose`, since its rows are to be looked at before one of them is
  // clicked.
  await press(page, 'Tools');
  const signIn = page.getByRole('menuitem', { name: 'Sign in as a team' });
  await expect(signIn).toBeVisible();
  await expect(page.getByText('Sounds of the project'), 'only a real robot asks for them').toBeHidden();
  await signIn.click();
  await page.getByRole('textbox', { name: 'Team number' }).fill('1234A');
  await page.keyboard.press('Enter');
  await press(page, 'Start');
  await patient(playground(page).getByText('Your score was sent in.')).toBeVisible();
  // The array must have exactly this one entry, so a score that was sent twice would fail here.
  // The entry itself may have further fields.
  expect(received).toMatchObject([
    { program: 'HALVARD', gameYear: 2026, score: 5, team: '1234A', isActiveGame: true },
  ]);
  await choose(page, 'Tools', 'Sign out team 1234A');
  await expect(page.locator('.lumora_window')).toContainText('sign in under Tools');
});

test('who has no robot hears of the playground, and who has one finds the way back', async ({
  page,
  visit,
}) => {
  await visit({ line: 'mibo' });
  await press(page, 'Console');
  // A text given as a string matches as a part, so the sentence may go on after these words.
  await expect(page.getByText('Blocks from “Console” print here. Those from “Screen”')).toBeVisible();
  await press(page, 'Find my robot');
  await expect(dialog(page)).toContainText('No robot here? Open “Tools”, then “Robot”');
  await page.keyboard.press('Escape');
  await expect(dialog(page)).toBeHidden();
  await press(page, 'Download');
  await expect(dialog(page)).toContainText('choose “Virtual robot in a playground”');
  await press(page, 'Cancel');
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Virtual robot in a playground').click();
  // The hint about the real robot is looked for once the program has its first block after “when
  // started”.
  await dragUnder(page, paletteBlock(page, /^drive, forward, for/), programBlock(page, /when started/));
  await expect(page.locator('.next_step')).toContainText(
    'For a real one, open “Tools”, then “Robot”, and choose “Real robot”.',
  );
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Real robot', { exact: true }).click();
  await expect(button(page, 'Find my robot')).toBeVisible();
});

test('homework from a playground names the way to the robot on the desk, also where programs have run before', async ({
  page,
  visit,
}) => {
  // The remembered flag stands for somebody whose programs have run before; the hint must reach
  // them too.
  await visit({ line: 'mibo', remembered: { HAS_RUN_A_PROGRAM: 'true' } });
  const way = page.locator('.aside').getByText('For a real one, open “Tools”, then “Robot”');
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Virtual robot in a playground').click();
  await expect(button(page, 'Open Playground')).toBeVisible();
  // Whoever chose the playground here needs no hint. It appears below, when an opened file brings
  // the playground to somebody who had chosen the real robot.
  await expect(way).toBeHidden();
  // The saved project carries the choice of the virtual robot with it, which makes it the homework
  // that is opened twice below.
  const homework = JSON.stringify(await saved(page));
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Real robot', { exact: true }).click();
  await openFile(page, 'Homework.miboblocks', homework);
  await press(page, "Don't save");
  await expect(way).toBeVisible();
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Real robot', { exact: true }).click();
  await expect(button(page, 'Find my robot')).toBeVisible();
  await expect(way).toBeHidden();

  await openFile(page, 'Homework.miboblocks', homework);
  await press(page, "Don't save");
  await expect(way).toBeVisible();
  await page.reload();
  // Both waits make sure that the page is up again. Without them the hint would count as hidden
  // merely because nothing had been drawn yet.
  await expect(button(page, 'Open Playground')).toBeVisible();
  await expect(page.locator('#file_menu')).toBeVisible();
  await expect(way).toBeHidden();
});

test('another playground brings its palette, names the blocks that no longer fit, and keeps its maze', async ({
  page,
  visit,
}) => {
  test.setTimeout(180_000);
  // `window.open` returns null, as it does when a browser blocks popups. As an init script this is
  // in place before the page's own scripts run, and again after the reload.
  await visit({
    line: 'lumora',
    peers: [withoutPython, (each) => each.addInitScript(() => Object.assign(window, { open: () => null }))],
  });
  // The magnet block belongs to the first playground's palette. After the change the dialog must
  // name it, and its category must be gone.
  await openProgram(page, '<block type="pg_magnet_set_magnet_state"></block>');
  await expect(page.getByText('Magnet', { exact: true })).toBeVisible();
  await press(page, 'Select Playground');
  await page.getByRole('button', { name: /^Brickwind Maze/ }).click();
  await expect(dialog(page)).toContainText('set magnet to pick up');
  await press(page, 'OK');
  await expect(page.getByText('Magnet', { exact: true })).toHaveCount(0);
  await page.getByRole('treeitem').first().click();
  await expect(paletteBlock(page, /drive/).first()).toBeVisible();

  await press(page, 'Open the playground in its own window');
  await expect(dialog(page)).toContainText('blocked');
  await press(page, 'OK');

  const view = page.locator('.lumora_window');
  const before = await boxOf(view);
  const editor = await boxOf(page.getByRole('main'));
  expect(editor.x + editor.width).toBeLessThanOrEqual(before.x);
  await page.getByRole('button', { name: /use the arrow keys/ }).focus();
  // Fifteen presses are more than the way up needs: the window has to stop at the lower edge of
  // the top bar and keep its x.
  for (let presses = 0; presses < 15; presses++) await page.keyboard.press('ArrowUp');
  expect(await boxOf(view)).toMatchObject({ x: before.x, y: (await boxOf(page.locator('.topmenu'))).height });

  // This one wall is followed through the rest of the test. It is there at first, a click removes
  // it, and it is still gone after the reload and in the saved file. Enter puts it back, and
  // loading that file removes it again.
  const wall = playground(page).getByRole('button', { name: 'Wall in row 1, column 2', exact: true });
  const openEditor = () => playground(page).getByRole('button', { name: 'Change the maze' }).click();
  await openEditor();
  await expect(wall).toHaveAttribute('aria-pressed', 'true');
  await wall.click();
  // The reload must not come before the changed maze is in the browser's storage, or the old one
  // would return.
  await expect.poll(() => keptProject(page)).toContain('"mazeData":"90');
  await page.reload();
  await press(page, 'Open Playground');
  await openEditor();
  await expect(wall).toHaveAttribute('aria-pressed', 'false');

  const maze = await downloaded(page, 'Save maze');
  await inPlayground(page, 'Zoom in on the maze');
  const { width, height } = await boxOf(wall);
  // The smaller side is measured, so the button must exceed 43.9 pixels in both directions.
  expect(Math.min(width, height)).toBeGreaterThan(43.9);
  await wall.press('Enter');
  await expect(wall).toHaveAttribute('aria-pressed', 'true');
  await upload(page, 'Load maze', maze);
  await expect(wall).toHaveAttribute('aria-pressed', 'false');
});

test('where another playground replaces a saved program, it says that this is saved', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora', peers: [withoutPython] });
  await openProgram(page, drive(100));
  await press(page, 'Select Playground');
  await page.getByRole('button', { name: /^Dustrun/ }).click();
  // The name in the message is that of the opened file without its ending.
  await expect(dialog(page)).toContainText('“Trip” is saved');
});

test("a floor picture is under the robot's eye, stays in the project, and leaves the side panel and Start free", async ({
  page,
  visit,
}) => {
  test.setTimeout(180_000);
  await visit({ line: 'lumora', peers: [withoutPython] });
  const project = JSON.parse(readFileSync('src/FileSys/DefaultProjects/lumora/blocks.json', 'utf8'));
  const monitorList = { sensorList: ['downeyeColor'], variableList: [], complexVarList: [] };
  // Built by hand, as `openProgram` has a fixed robot model and names no playground.
  const drawing = { ...project, robotModel: 'lumoraAdv', playground: 'DrawfieldPlus', monitorList };
  await openFile(page, 'Art.lumorablocks', JSON.stringify(drawing));
  await press(page, 'Monitor');
  await press(page, 'Open Playground');
  const panel = page.locator('#right_panel');
  // As a photo of grass, it is too large for a project.
  const green = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1400, height: 1200 });
    const surface = canvas.getContext('2d')!;
    const raster = surface.createImageData(1400, 1200);
    raster.data.forEach((_, at, data) => {
      // Four bytes make a pixel: red, green, blue and opacity. Noise of up to 40 is added to each,
      // so green lies between 160 and 200 and stays the strongest, while opacity is clamped to
      // 255. The noise hardly compresses, which makes the file large.
      data[at] = [20, 160, 50, 255][at % 4]! + Math.random() * 40;
    });
    surface.putImageData(raster, 0, 0);
    // Drops the part before the comma and keeps the base64 text, which is decoded again for the
    // upload.
    return canvas.toDataURL().split(',')[1]!;
  });
  // More than 3,000,000 characters here and fewer than 1,500,000 in the stored project below:
  // together they show that the picture was made smaller on its way.
  expect(green.length).toBeGreaterThan(3_000_000);
  await inPlayground(page, 'Pictures');
  await upload(page, 'Choose a floor picture', { name: 'Lawn.png', buffer: Buffer.from(green, 'base64') });
  await patient(panel).toContainText('green');
  await expect.poll(() => keptProject(page)).toContain('data:image/png');
  expect((await keptProject(page)).length).toBeLessThan(1_500_000);
  const { y, height } = await boxOf(panel);
  // The panel must end where the playground begins, or above it.
  expect(y + height).toBeLessThanOrEqual((await boxOf(page.locator('.lumora_window'))).y);

  for (const [label, name] of [
    ['Save the drawing', 'Art-Canvas.png'],
    ['Save a screenshot', 'Art-Screenshot.png'],
  ] as const) {
    const file = await downloaded(page, label);
    // Bytes 1 to 3 of a PNG file spell its name; byte 0 is not a letter and is left out.
    expect([file.name, file.buffer.toString('latin1', 1, 4)]).toEqual([name, 'PNG']);
  }

  await page.reload();
  await press(page, 'Monitor');
  await press(page, 'Open Playground');
  await patient(panel).toContainText('green');
  await inPlayground(page, 'Pictures');
  await inPlayground(page, 'Remove the floor picture');
  await expect(panel).toContainText('no colour');

  // An upright tablet has the panel and the console below the program, and two rows in the top bar.
  await page.setViewportSize({ width: 820, height: 1180 });
  await press(page, 'Console');
  // A trial makes the checks of a click, also that nothing lies over the button, but does not
  // start the program.
  await button(page, 'Start').click({ trial: true });
});

test('the tour opens the File menu, goes on from there, and closes it when it is left', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora' });
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Getting started/);
  for (const step of [1, 2, 3, 4]) {
    // Waiting for the number keeps Next from being pressed twice on one step. Four presses lead to
    // the fifth of six steps, which points into the File menu.
    await expect(page.locator('.driver-popover')).toContainText(`${step} / 6`);
    await press(page, 'Next');
  }
  await expect(page.locator('.dropdownmenu_options .driver-active-element')).toHaveText('Examples');
  await press(page, 'Close the tour');
  await expect(page.locator('.dropdownmenu_options')).toHaveCount(0);
});

test('the playground leaves free what people need beside it: an open tutorial, and “Zoom out”', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora' });
  await press(page, 'Open Playground');
  // The button is free if it begins at or beyond the playground's right edge, or ends at or above
  // its top. Both boxes are measured again until this holds, as the layout may still move after a
  // change of size.
  const leavesZoomFree = async (width: number, height: number) => {
    await page.setViewportSize({ width, height });
    await expect(async () => {
      const view = await boxOf(page.locator('.lumora_window'));
      const zoom = await boxOf(page.locator('.blocklyZoomOut .blocklyFocusRing'));
      expect(zoom.x >= view.x + view.width || zoom.y + zoom.height <= view.y, `${width}`).toBe(true);
    }).toPass();
  };
  await leavesZoomFree(820, 1180);
  // Shown to everybody and made smaller again, it is beside the program as before.
  await page.setViewportSize({ width: 1180, height: 820 });
  const view = page.locator('.lumora_window');
  const { x } = await boxOf(view);
  await press(page, 'Make the playground larger');
  await press(page, 'Make the playground smaller');
  // Enlarging and shrinking must lead back to the x from before, not just to the former size.
  await expect.poll(async () => (await boxOf(view)).x).toBe(x);
  await page.setViewportSize({ width: 1366, height: 768 });
  await choose(page, 'File', 'Tutorials');
  await press(page, /^Watch the sensors/);
  await press(page, 'Close the tour');
  await press(page, 'Make the playground larger');
  // The click itself is the check: it succeeds only if the enlarged playground does not cover the
  // tutorial's button.
  await press(page, 'Close tutorial');

  await press(page, 'Fold the playground away');
  await leavesZoomFree(360, 800);
  await leavesZoomFree(768, 800);
});

test('on a tablet, a playground that was moved grows when it is made larger, and shows all of itself', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1024, height: 680 });
  await visit({ line: 'lumora' });
  await press(page, 'Open Playground');
  const grip = button(page, /^Open Grid: /);
  const { x, y } = await boxOf(grip);
  // Pressed and moved by just 2 and 1 pixels. That must count as a press and not as a move, so the
  // class for a moved window stays away.
  await page.mouse.move(x + 20, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + 22, y + 11);
  await page.mouse.up();
  await expect(page.locator('.lumora_window'), 'after a press by a shaky hand').not.toHaveClass(/is_placed/);
  await grip.press('ArrowDown');
  // Zero lets the first round pass with any width. From the second on, the window must be wider
  // than before and lie within 1024 by 680.
  let before = 0;
  for (const step of ['as it was moved', 'small', 'large']) {
    await expect(async () => {
      const { x, y, width, height } = await boxOf(page.locator('.lumora_window'));
      expect(width, step).toBeGreaterThan(before);
      if (before) expect([x + width <= 1024, y + height <= 680], step).toEqual([true, true]);
      // Set only after the checks have passed, so a repeated attempt still compares with the size
      // before.
      before = width;
    }).toPass();
    if (step !== 'large') await press(page, 'Make the playground larger');
  }
});

test('the playground leaves the problems of a text program free, on an upright tablet and when it is folded', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 820, height: 1180 });
  await visit({ line: 'lumora' });
  await choose(page, 'File', 'New text project');
  await press(page, /^Open Grid/);
  await press(page, 'Open Playground');
  const view = page.locator('.lumora_window');
  const problems = page.locator('.UITabs');
  // The playground's top must be at or below the lower edge of the problems. It is measured until
  // it is, for the upright tablet first and then for the folded playground.
  const isBelowThem = () =>
    expect(async () => {
      const { y, height } = await boxOf(problems);
      expect(y + height).toBeLessThanOrEqual((await boxOf(view)).y);
    }).toPass();
  await isBelowThem();
  await page.setViewportSize({ width: 1366, height: 680 });
  await press(page, 'Fold the playground away');
  await isBelowThem();
});

test('a side panel that is opened beside an enlarged playground can be read', async ({ page, visit }) => {
  await page.setViewportSize({ width: 1366, height: 680 });
  await visit({ line: 'lumora' });
  await press(page, 'Open Playground');
  await press(page, 'Make the playground larger');
  await press(page, 'Monitor');
  // Nothing is removed: the trial only asks whether the button in the panel could be clicked, and
  // so is not covered.
  await button(page, 'Remove Position X').click({ trial: true });
  await press(page, 'Make the playground larger');
  await press(page, 'Fold the playground away');
  await page.locator('.blocklyZoomOut .blocklyFocusRing').click({ trial: true });
  await button(page, 'Remove Position X').click({ trial: true });
});

test('a playground that was chosen for a project which never came does not open later', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora', peers: [withoutPython] });
  await openProgram(page, drive(100));
  // Changes 100 to 150, so the program differs from its file when the new project is asked for.
  // Cancel then gives up that project, and the maze chosen for it must not turn up with the next
  // one.
  await program(page).getByText('100', { exact: true }).click();
  await page.keyboard.type('150');
  await page.keyboard.press('Enter');
  await choose(page, 'File', 'New project');
  await page.getByRole('button', { name: /^Brickwind Maze/ }).click();
  await press(page, 'Cancel');
  await openProgram(page, drive(200));
  await expect(page.locator('.lumora_window')).toHaveCount(0);
});

test('a playground that does not arrive, or cannot be drawn, says so', async ({ page, visit }) => {
  // Read at each request, so the test can let the scene through later without a new route.
  let isReachable = false;
  const troubles: Peer = async (each) => {
    await each.route('**/assets/*scene=*', (route) => (isReachable ? route.continue() : route.abort()));
    await each.addInitScript(() => {
      // The original is kept before it is replaced, and is called with the canvas as `this`. Only
      // the WebGL kinds get null, so 2D drawing goes on working.
      const { getContext } = HTMLCanvasElement.prototype;
      Object.assign(HTMLCanvasElement.prototype, {
        getContext(this: HTMLCanvasElement, kind: string, options: unknown) {
          return kind.startsWith('webgl') ? null : getContext.call(this, kind, options);
        },
      });
    });
  };
  await visit({ line: 'lumora', peers: [withoutPython, troubles] });
  await openProgram(page, drive(100));
  await press(page, 'Start');
  await expect(playground(page).getByRole('alert')).toContainText('could not be loaded');
  await isIdle(page);
  // With the scene within reach, trying again gets past the first trouble and meets the second,
  // the missing 3D.
  isReachable = true;
  await playground(page).getByRole('button', { name: 'Try again' }).click();
  await expect(playground(page).getByRole('alert')).toContainText('cannot show 3D');
  // Now that it is there, a run must not load it once more.
  await playground(page)
    .locator('body')
    .evaluate((body) => Object.assign(body, { id: 'loaded_once' }));
  // The id set on the body would be lost if the iframe loaded again. The dialog about Python shows
  // that Start has been dealt with, so the mark is looked for after that.
  await press(page, 'Start');
  await expect(dialog(page)).toContainText('Python');
  await expect(playground(page).locator('#loaded_once')).toBeAttached();
});

test('while Python loads, the playground says so, also in a language that is chosen meanwhile', async ({
  page,
  visit,
}) => {
  // Python's files arrive, and it never starts.
  await page.route('**/python/**', (route, request) =>
    request.resourceType() === 'script' ? undefined : route.continue(),
  );
  // The rule above must be in place before the page loads. A script request is neither answered
  // nor refused there, so it stays open and the loading message has to remain.
  await visit({ line: 'lumora' });
  await press(page, 'Select Playground');
  await page.getByRole('button', { name: /^Open Grid/ }).click();
  await patient(playground(page).getByText('Loading Python Interpreter')).toBeVisible();
  await choose(page, 'Tools', 'Language');
  await page.getByRole('menuitemradio', { name: 'Deutsch' }).click();
  // The message is already on show when the language changes, so it must be translated in place.
  await expect(playground(page).getByText('Python lädt')).toBeVisible();
});
