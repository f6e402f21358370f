/** The camera robot and the drone: pictures and sounds of one's own, on the way from a file to a running program. */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { controllerOnDesk } from '../controllers/page';
import type { SarvikBrain } from '../controllers/sarvik';
import { openInHost } from '../hosts/page';
import { expect, type Peer, test } from '../visit';
import { openProject, robotPanel, runsPrograms } from './controllerPeople';
import { button, choose, dialog, litBlock, press, program } from './people';
import { block, stack } from './programs';

const afterPythonStart = { timeout: 40_000 };
const laser = readFileSync(
  new URL('../../webapp/public/static/sounds/sarvik_sound_selector/Laser.wav', import.meta.url),
);

/** These lines run no Python in the page, so their builds lack the files that a stand-in runs its programs with. */
const withPython: Peer = async (page) => {
  await page.route('**/python/*', (route) =>
    route.fulfill({ path: `node_modules/pyodide/${route.request().url().split('/').pop()}` }),
  );
};

const field = (name: string, text: string) => `<field name="${name}">${text}</field>`;
const programOf = (line: string, ...blocks: string[]) => ({
  workspace: `<xml>${stack(block(`${line}_logic_when_started`), ...blocks).replace('>', ' x="70" y="110">')}</xml>`,
});

/** What a phone takes: large, and all grain, but for a red middle. */
async function photo(page: Page): Promise<Buffer> {
  const address = await page.evaluate(() => {
    const [grain, canvas] = [320, 3200].map((width) =>
      Object.assign(document.createElement('canvas'), { width, height: (width * 3) / 4 }),
    ) as [HTMLCanvasElement, HTMLCanvasElement];
    const noise = Uint8ClampedArray.from({ length: 320 * 240 * 4 }, (_, at) =>
      at % 4 === 3 ? 255 : Math.random() * 256,
    );
    grain.getContext('2d')!.putImageData(new ImageData(noise, 320), 0, 0);
    const surface = canvas.getContext('2d')!;
    surface.drawImage(grain, 0, 0, 3200, 2400);
    surface.fillStyle = '#f00';
    surface.fillRect(1400, 1000, 400, 400);
    return canvas.toDataURL('image/jpeg', 0.7);
  });
  return Buffer.from(address.split(',')[1]!, 'base64');
}

async function upload(page: Page, slot: string, buffer: Buffer): Promise<void> {
  await press(page, `Add ${slot}`);
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, /of my own$/)]);
  await chooser.setFiles({ name: 'mine', mimeType: '', buffer });
}

const filesOn = (page: Page) =>
  page.evaluate(() => {
    const { files } = (window.desk ?? window.phone.controller).brain.volumes;
    return Object.fromEntries(files.map(({ name, bytes }) => [name, bytes.length]));
  });
const calls = (page: Page) => page.evaluate(() => window.robotCalls.join('\n'));
const sarvik = <Key extends keyof SarvikBrain>(page: Page, key: Key) =>
  page.evaluate((name) => (window.desk.brain as SarvikBrain)[name as Key], key as string);

async function downloadAndRun(page: Page): Promise<void> {
  await press(page, 'Download');
  await expect(robotPanel(page)).toContainText('Sent to slot 1');
  expect(await calls(page)).toBe('');
  await press(page, 'Run');
}

test('Sarvik: a photo and a sound go onto the robot, a program uses them, and its screen shows it', async ({
  page,
  visit,
}) => {
  test.slow();
  await visit({ line: 'sarvik', peers: [controllerOnDesk({ type: 'Sarvik', granted: true }), withPython] });
  await expect(robotPanel(page)).toContainText('is ready');
  await press(page, 'Control');
  await upload(page, 'Picture 2', laser);
  await expect(dialog(page)).toContainText('not a picture');
  await press(page, 'OK');
  await upload(page, 'Picture 2', await photo(page));
  await expect(button(page, 'Replace Picture 2')).toBeVisible({ timeout: 30_000 });
  await upload(page, 'Sound 10', laser);
  await press(page, 'Play Sound 10 on the robot');
  await expect.poll(() => sarvik(page, 'log')).toContain('run 80 sound10.mp3');
  expect((await filesOn(page))['image2.png']).toBeLessThanOrEqual(128_000);
  await expectAccessible(page, '#right_panel');

  const blocks = [
    block('sarvik_screen_show_image_file', field('IMAGE', 'IMAGE2')),
    block('sarvik_sounds_play_sound_file', field('SOUND', 'SOUND10')),
  ];
  await openProject(page, 'sarvik', 'blocks', programOf('sarvik', ...blocks));
  await downloadAndRun(page);
  await expect.poll(() => calls(page), afterPythonStart).toContain("Sound.play_file('sound10.mp3')");
  const screen = button(page, "Touch the robot's screen");
  const isRedInTheMiddle = (canvas: HTMLCanvasElement) => {
    const [red = 0, green = 0] = canvas.getContext('2d')!.getImageData(120, 120, 1, 1).data;
    return red > 200 && green < 60;
  };
  await expect.poll(() => screen.locator('canvas').evaluate(isRedInTheMiddle), afterPythonStart).toBe(true);
  await screen.press('Enter');
  await expect.poll(() => sarvik(page, 'touches')).toEqual([[120, 120]]);

  await press(page, 'Monitor');
  await choose(page, 'Add a value', 'Sensors', 'Largest object: centre y');
  await expect(page.locator('.monitor_value')).toHaveText('185');
  await press(page, 'Control');
  await press(page, 'Delete Sound 10');
  await expect(button(page, 'Add Sound 10')).toBeEnabled();
  expect(await filesOn(page)).not.toHaveProperty(['sound10.mp3']);
  await page.evaluate(() => window.desk.plugged.unplug());
  await expect(button(page, 'Add Picture 2')).toBeDisabled();
});

test('Sarvik over Bluetooth: moves run live, Stop stops the wheels, and a lost command is told', async ({
  page,
  visit,
}) => {
  await visit({
    line: 'sarvik',
    peers: [controllerOnDesk({ type: 'Sarvik', unplugged: true }), runsPrograms({})],
  });
  const inches = `<value name="DISTANCE"><shadow type="math_number">${field('NUM', '2')}</shadow></value>`;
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
  expect(await sarvik(page, 'isMoving')).toBe(true);
  await press(page, 'Stop');
  await expect.poll(() => sarvik(page, 'isMoving')).toBe(false);

  await openProject(page, 'sarvik', 'blocks', programOf('sarvik', ...blocks.slice(0, 1)));
  await page.evaluate(() => void Object.assign(window.desk.brain, { lostCommands: 1 }));
  await press(page, 'Run');
  await expect(dialog(page)).toContainText('missed a part', { timeout: 15_000 });
});

test('Sarvik from a tablet: a sound of the library goes onto the robot', async ({ browser }) => {
  const page = await openInHost(browser, 'iOS', { controller: { type: 'Sarvik' } }, false, 'sarvik');
  await press(page, 'Download');
  await press(page, 'Robo');
  await press(page, 'Connect');
  await expect(robotPanel(page)).toContainText('Sent to slot 1');
  await press(page, 'Control');
  await press(page, 'Add Sound 1');
  await press(page, 'Chime');
  await press(page, 'Play Sound 1 on the robot');
  await expect(dialog(page)).toContainText('The app cannot play');
  await press(page, 'OK');
  expect(await filesOn(page)).toHaveProperty(['sound1.mp3']);
  await press(page, 'Delete Sound 1');
  await expect.poll(() => filesOn(page)).not.toHaveProperty(['sound1.mp3']);
});

test("Flenn: a project's own sound and picture survive a reload and its file, and go to the controller", async ({
  page,
  visit,
}) => {
  test.slow();
  await visit({
    line: 'flenn',
    peers: [controllerOnDesk({ type: 'FlennController', granted: true }), withPython],
  });
  await openProject(
    page,
    'flenn',
    'blocks',
    programOf('flenn', block('flenn_sounds_play_file', field('SOUND', 'sound3'))),
  );
  await press(page, 'Control');
  await upload(page, 'SOUND3', laser);
  await expect(button(page, 'Replace SOUND3')).toBeVisible();
  await upload(page, 'IMAGE1', await photo(page));
  await expect(button(page, 'Replace IMAGE1')).toBeVisible({ timeout: 30_000 });
  await press(page, 'Rename SOUND3');
  for (const [typed, refusal] of [
    ['my-cat', 'Use only'],
    ['image1', 'already'],
    ['red', 'need this word'],
  ] as const) {
    await dialog(page).getByRole('textbox').fill(typed);
    await expect(dialog(page)).toContainText(refusal);
  }
  await dialog(page).getByRole('textbox').fill('pew pew');
  await page.keyboard.press('Enter');
  await expect(program(page)).toContainText('PEW_PEW');
  await expectAccessible(page, '#right_panel');

  page.on('dialog', (question) => question.accept());
  await page.reload();
  await expect(program(page)).toContainText('PEW_PEW');
  const [saved] = await Promise.all([page.waitForEvent('download'), choose(page, 'File', 'Save')]);
  await choose(page, 'File', 'New project');
  await press(page, 'Control');
  await expect(button(page, 'Add SOUND3')).toBeVisible();
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), choose(page, 'File', 'Open ...')]);
  await chooser.setFiles({
    name: saved.suggestedFilename(),
    mimeType: '',
    buffer: readFileSync(await saved.path()),
  });
  await expect(button(page, 'Listen to PEW_PEW')).toBeVisible();

  await downloadAndRun(page);
  await expect
    .poll(() => calls(page), afterPythonStart)
    .toContain("Sound.play_file('src/sounds/sound3.mp3')");
  expect(Object.keys(await filesOn(page))).toEqual(
    expect.arrayContaining(['src/sounds/sound3.mp3', 'src/images/image1.png']),
  );
});
