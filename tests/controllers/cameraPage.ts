/** For browser tests with the AI vision sensor: its picture comes from the browser's fake camera. */
import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { wholeBrowser } from '../browser';
import { inPage, test } from '../visit';
import { asClip, drawFrame } from './clip';

/** Comes after the desk. In the page it is `window.sensor`. */
export const sensor = inPage(new URL('./cameraInPage.ts', import.meta.url));

/** Called at the top of a file of tests. */
export function showClipToCamera(): void {
  // Chromium names its fake camera after the file.
  const clip = `${tmpdir()}/AI Vision Sensor ${process.pid}.y4m`;
  test.use({
    permissions: ['camera', 'clipboard-read', 'clipboard-write'],
    launchOptions: {
      ...wholeBrowser,
      args: [
        ...wholeBrowser.args,
        '--use-fake-device-for-media-stream',
        `--use-file-for-fake-video-capture=${clip}`,
      ],
    },
  });
  test.beforeAll(() => writeFileSync(clip, asClip([drawFrame(1), drawFrame(2)])));
  test.afterAll(() => rmSync(clip, { force: true }));
}
