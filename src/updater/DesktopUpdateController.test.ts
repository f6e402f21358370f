/*
 * Takes `DesktopUpdateController` through hours of a fake clock and reads from the log of a
 * simulated desktop shell what it was asked to do. Each test enters a shell with `start`, changes
 * what the shell answers, lets time pass and then looks at the log, the state and the events. Time
 * moves only through `pass`, so a promise that needs a timer must not be awaited before the clock
 * has moved. The last two tests turn to the installer and to the comparison of versions.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pass } from '../../tests/clock';
import { enterDesktop } from '../../tests/hosts/entered';

const hour = 60 * 60 * 1000;

// The controller measures the silence of a download with `Date.now()`, so the date has to move
// along with the timers.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function start(options: Parameters<typeof enterDesktop>[0], isManual = false) {
  const shell = enterDesktop(options);
  // Imported after the shell is entered, because the module already creates a controller with the
  // default proxy while it loads.
  const { DesktopUpdateController } = await import('./DesktopUpdateController');
  const controller = new DesktopUpdateController(undefined, isManual);
  let offers = 0;
  controller.updateIsReady.registerCallback(() => void offers++);
  // Not awaited, as `init` may wait 3000 ms for a download to start, and the clock stands still
  // until `pass`. The 5000 ms below cover that, so the hourly timer is set when `start` returns.
  void controller.init();
  await pass(5000);
  return { shell, controller, offers: () => offers };
}

test('an update is looked for at start and every hour, downloaded quietly and offered once', async () => {
  const { shell, controller, offers } = await start({ downloads: [1] });
  expect(shell.log).toEqual(['check']);
  await pass(hour);
  expect([shell.log.length, offers()]).toEqual([2, 0]);
  shell.update = '4.68.0-1';
  await pass(hour);
  expect(shell.log.slice(2)).toEqual(['check', 'download']);
  expect([offers(), controller.isDownloadingUpdate]).toEqual([1, false]);
  // Once the state is `ready`, a cycle ends before it asks the shell, so three more hours add
  // nothing to the four entries.
  await pass(3 * hour);
  expect(shell.log).toHaveLength(4);
});

test('a failed download is tried again at once, and then by the next cycle', async () => {
  const { shell, offers } = await start({ update: '4.68.0-1', downloads: [3, 3, 1] });
  // A cycle of the controller starts just one download, so the second entry comes from the proxy
  // below it.
  expect(shell.log).toEqual(['check', 'download', 'download']);
  expect(offers()).toBe(0);
  await pass(hour);
  expect([shell.log.slice(3), offers()]).toEqual([['check', 'download'], 1]);
});

test('a download without any sign of life is not waited for for ever', async () => {
  const { shell } = await start({ update: '4.68.0-1' });
  await pass(2 * hour);
  // The first start and one repetition: a cycle skips a running download only while its last sign
  // is less than an hour old.
  expect(shell.log.filter((line) => line === 'download')).toHaveLength(2);
});

// The two delays lie on both sides of the 3000 ms for which `download` waits. After 10 seconds
// nobody awaits the answer any more, and only the `catch` on the start can still report the end.
test.each([0, 10_000])('a download that the shell refuses after %i ms has ended', async (delay) => {
  const { controller } = await start({});
  vi.spyOn(globalThis.desktopAPI!.updater!, 'startUpdateDownload').mockImplementation(
    () => new Promise((_, reject) => setTimeout(reject, delay, new Error('no room'))),
  );
  const ended = vi.fn();
  controller.downloadHasEnded.registerCallback(ended);
  void controller.forceDownload();
  await pass(delay + 100);
  expect([ended.mock.calls.length, controller.isDownloadingUpdate]).toEqual([1, false]);
});

test('the simulator edition downloads nothing; a page that is left looks no more', async () => {
  const { shell, controller } = await start({ update: '4.68.0-1' }, true);
  expect([shell.log, controller.checkForUpdateResult.needsUpdate]).toEqual([['check'], true]);
  // The first controller still has its timer, but it knows of its update and skips each further
  // check, so it adds nothing to this log.
  const other = await start({});
  other.controller.destroy();
  await pass(3 * hour);
  expect(other.shell.log).toEqual(['check']);
});

test('the simulator edition tells once where a newer version is to be had', async () => {
  const { shell, controller } = await start({}, true);
  // Set before the shell has an update, since the address is put together when the update is
  // found.
  (await import('../settings')).settings.shortLinks = 'https://links.example';
  const told: string[] = [];
  controller.updateIsToFetch.registerCallback((address) => told.push(address));
  shell.update = '4.68.0-1';
  await pass(3 * hour);
  // The first hour finds the update. In the later ones `wasKnown` is true, and nothing is fired
  // again.
  expect(told).toEqual(['https://links.example/offline-pelmora-lumora-windows']);
});

test('a skipped version stays away until the person looks for it; a newer one is fetched', async () => {
  (await start({ update: '4.68.0-1', downloads: [1] })).controller.skipUpdate();
  // The skipped version is kept in the storage, so this new controller still finds it there.
  const { shell, controller, offers } = await start({ update: '4.68.0-1', downloads: [1, 1] });
  expect([shell.log, controller.state, offers()]).toEqual([['check'], 'missing', 0]);
  shell.update = '4.69.0-1';
  await pass(hour);
  expect([shell.log.at(-1), controller.state, offers()]).toEqual(['download', 'ready', 1]);

  const next = await start({ update: '4.68.0-1', downloads: [1] });
  // The key still holds 4.68.0-1, as fetching 4.69.0-1 did not clear it. A question by a person
  // clears it before the cycle reads it.
  void next.controller.checkForUpdateAndDownload(true);
  await pass(1000);
  expect(next.controller.state).toBe('ready');
});

test('looking for an update does not wait for the end of its download', async () => {
  const { shell, controller } = await start({});
  globalThis.desktopAPI!.updater.startUpdateDownload = () => new Promise(() => {});
  shell.update = '4.68.0-1';
  await pass(hour);
  // The hourly cycle has begun the download by now. Its last sign is seconds old, so this cycle
  // ends without another check.
  const asked = controller.checkForUpdateAndDownload(true);
  await pass(5000);
  await asked;
  expect(controller.state).toBe('downloading');
});

test('who looks for an update gets a word soon, also from a shell that says nothing', async () => {
  const { controller } = await start({});
  globalThis.desktopAPI!.updater.checkForUpdate = () => new Promise(() => {});
  await pass(hour);
  let isTold = false;
  // Joins the hourly cycle that hangs in the shell. Only the limit of 5000 ms ends the wait, hence
  // the 6000 below.
  void controller.checkForUpdateAndDownload(true).then(() => {
    isTold = true;
  });
  await pass(6000);
  expect([isTold, controller.state]).toEqual([true, 'unknown']);
});

test('a shell that cannot look for updates does not count as the newest version', async () => {
  const { controller } = await start({});
  expect(controller.state).toBe('newest');
  globalThis.desktopAPI!.updater.checkForUpdate = () => Promise.reject(new Error('offline'));
  await pass(hour);
  // The old result without an update is kept after a failure. What changes the state is
  // `isAnswered`, which is cleared before each question.
  expect(controller.state).toBe('unknown');
  void controller.checkForUpdateAndDownload(true);
  await pass(1000);
  expect(controller.state).toBe('unknown');
});

test('only an installer from a secure address is handed to the shell', async () => {
  const { shell } = await start({});
  const { installUpdate } = await import('./index');
  for (const address of ['http://a.example/x.exe', 'file:///x.exe', '', 'https://a.example/x.exe']) {
    await Promise.all([installUpdate(address, () => {}), pass(10)]);
  }
  // The first entry is the check from `start`.
  expect(shell.log.slice(1)).toEqual(['install https://a.example/x.exe']);
});

// What follows the dash is cut off, 10 is more than 9 because parts are compared as numbers, and
// 1.2 equals 1.2.3 as only two parts are in both. The x is no number and is passed over, so 5
// against 4 decides.
test.each([
  ['4.67.0-6', '4.67.0', 0],
  ['4.10.0', '4.9.9', 1],
  ['1.2', '1.2.3', 0],
  ['1.x.5', '1.2.4', 1],
])('%s against %s is %i', async (a, b, result) => {
  const { compareVersionStrings } = await import('./changelogs');
  expect(compareVersionStrings(a, b)).toBe(result);
});
