// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { outcome, until } from '../../../tests/clock';
import { setUpDesk } from '../../../tests/controllers/connected';
import { contentServerAddress } from '../../../tests/controllers/contentServer';
import { switchLine } from '../../../tests/switchLine';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a trial version that does not come leaves the next update an ordinary one, and Kelda's brain is sent to its cable", async () => {
  switchLine('kelda');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { controllerStore } = await import('./controllerLink');
  const { updateBrainToBeta } = await import('./firmware');
  const alert = vi.spyOn(MODALCONTROL, 'alert');
  const setFirmwareChannel = vi.fn(async (_channel: number, _skipChecks: boolean) => {});
  // A platform that cannot update sends updateBrain to its advice instead of an update, so it
  // answers false.
  const platform = { canUpdateFirmware: () => false, setFirmwareChannel };
  controllerStore.set({ platform: platform as never });
  await updateBrainToBeta();
  // Channel 1 is the trial; 0 is the one chosen before, which updateBrainToBeta puts back in its
  // finally block even though nothing was installed.
  expect(setFirmwareChannel.mock.calls.map(([channel]) => channel)).toEqual([1, 0]);
  expect(alert).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/with its own cable/));
});

// Both cases end in the same dialog title, so only the message tells a server without a trial
// version from one that cannot be reached.
test.each([
  ['has only releases', false, /^There is no trial version right now/],
  ['is out of reach', true, /Check the internet connection/],
])('whoever wants a trial version while the server %s is told so', async (_, isOffline, words) => {
  switchLine('kelda');
  const { brain, server } = setUpDesk({
    granted: true,
    releases: [{ product: 'KELDA', firmware: [1, 2, 0, 0] }],
  });
  const { settings } = await import('../../settings');
  settings.contentServer = contentServerAddress;
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { holdPlatform } = await import('./controllerLink');
  const { updateBrainToBeta } = await import('./firmware');
  await outcome((await holdPlatform())!.openEstablishedConnection());
  // Set after the connection is made, so that only the update meets the missing server.
  server.isOffline = isOffline;
  // Not awaited yet: the failure dialog has to appear and be closed before the update is waited
  // for.
  const update = updateBrainToBeta();
  await until(() => MODALCONTROL.store.get().dialog?.title === 'The update did not work');
  expect(MODALCONTROL.store.get().dialog?.message).toMatch(words);
  MODALCONTROL.close();
  await outcome(update);
  // No file transfer was begun, so the brain keeps the firmware it had.
  expect(brain.log).not.toContain('FILE_INIT');
});
