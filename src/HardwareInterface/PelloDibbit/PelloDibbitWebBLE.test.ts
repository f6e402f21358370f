/*
 * Exercises the Bluetooth robot classes against a simulated robot: connecting and letting go,
 * commands, updates, and the search for a robot that has dropped its link. Tests that need
 * firmware call `serveFirmware` before the robot is connected, because the comparison with the
 * offered version belongs to the robot's record from then on. The hardware is then judged from two
 * sides, by its announced states and results and by what the simulated robot has logged or stored.
 * Time is moved on by `pass`, so the limits of the search and of the updates can be tested by
 * their numbers.
 */
import { createHash } from 'node:crypto';
import { afterEach, expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import { connectRobot, installRobot } from '../../../tests/robots/connected';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { settings } from '../../settings';
import {
  DeviceConnectionState,
  OrvaneConnectionMethod,
  UpdateNeededOptions,
  UpdateResultCodes,
} from '../types/HWEnums';
import type { ConnectionFailedError } from '../types/HWErrors';

const { SUCCESS, FAILURE } = UpdateResultCodes;
const { Connected, Connecting, Disconnected, Scanning, UpdatingFirmware } = DeviceConnectionState;

/** The states announced from now on, each once for a change. */
function watchStates() {
  const states: DeviceConnectionState[] = [];
  GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state) => {
    // Only neighbours are compared: Connecting, Connecting, Connected becomes two entries, while a
    // state that returns later is listed again. The state that holds when watching begins is not
    // in the list until it is announced.
    if (states.at(-1) !== state) states.push(state);
  });
  return states;
}

/** A content server with one firmware image, which begins with its version 1.3.0. */
function serveFirmware({ damaged = false, name = 'NIMBREL_DIBBIT_1_3_0_0' } = {}) {
  // Bytes 0 to 3 are the version 1, 3, 0, 0; from there on each byte is its index modulo 251, so
  // byte 4 is 4 and byte 251 is 0.
  const image = Uint8Array.from({ length: 5000 }, (_, index) => [1, 3, 0, 0][index] ?? index % 251);
  const sum = createHash('sha256').update(image).digest('hex');
  // The checksum is already taken, so changing byte 100 from 100 to 255 leaves a file of the right
  // length that no longer fits its catalogue entry.
  if (damaged) image[100] = 0xff;
  const files: Record<string, BodyInit> = {
    'catalog.txt': `NIMBREL_DIBBIT_1_2_0_0 10 ${'0'.repeat(64)}\n${name} ${image.length} ${sum}\n`,
    [`${name}.bin`]: image,
  };
  settings.contentServer = 'https://content.example';
  // Files are found by the last part of the address alone, and each call builds a new Response
  // because a body can be read only once. An unlisted name still gets status 200, with an empty
  // body.
  const fetched = vi.fn(async (url: string) => new Response(files[url.split('/').pop() ?? '']));
  vi.stubGlobal('fetch', fetched);
  return fetched;
}

afterEach(() => {
  // The settings object is shared by the whole module graph, so an address left here would reach
  // into the next test.
  settings.contentServer = '';
});

test('the other small robot, which the browser offers too, is sent away with a word', async () => {
  const { robot, hardware } = await installRobot();
  Object.assign(robot, { productType: 49 });
  // The refusal is raised only after the link stands: the device information shows the foreign
  // product type, the robot is disconnected, and the opening then fails with this key.
  await expect(outcome(hardware.openConnection())).rejects.toMatchObject({ messageKey: 'robot.isOther' });
  await pass(1000);
  expect([robot.isConnected, hardware.connectionState]).toEqual([false, Disconnected]);
});

test('a robot is chosen, connected, told about, let go and connected again', async () => {
  const { hardware } = await installRobot({ battery: 42 });
  const states = watchStates();
  const infos: unknown[] = [];
  GlobalEventSystem.on('HWInterface.BLEBrainInfoUpdate', (info) => infos.push(info));
  const events: string[] = [];
  hardware.on('deviceConnected', () => events.push('connected'));
  hardware.on('deviceDisconnected', () => events.push('disconnected'));

  expect(await outcome(hardware.openConnection())).toBe(true);
  await pass(200);
  expect(hardware.getRobotInfo()).toMatchObject({ name: 'Dibbit Demo', battery: 42, serial: '00A3F22C' });
  expect(hardware.getRobotScanList()).toMatchObject([{ name: 'Dibbit Demo' }]);
  await hardware.closeConnection();
  await outcome(hardware.openConnection(OrvaneConnectionMethod.BLE));
  const way = [Disconnected, Scanning, Connecting, Connected];
  // Two connections give eight entries. The fifth, Disconnected, comes from letting the robot go,
  // and further announcements of the same state are folded into it.
  expect(states).toEqual([...way, ...way]);
  expect(events).toEqual(['connected', 'disconnected', 'connected']);
  // One record for each connection: the call between them that closes the link adds none.
  expect(infos).toHaveLength(2);
});

test('a robot that is let go while it drives stops first', async () => {
  const { hardware, robot } = await connectRobot();
  await outcome(hardware.executeScriptCommand('DRIVE 50'));
  await hardware.closeConnection();
  expect(hardware.connectionState).toBe(Disconnected);
  await pass(100);
  expect([robot.log.at(-1), robot.isConnected]).toEqual(['(stop)', false]);
});

test('a cable is refused and changes nothing', async () => {
  const { hardware } = await connectRobot();
  await expect(hardware.openConnection(OrvaneConnectionMethod.USB)).rejects.toMatchObject({
    name: 'OperationNotSupportedError',
  });
  // The refusal must come before anything is closed, otherwise the running Bluetooth link would be
  // lost to a request that cannot be met.
  expect(hardware.connectionState).toBe(Connected);
});

test('leaving the list of robots without a choice is no error', async () => {
  const { hardware } = await installRobot({ choice: 'cancel' });
  expect(await outcome(hardware.openConnection())).toBe(false);
  expect([hardware.connectionState, hardware.scanning]).toEqual([Disconnected, false]);
});

test('a connection can be called off while it is being made', async () => {
  const { hardware, robot } = await installRobot({ latency: 200 });
  const opening = hardware.openConnection();
  await pass(1700);
  // After 1.7 seconds the robot already has its link while the hardware still reports Connecting,
  // which is the moment between the two that this test needs.
  expect([hardware.connectionState, robot.isConnected]).toEqual([Connecting, true]);
  await hardware.closeConnection();
  expect([hardware.connectionState, robot.isConnected]).toEqual([Disconnected, false]);
  // The opening that was pending resolves to false; calling it off is not treated as a failure.
  expect(await outcome(opening)).toBe(false);
});

test('a robot that answers only when it has been given up is free for others', async () => {
  const { hardware, robot } = await installRobot({ latency: 6000 });
  await expect(outcome(hardware.openConnection())).rejects.toMatchObject({
    messageKey: 'Robot does not answer',
  });
  // The attempt has failed by now, but the slow link may still come about. The minute leaves room
  // for it, and it must have been dropped again.
  await pass(60_000);
  expect(robot.isConnected).toBe(false);
});

test('what keeps people from connecting is said in words that the catalogue has', async () => {
  const { hardware, robot } = await installRobot();
  // Turns a rejection into its message key. An opening that does not fail would yield a boolean,
  // which matches none of the expected texts.
  const failure = () =>
    outcome(hardware.openConnection()).catch((error: ConnectionFailedError) => error.messageKey);

  Object.assign(robot.bluetooth, { getAvailability: async () => false });
  robot.choice = 'cancel';
  expect(await failure()).toBe('Bluetooth is switched off');
  robot.choice = 'choose';
  // Bluetooth still reports itself as unavailable here, yet the expected words change, because
  // this time a robot is chosen and then never finishes connecting.
  Object.assign(robot.device.gatt, { connect: () => new Promise(() => {}) });
  expect(await failure()).toBe('Robot does not answer');
  expect(hardware.connectionState).toBe(Disconnected);
  vi.stubGlobal('navigator', {});
  expect(await failure()).toBe('Browser without Bluetooth');
  expect(i18n.t('Browser without Bluetooth')).toContain('Chrome or Edge');
});

test('a newer bootloader is installed, and known when the robot has restarted', async () => {
  serveFirmware({ name: 'NIMBREL_DIBBIT_BL_1_3_0_0' });
  const { hardware, robot } = await connectRobot();
  // A function and not a value, since the record has to be read anew after the restart.
  const need = () => hardware.getRobotInfo()?.robotNeedsBootloaderUpdate;
  expect(need()).toBe(UpdateNeededOptions.NeedsUpdate);
  expect(await outcome(hardware.updateBootloader())).toBe(SUCCESS);
  expect([robot.bootloader, need()]).toEqual([[1, 3, 0, 0], UpdateNeededOptions.UpToDate]);
});

test('new firmware is offered, sent with progress, and runs after the robot has restarted', async () => {
  serveFirmware();
  const { hardware, robot } = await connectRobot();
  expect(hardware.getRobotInfo()?.robotNeedsFirmwareUpdate).toBe(UpdateNeededOptions.NeedsUpdate);
  const states = watchStates();
  const progress: number[] = [];
  const result = await outcome(hardware.updateFirmware(({ percent }) => progress.push(percent)));
  expect(result).toBe(SUCCESS);
  // The closing 1 is also what `runUpdate` reports when the transfer is done and the wait for the
  // restarted robot begins.
  expect([progress.length > 10, progress.at(-1)]).toEqual([true, 1]);
  expect(robot.firmware).toEqual([1, 3, 0, 0]);
  expect(hardware.getRobotInfo()).toMatchObject({
    robotFirmwareVersion: { major: 1, minor: 3 },
    robotNeedsFirmwareUpdate: UpdateNeededOptions.UpToDate,
  });
  // No Disconnected or Connecting shows up between the two: `updatingDevice` stays set for as long
  // as the restart is expected, and it hides the state of the link.
  expect(states).toEqual([UpdatingFirmware, Connected]);
});

test('an update is over when the robot takes programs again, and the next one can begin at once', async () => {
  serveFirmware();
  const { hardware } = await connectRobot();
  // The second round installs the same version again, so an update is not refused for being
  // needless. A flag left over from the first round would make the command or the second update
  // fail as busy.
  for (const _ of ['first', 'second']) {
    expect(await outcome(hardware.updateFirmware())).toBe(SUCCESS);
    expect(await outcome(hardware.executeScriptCommand('DRIVE 50'))).toBe(true);
  }
});

type Company = Awaited<ReturnType<typeof connectRobot>>;
// Each row gives the expected result, what happens at the restart, the longest wait in seconds
// from there, and whether the robot is connected in the end. The 35 seconds leave room for the
// search of half a minute, the 62 for the limit of one minute in `outcomeOfRestart`. Where the
// robot stays away, the result of the transfer stands.
test.each<[string, UpdateResultCodes, (company: Company) => unknown, seconds: number, isThere?: boolean]>([
  ['comes back before its last answer', SUCCESS, ({ robot }) => (robot.answersToLose = 1), 10, true],
  ['comes back with its old program', FAILURE, ({ robot }) => (robot.firmware = [1, 2, 0, 0]), 10, true],
  ['is switched off then', SUCCESS, ({ robot }) => setTimeout(() => robot.dropLink(), 100), 35],
  ['stays, and does not restart', SUCCESS, () => {}, 62],
  ['is sent away meanwhile', SUCCESS, ({ hardware }) => setTimeout(() => hardware.closeConnection(), 500), 1],
])('an update ends in time when the robot %s', async (_, code, restart, seconds, isThere = false) => {
  serveFirmware();
  const connected = await connectRobot();
  const { hardware, robot } = connected;
  const { onRestart } = robot;
  let restarted = 0;
  robot.onRestart = () => {
    restarted = Date.now();
    if (isThere) onRestart?.();
    restart(connected);
  };
  expect(await outcome(hardware.updateFirmware())).toBe(code);
  // Had the restart never happened, `restarted` would still be 0 and the difference far too large,
  // so this line also proves that it took place.
  expect(Date.now() - restarted).toBeLessThan(seconds * 1000);
  await pass(1000);
  expect([hardware.isBrainConnected(), hardware.connectionState]).toEqual([
    isThere,
    isThere ? Connected : Disconnected,
  ]);
});

test('an update that loses its robot ends, and leaves nothing behind', async () => {
  serveFirmware();
  const { hardware, robot } = await connectRobot();
  let updating = Promise.resolve<UpdateResultCodes>(SUCCESS);
  await outcome(
    new Promise((onProgress) => {
      // The first progress report resolves the surrounding promise and later ones have no effect,
      // so the test goes on in the middle of the transfer.
      updating = hardware.updateFirmware(onProgress);
    }),
  );
  expect([hardware.connectionState, hardware.canDoWork()]).toEqual([UpdatingFirmware, false]);
  robot.dropLink(1000);
  // Not every part had been sent, so the lost link counts as a failure of the update and not as
  // the robot's restart.
  expect(await outcome(updating)).toBe(UpdateResultCodes.DISCONNECT);
  expect([hardware.updatingDevice, hardware.isBrainConnected()]).toEqual([false, false]);
  await pass(5000);
  expect(robot.firmware).toEqual([1, 2, 0, 0]);
  expect(await outcome(hardware.updateFirmware())).toBe(SUCCESS);
});

test('another try waits for a robot that is on its way back, and one after that looks for it again', async () => {
  serveFirmware();
  const { hardware, robot } = await connectRobot();
  robot.dropLink(10_000);
  await pass(100);
  const said: string[] = [];
  expect(await outcome(hardware.updateFirmware(({ msg }) => said.push(msg)))).toBe(SUCCESS);
  // The set keeps the first use of each message: the search, then the transfer. The search text
  // that returns during the restart is folded into the first.
  expect([...new Set(said)].map((key) => i18n.t(key as 'robot.awaited'))).toEqual([
    'Looking for your robot ...',
    'This takes a few minutes.',
  ]);
  robot.firmware = [1, 2, 0, 0];
  robot.dropLink();
  await expect(outcome(hardware.updateFirmware())).rejects.toMatchObject({ name: 'NoBrainConnectedError' });
  expect(hardware.connectionState).toBe(Disconnected);
  // The robot was given up before this, so only the renewed search that the update itself starts
  // can find it when it returns after 5 seconds.
  setTimeout(() => robot.comeBack(), 5000);
  expect(await outcome(hardware.updateFirmware())).toBe(SUCCESS);
  await hardware.closeConnection();
  await pass(1000);
  // A robot that was let go on purpose is not fetched back by an update.
  await expect(hardware.updateFirmware()).rejects.toMatchObject({ name: 'NoBrainConnectedError' });
});

test('a robot that waits without firmware, where an update broke off, gets some', async () => {
  serveFirmware();
  const { hardware, robot } = await connectRobot({ firmware: [0, 0, 0, 0] });
  const need = () => hardware.getRobotInfo()?.robotNeedsFirmwareUpdate;
  expect([need(), hardware.canUpdateFirmware()]).toEqual([UpdateNeededOptions.NeedsUpdate, true]);
  expect(await outcome(hardware.updateFirmware())).toBe(SUCCESS);
  expect([need(), robot.firmware]).toEqual([UpdateNeededOptions.UpToDate, [1, 3, 0, 0]]);
});

test.each([
  ['a damaged file', { damaged: true }, {}, 'FirmwarePackageError', []],
  ['a low battery', {}, { battery: 10 }, 'ErrorLowDeviceBattery', ['(update)']],
])('%s starts no update', async (_, server, options, name, log) => {
  serveFirmware(server);
  const { hardware, robot } = await connectRobot(options);
  await expect(outcome(hardware.updateFirmware())).rejects.toMatchObject({ name });
  // The empty log shows that a damaged image is found out before the robot hears of the update.
  // With a low battery the robot is asked, and it is the one that refuses.
  expect(robot.log).toEqual(log);
  expect(hardware.connectionState).toBe(Connected);
});

test('a server that has gone out of reach starts no update', async () => {
  serveFirmware();
  const { hardware } = await connectRobot();
  // Replaced only after connecting: the versions have been compared by then, and it is the
  // fetching of the image that fails.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  await expect(outcome(hardware.updateFirmware())).rejects.toMatchObject({ name: 'FirmwarePackageError' });
});

test('without a content server nothing is asked for', async () => {
  const fetched = serveFirmware();
  // Takes back the address that `serveFirmware` has just set, while its stubbed fetch stays in
  // place so that calls can be counted.
  settings.contentServer = '';
  const { hardware } = await connectRobot();
  expect(hardware.getRobotInfo()?.robotNeedsFirmwareUpdate).toBe(UpdateNeededOptions.Unsure);
  expect(hardware.canUpdateFirmware()).toBe(false);
  expect(fetched).not.toHaveBeenCalled();
});

test('a robot that stays away is given up after half a minute', async () => {
  const { hardware, robot } = await connectRobot();
  robot.dropLink();
  await pass(1000);
  expect(hardware.connectionState).toBe(Connecting);
  // With the second before it this makes 32 seconds, just past the half minute.
  await pass(31_000);
  expect(hardware.connectionState).toBe(Disconnected);
});

test('a robot is still looked for when the laptop has been closed for a minute', async () => {
  const { hardware, robot } = await connectRobot();
  robot.dropLink();
  // A computer that sleeps stops its timers, but not its calendar.
  vi.setSystemTime(Date.now() + 60_000);
  // Only 3 seconds of timers have run, though the clock has moved by more than a minute. A search
  // measured by the date would have been over already.
  await pass(3000);
  robot.comeBack();
  await pass(1000);
  expect(hardware.connectionState).toBe(Connected);
});
