import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expectAccessible } from './axe';
import { sensor, showClipToCamera } from './controllers/cameraPage';
import { shapes } from './controllers/clip';
import { controllerOnDesk } from './controllers/page';
import { openFile, press as pressInWindow, programBlock, saved } from './roads/people';
import { expect, test } from './visit';

showClipToCamera();

/**
 * Goes into `localStorage` before the page loads, so that the tour does not cover the dialog. The
 * test of the tour leaves it out.
 */
const remembered = { HAS_VIEWED_AI_VISION_TOUR: 'true' };
/**
 * `last()` settles which button is meant when several in the dialog bear the same name; without it
 * Playwright refuses an ambiguous click.
 */
const press = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).last().click();
const seen = (page: Page) => page.getByRole('list', { name: 'What the camera sees' });

/** The code viewer, with its generated region unfolded. */
async function declarations(page: Page) {
  // The click wants exactly one folded region, as Playwright refuses to click when several match.
  // The editor draws just the lines in view, so callers can look only for text near the top.
  await pressInWindow(page, 'Code');
  await page.locator('.codicon-folding-collapsed').click();
  return page.locator('.view-lines');
}

/**
 * Drags a square across a shape, from 15 to 60 pixels inside its top left corner, so the shape
 * must be larger than 60 pixels both ways. Positions are given in a picture of 640 by 480 and
 * scaled to the area on the page: with x = 100 and an area 320 wide, the drag starts (100 + 15) *
 * 320 / 640 = 57.5 from its left edge.
 */
async function teach(page: Page, { x, y }: { x: number; y: number }): Promise<void> {
  await press(page, 'Add colour');
  const box = (await page.getByRole('application', { name: /^Mark an area/ }).boundingBox())!;
  const point = (inset: number) =>
    page.mouse.move(box.x + ((x + inset) * box.width) / 640, box.y + ((y + inset) * box.height) / 480);
  // The button goes down wherever the pointer is, so the pointer must be at the first corner
  // before.
  await point(15);
  await page.mouse.down();
  await point(60);
  await page.mouse.up();
  await press(page, 'Set colour');
}

test('kelda: colours are taught by dragging, a code is found in its order, and the camera is updated', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda', peers: [controllerOnDesk({ releases: [] }), sensor], remembered });
  for (const name of ['Devices', /^Add/, 'AI Vision sensor', 'Port 5', 'Configure'])
    await page.getByRole('button', { name, exact: true }).click();
  await press(page, 'Connect');
  // One after another, because the ids expected below follow the order of teaching.
  for (const shape of shapes.slice(0, 3)) await teach(page, shape);

  // The list counts in the camera's units, of two pixels each.
  await expect(async () => {
    // The digits of a line come out as id, centre x, centre y, width and height. A line without
    // digits throws here, and `toPass` simply tries again.
    const found = (await seen(page).getByRole('listitem').allTextContents()).map((line) =>
      line.match(/\d+/g)!.map(Number),
    );
    // Three colours were taught, yet a fourth thing is found, again with the first colour.
    expect(found.map(([id]) => id)).toEqual([1, 2, 3, 1]);
    // `place + 1` steps over the id. A shape at x = 100 and 80 wide has its centre at 140, which
    // the list gives as 70; doubled, it may be 4 pixels off.
    for (const [at, { x, y, width, height }] of shapes.entries())
      for (const [place, wanted] of [x + width / 2, y + height / 2, width, height].entries())
        expect(Math.abs(found[at]![place + 1]! * 2 - wanted)).toBeLessThanOrEqual(4);
  }).toPass({ timeout: 15_000 });

  await press(page, 'Add code');
  const spell = async (...ids: string[]) => {
    for (const [slot, id] of ids.entries())
      await page.getByRole('combobox', { name: `Colour ${slot + 1}` }).selectOption(id);
  };
  await spell('1', '2', '3');
  await expect(seen(page)).toContainText('CODE1 0°');
  // The same three colours in another order must no longer match what the camera sees.
  await spell('2', '1', '3');
  await expect(seen(page)).not.toContainText('CODE1');
  await expect.poll(() => page.evaluate(() => window.sensor.camera.codes.get(1))).toEqual([2, 1, 3]);
  // The code is put back for the summary at the end. While it uses the first colour, that colour
  // cannot be deleted.
  await spell('1', '2', '3');
  await expect(page.getByRole('button', { name: 'Delete the colour' }).first()).toBeDisabled();

  // The trouble is not lifted before the second press, so it must spoil one attempt only.
  await page.evaluate(() => window.sensor.device.trouble('FILE_WRITE', 'refuse'));
  await press(page, 'New Update Available');
  await expect(page.getByText('Update Failed')).toBeVisible();
  await press(page, 'New Update Available');
  await expect(page.getByRole('button', { name: 'Firmware is Up to Date' })).toBeVisible();
  await page.getByRole('switch', { name: 'AprilTags' }).click();
  await expect(seen(page)).toContainText('Tag 3');
  await page.getByRole('switch', { name: 'AI Classification' }).click();
  await page.getByRole('combobox', { name: 'Model' }).selectOption('2');
  await expect(page.locator('#vision_detection')).toContainText('Update Status: Done!');
  await expectAccessible(page, '.dialog');

  // The stream is taken hold of while the dialog still shows the video. Once the dialog is closed,
  // `active` is false only if every track has ended, which means that the camera was let go.
  const stream = await page
    .locator('video')
    .evaluateHandle((video: HTMLVideoElement) => video.srcObject as MediaStream);
  await press(page, 'Done');
  await expect(page.locator('.vision_summary')).toContainText('CODE1COLOR1COLOR2COLOR3');
  expect(await stream.evaluate(({ active }) => active)).toBe(false);
});

test('sarvik: the side panel leads to the utility and its tour, and keeps what was taught', async ({
  page,
  visit,
}) => {
  await visit({ line: 'sarvik', peers: [controllerOnDesk({ type: 'Sarvik' })] });
  for (const name of ['Control', 'Configure']) await page.getByRole('button', { name, exact: true }).click();
  const next = page.getByRole('button', { name: 'Next' });
  await expect(next).toBeFocused();
  // Back and forth again must end on the same button, so the focus stays within the tour.
  for (const key of ['Shift+Tab', 'Tab']) await page.keyboard.press(key);
  await expect(next).toBeFocused();
  await page.getByRole('button', { name: 'Close the tour' }).click();
  await press(page, 'Connect');
  await teach(page, shapes[0]!);
  await expect(seen(page)).toContainText('Ball 93%');
  await expect(seen(page)).toContainText('COLOR1');
  // Nobody is told to connect a camera that is there.
  await press(page, 'Show me how');
  await expect(page.locator('.driver-popover-title')).toHaveText('What the camera sees');
  await page.getByRole('button', { name: 'Close the tour' }).click();
  await press(page, 'Done');
  await expect(page.locator('.vision_summary')).toContainText('COLOR1');
  const objects = page.locator('.vision_objects');
  // Each try presses again for a new picture. The short wait keeps a picture without the tag from
  // using up the time.
  await expect(async () => {
    await objects.getByRole('button').click();
    await expect(objects.getByRole('img', { name: /Tag 3: x 270, y 50/ })).toBeVisible({ timeout: 500 });
  }).toPass();
  await expect(await declarations(page)).toContainText('COLOR1');
});

test('sarvik: blocks follow a colour to its new name, and say when it is gone', async ({ page, visit }) => {
  await visit({ line: 'sarvik', remembered });
  const project = await saved(page);
  await page.reload();
  const red = { id: 1, name: 'rose', red: 200, green: 20, blue: 30, hueRange: 10, saturationRange: 0.2 };
  project.aiVisionSettings = { colors: [red], codes: [], tags: true, AIObjects: true };
  // The field holds `COLOR_` and the colour's name, so it must agree with `red.name`.
  const look = '<block type="sarvik_aivision_get_data"><field name="SIGNATURE">COLOR_rose</field></block>';
  project.workspace = `<xml><block type="sarvik_logic_when_started" x="70" y="110"><next>${look}</next></block></xml>`;
  await openFile(page, 'Look.sarvikblocks', JSON.stringify(project));
  await expect(programBlock(page, /rose/)).toBeVisible();
  for (const name of ['Control', 'Configure']) await page.getByRole('button', { name, exact: true }).click();
  const name = page.getByRole('textbox', { name: 'Name of the colour' });
  await name.fill('ball');
  await name.blur();
  await press(page, 'Done');
  await expect(programBlock(page, /ball/)).toBeVisible();
  expect((await saved(page)).workspace).toContain('COLOR_ball');
  // Hidden after the renaming and visible after the deletion: the sign is about a missing colour,
  // not a changed one.
  const sign = page.locator('.blocklyIconGroup');
  await expect(sign).toBeHidden();

  await page.getByRole('button', { name: 'Configure', exact: true }).click();
  await press(page, 'Delete the colour');
  await press(page, 'Done');
  await expect(sign).toBeVisible();
});

test('torra: a refused camera is told; a frozen picture teaches, is copied and saved', async ({
  page,
  visit,
}) => {
  await visit({ line: 'torra', peers: [controllerOnDesk({ type: 'Torra' }), sensor], remembered });
  for (const name of ['Devices', /^Add/, 'AI Vision sensor', 'Port 5', 'Configure'])
    await page.getByRole('button', { name, exact: true }).click();
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('no', 'NotAllowedError'));
  });
  await press(page, 'Connect');
  await expect(page.getByText('This page may not use the camera')).toBeVisible();
  // The refusal was set on the object itself, so deleting it uncovers the prototype's own method
  // again.
  await page.evaluate(() => Reflect.deleteProperty(navigator.mediaDevices, 'getUserMedia'));
  await press(page, 'Try again');

  await press(page, 'Add colour');
  await press(page, 'Freeze');
  await page.getByRole('application', { name: /^Mark an area/ }).focus();
  for (let step = 0; step < 8; step++) await page.keyboard.press('ArrowUp');
  await press(page, 'Set colour');
  const name = page.getByRole('textbox', { name: 'Name of the colour' });
  // The second name is turned down, and the field goes back to the first.
  for (const typed of ['SKY', '2 skies']) {
    await name.fill(typed);
    await name.blur();
  }
  await expect(name).toHaveValue('SKY');
  await expect(seen(page)).toContainText('SKY: x 160');
  await press(page, 'Freeze');
  await press(page, 'Copy picture');
  await expect(page.getByText('The picture is copied.')).toBeVisible();
  expect(await page.evaluate(async () => (await navigator.clipboard.read())[0]?.types)).toEqual([
    'image/png',
  ]);
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Save picture')]);
  expect(download.suggestedFilename()).toBe('PelmoraTorraScreenshot.png');
  const shown = await page
    .locator('#vision_picture canvas')
    .evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
  // The data URL ends with the file's bytes in base64, so this compares the whole picture. It must
  // not change between saving and reading.
  expect(shown.endsWith(readFileSync(await download.path(), 'base64'))).toBe(true);
});

test('kelda: the older sensor takes a pasted configuration, and one from its own window only', async ({
  page,
  visit,
}) => {
  // The older desktop shell, with the browser's windows standing in for its own.
  await page.addInitScript(() => {
    const open = (
      address: string,
      size: { width: number; height: number },
      handOver: (made: object) => void,
    ) => {
      const made = window.open(address, '', `width=${size.width},height=${size.height}`)!;
      // Listens for closing alone, whatever event is named. The timer is cleared first, so the
      // listener runs once.
      const on = (_closed: string, listener: () => void) => {
        const timer = setInterval(() => made.closed && [clearInterval(timer), listener()], 50);
      };
      handOver({ window: made, focus: () => made.focus(), close: () => made.close(), on });
    };
    Object.assign(window, { nw: { Window: { open } }, process: { platform: 'win32' } });
  });
  await visit({ line: 'kelda' });
  for (const name of ['Devices', /^Add/, /^Vision/, 'Port 3'])
    await page.getByRole('button', { name, exact: true }).click();
  const pasted = page.getByRole('textbox', { name: /^Paste the configuration/ });
  // Names end up in the generated program, as the last check shows, so one that carries code has
  // the whole configuration refused.
  await pasted.fill('{"brightness": 50, "signatures": [{"name": "x; import os"}], "codes": []}');
  await pasted.blur();
  await expect(page.getByText('Invalid configuration!')).toBeVisible();
  await expect(pasted).toHaveValue('');

  const [utility] = await Promise.all([page.waitForEvent('popup'), pressInWindow(page, 'Configure')]);
  await utility.getByRole('spinbutton', { name: 'SIG_1 uMax' }).fill('900');
  await utility.getByRole('textbox', { name: 'SIG_1 Signature' }).fill('BALL');
  await utility.getByRole('button', { name: 'Keep' }).click();
  await expect(utility.getByRole('status')).toHaveText('Kept.');
  // Sent by the page to itself, not by the utility's window. If it were taken, the signature just
  // kept would be gone.
  await page.evaluate(() =>
    postMessage({ type: 'config', value: { brightness: 9, signatures: [], codes: [] } }),
  );
  await expect(pasted).toHaveValue(/"BALL"[^}]*"uMax": 900/);
  await Promise.all([utility.waitForEvent('close'), pressInWindow(page, 'Done')]);
  // The dots stand for spaces, which the editor may draw as non-breaking ones.
  await expect(await declarations(page)).toContainText(/__BALL.=.Signature\(1,.0,.900/);
});
