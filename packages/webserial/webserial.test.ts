/*
 * Drives the packaged library against simulated hardware. `setUpDesk` puts a brain, an arm or a
 * camera behind the browser's serial ports, and the checks read the simulated device's log, flash
 * or packets as well as what the library returns. Most tests get an opened device from `connect`;
 * those that must listen or act before the port opens call `setUpDesk` themselves.
 */
import 'fflate';
import { expect, test, vi } from 'vitest';
import { outcome, pass } from '../../tests/clock';
import type { DeskOptions } from '../../tests/controllers';
import { setUpDesk } from '../../tests/controllers/connected';
import { contentServerAddress } from '../../tests/controllers/contentServer';
import { ok } from '../../tests/controllers/device';
import * as library from '.';

const { Disconnected, Connecting, Connected } = library.OrvaneWebSerialConnectionStates;

async function connect<Device extends library.OrvaneDeviceWebSerial>(
  Device: new () => Device,
  options: DeskOptions,
) {
  const desk = setUpDesk(options);
  // Set before the device is made: a firmware source takes the address over in its constructor, so
  // a later change would not reach one that exists already.
  library.firmwareSettings.contentServer = contentServerAddress;
  const device = new Device();
  await outcome(device.openConnection());
  return { ...desk, device };
}

test('a brain takes a program and runs the nearest slot; a name that is not taken answers nothing', async () => {
  const { device, brain } = await connect(library.OrvaneTorraWebSerial, { type: 'Torra' });
  expect(device.getBrainInfo()).toMatchObject({ deviceType: 'Torra', name: 'Robo', hardwareRevision: '0' });
  // The program goes to slot 7 and slot 12 is asked for. The request ends at the nearest slot, so
  // 'Last' is what runs.
  await outcome(device.downloadProgram(Uint8Array.of(1), { name: 'Last', slot: 7, language: 'cpp' }));
  await outcome(device.play(12));
  expect(brain.running?.name).toBe('Last');
  // From here on the brain gives no answer to this request. Setting the name must then resolve to
  // undefined and not reject.
  brain.trouble('SYS_KV_SAVE', 'silence');
  expect(await outcome(device.setBrainName('Ada'))).toBeUndefined();
  // No handheld is on this desk. Asking for its versions is an error, while the question about the
  // port is simply answered with false.
  await expect(device.controllerVersionsGet()).rejects.toThrow(library.NoControllerConnectedError);
  expect(await outcome(device.isOrvaneControllerAdminPort())).toBe(false);
});

test('an unknown part of the firmware is written nowhere', async () => {
  const { device, brain } = await connect(library.OrvaneKeldaWebSerial, {});
  // Part 1 is a known one, as the next test shows, and 2 is not. The log is checked too, since a
  // result of false alone would not prove that no file was begun on the brain.
  expect(await outcome(device.updateBrain(Uint8Array.of(1), 2))).toBe(false);
  expect(brain.log).not.toContain('FILE_INIT');
});

test.each([
  ['Torra', true],
  ['Wendal', false],
] as const)('a %s may take two seconds before its firmware is sent: %s', async (type, isWritten) => {
  const { device, brain } = await connect(library.OrvaneTorraWebSerial, { type });
  // The answer comes after 2000 ms. Both types get the request, as the log shows, but the wait is
  // long enough for a Torra only; for a Wendal the update ends with false. One class serves both,
  // because it knows the arm as well.
  brain.trouble('FILE_INIT', 2000);
  expect(await outcome(device.updateBrain(Uint8Array.of(1, 2, 3, 4), 1))).toBe(isWritten);
  expect(brain.log).toContain('FILE_INIT');
});

test('the public version comes from the catalog of the generation that is connected', async () => {
  const { device, server } = await connect(library.OrvaneMiboWebSerial, { type: 'Mibo' });
  // The path has the form that `readPublicVersion` builds: the product's folder, then its catalog
  // file. The last number in the text, 2, comes back as `b2` in the version.
  server.files.set('/nimbrel/public/Mibo/catalog4.txt', 'NIMBREL_MIBO_2_3_0_2');
  expect((await outcome(device.getCurrentFirmwareVersion()))?.toInternalString()).toBe('2.3.0.b2');
  await expect(device.getBrainTeamNumber()).rejects.toThrow('Method not implemented.');
});

test('a short radio image is filled up with erased bytes', async () => {
  const { device, handheld, server } = await connect(library.OrvaneMiboWebSerial, {
    type: 'Mibo2',
    handheld: {},
  });
  // The radio version 1, 0, 3, 0 gives the build 3 that is expected below. The image itself is
  // replaced by one of five bytes, so that there is something to fill up.
  server.publish({ product: 'MIBO2', firmware: [1, 1, 1, 0], radio: [1, 0, 3, 0] }, (files) => {
    files['radio.bin'] = Uint8Array.of(1, 0, 3, 0, 9);
  });
  await outcome(device.controllerUpdate());
  // Bytes 0 to 4 are the image; 5 and 6 lie behind its end and read 0xff through the padding.
  expect([...handheld!.radio.flash.subarray(0, 7)]).toEqual([1, 0, 3, 0, 9, 0xff, 0xff]);
  expect(device.getBrainInfo()).toMatchObject({ radioVersion: { build: 3 }, updateNeededController: false });
});

test('raw bytes go out as they are, and their handler hears until the next request', async () => {
  const { device } = await connect(library.OrvaneTorraWebSerial, { type: 'Torra', handheld: {} });
  const heard: number[] = [];
  // The handler stays in place after this call. The request for the name that follows must take it
  // off, or the bytes of that reply would be in `heard` too.
  device.writeDataRaw(Uint8Array.of(0xaa, 0xcc, 0xc9, 0x17, 4), (chunk) => heard.push(...chunk));
  await pass(10);
  await outcome(device.getBrainName());
  // The first four bytes of the reply are left out of the comparison. An exact match of the rest
  // also proves that nothing came after it.
  expect(heard.slice(4)).toEqual([1, 0, 0, 0, 0, ok]);
});

test('the arm reports its user port, also when none was granted', async () => {
  const { brain } = setUpDesk({ type: 'Wendal' });
  const arm = new library.OrvaneWendalWebSerial();
  const states: number[] = [];
  arm.on('connectionStateChangeUser', (state) => states.push(state));
  // No port is granted yet, so this reports the first Disconnected. The next call adds Connecting
  // and Connected, and pulling the cable adds the last Disconnected.
  await outcome(arm.openEstablishedConnectionUser());
  await outcome(arm.openConnectionUser());
  expect(arm.isPortConnectedUser).toBe(true);
  brain.unplug();
  await pass(10);
  expect(states).toEqual([Disconnected, Connecting, Connected, Disconnected]);
});

test('a camera starts with everything off, and gets its colours and codes', async () => {
  const { brain } = setUpDesk({ type: 'AIVision' });
  const packets: string[] = [];
  // Notes the length and the first 16 bytes of a settings packet, and answers that it went well.
  const take = (packet: Uint8Array) => {
    packets.push(`${packet.length}: ${library.convertUint8ArrayToHexString(packet.subarray(0, 16))}`);
    return [ok];
  };
  Object.assign(brain.extra, { OPTRIX_SETTINGS: take, OPTRIX_DETECTION_SETTINGS: take });
  const camera = new library.OrvaneAIVisionWebSerial();
  // Without a connection this must neither fail nor send: no packet for it is in the list below.
  await camera.AIClearAllSetColors();
  // A leftover from before the connection. Connecting has to reset it, or switching tags on later
  // would look like no change and send nothing.
  camera._FlagTagDetectionEnabled = true;
  await outcome(camera.openConnection());
  await outcome(
    camera.AISetColorDescription({
      id: 3,
      red: 255,
      green: 128,
      blue: 0,
      hueRange: 10.5,
      saturationRange: 0.25,
    }),
  );
  await outcome(camera.AIClearCode(2));
  await outcome(camera.AISetTagDetection(true));
  await outcome(camera.AISetTagDetection(true));
  // Four packets: connecting, the colour, the cleared code, and tags on. The second request for
  // tags changes nothing and sends none. In the colour packet, 03 is the id and FF8000 is red 255,
  // green 128, blue 0; 00002841 and 0000803E are 10.5 and 0.25 as 32-bit floats, lowest byte
  // first.
  expect(packets).toEqual([
    '64: 0102000D 00000000 00000000 00000000 ',
    '64: 02000301 03FF8000 00002841 0000803E ',
    '64: 02000202 0201FFFF 00000000 00000000 ',
    '64: 0102000C 00000000 00000000 00000000 ',
  ]);
});

test('a port hands on every chunk and the end of its stream; a host without ports refuses', async () => {
  const { brain } = setUpDesk({ granted: true });
  const port = new library.OrvaneWebSerial();
  const chunks: unknown[] = [];
  port.onRXData = (chunk) => chunks.push(chunk);
  await port.openEstablishedConnection();
  brain.admin.say([7]);
  await pass(10);
  await outcome(port.closeConnection());
  // The undefined at the end is the call without bytes that marks the end of the stream.
  expect(chunks).toEqual([Uint8Array.of(7), undefined]);

  vi.stubGlobal('navigator', {});
  // `openConnection` is async, so the error that the support check throws arrives as a rejection.
  // It comes before a port is asked for.
  await expect(new library.OrvaneWebSerial().openConnection()).rejects.toThrow(
    library.WebSerialUnsupportedError,
  );
});

test('buffers are joined, and two empty ones give none', () => {
  const three = Uint8Array.of(1, 2, 3).buffer;
  expect(new Uint8Array(library.appendArrayBuffer(three, three)!)).toEqual(Uint8Array.of(1, 2, 3, 1, 2, 3));
  // Null counts as no bytes, just like a buffer of length 0.
  expect(library.appendArrayBuffer(null, new ArrayBuffer(0))).toBeUndefined();
});
