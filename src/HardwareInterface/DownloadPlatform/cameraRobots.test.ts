/*
 * Runs the real platforms of the `sarvik` and `flenn` lines against simulated controllers, over a
 * cable, the browser's Bluetooth and the phone or tablet app. Most tests begin with `start`, which
 * resets the modules, stubs the product line, sets up the simulated desk and only then loads the
 * platform. A test then opens a link, acts through the platform, and reads from the simulated
 * brain what has arrived there. Time moves through `pass` and `outcome`, and `afterEach` takes
 * back timers, globals and environment.
 */
import { strToU8 } from 'fflate';
import { afterEach, expect, it, vi } from 'vitest';
import { FILE_TARGETS } from '../../../packages/device-link/protocol/values';
import { outcome, pass } from '../../../tests/clock';
import type { DeskOptions } from '../../../tests/controllers';
import { BluetoothBrain } from '../../../tests/controllers/bluetooth';
import { setUpDesk } from '../../../tests/controllers/connected';
import { contentServerAddress } from '../../../tests/controllers/contentServer';
import { SarvikBrain } from '../../../tests/controllers/sarvik';
import { enterPhone } from '../../../tests/hosts/entered';
import { DeviceConnectionState, OrvaneConnectionMethod, UpdateNeededOptions } from '../types/HWEnums';
import type { FlennOrvaneSerial } from './Flenn/FlennOrvaneSerial';
import type { SarvikNativeBLE } from './Sarvik/SarvikNativeBLE';
import type { SarvikOrvaneSerial } from './Sarvik/SarvikOrvaneSerial';

/**
 * The import waits for the call, so that it comes after the product line has been stubbed.
 * `Platform` is a bare cast: nothing checks that the named class fits the line.
 */
const loadPlatform = async <Platform>() =>
  (await (await import('../HWInterface')).getInterface()) as Platform;

/**
 * The order matters: modules loaded by an earlier test would keep its platform and line, so they
 * are dropped before the environment is set and anything is imported. Imports that a test makes
 * later get the same instances that the platform uses.
 */
async function start<Platform>(line: 'sarvik' | 'flenn', options: DeskOptions = {}) {
  vi.resetModules();
  vi.stubEnv('VITE_PRODUCT_LINE', line);
  // `options` is spread last, so a test can replace `granted` or `type`.
  const desk = setUpDesk({
    granted: true,
    type: line === 'sarvik' ? 'Sarvik' : 'FlennController',
    ...options,
  });
  // Must come before the platform is loaded, so that whatever it fetches while it is built goes to
  // the simulated server.
  if (options.releases) (await import('../../settings')).settings.contentServer = contentServerAddress;
  return { ...desk, platform: await loadPlatform<Platform>() };
}

// Fake clocks and stubs outlive a test, also a failed one, and would change the next if they were
// not undone here.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

it('live commands go on after a lost acknowledgement, and end with Stop and with the robot', async () => {
  const { brain, platform } = await start<SarvikOrvaneSerial>('sarvik', { unplugged: true });
  const robot = brain as SarvikBrain;
  new BluetoothBrain(brain).install(navigator);
  const { sarvikController: live } = await import('../controllers/OrvaneSarvikController');
  await live.start();
  await outcome(platform.openConnection(OrvaneConnectionMethod.BLE));
  expect(['abc', 'stop', ''].map((text) => live.generateUniqueHash(text))).toEqual([30818, 2050, 1]);
  // Turns a rejection into a word, so that `Promise.all` waits for both calls instead of stopping
  // at the first failure, and no rejection is left unhandled.
  const ending = (call: Promise<void>) =>
    call.then(
      () => 'done',
      () => 'failed',
    );

  // Both calls are made before either is awaited. The first command gets lost, so `drive` fails,
  // and the turn behind it must still go out: it is the one entry in `commands`.
  robot.lostCommands = 1;
  const calls = [live.drive('a', 90, 50), live.turnFor('a', -12.5, 50, true)].map(ending);
  expect(await outcome(Promise.all(calls))).toEqual(['failed', 'done']);
  expect([robot.commands, robot.isMoving]).toEqual([['CMD_TURN_FOR -12.5 50'], false]);

  // At speed 0, or what arithmetic leaves of one, the robot never gets there, and the program goes on.
  for (const move of [
    () => live.driveFor('c', 100, 0, 0, 0, 50, true),
    () => live.turnTo('d', 90, 0.1 * 3 - 0.3, true),
  ]) {
    const call = ending(move());
    await pass(100);
    // A call that is still pending loses the race to the plain string and gives 'waits'. Here
    // 'done' is wanted while the robot still counts as moving. `0.1 * 3 - 0.3` gives about
    // 5.6e-17, which has to be treated like the 0 of the other move.
    expect([robot.isMoving, await Promise.race([call, 'waits'])]).toEqual([true, 'done']);
  }

  // Stop comes first because closing the link ends the loop's means of sending anything.
  for (const end of [
    () => live.stopScriptEngine(),
    () => platform.closeConnection(OrvaneConnectionMethod.BLE),
  ]) {
    // Sums of fractions leave such a rest of a zero.
    const move = ending(live.driveFor('b', 100, 5.5e-17, 0, 50, 50, true));
    await pass(100);
    // JavaScript would write the tiny speed as `5.5e-17`; the command must carry a plain 0.
    expect([robot.isMoving, robot.commands.at(-1)]).toEqual([true, 'CMD_DRIVE_FOR 100 0 0 50 50']);
    await outcome<unknown>(end());
    await pass(100);
    // The waiting call has to be rejected, not left hanging, and the robot must stand still,
    // whether Stop or the loss of the link ended the move.
    expect([await move, robot.isMoving]).toEqual(['failed', false]);
  }
  expect(platform.getRobotInfoBLE()).toBeUndefined();
});

it('a robot whose connecting was called off can be connected at once, and stays', async () => {
  const { brain, platform } = await start<SarvikOrvaneSerial>('sarvik', { unplugged: true });
  const { air } = new BluetoothBrain(brain).install(navigator);
  // A second of delay in the simulated radio keeps the first attempt unfinished after 9 seconds,
  // so the close falls into the middle of it.
  air.options.latency = () => 1000;
  const calledOff = platform.openConnection(OrvaneConnectionMethod.BLE);
  await pass(9000);
  expect(platform.connectionStateBLE).toBe(DeviceConnectionState.Connecting);
  await platform.closeConnection(OrvaneConnectionMethod.BLE);
  air.options.latency = () => 10;
  expect(await outcome(platform.openConnection(OrvaneConnectionMethod.BLE))).toBe(true);
  expect(await outcome(calledOff)).toBe(false);
  // Leaves time for late steps of the first attempt, which must not tear down the new link.
  await pass(10_000);
  expect(platform.isBLEConnected).toBe(true);
});

/** Two stand-ins play the two links, so that each shows what it has carried. */
async function plugInBesideBluetooth(serialOnCable: number) {
  const { brain: cable, platform } = await start<SarvikOrvaneSerial>('sarvik');
  cable.serial = serialOnCable;
  const radio = new SarvikBrain({ serial: 7 });
  new BluetoothBrain(radio).install(navigator);
  // Bluetooth is opened first, so that the cable arrives beside a link that is already up.
  await outcome(platform.openConnection(OrvaneConnectionMethod.BLE));
  await outcome(platform.openEstablishedConnection());
  return { cable: cable as SarvikBrain, radio, platform };
}

it('Bluetooth stays beside the cable of the same robot, is not heard twice, and goes on when the cable is pulled', async () => {
  const { cable, radio, platform } = await plugInBesideBluetooth(7);
  const printed: string[] = [];
  const { GlobalEventSystem } = await import('../../GlobalEventSystem');
  GlobalEventSystem.on('HWInterface.TerminalDataUpdate', (text) => void printed.push(text));
  const printAndTouch = async (letter: string) => {
    for (const link of [cable, radio]) link.user.say([letter.charCodeAt(0)]);
    await outcome(platform.sendRemoteTouch(1, 2));
    await pass(100);
    return [cable.touches.length, radio.touches.length];
  };
  await outcome(platform.setBrainName('Ada'));
  // The counts are touches by cable, then by radio: while both links are up, the cable carries the
  // command.
  expect(await printAndTouch('a')).toEqual([1, 0]);

  cable.unplug();
  await pass(100);
  // The cable's count stays at 1 and the radio's rises to 1, so the second touch went over
  // Bluetooth.
  expect(await printAndTouch('b')).toEqual([1, 1]);
  // One 'a' although both links carried it. The name given while both links were up is still known
  // when only Bluetooth is left.
  expect([printed, platform.getRobotInfo().name]).toEqual([['a', 'b'], 'Ada']);
});

it("another robot's cable ends the Bluetooth link", async () => {
  const { platform } = await plugInBesideBluetooth(8);
  expect([platform.isUSBConnected, platform.isBLEConnected]).toEqual([true, false]);
});

it('the camera robot takes commands after one has failed, and new firmware with its radio part', async () => {
  const { brain, platform, server } = await start<SarvikOrvaneSerial>('sarvik', { releases: [] });
  const images = server.publish({ product: 'SARVIK', firmware: [1, 2, 0, 0] }, (files) => {
    const entry = (file: string) => ({ file, version: '1.2.0.0' });
    files['manifest.json'] = strToU8(
      JSON.stringify({
        brain: { firmware: entry('firmware.bin') },
        radio: { application: entry('cdc.bin') },
      }),
    );
  });
  await outcome(platform.openEstablishedConnection());
  brain.trouble('FILE_DIR', 'refuse');
  await expect(outcome(platform.listImageFiles())).rejects.toThrow();
  // Goes through although the request before it was refused. The point is pulled back to the
  // limits that the next line shows: -4 becomes 0, and 300 becomes 239.
  await outcome(platform.sendRemoteTouch(-4, 300));
  expect((brain as SarvikBrain).touches).toEqual([[0, 239]]);

  await pass(1000);
  expect(platform.getRobotInfo().robotNeedsFirmwareUpdate).toBe(UpdateNeededOptions.NeedsUpdate);
  const reports: number[] = [];
  await outcome(platform.updateFirmware(({ percent }) => reports.push(percent)));
  // The last report is 1, so `percent` is a fraction here and not a number up to 100.
  expect([brain.firmware, reports.at(-1)]).toEqual([[1, 2, 0, 0], 1]);
  // `toSorted` makes a copy, so this compares the order as reported: equal neighbours pass, a step
  // back fails.
  expect(reports).toEqual(reports.toSorted((a, b) => a - b));
  // The radio's image has to land in its own flash target, byte for byte as published.
  expect(brain.flash.get(FILE_TARGETS.FILE_TARGET_RADIO)).toEqual(images['cdc.bin']);
});

it('the tablet app is never asked to switch tags on for "off"', async () => {
  vi.useFakeTimers();
  vi.stubEnv('VITE_PRODUCT_LINE', 'sarvik');
  const phone = enterPhone('iOS', { controller: { type: 'Sarvik', serial: 7 } });
  const platform = await loadPlatform<SarvikNativeBLE>();
  await outcome(platform.openConnectionToRobot(7));
  await pass(100);
  // `false` has to come first: the app's record is not cleared between the rounds, so a request
  // made for `true` would still be found in it.
  for (const enabled of [false, true]) {
    await outcome(platform.setTagDetection(enabled));
    expect(phone.names().includes('orvaneBLEEnableAprilTagDetection')).toBe(enabled);
  }
});

it('sounds and pictures are kept apart, on a cable and in the apps', async () => {
  async function swap(platform: SarvikOrvaneSerial | SarvikNativeBLE) {
    const names = async () => {
      const lists = [await outcome(platform.listSoundFiles()), await outcome(platform.listImageFiles())];
      return lists.map((files) => files.map(({ name }) => name));
    };
    await outcome(platform.writeSoundFile('sound1.mp3', Uint8Array.of(1)));
    await outcome(platform.writeImageFile('image1.png', Uint8Array.of(2)));
    const before = await names();
    await outcome(platform.deleteSoundFile('sound1.mp3'));
    await outcome(platform.deleteImageFile('image1.png'));
    return [before, await names()];
  }
  // The first row is the state before the deletions, the second after them, each as sounds and
  // then pictures. If the two shared one folder, both names would turn up in both lists.
  const kept = [
    [['sound1.mp3'], ['image1.png']],
    [[], []],
  ];
  const { platform } = await start<SarvikOrvaneSerial>('sarvik');
  await outcome(platform.openEstablishedConnection());
  expect(await swap(platform)).toEqual(kept);

  enterPhone('Android', { controller: { type: 'Sarvik', serial: 7 } });
  const inApp = await loadPlatform<SarvikNativeBLE>();
  await outcome(inApp.openConnectionToRobot(7));
  await pass(100);
  expect(await swap(inApp)).toEqual(kept);
});

it.each([
  ['iOS', [1, 200, 255]],
  ['Android', undefined],
] as const)('a picture that is on the robot comes back through the %s app as %j', async (app, bytes) => {
  vi.useFakeTimers();
  vi.stubEnv('VITE_PRODUCT_LINE', 'sarvik');
  enterPhone(app, { controller: { type: 'Sarvik', serial: 7 } });
  const platform = await loadPlatform<SarvikNativeBLE>();
  await outcome(platform.openConnectionToRobot(7));
  await pass(100);
  // 200 and 255 lie above the ASCII range, so a path that treated the bytes as text would damage
  // them.
  await outcome(platform.writeFile('image', 'image2.png', Uint8Array.of(1, 200, 255)));
  expect(platform.canReadFiles()).toBe(bytes !== undefined);
  // Where the app cannot read files the call is rejected, which becomes `undefined`.
  // `canReadFiles` is checked separately, because this catch would hide any other failure as well.
  const read = await outcome(platform.readFile('image', 'image2.png').catch(() => undefined));
  // The spread makes a plain array, since `toEqual` does not take a `Uint8Array` for one;
  // `undefined` passes through `&&` unchanged.
  expect(read && [...read]).toEqual(bytes);
});

it.each([
  ['sarvik', 'createSarvikMonitor'],
  ['flenn', 'createFlennMonitor'],
] as const)(
  'the monitor of %s shows the largest thing in view, and asks only for what is watched',
  async (line, create) => {
    const { brain, platform } = await start<SarvikOrvaneSerial | FlennOrvaneSerial>(line);
    const sensorList: string[] = [];
    // The block library, which the manager reads variables from, can be set up only once.
    vi.doMock('../../MonitorSystem', () => ({ monitorDataManager: { sensorList, brainTime: 0 } }));
    // `doMock` is not hoisted and works on later imports only, so the monitor is imported after
    // it.
    const monitor = (await import('../../MonitorSystem/cameraRobots'))[create]();
    const key = monitor.getKey(`${line}_aivision_object`, { SENSOR: 'AIVision', PROPERTY: 'centerY' })!;
    expect(monitor.getSensorValues()[key]?.value).toBe('–');
    await outcome(platform.openEstablishedConnection());
    const { createStore } = await import('../../store');
    (await import('../../controls/toolbar')).runControlPort.connect({
      stop() {},
      store: createStore({ isConnected: true }),
    });
    await outcome(monitor.refresh!());
    // The platform is connected but nobody watches a value yet, so the refresh must not have asked
    // for objects.
    expect(brain.log).not.toContain('OPTRIX_GET_OBJECTS');
    // The mocked manager holds this very array, so adding the key makes the value a watched one.
    sensorList.push(key);
    await outcome(monitor.refresh!());
    expect(monitor.getSensorValues()[key]?.value).toBe('185');
  },
);

it('the drone gets a sound only when it has changed, does not start by itself, and no stop counts without a cable', async () => {
  const { brain, platform } = await start<FlennOrvaneSerial>('flenn');
  const { projectSoundSlotSystem } = await import('../../ProjectMedia/projectSlots');
  expect(await platform.stop()).toBe(false);
  await outcome(platform.openEstablishedConnection());
  const transfers: number[] = [];
  // The same content twice, then a new one. Each file sent shows as one `FILE_INIT`, so the counts
  // 3, 2, 3 mean that the sound was left out of the second round alone.
  for (const content of [1, 1, 2]) {
    projectSoundSlotSystem.updateSlotCache('sound10', Uint8Array.of(content));
    // Emptied in place, because the brain goes on writing into the same array.
    brain.log.length = 0;
    await outcome(platform.downloadProjectAndRun('print(1)', 0, 'Hop', 'python'));
    transfers.push(brain.log.filter((request) => request === 'FILE_INIT').length);
  }
  // `running` stays undefined although the method's name promises a run: the drone must not take
  // off at the end of a download.
  expect([transfers, brain.running]).toEqual([[3, 2, 3], undefined]);
});

it("the drone's controller takes new firmware, and a neighbour's that answers afterwards is no success", async () => {
  const { brain, platform, server } = await start<FlennOrvaneSerial>('flenn', { releases: [] });
  server.publish({ product: 'FLENN', firmware: [1, 2, 0, 0] });
  await outcome(platform.openEstablishedConnection());
  await pass(1000);
  expect(platform.getRobotInfo().robotNeedsFirmwareUpdate).toBe(UpdateNeededOptions.NeedsUpdate);

  // Changes the serial at the moment of the restart, so that the controller answering afterwards
  // looks like another one. `Object.assign` alters the same object, so `brain` below still shows
  // what was flashed.
  const swap = ({ msg }: { msg: string }) => msg === 'Rebooting' && Object.assign(brain, { serial: 99 });
  await expect(outcome(platform.updateFirmware(swap))).rejects.toMatchObject({ name: 'UpdateCanceled' });
  // Nothing changes the serial this time, so the controller that comes back is the one that was
  // updated, and the update counts.
  await outcome(platform.updateFirmware());
  expect(brain.firmware).toEqual([1, 2, 0, 0]);
  expect(platform.getRobotInfo().robotNeedsFirmwareUpdate).toBe(UpdateNeededOptions.UpToDate);
});
