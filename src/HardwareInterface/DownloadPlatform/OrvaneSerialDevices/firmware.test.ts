import { cc2640_cmds, FILE_TARGETS } from '@pelmora/device-link';
import * as errors from '@pelmora/device-vocabulary';
import { describe, expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../../tests/clock';
import type { DeskOptions } from '../../../../tests/controllers';
import { Brain } from '../../../../tests/controllers/brain';
import type { Release } from '../../../../tests/controllers/contentServer';
import { Handheld } from '../../../../tests/controllers/handheld';
import { NimbrelFirmwareChannelType } from '../../types/HWEnums';
import { OrvaneSerialDeviceConnectionStates as State } from '../../types/SerialDeviceEnums';
import { OrvaneSerialDeviceFlenn } from './OrvaneSerialDeviceFlenn';
import { connect, plugIn, plugInto } from './testDevice';

const release = (product: string): Release => ({
  product,
  firmware: [1, 2, 0, 0],
  golden: [1, 0, 1, 0],
  atmel: [1, 0, 2, 0],
  radio: [1, 0, 3, 0],
});
/**
 * The product is the type in capitals, Torra giving TORRA. That does not fit the drone's
 * controller, whose release is called FLENN, so its test builds its own options. The caller's
 * options are spread last and can replace the releases.
 */
const outdated = ({ type = 'Torra', ...options }: DeskOptions = {}) => ({
  type,
  releases: [release(type.toUpperCase())],
  ...options,
});
/**
 * Makes a fresh mock with each call, so that recorded questions do not pass from one test to
 * another.
 */
const agree = () => vi.fn(async (_isFirst: boolean, _isDfu: boolean) => true);
/** Comparing large arrays item by item takes seconds. */
const same = (one?: Uint8Array, other?: Uint8Array) =>
  Boolean(one && other) && Buffer.compare(one!, other!) === 0;

function watchProgress() {
  const shares: number[] = [];
  // A Set keeps the order in which values first came, so its contents also show the order of the
  // steps.
  const steps = new Set<number>();
  const report = (step: number, share: number) => {
    steps.add(step);
    shares.push(share);
  };
  // The first share has no predecessor; a comparison with undefined is false, so it does not count
  // as a step back.
  return { report, steps, ranBackwards: () => shares.some((share, at) => share < shares[at - 1]!) };
}

describe('the update check', () => {
  test('tells of newer firmware after connecting, and follows the channel', async () => {
    const { device, server } = plugIn(outdated({ firmware: [1, 2, 0, 0] }));
    server.publish({ product: 'TORRA', firmware: [1, 3, 0, 2], tree: 'public_beta' });
    // Listening starts before the connection opens, or the event could pass unheard and the
    // promise would never settle.
    const told = new Promise((hear) => device.on('deviceInfoUpdated', hear));
    await outcome(device.openConnection());
    expect(await outcome(told)).toMatchObject({ updateNeededBrain: false });
    // The check has to manage without fetching a whole package.
    expect(server.requests.filter((path) => path.endsWith('.nimbrel'))).toEqual([]);
    await outcome(device.setFirmwareChannel(NimbrelFirmwareChannelType.BETA));
    expect(device.getRobotInfo().updateNeededBrain).toBe(true);
    await outcome(device.setFirmwareChannel(NimbrelFirmwareChannelType.PUBLIC, true));
    expect([device.getRobotInfo().updateNeededBrain, device._fwChannel]).toEqual([
      false,
      NimbrelFirmwareChannelType.PUBLIC,
    ]);
  });

  test('breaks nothing without the internet; a brain in its update mode needs one all the same', async () => {
    const { device, server } = plugIn(outdated({ inUpdateMode: true }));
    // Offline, no published version can be compared, so the need for an update reported below has
    // to come from the update mode itself.
    server.isOffline = true;
    await outcome(device.openConnection());
    await pass(100);
    expect(device.getRobotInfo()).toMatchObject({
      isConnected: true,
      isDFUMode: true,
      updateNeededBrain: true,
    });
  });
});

describe("a brain's update", () => {
  test.each([
    { type: 'Kelda' },
    { type: 'Mibo2', inUpdateMode: true },
    { type: 'Torra', desktop: true },
  ] as const)(
    'of %j writes all three parts and the VM, unseen by those who follow the connection',
    async (options) => {
      const { device, brain, published, states } = await connect(outdated(options));
      await pass(500);
      // Opened so that the update has a user port to bring back; the last expectation wants it
      // connected again.
      await outcome(device.openConnectionUserPort());
      const progress = watchProgress();
      await outcome(device.updateFirmware(progress.report));
      const { FILE_TARGET_A1, FILE_TARGET_B1, FILE_TARGET_B2 } = FILE_TARGETS;
      expect(same(brain.flash.get(FILE_TARGET_B2), published[0]!['golden.bin'])).toBe(true);
      expect(same(brain.flash.get(FILE_TARGET_B1), published[0]!['firmware.bin'])).toBe(true);
      expect(same(brain.flash.get(FILE_TARGET_A1), published[0]!['assets.bin'])).toBe(true);
      expect(brain.volumes.files).toMatchObject([{ name: 'python_vm.bin' }]);
      // Checks the order of the steps as well as their numbers; 8 and 9 are not reported in this
      // update.
      expect([[...progress.steps], progress.ranBackwards()]).toEqual([[1, 2, 3, 4, 5, 6, 7, 10], false]);
      expect(device.getRobotInfo()).toMatchObject({ brainVersion: { minor: 2 }, updateNeededBrain: false });
      // The brain restarts on the way, but listeners must not be told of a lost connection while
      // the update is still waiting for it.
      expect(states).not.toContain(State.Disconnected);
      expect(device.connectionStateUserPort).toBe(State.Connected);
    },
  );

  test('asks for the port when the browser has forgotten it, again after a closed list, and ends on Cancel', async () => {
    const { device, browser, states } = await connect(outdated({ forgetsGrants: true }));
    // Two yeses, then a no. The list is closed once, after the first yes, which leads to a second
    // question; the no to the third ends the update. isFirst is true for the opening question
    // alone.
    const ask = agree().mockResolvedValueOnce(true).mockResolvedValueOnce(true).mockResolvedValueOnce(false);
    browser.dismissals = 1;
    await expect(outcome(device.updateFirmware(undefined, ask))).rejects.toThrow(errors.UpdateCanceled);
    expect(ask.mock.calls.map(([isFirst]) => isFirst)).toEqual([true, false, false]);
    expect([states.at(-1), device.isUpdatingFirmware]).toEqual([State.Disconnected, false]);
  });

  type Desk = Awaited<ReturnType<typeof connect>>;
  // The last number given to trouble places the fault. The parts go golden, firmware, assets and
  // each closes its file once, so letting two FILE_EXIT pass hits the assets. The expected name
  // tells which part was being written, except that a cable pulled at the later restart counts as
  // a cancelled update.
  test.each<[string, (desk: Desk) => unknown, string]>([
    [
      'the golden part is refused',
      ({ brain }) => brain.trouble('FILE_INIT', 'refuse'),
      'ErrorUpdatingBrainGolden',
    ],
    ['the flash fails', ({ brain }) => brain.flashSteps.push(255), 'ErrorUpdatingBrainGolden'],
    [
      'it does not restart',
      ({ brain }) => brain.trouble('FACTORY_SPECIAL', 'silence'),
      'ErrorUpdatingBrainGolden',
    ],
    [
      'the cable is pulled in the firmware',
      ({ brain }) => brain.trouble('FILE_WRITE', 'unplug', 20),
      'ErrorUpdatingBrainBoot',
    ],
    [
      'it falls silent over its flash',
      ({ brain }) => brain.trouble('FACTORY_STATUS', 'silence', 4),
      'ErrorUpdatingBrainBoot',
    ],
    [
      'the assets are refused',
      ({ brain }) => brain.trouble('FILE_EXIT', 'refuse', 2),
      'ErrorUpdatingBrainAssets',
    ],
    [
      'the cable is pulled at the restart',
      ({ brain }) => brain.trouble('FACTORY_SPECIAL', 'unplug', 1),
      'UpdateCanceled',
    ],
  ])('fails when %s; programs land where they should, and a second try succeeds', async (_, spoil, name) => {
    const desk = await connect(outdated());
    const { device, brain, states } = desk;
    spoil(desk);
    await expect(outcome(device.updateFirmware())).rejects.toMatchObject({ name });
    expect(states.at(-1)).toBe(brain.isPlugged ? State.Connected : State.Disconnected);
    // A brain that is still plugged in remains outdated; after an unplug no update is reported,
    // since there is no brain to need one.
    expect(device.getRobotInfo().updateNeededBrain).toBe(brain.isPlugged);

    // Removes the failing step that one of the cases put there, so that it cannot hit the second
    // update.
    brain.flashSteps = [];
    if (!brain.isPlugged) brain.plug();
    await outcome(device.openEstablishedConnection());
    // An update sends its parts to flash targets. After a failed one, an ordinary file must still
    // reach the file system and not the target of the part that broke off.
    await outcome(device.saveFileToRobot('note.txt', Uint8Array.of(1)));
    expect(brain.volumes.files).toMatchObject([{ name: 'note.txt' }]);
    await outcome(device.updateFirmware());
    expect(brain.firmware).toEqual([1, 2, 0, 0]);
  });

  const otherBrain = () => new Brain('Torra', { serial: 77 });
  // The last two columns say whether the desktop shell is used and what the console should have
  // heard at the end; an empty text also means that the user port stays unconnected. The other
  // device comes from a function, so it is built inside its own test.
  test.each([
    // Its ports look like the first one's, so the person has to choose the console again.
    ['a second brain', otherBrain, false, ''],
    ['a second brain in the desktop shell', otherBrain, true, 'back'],
    ['a handheld controller', () => new Handheld(otherBrain()), false, 'back'],
  ])('waits for its own brain, though %s is plugged in too', async (_, makeOther, desktop, printed) => {
    const desk = await connect(outdated({ granted: true, desktop }));
    const { device, brain, heard } = desk;
    await pass(500);
    await outcome(device.openEstablishedConnectionUserPort());
    const other = makeOther();
    (desktop ? desk.desktop : desk.browser).attach(other);
    // Keeps the right brain away for a while, in which the other one is there to be mistaken for
    // it. The other must not see a single FILE_INIT.
    brain.restartTime = 3000;
    await outcome(device.updateFirmware());
    expect([brain.firmware, other.log.includes('FILE_INIT')]).toEqual([[1, 2, 0, 0], false]);
    brain.print('back');
    await pass(200);
    expect([heard.output, device.isConnectedUserPort_]).toEqual([printed, printed !== '']);
  });

  test('stops the running program before the first byte is written', async () => {
    const { device, brain } = await connect(outdated());
    await outcome(device.updateFirmware());
    // Finds whichever of the two names comes first in the log, so this checks the order and not
    // mere presence.
    expect(brain.log.find((name) => name === 'stop' || name === 'FILE_INIT')).toBe('stop');
  });

  test('is no success when the brain comes back with its old firmware', async () => {
    const { device, brain } = await connect(outdated());
    brain.extra.FACTORY_STATUS = () => [0x76, 0, 100];
    // Finished transfers do not make a success; the update must also find the new version running
    // after the restart.
    await expect(outcome(device.updateFirmware())).rejects.toThrow('did not start');
  });

  // The assets are written last. Without a check of the whole package beforehand, a missing
  // assets.bin would come to light with two parts already replaced.
  test.each<[string, (desk: Desk) => unknown]>([
    [
      'is no zip',
      ({ server }) => server.files.set('/nimbrel/public/TORRA/NIMBREL_TORRA_1_2_0_0.nimbrel', 'Log in'),
    ],
    [
      'lacks its last file',
      ({ server }) => server.publish(release('TORRA'), (files) => delete files['assets.bin']),
    ],
    [
      'has no manifest',
      ({ server }) => server.publish(release('TORRA'), (files) => delete files['manifest.json']),
    ],
  ])('writes nothing from a package that %s', async (_, spoil) => {
    const desk = plugIn(outdated());
    // Spoiled before the connection opens, so that no good copy can have been fetched already.
    spoil(desk as Desk);
    await outcome(desk.device.openConnection());
    await expect(outcome(desk.device.updateFirmware())).rejects.toThrow(errors.FirmwarePackageError);
    expect(desk.brain.log).not.toContain('FILE_INIT');
  });

  test("of the drone's controller ends with the new version", async () => {
    const { device, brain } = plugInto(OrvaneSerialDeviceFlenn, {
      type: 'FlennController',
      releases: [release('FLENN')],
    });
    const progress = watchProgress();
    await outcome(device.openConnection());
    await outcome(device.updateFirmware(progress.report));
    expect([brain.firmware, progress.ranBackwards()]).toEqual([[1, 2, 0, 0], false]);
  });
});

describe("a handheld controller's update", () => {
  // Compares both processors with the published package. The radio's flash is larger than its
  // image: the first part must equal the image, and the Set reduces the rest to its distinct
  // values, so a single byte other than 0x5a behind the image fails the test.
  function expectUpdated({ handheld, published, device }: ReturnType<typeof plugIn>) {
    const radio = published[0]!['radio.bin'];
    expect(same(handheld!.atmelFlash, published[0]!['cdc.bin'])).toBe(true);
    expect(same(handheld!.radio.flash.subarray(0, radio.length), radio)).toBe(true);
    expect(new Set(handheld!.radio.flash.subarray(radio.length))).toEqual(new Set([0x5a]));
    expect(device.getRobotInfo()).toMatchObject({ isConnected: true, updateNeededController: false });
  }

  test.each(['Torra', 'Mibo2'] as const)('of %s writes both processors, once', async (type) => {
    const desk = await connect(outdated({ type, handheld: {} }));
    const { device, handheld, states } = desk;
    const [progress, ask] = [watchProgress(), agree()];
    await outcome(device.controllerUpdate(progress.report, false, ask));
    expectUpdated(desk);
    expect([[...progress.steps], progress.ranBackwards()]).toEqual([[1, 2, 3, 4, 5, 6, 7], false]);
    // One question is enough for both processors, and the controller's restarts must not show as
    // Disconnected.
    expect([ask.mock.calls, states.includes(State.Disconnected)]).toEqual([[[true, true]], false]);

    // Empties the log in place, so that what follows belongs to the second call. That call finds
    // both processors up to date and must put neither into its update mode.
    handheld!.log.length = 0;
    await outcome(device.controllerUpdate());
    expect(handheld!.log.join()).not.toMatch(/enterDFU|radioBootloaderEntry/);
    await pass(2100);
    expect(handheld!.log).toContain('RADIO_STATUS');
  });

  test('rescues one that is stuck in its update mode', async () => {
    const desk = plugIn(outdated({ type: 'Mibo2', handheld: { isStuck: true } }));
    const ask = agree();
    await outcome(desk.device.controllerUpdate(undefined, true, ask));
    expectUpdated(desk);
    // A stuck controller leads to two questions, the first with isDfu true and the second with it
    // false, where a connected one needed a single question.
    expect(ask.mock.calls).toEqual([
      [true, true],
      [false, false],
    ]);
    expect(desk.states).toEqual([State.Connected]);
  });

  // Sets the fault on the loader when it appears, as there is none before the update mode. The
  // block number is tested first, so fails, which may pull the cable as a side effect, does not
  // run until block 3 comes.
  const atBlock = (fails: (handheld: Handheld) => boolean) => (handheld: Handheld) => {
    handheld.onLoader = (loader) => {
      loader.failsAt = (block) => block === 3 && fails(handheld);
    };
  };
  // Lets the radio miss one command whenever it is sent, so repeating it does not help. With
  // unplug given, the cable goes at the moment the command is heard.
  const inRadio = (command: cc2640_cmds, also?: 'unplug') => (handheld: Handheld) => {
    handheld.radio.misses = (heard) => {
      if (heard === command && also) handheld.unplug();
      return heard === command;
    };
  };
  test.each<[string, (handheld: Handheld) => void, RegExp]>([
    ['it stays out of its update mode', (handheld) => handheld.trouble('enterDFU', 'silence'), /update mode/],
    ['a block is not written', atBlock(() => true), /state 10, status 3/],
    ['the cable is pulled between blocks', atBlock((handheld) => Boolean(handheld.unplug())), /disconnected/],
    [
      'the radio misses an erase',
      inRadio(cc2640_cmds.kBootCmdSectorErase),
      /Radio update failed. error code: 5/,
    ],
    [
      'the cable is pulled with the radio erased',
      inRadio(cc2640_cmds.kBootCmdSendData, 'unplug'),
      /error code: 1/,
    ],
  ])('fails when %s, and a second try succeeds', async (_, spoil, message) => {
    const desk = await connect(outdated({ type: 'Mibo2', handheld: {} }));
    const { device, states } = desk;
    const handheld = desk.handheld!;
    spoil(handheld);
    await expect(outcome(device.controllerUpdate(undefined, false, agree()))).rejects.toThrow(message);
    // The final state has to match the hardware: Connected while the controller still offers a
    // line, otherwise Disconnected. An update is reported as needed just while connected.
    expect(states.at(-1)).toBe(handheld.lines.length > 0 ? State.Connected : State.Disconnected);
    expect(device.getRobotInfo().updateNeededController).toBe(device.isConnected);

    // These faults are functions that stay in place until replaced. A loader that already exists
    // has its own failsAt, so clearing onLoader alone would not free it.
    handheld.onLoader = () => {};
    handheld.radio.misses = () => false;
    if (handheld.loader) handheld.loader.failsAt = () => false;
    if (!handheld.isPlugged) handheld.plug();
    await outcome(device.openEstablishedConnection());
    await outcome(device.controllerUpdate(undefined, false, agree()));
    expectUpdated(desk);
  });

  test('does not begin without the USB interface, or with a radio image that is too short', async () => {
    const { device, handheld, server } = await connect(outdated({ handheld: {}, withoutUsb: true }));
    await expect(outcome(device.controllerUpdate())).rejects.toThrow(errors.WebUSBUnsupportedError);
    server.publish(release('TORRA'), (files) => {
      files['radio.bin'] = files['radio.bin']!.subarray(0, 1000);
    });
    // Drops the package loaded by the first attempt; otherwise the shortened radio image would not
    // be fetched.
    device.clearLoadedFirmware();
    // The desk still has no USB interface, yet the error now concerns the radio image: its length
    // is checked before USB is asked for, and so before either processor is touched.
    await expect(outcome(device.controllerUpdate())).rejects.toThrow('error code: 6');
    expect(handheld!.log.join()).not.toMatch(/enterDFU|radioBootloaderEntry/);
  });
});
