/** The camera robot and the drone: pictures and sounds of one's own, on the way from a file to a running program. */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import type { Trouble } from '../controllers/device';
import type { DroneController } from '../controllers/drone';
import { controllerOnDesk } from '../controllers/page';
import type { SarvikBrain } from '../controllers/sarvik';
import { openInHost } from '../hosts/page';
import { expect, test } from '../visit';
import { expectRunning, plugInAgain, pullCableInRun } from './controllerMishaps';
import {
  afterPythonStart,
  choosePorts,
  openProject,
  projectFile,
  robotPanel,
  runsPrograms,
  withPython,
} from './controllerPeople';
import {
  blocksOfType,
  control,
  forEveryone,
  keys,
  pressAll,
  pressByKeys,
  said,
  takeBlock,
  typeInto,
} from './keyboard';
import { closeAndComeBack, expectWord, stopByKeys } from './mishaps';
import { button, choose, chooseFile, dialog, litBlock, press } from './people';
import { block, field, stack } from './programs';

/**
 * Besides being a sound to upload, it serves as the wrong kind of file for a picture slot.
 */
const laser = readFileSync(
  new URL('../../webapp/public/static/sounds/sarvik_sound_selector/Laser.wav', import.meta.url),
);

/**
 * Called with a string, replace changes the first match only, so the position lands on the first
 * tag of the stack and the blocks inside it get none.
 */
const programOf = (line: string, ...blocks: string[]) => ({
  workspace: `<xml>${stack(block(`${line}_logic_when_started`), ...blocks).replace('>', ' x="70" y="110">')}</xml>`,
});

/** What a phone takes: large, and all grain, but for a red middle. */
async function photo(page: Page): Promise<Buffer> {
  const address = await page.evaluate(() => {
    const [grain, canvas] = [320, 3200].map((width) =>
      Object.assign(document.createElement('canvas'), { width, height: (width * 3) / 4 }),
    ) as [HTMLCanvasElement, HTMLCanvasElement];
    // Four bytes make a pixel, and each fourth one is its opacity: 255 keeps the grain solid while
    // the colours are random. Noise compresses badly, so the photo stays a large file even as a
    // JPEG.
    const noise = Uint8ClampedArray.from({ length: 320 * 240 * 4 }, (_, at) =>
      at % 4 === 3 ? 255 : Math.random() * 256,
    );
    grain.getContext('2d')!.putImageData(new ImageData(noise, 320), 0, 0);
    const surface = canvas.getContext('2d')!;
    // The grain of 320 by 240 is drawn ten times as large, which spares making random values for
    // all 3200 by 2400 pixels.
    surface.drawImage(grain, 0, 0, 3200, 2400);
    surface.fillStyle = '#f00';
    // The square reaches from 1400 to 1800 across and from 1000 to 1400 down. Its centre, 1600 and
    // 1200, is that of the picture, so it stays in the middle when the picture is scaled or cut
    // evenly on both sides.
    surface.fillRect(1400, 1000, 400, 400);
    return canvas.toDataURL('image/jpeg', 0.7);
  });
  // A data address has its base64 content after the comma.
  return Buffer.from(address.split(',')[1]!, 'base64');
}

/**
 * Returns without waiting for the file to arrive, so that callers can look for a refusal or press
 * Stop meanwhile. Those who need it there wait for the slot's Replace button. The slot's name
 * picks the button: "Sound 1" and "SOUND1" lead to the sound, "Picture 2" and "IMAGE1" to the
 * picture.
 */
async function upload(page: Page, slot: string, buffer: Buffer): Promise<void> {
  await pressAll(page, `Add ${slot}`);
  await chooseFile(
    page,
    pressAll(page, `Use a ${/^sound/i.test(slot) ? 'sound' : 'picture'} of my own`),
    'mine',
    buffer,
  );
}

const filesOn = (page: Page) =>
  page.evaluate(() => {
    // Without a desk, as on a tablet, the brain is that of the phone's controller. Only names and
    // lengths leave the page, not the contents.
    const { files } = (window.desk ?? window.phone.controller).brain.volumes;
    return Object.fromEntries(files.map(({ name, bytes }) => [name, bytes.length]));
  });
const calls = (page: Page) => page.evaluate(() => window.robotCalls.join('\n'));
/**
 * The key travels as an argument because the function runs in the page, where the variables of
 * this file do not exist.
 */
const sarvik = <Key extends keyof SarvikBrain>(page: Page, key: Key) =>
  page.evaluate((name) => (window.desk.brain as SarvikBrain)[name as Key], key as string);

/** At the second piece of the next file. */
const whileSending = (page: Page, trouble: Trouble) =>
  page.evaluate((what) => window.desk.brain.trouble('FILE_WRITE', what, 1), trouble);

/**
 * The answers are buttons to press after Download, in order. The empty list of calls shows that
 * the download alone has not started the program; this holds only if nothing ran on this page
 * before.
 */
async function downloadAndRun(page: Page, ...answers: string[]): Promise<void> {
  await pressAll(page, 'Download', ...answers);
  await expect(robotPanel(page)).toContainText(said('Sent to slot 1'));
  expect(await calls(page)).toBe('');
  await pressAll(page, 'Run');
}

/**
 * Replaces the brain's runner and does not put it back, so checks of what a program really calls
 * must come before it. Without advice, pullCableInRun falls back to its own default text.
 */
async function loseRunningProgram(page: Page, advice?: string): Promise<void> {
  // From now on its programs go on until they are stopped.
  await page.evaluate(() => {
    window.desk.brain.runner = () => ({});
  });
  await pressAll(page, 'Run');
  await expectRunning(page);
  await pullCableInRun(page, advice);
}

test('Sarvik, for everyone: a photo and a sound go onto the robot, a program uses them, and its screen shows it', async ({
  page,
  visit,
}) => {
  test.slow();
  const pupil = forEveryone({
    line: 'sarvik',
    peers: [controllerOnDesk({ type: 'Sarvik', granted: true }), withPython],
  });
  await visit(pupil);
  await takeBlock(page, 'Sound', 'sarvik_sounds_play_sound_file');
  await takeBlock(page, 'Screen', 'sarvik_screen_show_image_file');
  await keys(page, 'Onward', 'Enter', 'ArrowDown', 'Enter');
  await pressAll(page, 'Control');
  // A sound in a picture slot is refused and the slot stays empty, which is why the next upload
  // finds "Add Picture 2" again.
  await upload(page, 'Picture 2', laser);
  await expectWord(page, 'media.noPicture');
  await upload(page, 'Picture 2', await photo(page));
  // The focus on Replace is the sign that the picture has arrived. Shrinking and sending a photo
  // this large gets more time than other steps.
  await expect(control(page, 'Replace Picture 2')).toBeFocused({ timeout: 30_000 });
  expect((await filesOn(page))['image2.png']).toBeLessThanOrEqual(128_000);

  await test.step('the cable is pulled while a sound is sent, and Stop is pressed at the second try', async () => {
    // The trouble waits for the next file, so it has to be set before the sound is picked.
    await whileSending(page, 'unplug');
    await pressAll(page, 'Add Sound 1');
    await expectAccessible(page, '[role=dialog]');
    await pressAll(page, 'Fanfare');
    await expectWord(page, 'media.robotFailed');
    // While the robot is away the slot offers a disabled Add, though the picture was sent. Replace
    // comes back with the cable.
    await expect(control(page, 'Add Picture 2')).toBeDisabled();
    await plugInAgain(page);
    await expect(control(page, 'Replace Picture 2')).toBeVisible();
    await expect(dialog(page)).toHaveCount(0);
    // A number instead of 'unplug' holds up the brain's answer, which leaves time to see the
    // sending and press Stop. The sound still ends up on the robot, as playing it afterwards
    // shows.
    await whileSending(page, 800);
    await upload(page, 'Sound 1', laser);
    await expect(dialog(page)).toContainText(said('media.sending'));
    await stopByKeys(page);
    await pressAll(page, 'Play Sound 1 on the robot');
    await expect.poll(() => sarvik(page, 'log')).toContain('run 80 sound1.mp3');
  });

  // "No" answers the question that Download brings up, as in firstDownload, which goes on without
  // saving.
  await downloadAndRun(page, 'No');
  await expect.poll(() => calls(page), afterPythonStart).toContain('Sound.play_file(SOUND1)');
  const screen = control(page, "Touch the robot's screen");
  // Runs in the page and reads one pixel. The limits leave room for colours that shift when the
  // photo is compressed and shrunk: 240 and 20 would still count as red, while a screen that is
  // still black gives false and the poll goes on.
  const isRedInTheMiddle = (canvas: HTMLCanvasElement) => {
    const [red = 0, green = 0] = canvas.getContext('2d')!.getImageData(120, 120, 1, 1).data;
    return red > 200 && green < 60;
  };
  await expect.poll(() => screen.locator('canvas').evaluate(isRedInTheMiddle), afterPythonStart).toBe(true);
  await pressByKeys(screen);
  // A press by keys has no position of its own and touches the point 120, 120. Exactly one touch
  // may arrive.
  await expect.poll(() => sarvik(page, 'touches')).toEqual([[120, 120]]);
  await expectAccessible(page);

  await pressAll(page, 'Delete Sound 1');
  await expect(control(page, 'Add Sound 1')).toBeFocused();
  // The name stands in an array because a plain string is read as a path: 'sound1.mp3' would mean
  // mp3 inside sound1, and this check would pass even with the file still there.
  expect(await filesOn(page)).not.toHaveProperty(['sound1.mp3']);
  await pressAll(page, 'Monitor', 'Add a value', 'Sensors', 'Largest object: centre y');
  await expect(page.locator('.monitor_value')).toHaveText('185');
  await loseRunningProgram(page);
  const next = await closeAndComeBack(page, pupil);
  await expect(blocksOfType(next, 'sarvik_screen_show_image_file')).toBeVisible();
});

test('Sarvik over Bluetooth: moves run live, Stop stops the wheels, and a lost command or link is told', async ({
  page,
  visit,
}) => {
  await visit({
    line: 'sarvik',
    peers: [controllerOnDesk({ type: 'Sarvik', unplugged: true }), runsPrograms({})],
  });
  const inches = `<value name="DISTANCE"><shadow type="math_number">${field('NUM', '2')}</shadow></value>`;
  // The first move ends by itself, the turn does not, and the last block keeps the program going.
  // The slices below rely on this order.
  const blocks = [
    block('sarvik_motion_move_direction_for', field('DIRECTION', 'left'), field('UNITS', 'in'), inches),
    block('sarvik_motion_turn_direction', field('DIRECTION', 'left')),
    block('sarvik_control_forever'),
  ];
  await openProject(page, 'sarvik', 'blocks', programOf('sarvik', ...blocks));
  await robotPanel(page).click();
  await press(page, 'Use Bluetooth');
  await expect(robotPanel(page)).toContainText('is ready');
  await press(page, 'Run');
  await expect(litBlock(page).first()).toBeVisible();
  await expect
    .poll(() => sarvik(page, 'commands'))
    .toEqual(['CMD_BLE_PROG_START', 'CMD_DRIVE_FOR 51 270 0 50 50', 'CMD_TURN -50']);
  // The turn is still going on, so it takes Stop to end it.
  expect(await sarvik(page, 'isMoving')).toBe(true);
  await expect(robotPanel(page)).toContainText('is running');
  await press(page, 'Stop');
  await expect.poll(() => sarvik(page, 'isMoving')).toBe(false);

  await robotPanel(page).click();
  await press(page, 'Change: Name');
  await dialog(page).getByRole('textbox').fill('Tess');
  await page.keyboard.press('Enter');
  await expect.poll(() => page.evaluate(() => window.desk.brain.settings.robotname)).toBe('Tess');

  // What cannot run live runs from its slot.
  await openProject(page, 'sarvik', 'blocks', programOf('sarvik', block('sarvik_sounds_play_sound_file')));
  await press(page, 'Run');
  await expect.poll(() => page.evaluate(() => window.desk.brain.running?.slot)).toBe(0);
  await press(page, 'Stop');

  await openProject(page, 'sarvik', 'blocks', programOf('sarvik', ...blocks.slice(0, 1)));
  // The void keeps the brain itself from being the result, which would have to be copied out of
  // the page.
  await page.evaluate(() => void Object.assign(window.desk.brain, { lostCommands: 1 }));
  await press(page, 'Run');
  await expect(dialog(page)).toContainText('missed a part', { timeout: 15_000 });
  await press(page, 'OK');

  // Without the first block the wheels turn until something ends it, so the link can be given up,
  // and later cut, in the middle of a movement.
  await openProject(page, 'sarvik', 'blocks', programOf('sarvik', ...blocks.slice(1)));
  await press(page, 'Run');
  await expect.poll(() => sarvik(page, 'isMoving')).toBe(true);
  // Whoever sends the robot away needs no word about it.
  await robotPanel(page).click();
  await press(page, 'Disconnect');
  await expect(robotPanel(page)).toContainText('Find my robot');
  await expect(dialog(page)).toHaveCount(0);
  await robotPanel(page).click();
  await press(page, 'Use Bluetooth');
  await expect(robotPanel(page)).toContainText('is ready');
  await press(page, 'Run');
  await expect.poll(() => sarvik(page, 'isMoving')).toBe(true);
  // Unlike the Disconnect above, nobody asked for this loss, so the page has to tell of it, and no
  // block may stay lit.
  await page.evaluate(() => window.bluetoothBrain.air.cut());
  await expectWord(page, 'cameraRobots.liveLost');
  await expect(litBlock(page)).toHaveCount(0);
});

test('Sarvik from a tablet: a sound of the library goes onto the robot', async ({ browser }) => {
  const options = {
    controller: { type: 'Sarvik' } as const,
    files: {
      Claw: projectFile('sarvik', 'blocks', programOf('sarvik', block('sarvik_sounds_play_sound_file'))),
    },
    picks: ['Claw'],
  };
  const page = await openInHost(browser, 'iOS', options, false, 'sarvik');
  await choose(page, 'File', 'Open ...');
  // Pressed once only: the download waits for the robot to be chosen and then goes on by itself to
  // the slot.
  await press(page, 'Download');
  await press(page, 'Robo');
  await press(page, 'Connect');
  await expect(robotPanel(page)).toContainText('Sent to slot 1');
  await press(page, 'Control');
  await press(page, 'Add Sound 1');
  await press(page, 'Chime');
  await expect.poll(() => filesOn(page)).toHaveProperty(['sound1.mp3']);
  await expect(button(page, 'Listen to Sound 1')).toBeVisible();
  await expect(button(page, 'Play Sound 1 on the robot'), 'the app cannot play it there').toHaveCount(0);
  await press(page, 'Delete Sound 1');
  await expect.poll(() => filesOn(page)).not.toHaveProperty(['sound1.mp3']);
});

test("Flenn, for everyone: a project's own sound and picture survive a closed tab and its file, and go to the controller", async ({
  page: first,
  visit,
}) => {
  test.slow();
  const pupil = forEveryone({
    line: 'flenn',
    peers: [controllerOnDesk({ type: 'FlennController', granted: true }), withPython],
  });
  // Takes the page as an argument, since the tab is closed halfway and the same block is looked
  // for in the next one.
  const soundBlock = (page: Page) => page.locator('.blocklySvg .flenn_sounds_play_file');
  await visit(pupil);
  await takeBlock(first, 'Sound', 'flenn_sounds_play_file');
  await pressAll(first, 'Control');
  await upload(first, 'IMAGE1', await photo(first));
  await expect(control(first, 'Replace IMAGE1')).toBeFocused({ timeout: 30_000 });
  await upload(first, 'SOUND1', laser);
  await expect(control(first, 'Replace SOUND1')).toBeFocused();
  await pressAll(first, 'Rename SOUND1');
  // Each refusal leaves the dialog open for the next try. The second name is taken by IMAGE1, so
  // capitals make no difference; the accepted "pew pew" below becomes PEW_PEW.
  for (const [typed, refusal] of [
    ['my-cat', 'media.name.form'],
    ['image1', 'media.name.taken'],
    ['red', 'media.name.reserved'],
  ] as const) {
    await typeInto(dialog(first).getByRole('textbox'), typed);
    await expect(dialog(first)).toContainText(said(refusal));
  }
  await expectAccessible(first, '[role=dialog]');
  await typeInto(dialog(first).getByRole('textbox'), 'pew pew');
  await expect(soundBlock(first)).toContainText('PEW_PEW');
  // Two hasty presses delete nothing.
  await pressAll(first, 'Delete All Sounds');
  await expect(dialog(first)).toContainText(said('media.deleteAllQuestion'));
  await keys(first, 'Enter');
  await expectAccessible(first);

  const page = await closeAndComeBack(first, pupil);
  await expect(soundBlock(page)).toContainText('PEW_PEW');
  // The wait for the download begins before the presses, or a quick save could be over before
  // anyone listens.
  const [saved] = await Promise.all([page.waitForEvent('download'), pressAll(page, 'File', 'Save')]);
  // The new project has an empty SOUND1, so the PEW_PEW found after opening can come only from the
  // saved file.
  await pressAll(page, 'File', 'New project', 'Control');
  await expect(control(page, 'Add SOUND1')).toBeVisible();
  await chooseFile(
    page,
    pressAll(page, 'File', 'Open ...'),
    saved.suggestedFilename(),
    readFileSync(await saved.path()),
  );
  await expect(control(page, 'Listen to PEW_PEW')).toBeVisible();

  await test.step('the cable is pulled while the picture is sent, and Stop is pressed at the second try', async () => {
    // Makes the brain slow to answer, so that the progress bar stays long enough for Stop. It has
    // to go back to 0, or the download further down would be slow as well.
    const answerAfter = (latency: number) =>
      page.evaluate((latency) => void Object.assign(window.desk.brain.admin, { latency }), latency);
    await whileSending(page, 'unplug');
    await pressAll(page, 'Download');
    await expectWord(page, 'download.robotGone');
    await plugInAgain(page);
    await answerAfter(200);
    await pressAll(page, 'Download');
    await expect(dialog(page).getByRole('progressbar')).toBeVisible();
    await stopByKeys(page);
    await expect(dialog(page)).toHaveCount(0);
    await answerAfter(0);
    await expect(control(page, 'Download')).toBeEnabled();
    // Neither the broken nor the stopped download may leave a program on the controller.
    expect(await page.evaluate(() => window.desk.brain.programs)).toEqual([]);
  });

  await downloadAndRun(page);
  await expect
    .poll(() => calls(page), afterPythonStart)
    .toContain("Sound.play_file('src/sounds/sound1.mp3')");
  // The file is named after its slot, not after the new name PEW_PEW.
  expect(await filesOn(page)).toHaveProperty(['src/sounds/sound1.mp3']);
  expect(await filesOn(page)).toHaveProperty(['src/images/image1.png']);
  await loseRunningProgram(page, 'flight.howToLand');
});

test("Flenn's first flight: each question comes once, Stop brings the drone down, and the update waits until then", async ({
  page,
  visit,
}) => {
  test.slow();
  // This release is what gives the page an update to offer once the drone is down.
  const releases = [{ product: 'FLENN', firmware: [9, 0, 0, 0] as [number, number, number, number] }];
  await visit({
    line: 'flenn',
    peers: [controllerOnDesk({ type: 'FlennController', releases }), withPython],
  });
  // The second block keeps the program going after the take-off, so that it is Stop that brings
  // the drone down.
  const blocks = [block('flenn_motion_takeoff'), block('flenn_control_forever')];
  await openProject(page, 'flenn', 'blocks', programOf('flenn', ...blocks));
  await press(page, 'Find my robot');
  await choosePorts(page);
  await expect(robotPanel(page)).not.toContainText('Find my robot');
  await expect(dialog(page)).toHaveCount(0);
  await press(page, 'Download');
  await expect(robotPanel(page)).toContainText('Sent to slot 1');
  await press(page, 'Run');
  const isFlying = () => page.evaluate(() => (window.desk.brain as DroneController).isFlying);
  await expect.poll(isFlying, afterPythonStart).toBe(true);
  // Checked while the drone is in the air: the question about the update must not come before the
  // landing.
  await expect(dialog(page)).toHaveCount(0);
  await press(page, 'Stop');
  await expect.poll(isFlying).toBe(false);
  await expect(dialog(page)).toContainText('There is an update for your Flenn controller');
  await press(page, 'Not now');
});
