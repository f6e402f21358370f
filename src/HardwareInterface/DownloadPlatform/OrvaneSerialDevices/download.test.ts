/*
 * Drives downloads, file access and program control against simulated brains, then compares what
 * the brain holds, or which requests it logged, with what the caller was told. connect gives a
 * device whose connection is open; plugIn and plugInto leave the opening to the test, which
 * matters where fetch or the channel must change first. brain.trouble takes a request name, a kind
 * of fault and a number of such requests to let through before the fault strikes. Most spoiled
 * transfers resolve to false, while a refused erase or start rejects, so the tests expect the one
 * or the other.
 */
import { readFileSync } from 'node:fs';
import { MissingFileError } from '@pelmora/basics';
import {
  BinFileHeaderMibo,
  type DownloadInfo,
  FILE_TARGETS,
  MIBO1,
  USER_FLASH_MAX_FILE_SIZE,
  VID,
} from '@pelmora/device-link';
import { strToU8, zipSync } from 'fflate';
import { describe, expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../../tests/clock';
import { firmwareImage } from '../../../../tests/controllers/contentServer';
import { type Mibo1Brain, mibo1SlotAddress } from '../../../../tests/controllers/mibo1';
import { crc32 } from '../../../../tests/controllers/wire';
import { DownloadState } from '../../types/HWEnums';
import { OrvaneSerialDeviceFlenn } from './OrvaneSerialDeviceFlenn';
import { vmImagePath, vmMetas } from './pythonVM';
import { connect, plugIn, plugInto } from './testDevice';

/**
 * Exactly 3000 bytes long; the chunk counts and file sizes expected below rest on that length.
 */
const image = firmwareImage([1, 2, 3, 4], 3000);
const cpp: DownloadInfo = { name: 'Drive', slot: 3, language: 'cpp' };
const python: DownloadInfo = { ...cpp, language: 'python' };
const count = (log: string[], name: string) => log.filter((each) => each === name).length;

describe('a program download', () => {
  test('puts description and image into the slot, in chunks of the packet size; then it runs and stops', async () => {
    const { device, brain } = await connect();
    brain.volumes.packetSize = 500;
    const devices = {
      ports: [{ port: 3, label: 'arm' }],
      triports: [{ port: 22, subport: 1, label: 'bumper' }],
    };
    // The line break in the name must not reach the description, or its tail would become a line
    // of its own, slot=7, beside the real slot 3. It is expected to turn into a single space.
    expect(await outcome(device.downloadProgram(image, { ...cpp, ...devices, name: 'Two\r\nslot=7' }))).toBe(
      true,
    );
    expect(brain.programs).toMatchObject([{ slot: 3, name: 'Two slot=7', image, isPython: false }]);
    // Subport 1 of port 22 is written as port_22B, and a plain port_22 must not stand beside it.
    expect(brain.programs[0]!.description).toMatchObject({ port_03: 'arm', port_22B: 'bumper' });
    expect(brain.programs[0]!.description).not.toHaveProperty('port_22');
    // One write carries the description; the image takes 3000 / 500 = 6 more.
    expect(count(brain.log, 'FILE_WRITE')).toBe(1 + 6);

    await outcome(device.play(103));
    expect(await outcome(device.isProjectRunning())).toBe(true);
    await outcome(device.stop());
    expect(await outcome(device.isProjectRunning())).toBe(false);
    // Slot 3 alone was filled, so slot 4 has nothing to run, and the refusal must reach the caller
    // as a rejection.
    await expect(outcome(device.play(4))).rejects.toThrow('refused');
  });

  // Each pair names a request and how many of its kind pass before the trouble strikes. FILE_INIT
  // stands here twice because a download opens two files, description and image, and both openings
  // must be able to fail.
  const steps = [
    ['QUERY1', 1],
    ['FILE_INIT', 0],
    ['FILE_INIT', 1],
    ['FILE_WRITE', 2],
    ['FILE_EXIT', 1],
  ] as const;
  const troubles = ['silence', 'refuse', 'unplug', 'torn', 'damaged', 1500] as const;
  // The opening request's reply has no checksum, and is not examined.
  const cases = steps.flatMap(([name, skip]) =>
    troubles.flatMap((trouble) =>
      name === 'QUERY1' && (trouble === 'refuse' || trouble === 'damaged') ? [] : { name, skip, trouble },
    ),
  );
  // Five steps times six troubles give 30 pairs, and the two dropped for QUERY1 leave 28 cases. A
  // trouble is spent once it has struck, so the second download needs no clean-up except after
  // unplug, where cable and connection must come back first.
  test.each(cases)(
    '$trouble at $name $skip fails it, and the next one works',
    async ({ name, skip, trouble }) => {
      const { device, brain } = await connect();
      const progress = vi.fn();
      brain.trouble(name, trouble, skip);
      expect(await outcome(device.downloadProgram(image, cpp, progress))).toBe(false);
      // A failure is told twice: the promise resolves to false, and the last progress record
      // carries -1 instead of a share. Code that draws a bar must expect that value.
      expect(progress.mock.lastCall?.[0].progress).toBe(-1);
      if (trouble === 'unplug') brain.plug();
      if (trouble === 'unplug') await outcome(device.openEstablishedConnection());
      expect(await outcome(device.downloadProgram(image, cpp))).toBe(true);
      expect(brain.programs).toMatchObject([{ image }]);
    },
  );

  test.each(['refuse', 'unplug'] as const)(
    'one that breaks off (%s) leaves nothing of the older program in the slot',
    async (trouble) => {
      const { device, brain } = await connect();
      await outcome(device.downloadProgram(image, { ...cpp, name: 'Old' }));
      // Two writes pass and the third fails. The old program must be erased by then, so the empty
      // list means that neither Old nor a half-written New is offered for starting.
      brain.trouble('FILE_WRITE', trouble, 2);
      expect(await outcome(device.downloadProgram(image, { ...cpp, name: 'New' }))).toBe(false);
      expect(brain.programs).toEqual([]);
    },
  );

  test('the old program keeps its name when the brain refuses to erase it', async () => {
    const { device, brain } = await connect();
    await outcome(device.downloadProgram(image, { ...cpp, name: 'Old' }));
    brain.trouble('FILE_ERASE', 'refuse');
    // A second trap behind the refused erase: a download that went on regardless would break off
    // here, perhaps with the new description already stored beside the old image.
    brain.trouble('FILE_WRITE', 'refuse', 2);
    // A refused erase rejects, unlike the refused transfer steps above, which resolve to false.
    await expect(outcome(device.downloadProgram(image, { ...cpp, name: 'New' }))).rejects.toThrow('refused');
    expect(brain.programs).toMatchObject([{ name: 'Old' }]);
  });

  test('Cancel ends it before the next piece, and the next one works', async () => {
    const { device, brain } = await connect();
    const press = new AbortController();
    const info = { ...cpp, signal: press.signal };
    // Runs with each progress report, so it may call abort more than once; a repeated abort on the
    // same controller does nothing.
    const cancelHalfway = ({ progress }: { progress: number }) => progress > 0.4 && press.abort();
    expect(await outcome(device.downloadProgram(image, info, cancelHalfway))).toBe(false);
    // The signal is looked at between pieces: three writes are logged, and what they stored does
    // not count as a program.
    expect([count(brain.log, 'FILE_WRITE'), brain.programs]).toEqual([3, []]);
    // Uses cpp without the signal, since an aborted signal stays aborted and would end this
    // download too.
    expect(await outcome(device.downloadProgram(image, cpp))).toBe(true);
  });

  test('garbage before a reply, and a Stop and a second download in between, do it no harm', async () => {
    const { device, brain } = await connect();
    brain.trouble('FILE_WRITE', 'garbage', 1);
    // Started together without waiting, so three calls share one connection. Each must get its own
    // answers although one reply has garbage in front of it, and slots 3 and 0 must both end up
    // with the full image.
    const all = [
      device.downloadProgram(image, cpp),
      device.downloadProgram(image, { ...cpp, slot: 0 }),
      device.stop(),
    ];
    expect(await outcome(Promise.all(all))).toEqual([true, true, true]);
    expect(brain.programs).toMatchObject([{ image }, { image }]);
  });

  test('Python installs the VM once, in the first half of the bar', async () => {
    const { device, brain } = await connect({ type: 'Torra' });
    const records: { progress: number; state: DownloadState }[] = [];
    await outcome(device.downloadProgram(image, python, (record) => records.push(record)));
    const shares = records.map(({ progress }) => progress);
    // A sorted copy equals the list just when progress never falls, also at the change from VM to
    // program.
    expect(shares).toEqual(shares.toSorted((a, b) => a - b));
    expect(records.findLast(({ state }) => state === DownloadState.DownloadingVM)?.progress).toBe(0.5);
    expect(records.at(-1)).toEqual({ progress: 1, state: DownloadState.DownloadCompleted });
    await outcome(device.downloadProgram(image, python));
    // One opening for the VM, then two for each of the two programs: the second download finds the
    // VM in place and does not send it again.
    expect(count(brain.log, 'FILE_INIT')).toBe(1 + 2 + 2);
    // With the last argument true the VM is written although it is already there, which brings the
    // openings from 5 to 6.
    expect(await outcome(device.checkAndInstallPythonVm(0, 0, undefined, true))).toMatchObject({ err: 0 });
    expect(count(brain.log, 'FILE_INIT')).toBe(6);
  });

  test('a page in place of the VM image stops it before anything is written; so does Cancel', async () => {
    const { device, brain } = plugIn();
    // A Response built this way has status 200, so the status does not give the page away. The
    // stub goes in before openConnection because the VM may be fetched on connecting; the next
    // test relies on that.
    vi.stubGlobal('fetch', async () => new Response('<html>Please log in</html>'));
    await outcome(device.openConnection());
    await expect(outcome(device.downloadProgram(image, python))).rejects.toThrow(MissingFileError);
    expect(await outcome(device.downloadProgram(image, { ...cpp, signal: AbortSignal.abort() }))).toBe(false);
    expect(brain.log).not.toContain('FILE_INIT');
  });

  test('the first Python program needs no network once the brain is connected', async () => {
    const { device, brain } = await connect();
    // Set after connect, so the VM must have been loaded by then. Three files arrive: the VM and
    // the program's two.
    vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
    expect(await outcome(device.downloadProgram(image, python))).toBe(true);
    expect(brain.volumes.files).toMatchObject([{ name: 'python_vm.bin' }, {}, {}]);
  });

  test.each(['Kelda', 'Torra', 'Mibo2'] as const)(
    'the VM record of %s has the checksum of its image',
    (product) => {
      // The path is relative, so the tests must run from the directory that holds webapp. Whoever
      // replaces a VM image must also change its crc in vmMetas, or this fails.
      expect(crc32(readFileSync(`webapp/public/${vmImagePath(product)}`))).toBe(vmMetas[product]?.crc);
    },
  );

  test('Mibo 2 gets no devices in its description', async () => {
    const { device, brain } = await connect({ type: 'Mibo2' });
    await outcome(device.downloadProgram(image, { ...cpp, ports: [{ port: 3, label: 'arm' }] }));
    expect(brain.programs[0]!.description).not.toHaveProperty('port_03');
  });
});

describe('files', () => {
  test('a long name keeps description and image apart, cut between characters', async () => {
    const { device, brain } = await connect();
    await outcome(
      new Promise((done) => device.downloadProgramData('ä'.repeat(20), image, image, null, undefined, done)),
    );
    // In UTF-8 ä takes two bytes: nine make 18, with the extension 22, and a tenth would make 24.
    // The cut shortens the stem and spares the extension, without which both files would have the
    // same name.
    expect(brain.volumes.files.map(({ name }) => name)).toEqual([
      `${'ä'.repeat(9)}.ini`,
      `${'ä'.repeat(9)}.bin`,
    ]);
  });

  test('one too large for the file system goes to memory; after a refused firmware part files land where they should', async () => {
    const { device, brain } = await connect();
    brain.volumes.packetSize = 0;
    // One byte over the limit, the smallest size that has to go to memory.
    await outcome(device.downloadDataAsync('big.bin', new Uint8Array(USER_FLASH_MAX_FILE_SIZE + 1)));
    expect([...brain.flash.keys()]).toEqual([FILE_TARGETS.FILE_TARGET_DDR]);
    // The target is state of the device that outlives a transfer. After the refused opening for
    // B1, saveFileToRobot must still bring note.txt into the file system and not to a target left
    // over from before.
    device.downloadTargetSet(FILE_TARGETS.FILE_TARGET_B1);
    brain.trouble('FILE_INIT', 'refuse');
    expect(await outcome(device.downloadDataAsync('null.bin', image))).toBe(false);
    device.downloadTargetSet(8);
    await outcome(device.saveFileToRobot('note.txt', image));
    expect(brain.volumes.files).toMatchObject([{ name: 'note.txt' }]);
  });

  test('are listed, read back and erased', async () => {
    const { device, brain } = await connect();
    // A program needs both halves under one non-empty name. b lacks its image, c its description,
    // and .ini with .bin have no name, so a and x.y remain; x.y shows that the name ends at the
    // last dot.
    for (const name of ['a.ini', 'a.bin', 'b.ini', 'c.bin', '.ini', '.bin', 'x.y.ini', 'x.y.bin']) {
      brain.volumes.put({ vid: VID.USER, name, bytes: name === 'a.ini' ? strToU8('slot=5') : image.slice() });
    }
    // The size counts both files: 6 bytes of 'slot=5' and 3000 of image.
    expect((await outcome(device.list())).programs).toMatchObject([
      { name: 'a', size: 3006, slot: 5 },
      { name: 'x.y' },
    ]);
    expect(await outcome(device.readFileFromRobot('c.bin'))).toEqual(image);
    // A file that is not there gives undefined, whereas a refused read rejects, so callers can
    // tell absence from failure.
    expect(await outcome(device.readFileFromRobot('d.bin'))).toBeUndefined();
    brain.trouble('FILE_READ', 'refuse', 1);
    await expect(outcome(device.readFileFromRobot('c.bin'))).rejects.toThrow('error reading file');
    expect(await outcome(device.getProgramMetadata('user/c.bin'))).toMatchObject({
      size: 3000,
      crc32: crc32(image),
    });
    expect(
      await outcome(Promise.all([device.delete('a'), device.deleteFile('c.bin'), device.deleteFile('d')])),
    ).toEqual([0, true, false]);
    // Eight files less a.ini, a.bin and c.bin leave five: delete takes a program's name and
    // removes both halves, deleteFile takes one full file name.
    expect(brain.volumes.files).toHaveLength(5);
  });

  test('the screen is read from its own place, and the next file still goes to its own', async () => {
    const { device } = await connect();
    // Target and address are fields that later transfers use too. Reading the screen needs other
    // values, so the old ones must be back afterwards, even after layer 5, which yields no bytes.
    const before = [device.downloadTarget, device.downloadAddress];
    const firstByte = (layer: number) =>
      outcome(
        new Promise((done) => device.uploadScreenLayer(layer, (_, bytes) => done(bytes?.[0]), undefined, 10)),
      );
    expect(await outcome(device.captureScreenData(2500))).toHaveLength(2500);
    expect([await firstByte(3), await firstByte(-1), await firstByte(5)]).toEqual([0x7, 0xe, undefined]);
    expect([device.downloadTarget, device.downloadAddress]).toEqual(before);
  });
});

describe('a first-generation Mibo', () => {
  // Builds an image whose header names its slot and address. The header goes into a copy, because
  // writeHeader changes the bytes it is given and other tests use image as well. Header slots
  // count from 1, the brain's from 0: imageFor(2) is listed as slot 1 and started with play(1).
  function imageFor(slot: number, address = mibo1SlotAddress(slot)) {
    const header = new BinFileHeaderMibo();
    const bytes = image.slice();
    header.createDummy(slot, address);
    header.writeHeader(bytes);
    return bytes;
  }

  test('takes images at their addresses without losing the other slots, and runs them', async () => {
    const { device, brain } = await connect({ type: 'Mibo', name: 'Old one' });
    expect(device.getRobotInfo()).toMatchObject({ name: 'Old one', brainVersion: { major: 2, minor: 2 } });
    // Slot 2 is written twice to show that a repeat replaces its program and spares slot 1. The
    // slot 3 and the name Drive in cpp do not appear in the listing, which follows the image.
    for (const slot of [1, 2, 2])
      expect(await outcome(device.downloadProgram(imageFor(slot), cpp))).toBe(true);
    expect(brain.programs.map(({ slot, name }) => [slot, name])).toEqual([
      [0, 'ABC'],
      [1, 'ABC'],
    ]);
    await outcome(device.play(1));
    expect(brain.running?.image.subarray(0, 3000)).toEqual(imageFor(2));
    await outcome(device.stop());
    expect(brain.running).toBeUndefined();
  });

  test('is erased whole when Scriptor is on it, but not on a slot reply that came cut short', async () => {
    const { device, brain } = await connect({ type: 'Mibo' });
    await outcome(device.downloadProgram(imageFor(4), cpp));
    // A failed slot reply must not be taken as a reason to erase everything: the download gives
    // false and the program from imageFor(4) stays.
    brain.trouble('USER_SLOT_GET', 'refuse');
    expect(await outcome(device.downloadProgram(imageFor(1), cpp))).toBe(false);
    expect(brain.programs).toMatchObject([{ slot: 3 }]);
    // Makes the brain report Scriptor in one of its slots. The next download then erases the whole
    // user flash, so the program in slot 3 is lost and slot 0 alone is filled.
    (brain as Mibo1Brain).slotAddresses[2] = MIBO1.USER_FLASH_SCRIPTOR;
    await outcome(device.downloadProgram(imageFor(1), cpp));
    expect(brain.programs).toMatchObject([{ slot: 0 }]);
  });

  test('a request that is refused counts as such, and so does the start of an empty slot', async () => {
    const { device, brain } = await connect({ type: 'Mibo' });
    const load = () => device.downloadProgram(imageFor(1), cpp);
    // Fills slot 0, so that play(0) below can fail through the arranged refusal and not for want
    // of a program.
    await outcome(load());
    const requests = {
      PLAY_SLOT: () => device.play(0),
      STOP_PROGRAM: () => device.stop(),
      FLASH_ERASE: load,
      FLASH_WRITE: load,
    };
    // The catch turns a rejection into false, so either form of failure counts. One start of an
    // empty slot and four refused requests make the five answers.
    const answers = [await outcome(device.play(2).catch(() => false))];
    for (const [name, request] of Object.entries(requests)) {
      brain.trouble(name as keyof typeof requests, 'refuse');
      answers.push(await outcome(request().catch(() => false)));
    }
    expect(answers).toEqual([false, false, false, false, false]);
  });

  test('a download that breaks off leaves no program, and a bad header sends nothing', async () => {
    const { device, brain } = await connect({ type: 'Mibo' });
    // In turn: a header for slot 5, a start address of 0x100, 3000 bytes that begin 2048 before
    // the end of user flash and so run over it, and nine bytes without a written header. The check
    // must come before the erase, or a bad image would cost the programs already there.
    for (const bad of [
      imageFor(5),
      imageFor(1, 0x100),
      imageFor(4, MIBO1.USER_FLASH_END - 2048),
      new Uint8Array(9),
    ]) {
      expect(await outcome(device.downloadProgram(bad, cpp))).toBe(false);
    }
    expect(brain.log).not.toContain('FLASH_ERASE');
    brain.trouble('FLASH_WRITE', 'unplug', 5);
    expect(await outcome(device.downloadProgram(imageFor(1), cpp))).toBe(false);
    expect(brain.programs).toEqual([]);
  });
});

test("the drone gets the VM of the channel that was chosen last, though the other's manifest comes later", async () => {
  const { device, brain, server } = plugInto(OrvaneSerialDeviceFlenn, {
    type: 'FlennController',
    releases: [],
  });
  const folder = '/nimbrel/public/FLENN/vscode/sdk/python';
  for (const [file, manifest] of [
    ['released', 'manifest'],
    ['trial', 'manifest-beta'],
  ] as const) {
    server.files.set(
      `${folder}/${manifest}_pelmora.json`,
      JSON.stringify({ file, version: '1.0.0.4', crc: crc32(strToU8(file)) }),
    );
    server.files.set(`${folder}/${file}.zip`, zipSync({ 'python_vm.bin': strToU8(file) }));
  }
  // Kept before stubbing; a call to fetch inside the stub would reach the stub itself and never
  // end.
  const serve = fetch;
  vi.stubGlobal('fetch', async (address: string) => {
    // Manifests take 400 ms and the switch to beta comes after 100, so a request made before the
    // switch is answered after it. That late answer must not bring back the released VM.
    await new Promise((resolve) => setTimeout(resolve, address.includes('manifest_') ? 400 : 10));
    return serve(address);
  });
  await pass(100);
  device.setSDKManifestChannel('beta');
  await pass(1000);
  await outcome(device.openConnection());
  expect(await outcome(device.downloadProgram(image, python))).toBe(true);
  expect(brain.volumes.find(3, 'python_vm.bin')).toMatchObject({
    bytes: strToU8('trial'),
    version: 0x01000004,
  });
});

test('a content server that never answers keeps the drone waiting once, and briefly', async () => {
  const { device, brain } = plugInto(OrvaneSerialDeviceFlenn, { type: 'FlennController', releases: [] });
  // This promise never settles, so nothing but a time limit in the device can end the wait.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  await outcome(device.openConnection());
  const seconds: number[] = [];
  for (const slot of [0, 1]) {
    const asked = Date.now();
    expect(await outcome(device.downloadProgram(image, { ...python, slot }))).toBe(true);
    seconds.push(Math.floor((Date.now() - asked) / 1000));
  }
  // Whole seconds, rounded down: the first download waits at least 3 and less than 4, the second
  // less than one, and both succeed without an answer from the server.
  expect([seconds, brain.programs.length]).toEqual([[3, 0], 2]);
});
