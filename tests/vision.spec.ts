import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import type { Page } from '@playwright/test';
import config from '../playwright.config';
import { expectAccessible } from './axe';
import { asClip, drawFrame, shapes } from './controllers/clip';
import { controllerOnDesk } from './controllers/page';
import { expect, inPage, test } from './visit';

/** Chromium names its fake camera after the file. */
const clip = `${tmpdir()}/AI Vision Sensor ${process.pid}.y4m`;
const launch = config.use?.launchOptions;
test.use({
  permissions: ['camera'],
  launchOptions: {
    ...launch,
    args: [
      ...(launch?.args ?? []),
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${clip}`,
    ],
  },
});
test.beforeAll(() => writeFileSync(clip, asClip([drawFrame(1), drawFrame(2)])));
test.afterAll(() => rmSync(clip, { force: true }));

const remembered = { HAS_VIEWED_AI_VISION_TOUR: 'true' };
const press = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).last().click();
const seen = (page: Page) => page.getByRole('list', { name: 'What the camera sees' });

async function teach(page: Page, { x, y }: { x: number; y: number }): Promise<void> {
  await press(page, 'Add colour');
  const box = (await page.getByRole('application', { name: /^Mark an area/ }).boundingBox())!;
  const point = (inset: number) =>
    page.mouse.move(box.x + ((x + inset) * box.width) / 640, box.y + ((y + inset) * box.height) / 480);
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
  const sensor = inPage(new URL('./controllers/cameraInPage.ts', import.meta.url));
  await visit({ line: 'kelda', peers: [controllerOnDesk({ releases: [] }), sensor], remembered });
  for (const name of ['Devices', /^Add/, 'AI Vision sensor', 'Port 5', 'Configure'])
    await page.getByRole('button', { name, exact: true }).click();
  await press(page, 'Connect');
  for (const shape of shapes.slice(0, 3)) await teach(page, shape);

  // The list counts in the camera's units, of two pixels each.
  await expect(async () => {
    const found = (await seen(page).getByRole('listitem').allTextContents()).map((line) =>
      line.match(/\d+/g)!.map(Number),
    );
    expect(found.map(([id]) => id)).toEqual([1, 2, 3, 1]);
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
  await spell('2', '1', '3');
  await expect(seen(page)).not.toContainText('CODE1');
  await expect.poll(() => page.evaluate(() => window.sensor.camera.codes.get(1))).toEqual([2, 1, 3]);
  await spell('1', '2', '3');
  await expect(page.getByRole('button', { name: 'Delete the colour' }).first()).toBeDisabled();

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
  await page.getByRole('button', { name: 'Close the tour' }).click();
  await press(page, 'Connect');
  await teach(page, shapes[0]!);
  await expect(seen(page)).toContainText('ball 93%');
  await expect(seen(page)).toContainText('COLOR1');
  await press(page, 'Done');
  await expect(page.locator('.vision_summary')).toContainText('COLOR1');
  const objects = page.locator('.vision_objects');
  await expect(async () => {
    await objects.getByRole('button').click();
    await expect(objects.getByRole('img', { name: /Tag 3: x 270, y 50/ })).toBeVisible({ timeout: 500 });
  }).toPass();
});
