import { VID } from '@pelmora/device-link';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import type { DeskOptions } from '../../../tests/controllers';
import { BluetoothBrain } from '../../../tests/controllers/bluetooth';
import { setUpDesk } from '../../../tests/controllers/connected';
import { contentServerAddress } from '../../../tests/controllers/contentServer';
import type { LineId } from '../../lines/types';
import {
  DeviceConnectionState,
  DownloadResultCode,
  OrvaneConnectionMethod,
  OrvaneDeviceType,
  UpdateNeededOptions,
} from '../types/HWEnums';
import type { DownloadPlatformInterface } from './DownloadPlatformInterface';

const { Connected, Disconnected } = DeviceConnectionState;
const { BLE, RC_Radio } = OrvaneConnectionMethod;

/** The line's platform as the program loads it, with a controller on the desk, and what the bus has told since. */
async function start(line: LineId, options: DeskOptions = {}) {
  vi.resetModules();
  vi.stubEnv('VITE_PRODUCT_LINE', line);
  const desk = setUpDesk({ granted: true, ...options });
  const { appState } = await import('../../AppInfo');
  const { settings } = await import('../../settings');
  const { GlobalEventSystem: bus } = await import('../../GlobalEventSystem');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  if (options.releases) settings.contentServer = contentServerAddress;
  const platform = (await (await import('../HWInterface')).getInterface()) as DownloadPlatformInterface;
  const told: string[] = [];
  bus.on('HWInterface.ConnectionStateChange', (state) => told.push(DeviceConnectionState[state]));
  bus.on('HWInterface.ConnectionStateChangeUserPort', (state) =>
    told.push(`console ${DeviceConnectionState[state]}`),
  );
  platform.on('deviceConnected', () => told.push('came'));
  platform.on('deviceDisconnected', () => told.push('went'));
  await outcome(platform.openEstablishedConnection());
  const send = (slot = 0, options = {}) =>
    platform.downloadProjectAndRun('print(1)', slot, 'Claw', 'python', undefined, options);
  return { ...desk, platform, told, appState, bus, send, dialogs: MODALCONTROL };
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

describe('on a cable', () => {
  it('announces each change once, and only looks away while the arm is the target', async () => {
    const { platform, told, appState } = await start('kelda');
    expect(told.splice(0)).toEqual(['Connected', 'came', 'console Connected']);
    await appState.setAppState({ hardwareTarget: 'arm' });
    expect(told.splice(0)).toEqual(['went', 'Disconnected']);
    // Back and forth again before the brain is shown.
    await appState.setAppState({ hardwareTarget: 'brain' });
    await appState.setAppState({ hardwareTarget: 'arm' });
    await pass(1000);
    expect(told).toEqual([]);
    await appState.setAppState({ hardwareTarget: 'brain' });
    await pass(250);
    expect(told).toEqual(['Connected', 'came']);
    await expect(platform.closeConnection(BLE)).rejects.toThrow(
      'BLE connection is not supported for Kelda Orvane Serial',
    );
    expect(await platform.closeConnection(RC_Radio)).toBeUndefined();
    expect(platform.isBrainConnected()).toBe(true);
  });

  it.each([
    ['kelda', { handheld: {} }, OrvaneDeviceType.OrvaneKelda_Controller, false],
    ['torra', { type: 'Torra' }, OrvaneDeviceType.ORVANETORRA, false],
    ['torra', { type: 'Torra', handheld: {} }, OrvaneDeviceType.OrvaneTorra_Controller, true],
    ['mibo', { type: 'Mibo2', handheld: {} }, OrvaneDeviceType.OrvaneMibo2_Controller, true],
  ] as const)(
    '%s with %j: says who it is, and the console reaches the program',
    async (line, options, deviceType, hasVersions) => {
      const { platform, brain, send, bus } = await start(line, options);
      await pass(2500);
      const info = platform.getRobotInfo();
      expect(info).toMatchObject({ deviceType, name: 'Robo', brainConnected: true });
      const forSupport = platform.lowLevelLogLines.join('\n');
      expect([forSupport.includes('robotname'), forSupport.includes('Robo')]).toEqual([true, false]);
      expect(info?.controllerFirmwareVersion !== undefined).toBe(hasVersions);
      expect(await outcome(send(5))).toMatchObject({ result: DownloadResultCode.success, started: 'yes' });
      expect(brain.running).toMatchObject({ slot: 5, name: 'Claw' });
      let printed = '';
      bus.on('HWInterface.TerminalDataUpdate', (text) => {
        printed += text;
      });
      expect(platform.getConnectionStateUserPort()).toBe(Connected);
      await outcome(platform.sendDataUserPort('größer\r'));
      brain.print('größer → 你好');
      await pass(500);
      expect([brain.typed, printed]).toEqual(['größer\r', 'größer → 你好']);
    },
  );

  it('starts nothing without autoRun, after a cancel, or when the VM cannot be installed', async () => {
    const { platform, brain, send } = await start('torra', { type: 'Torra' });
    brain.trouble('FILE_INIT', 'refuse');
    expect((await outcome(send())).result).toBe(DownloadResultCode.invalidVM);
    expect(brain.programs).toEqual([]);
    expect(await outcome(send(1, { autoRun: false }))).toMatchObject({
      result: DownloadResultCode.success,
      started: 'no',
    });
    const cancelled = platform.downloadProjectAndRun('print(2)', 2, 'Late', 'python', () =>
      platform.cancelDownload(),
    );
    expect((await outcome(cancelled)).result).toBe(DownloadResultCode.cancelled);
    expect(brain.running).toBeUndefined();
    expect((await outcome(send())).started).toBe('yes');
  });

  it('says when there is no room, and takes a program in place of one that nobody needs', async () => {
    const { platform, brain, send } = await start('kelda');
    const old = (slot: number, ending: string) => ({
      vid: VID.USER,
      name: `slot_${slot}.${ending}`,
      bytes: new Uint8Array(20_000),
    });
    for (const slot of [2, 3]) for (const ending of ['ini', 'bin']) brain.volumes.put(old(slot, ending));
    brain.volumes.capacity = 80_000;
    expect((await outcome(send(0))).result).toBe(DownloadResultCode.storageFull);
    expect((await outcome(send(1))).result).toBe(DownloadResultCode.success);
    // It is told of the last refusal only.
    brain.trouble('FILE_WRITE', 'refuse');
    expect((await outcome(send(1))).result).toBe(DownloadResultCode.downloadError);
    const long = `print("${'long '.repeat(420_000)}")`;
    brain.log.length = 0;
    const sending = platform.downloadProjectAndRun(long, 1, 'Long', 'python');
    expect([(await outcome(sending)).result, brain.log]).toEqual([DownloadResultCode.tooLarge, []]);
  });

  it('ends a C++ download without a compiler in a result, not in a failure', async () => {
    const { platform, appState } = await start('kelda');
    const send = async () => (await outcome(platform.downloadProjectAndRun('', 0, 'a', 'cpp'))).result;
    expect(await send()).toBe(DownloadResultCode.notReachable);
    await appState.setAppState({ compMode: 'local' as never });
    expect(await send()).toBe(DownloadResultCode.downloadError);
  });

  it("lets the workcell's arm go", async () => {
    const { platform } = await start('torra', { type: 'Wendal', granted: false });
    await expect(outcome(platform.openConnection())).rejects.toThrow('controller.isArm');
    expect(platform.connectionState).toBe(Disconnected);
  });

  it("keeps the server's version for a minute, and takes no error page for one", async () => {
    const { platform, server } = await start('torra', {
      unplugged: true,
      releases: [{ product: 'TORRA', firmware: [1, 2, 0, 5] }],
    });
    const current = async () => (await outcome(platform.getCurrentFirmware())).toInternalString();
    server.requests.length = 0;
    expect(await Promise.all([current(), current(), current()])).toEqual(Array(3).fill('1.2.0.b5'));
    server.files.clear();
    await pass(50_000);
    expect([await current(), server.requests.length]).toEqual(['1.2.0.b5', 1]);
    await pass(10_000);
    expect([await current(), await platform.getServerFirmwareVersion()]).toEqual(['1.0.0.b0', null]);
  });
});

describe("Mibo over the browser's Bluetooth", () => {
  async function withRadio(lockCode?: string) {
    const started = await start('mibo', {
      type: 'Mibo',
      unplugged: true,
      releases: [{ product: 'MIBO2', firmware: [9, 0, 0, 0] }],
    });
    const { Brain } = await import('../../../tests/controllers/brain');
    const far = new Brain('Mibo2', { name: 'Far' });
    return { ...started, far, radio: new BluetoothBrain(far, lockCode).install(navigator) };
  }

  it('gives way to a first-generation brain on the cable, and builds for that one', async () => {
    const { platform, plugged, radio, send, far, bus } = await withRadio();
    expect(await outcome(platform.openConnection(BLE))).toBe(true);
    await pass(100);
    expect(platform.getRobotInfo()).toMatchObject({
      name: 'Far',
      team: '4711',
      robotNeedsFirmwareUpdate: UpdateNeededOptions.NeedsUpdate,
    });
    await outcome(send(7));
    expect(far.running?.slot).toBe(7);
    await expect(platform.setTeamNumber('1')).rejects.toThrow('setTeamNumber');

    const announced: OrvaneDeviceType[] = [];
    bus.on('HWInterface.BrainInfoUpdated', ({ deviceType }) => announced.push(deviceType));
    plugged.plug();
    await outcome(platform.openEstablishedConnection());
    expect([radio.air.isConnected, announced.at(-1), platform.kind.catalog]).toEqual([
      false,
      OrvaneDeviceType.ORVANEMIBO,
      'Mibo',
    ]);
  });

  it('tells the battery as it runs down', async () => {
    const { platform, far, bus } = await withRadio();
    await outcome(platform.openConnection(BLE));
    const told: number[] = [];
    bus.on('HWInterface.BrainInfoUpdated', ({ battery }) => told.push(battery));
    far.battery = 9;
    await outcome(platform.isProgramRunning());
    expect(told).toEqual([9]);
  });

  it('carries a long program, however slow the air is', async () => {
    const { platform, radio, far } = await withRadio();
    radio.writeTime = 80;
    far.volumes.packetSize = 4096;
    await outcome(platform.openConnection(BLE));
    const program = `print("${'far '.repeat(4500)}")`;
    const sent = await outcome(platform.downloadProjectAndRun(program, 0, 'Long', 'python'));
    expect([sent.result, far.programs[0]?.image.length]).toEqual([
      DownloadResultCode.success,
      program.length,
    ]);
  });

  it('forgets a brain that is lost, and takes it again', async () => {
    const { platform, radio, told, send } = await withRadio();
    await outcome(platform.openConnection(BLE));
    told.length = 0;
    radio.air.cut();
    expect(told).toEqual(['Disconnected', 'went', 'console Disconnected']);
    expect([platform.isBrainConnected(), (await outcome(send())).result]).toEqual([
      false,
      DownloadResultCode.downloadError,
    ]);
    await outcome(platform.openConnection(BLE));
    expect((await outcome(send())).started).toBe('yes');
  });

  it('lets a locked brain go when nobody names its code, and takes the question back when it leaves', async () => {
    const { platform, radio, dialogs } = await withRadio('0427');
    for (const end of [() => dialogs.close(), () => radio.air.cut()]) {
      const opening = platform.openConnection(BLE);
      await pass(500);
      expect(dialogs.store.get().dialog).not.toBeNull();
      end();
      expect([await outcome(opening), radio.air.isConnected, dialogs.store.get().dialog]).toEqual([
        false,
        false,
        null,
      ]);
    }
  });
});
