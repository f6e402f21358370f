// @vitest-environment jsdom
import type { Config } from 'driver.js';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TourController } from './TourController';

const drive = vi.fn();
// Vitest lifts this call above the constant `drive`. That works because `drive` is read when a
// tour is started, long after the module has been set up.
vi.mock('driver.js', () => ({
  driver: ({ onDestroyed }: Config) => ({
    drive,
    // Ending runs the controller's `onDestroyed` at once, which removes its listeners and settles
    // `whenOver`.
    destroy: () => onDestroyed?.(undefined, {}, { reason: 'api' } as Parameters<typeof onDestroyed>[2]),
  }),
}));
vi.mock('driver.js/dist/driver.css', () => ({}));

beforeEach(() => {
  document.body.innerHTML = '<button id="there">Start</button>';
  drive.mockClear();
});
afterEach(async () => {
  // It ends whatever tour still runs.
  document.body.innerHTML = '<div class="dialog"></div>';
  // Mutation observers report in a microtask. This wait lets the controller see the dialog and end
  // its tour before the next test replaces the page.
  await Promise.resolve();
});
const tour = (element: string) => ({ steps: [{ element, title: 'Start', content: 'Press it' }] });

test('a tour that starts by itself does so once, however soon it was left', async () => {
  const controller = new TourController();
  // The key is written before the tour starts, so the second call stops there although the first
  // tour is still running.
  await controller.startTourIfNotSeen(tour('#there'), 'seen');
  await controller.startTourIfNotSeen(tour('#there'), 'seen');
  expect(drive).toHaveBeenCalledTimes(1);
});

test('a tour with nothing to point at does not cover the window', async () => {
  // The missing element leaves no step after filtering, and the controller returns before it
  // creates a driver.
  await new TourController().startTour(tour('#gone'));
  expect(drive).not.toHaveBeenCalled();
});

test('a step whose hook brings its part is shown', async () => {
  // The element is missing when the steps are filtered. The step survives because it has a hook,
  // which runs before `drive`.
  const onBeforeChangeToStep = () => document.body.insertAdjacentHTML('beforeend', '<p id="later"></p>');
  await new TourController().startTour({ steps: [{ ...tour('#later').steps[0]!, onBeforeChangeToStep }] });
  expect(drive).toHaveBeenCalledOnce();
  expect(document.querySelector('#later')).not.toBeNull();
});

test.each([
  ['a block that is being dragged is let go', 'class', 'blocklyDragging'],
  ['an open menu is closed', 'role', 'menu'],
  ['the list of examples is closed', 'class', 'scene_window'],
  ['a dialog is answered', 'class', 'dialog'],
])('a tour waits until %s', async (_, attribute, value) => {
  const inUse = document.body.appendChild(document.createElement('div'));
  inUse.setAttribute(attribute, value);
  const started = new TourController().startTour(tour('#there'));
  // Without this pause the next check would also pass merely because the library had not loaded
  // yet.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(drive).not.toHaveBeenCalled();
  inUse.removeAttribute(attribute);
  await started;
  expect(drive).toHaveBeenCalledOnce();
});

// `pressed` is both the selector to press and the storage key, so the two rows do not see each
// other's key.
test.each([
  ['begins before it is there', '#there', 0],
  ['only answers a question', '.dialog button', 1],
])('a tour that nobody has asked for, and somebody who %s', async (_, pressed, tours) => {
  document.body.insertAdjacentHTML('beforeend', '<div class="dialog"><button>OK</button></div>');
  const controller = new TourController();
  const started = controller.startTourIfNotSeen(tour('#there'), pressed);
  // The controller listens from the moment it is called, before its first wait, so a press in the
  // same turn already counts. The open dialog holds the tour back meanwhile.
  document.querySelector(pressed)!.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  document.querySelector('.dialog')!.remove();
  await started;
  expect(drive).toHaveBeenCalledTimes(tours);
  // It has not been seen yet, and comes with the next visit.
  await controller.startTourIfNotSeen(tour('#there'), pressed);
  // The total is one in both rows. After a press on '#there' no key was written and the second
  // call starts the tour; after an answered question the key exists and the second call does
  // nothing.
  expect(drive).toHaveBeenCalledOnce();
});

test('a tour gives way to a dialog, which nobody could answer under it', async () => {
  const controller = new TourController();
  await controller.startTour(tour('#there'));
  document.body.insertAdjacentHTML('beforeend', '<div class="dialog"><button>OK</button></div>');
  // The check is that this settles: if the dialog did not end the tour, the test would run into
  // its time limit.
  await controller.whenOver();
});
