import { expect, it, vi } from 'vitest';
import { Clock } from './clock';
import { MouseWheel } from './mouse-wheel';
import { Video } from './video';

it('stops the project timer during a pause', () => {
  const runtime = { currentMSecs: 1000 };
  const clock = new Clock(runtime);
  const after = (ms: number) => {
    runtime.currentMSecs += ms;
    return clock.projectTimer();
  };
  expect(after(3000)).toBe(3);
  clock.pause();
  expect(after(2000)).toBe(3);
  clock.resume();
  // The pause lasted from 4000 to 6000, so resuming moves the start from 1000 to 3000; at 6500
  // that leaves 3500 ms.
  expect(after(500)).toBe(3.5);
  clock.resetProjectTimer();
  expect(after(0)).toBe(0);
});

it('starts the scripts of an arrow key when the wheel turns', () => {
  const startHats = vi.fn(() => []);
  const wheel = new MouseWheel({ startHats });
  // The turn of 0 must start nothing, hence two calls for three events.
  for (const deltaY of [-5, 0, 5]) wheel.postData({ deltaY });
  expect(startHats.mock.calls).toEqual([
    ['event_whenkeypressed', { KEY_OPTION: 'up arrow' }],
    ['event_whenkeypressed', { KEY_OPTION: 'down arrow' }],
  ]);
});

it('hides the camera picture whatever blocks ask for, and shows it again as they left it', () => {
  const video = new Video({ requestRedraw() {} });
  video.postData({ forceTransparentPreview: true });
  // Remembered while hidden, and shown once the forcing ends.
  video.setPreviewGhost(30);
  expect(video.previewGhost).toBe(100);
  video.postData({ forceTransparentPreview: false });
  expect(video.previewGhost).toBe(30);
});
