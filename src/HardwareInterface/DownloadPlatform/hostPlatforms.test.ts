/*
 * Drives the phone and tablet platforms of several lines through a simulated app that takes calls
 * and sends notices. `start` loads the platform for one line and app and returns the steps of a
 * session: `connect` searches and picks the controller, and `typeCode` answers the dialog for a
 * locked one. The tests then make the app refuse or keep silent, or let the controller leave and
 * return, and compare the platform's state with what the app and the simulated brain have
 * recorded.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import type { ControllerOptions } from '../../../tests/controllers/appRadio';
import { enterPhone } from '../../../tests/hosts/entered';
import type { LineId } from '../../lines/types';
import { DeviceConnectionState, DownloadResultCode, OrvaneConnectionMethod } from '../types/HWEnums';
import type { TorraNativeBLE } from './Torra/TorraNativeBLE';

const { Connected, Connecting, Disconnected, Scanning } = DeviceConnectionState;
const serial = 4242;

async function start(line: LineId, controller: ControllerOptions, app: 'iOS' | 'Android' = 'Android') {
  vi.useFakeTimers();
  vi.stubEnv('VITE_PRODUCT_LINE', line);
  const phone = enterPhone(app, { controller: { serial, ...controller } });
  const { appState } = await import('../../AppInfo');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  // A cast for the sake of the types: other lines get their own class here, and the tests use what
  // these share.
  const platform = (await (await import('../HWInterface')).getInterface()) as TorraNativeBLE;
  const asksForCode = () => MODALCONTROL.store.get().dialog?.body?.view === 'textPrompt';
  return {
    phone,
    platform,
    appState,
    asksForCode,
    radio: phone.controller,
    async connect() {
      await outcome(platform.openConnection());
      await pass(100);
      // The number 4242 comes back from the app as text, and the choice below is made with that
      // text.
      expect([platform.connectionState, platform.getRobotScanList()]).toEqual([
        Scanning,
        [{ name: 'Robo', serial: '4242' }],
      ]);
      await outcome(platform.openConnectionToRobot('4242'));
      await pass(100);
    },
    async typeCode(code: string) {
      // Read anew for each code, because a wrong code closes this dialog and brings up another
      // with its own id.
      const { id, body } = MODALCONTROL.store.get().dialog!;
      if (body?.view === 'textPrompt') MODALCONTROL.finish(id, () => body.onAccept(code));
      await pass(100);
    },
  };
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

it('keeps a lock code for the way back, and forgets it when it is refused or the brain is sent away', async () => {
  const { platform, radio, connect, typeCode, asksForCode } = await start('torra', {
    type: 'Torra',
    lockCode: '0042',
  });
  const leaveAndReturn = async () => {
    radio.leave();
    await pass(100);
    expect(platform.connectionState).toBe(Connecting);
    expect(() => platform.getRobotInfo()).toThrow('cannot get brain info without connected brain');
    radio.arrive();
    await pass(200);
  };
  await connect();
  await typeCode('1111');
  // After the wrong code the link is up but the brain still locked, so it does not count as
  // connected, and the question is asked again.
  expect([platform.isBrainConnected(), radio.showsCode, asksForCode()]).toEqual([false, true, true]);
  await typeCode('0042');
  await leaveAndReturn();
  // The kept 0042 was sent without a dialog.
  expect([platform.isBrainConnected(), asksForCode()]).toEqual([true, false]);

  // Now the kept 0042 no longer fits: it is tried, refused and forgotten, and the person is asked.
  radio.lockCode = '7777';
  await leaveAndReturn();
  expect(asksForCode()).toBe(true);
  await typeCode('7777');
  // A close by choice forgets 7777, so the same unchanged code is asked for again below.
  await outcome(platform.closeConnection());
  await pass(100);
  expect(platform.connectionState).toBe(Disconnected);
  await connect();
  expect(asksForCode()).toBe(true);
});

it('downloads with rising progress, runs and stops, and refuses what this link cannot do', async () => {
  const { platform, phone, radio, connect } = await start('kelda', {});
  await expect(platform.play(9)).rejects.toMatchObject({ name: 'NoBrainConnectedError' });
  await expect(platform.openConnection(OrvaneConnectionMethod.USB)).rejects.toMatchObject({
    name: 'OperationNotSupportedError',
  });
  await connect();
  const progress: number[] = [];
  const send = () =>
    outcome(
      platform.downloadProjectAndRun('print("é")', 7, 'Two\nlines', 'python', (record) =>
        progress.push(record.progress),
      ),
    );
  expect((await send()).started).toBe('yes');
  // The line break in the name becomes a space.
  expect(radio.brain.running).toMatchObject({ slot: 7, name: 'Two lines', isPython: true });
  // The expected list is the sorted copy with its last entry set to 1, so the reports must rise
  // and end at exactly 1.
  expect(progress).toEqual([...progress.toSorted().slice(0, -1), 1]);
  expect([await outcome(platform.stop()), radio.brain.running]).toEqual([true, undefined]);
  // This line hands on what the app says of an empty slot.
  expect(await outcome(platform.play(0))).toBe(false);
  await expect(platform.play(8)).rejects.toThrow('slot must be between 0 and 7 inclusive');
  // `toBe` fits because the rejection is a bare string, not an Error.
  await expect(platform.sendDataUserPort('x')).rejects.toBe('not running on iOS');

  // The slot's old files are erased before the new one is sent, so the refused download leaves the
  // slot empty.
  phone.refuses = { orvaneBLEDownloadFile: 'out of reach', orvaneBLEStopProgram: 'out of reach' };
  expect([(await send()).result, await outcome(platform.stop())]).toEqual([
    DownloadResultCode.downloadError,
    false,
  ]);
  // The older program does not stay under the new one's name.
  expect(radio.brain.programs).toEqual([]);

  phone.refuses = {};
  radio.brain.volumes.capacity = 10;
  expect((await send()).result).toBe(DownloadResultCode.storageFull);
  // A full storage must not stick: the mark is reset when the next file begins.
  radio.brain.volumes.capacity = 1000;
  expect((await send()).result).toBe(DownloadResultCode.success);
});

it('a program may run when the app keeps silent about its start, not when it refuses', async () => {
  const { platform, phone, connect } = await start('torra', { type: 'Torra' });
  await connect();
  // Silence and refusal have to stay apart: `play` passes the silence on as an error, and turns a
  // refusal into false.
  phone.silent = ['orvaneBLERunProgram'];
  expect(await outcome(platform.tryToPlay(0))).toBe('unknown');
  phone.silent = [];
  phone.refuses = { orvaneBLERunProgram: 'busy' };
  expect(await outcome(platform.tryToPlay(0))).toBe('no');
});

// `connect` also checks that the search lists the brain, which works only if the platform has made
// the app let go of it first.
it("finds the brain that the app holds for the tablet's last page", async () => {
  const { platform, connect } = await start('torra', { type: 'Torra', isHeld: true });
  await connect();
  expect(platform.isBrainConnected()).toBe(true);
});

it('tells the app to look for a Mibo 1 before it calls one, though Mibo 2 could not be let go', async () => {
  const { platform, phone, appState, connect } = await start('mibo', { type: 'Mibo2' });
  await connect();
  // Closing the old link fails because of this, and the new target must still reach the app.
  phone.refuses = { orvaneBLEStopScanning: 'busy' };
  await appState.setAppState({ targetGen: 'First' });
  await pass(100);
  phone.log.length = 0;
  void platform.openConnectionToRobot(7);
  await pass(100);
  // The log keeps the order of the calls: the target has to be set before the connect, which is
  // made at once and not awaited.
  expect(phone.log).toEqual([
    { name: 'orvaneBLESetTargetProduct', args: [257] },
    { name: 'orvaneBLEConnectToBrain', args: ['7'] },
  ]);
});

it("follows Mibo's generation: the old link is closed, and a first-generation brain is called by its number", async () => {
  const { platform, phone, appState, connect } = await start('mibo', { type: 'Mibo2' }, 'iOS');
  await connect();
  phone.log.length = 0;
  await appState.setAppState({ targetGen: 'First' });
  await pass(100);
  expect(phone.log).toEqual([
    { name: 'orvaneBLEStopScanning', args: [] },
    { name: 'orvaneBLESetTargetProduct', args: [257] },
  ]);
  await expect(platform.openConnection()).rejects.toMatchObject({ name: 'OperationNotSupportedError' });

  // Every step used with this helper answers false in this generation, so only the connection
  // state tells how it went.
  const stateAfter = async (step: Promise<unknown>) => {
    expect(await step).toBe(false);
    await pass(200);
    return platform.connectionState;
  };
  // 0 is turned down at once. 7 belongs to no brain in reach, so the search for it goes on, while
  // the real serial connects.
  expect(await stateAfter(platform.openConnectionToRobot(0))).toBe(Disconnected);
  expect(await stateAfter(platform.openConnectionToRobot(7))).toBe(Connecting);
  expect(await stateAfter(platform.openConnectionToRobot(serial))).toBe(Connected);
  // This generation has four slots, counted from 0.
  await expect(platform.play(4)).rejects.toThrow('slot must be between 0 and 3 inclusive');
  expect(await stateAfter(platform.closeConnection())).toBe(Disconnected);
  // Closed before the app has answered the call.
  void platform.openConnectionToRobot(serial);
  expect(await stateAfter(platform.closeConnection())).toBe(Disconnected);
});
