/*
 * Drives the real hardware interface and its controllers against a simulated phone app with a
 * robot and a radio, under fake timers. A test enters the host, opens a connection without waiting
 * for it, chooses the robot once the list has had time to fill, and only then awaits the result.
 * Faults are set on the simulated app, which can refuse or leave unanswered the operations that
 * are named. Results are read from both sides: the connection state and dialogs of the program,
 * and the calls, movement and link that the app has recorded.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import { enterPhone } from '../../../tests/hosts/entered';
import type { PhoneOptions } from '../../../tests/hosts/phone';
import { DeviceConnectionState, UpdateNeededOptions } from '../types/HWEnums';
import type { PelloDibbitBLE } from './PelloDibbitBLE';

const { Disconnected, Scanning, Connecting, Connected, UpdatingFirmware } = DeviceConnectionState;

// The limits involved run to 10 seconds and beyond, so the tests move a fake clock on by hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The program's own interface and controller, inside the app. */
async function start(host: 'Android' | 'iOS', options: PhoneOptions = {}) {
  // The host has to be in place before the program's modules load, because creating the interface
  // already calls the app to stop and release a robot. That is why these modules are imported
  // here, and the class above only as a type.
  const app = enterPhone(host, options);
  const { orvaneDibbitController: controller } = await import('../controllers/OrvaneDibbitController');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { GlobalEventSystem } = await import('../../GlobalEventSystem');
  const hardware = (await (await import('../HWInterface')).getInterface()) as PelloDibbitBLE;
  await controller.start();
  const states: DeviceConnectionState[] = [];
  GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state) => {
    // Several notices may carry the same state. Dropping repeats in a row leaves just the
    // transitions, so a test can compare the whole sequence.
    if (states.at(-1) !== state) states.push(state);
  });
  return { app, controller, hardware, states, MODALCONTROL };
}

async function connect(host: 'Android' | 'iOS', options: PhoneOptions = {}) {
  const started = await start(host, options);
  // This promise settles only after the robot has been chosen and reported. Awaiting it before the
  // choice below would never get that far.
  const opened = started.hardware.openConnection();
  await pass(300);
  void started.hardware.openConnectionToRobot('00A3F22C').catch(() => {});
  expect(await outcome(opened)).toBe(true);
  await pass(200);
  return started;
}

test.each(['Android', 'iOS'] as const)(
  'in the %s app a robot is found, chosen, driven and let go',
  async (host) => {
    const { app, controller, hardware, states } = await connect(host, {
      robot: { name: 'Rosa', battery: 42 },
    });
    expect(hardware.getRobotInfo()).toMatchObject({ name: 'Rosa', battery: 42, serial: '00A3F22C' });
    const { y } = app.robot.body;
    await outcome(controller.driveFor(100, 50));
    // Driving forward lowers y, hence start minus end. With 0 digits the result may be off by less
    // than 0.5.
    expect(y - app.robot.body.y).toBeCloseTo(100, 0);
    await outcome(controller.drive(50));
    await outcome(hardware.closeConnection());
    expect([app.robot.log.at(-1), app.radio.isConnected]).toEqual(['(stop)', false]);
    expect(states).toEqual([Scanning, Connecting, Connected, Disconnected]);
  },
);

// The first two cases fail after the choice, the third before it, when the search itself is
// refused. They reach the caller through the same promise, and differ in the message key.
test.each<[string, PhoneOptions, string]>([
  ['refuses', { refuses: { BLEConnectToDevice: 'busy' } }, 'Robot does not answer'],
  ['says nothing', { silent: ['BLEConnectToDevice'] }, 'Robot does not answer'],
  ['may not use Bluetooth', { refuses: { BLEStartScanning: 'unauthorized' } }, 'Robots cannot be looked for'],
])('an app that %s ends the search with a word', async (_, options, messageKey) => {
  const { hardware } = await start('iOS', options);
  const opened = hardware.openConnection();
  // The rejection may come while time passes, before the expectation below listens for it. Without
  // this handler it would count as unhandled and fail the run.
  opened.catch(() => {});
  await pass(300);
  // A refused search is over by now, and choosing a robot would move the ended attempt on to
  // connecting.
  if (hardware.scanning) hardware.openConnectionToRobot('00A3F22C').catch(() => {});
  await expect(outcome(opened)).rejects.toMatchObject({ messageKey });
  expect(hardware.connectionState).toBe(Disconnected);
});

test('a list that is closed or pushed aside ends the search', async () => {
  const { app, hardware, MODALCONTROL } = await start('Android');
  const opened = hardware.openConnection();
  await pass(100);
  // The alert takes the place of the list. The interface watches the dialog store, sees another id
  // there and closes the attempt, which resolves with false instead of failing. As no robot was
  // chosen, stopping the scan is the last call, with no disconnect after it.
  MODALCONTROL.alert('something else');
  expect(await outcome(opened)).toBe(false);
  await pass(100);
  expect([hardware.connectionState, app.names().at(-1)]).toEqual([Disconnected, 'BLEStopScanning']);
});

test('no list is left behind when the app goes into the background during a search', async () => {
  const { app, hardware, MODALCONTROL } = await start('iOS');
  const opened = hardware.openConnection();
  await pass(100);
  app.suspend();
  expect(await outcome(opened)).toBe(false);
  expect([hardware.connectionState, MODALCONTROL.store.get().dialog]).toEqual([Disconnected, null]);
});

// The moments count from the choice. At 20, 95 and 130 ms the robot has not been reported yet, so
// the attempt ends with false. At 160 ms it has already succeeded, and the suspension closes a
// finished connection.
test.each([20, 95, 130, 160])(
  'a connection called off after %i ms leaves no robot behind',
  async (moment) => {
    const { app, hardware, states } = await start('Android');
    const opened = hardware.openConnection();
    await pass(300);
    hardware.openConnectionToRobot('00A3F22C').catch(() => {});
    await pass(moment);
    app.suspend();
    // Parting may take 1500 ms for the last words and 2000 ms for the link to go down, 3500 ms
    // together. The wait also covers a late report of the robot, which the interface must answer
    // with a disconnect.
    await pass(5000);
    expect(await outcome(opened)).toBe(moment > 150);
    expect([app.radio.isConnected, hardware.connected, states.at(-1)]).toEqual([false, false, Disconnected]);
  },
);

test('an answer that an earlier connection still waits for does not end the new one', async () => {
  const { app, hardware } = await start('iOS', { silent: ['BLEConnectToDevice'] });
  const first = hardware.openConnection();
  await pass(100);
  hardware.openConnectionToRobot('00A3F22C').catch(() => {});
  await pass(100);
  app.suspend();
  expect(await outcome(first)).toBe(false);
  app.silent = [];
  const second = hardware.openConnection();
  // The new search starts only when the first link is closed, which can take the full 2 seconds if
  // no disconnection is reported.
  await pass(3000);
  void hardware.openConnectionToRobot('00A3F22C');
  expect(await outcome(second)).toBe(true);
  // Now the limits of the first attempt run out as well. They look at their own encounter, which
  // has been left, and so must not touch the connection that stands.
  await pass(30_000);
  expect(hardware.connectionState).toBe(Connected);
});

test('a robot that the app still holds for a page that broke down is stopped, and can be found again', async () => {
  const { app, controller } = await connect('iOS');
  await outcome(controller.drive(50));
  // The next import builds the program anew, like a reloaded page, while the simulated app keeps
  // its robot moving and connected. The new interface knows nothing of that robot, so the stop and
  // disconnect in its constructor have to do the work.
  vi.resetModules();
  const { getInterface } = await import('../HWInterface');
  const hardware = (await getInterface()) as PelloDibbitBLE;
  await pass(200);
  expect([app.robot.isMoving, app.radio.isConnected]).toEqual([false, false]);
  const opened = hardware.openConnection();
  await pass(300);
  void hardware.openConnectionToRobot('00A3F22C');
  expect(await outcome(opened)).toBe(true);
});

test('a robot that goes away is reported, and its moves end', async () => {
  const { app, controller, hardware, states } = await connect('Android');
  const move = controller.driveFor(1000, 10);
  await pass(300);
  app.radio.drop();
  await expect(outcome(move)).rejects.toThrow('robot was lost');
  expect(states.at(-1)).toBe(Disconnected);
  // The check for a robot throws inside an async method, so it arrives as a rejection and not as
  // an exception at the call.
  await expect(hardware.executeScriptCommand('DRIVE 50')).rejects.toMatchObject({
    name: 'NoBrainConnectedError',
  });
});

test('when the app goes into the background the run ends, then the robot stops, then the link closes', async () => {
  const { app, controller, hardware } = await connect('iOS');
  await outcome(controller.drive(50));
  const before = app.log.length;
  app.suspend();
  await pass(500);
  expect([app.robot.isMoving, app.radio.isConnected, hardware.connectionState]).toEqual([
    false,
    false,
    Disconnected,
  ]);
  // Script lines are told apart by their text, which is the first argument. Calls without
  // arguments go by their name.
  const asked = app.log.slice(before).map(({ name, args }) => args[0] ?? name);
  const order = ['END', 'BLEStopScriptEngine', 'BLEDisconnectFromDevice'].map((each) => asked.indexOf(each));
  // The numbers need a comparator, since the default sort compares text and would put 10 before 9.
  expect(order).toEqual([...order].sort((a, b) => a - b));
  // A call that was not made has the index -1, and a list such as -1, 4, 7 would still pass as
  // sorted.
  expect(order).not.toContain(-1);
});

describe.each(['Android', 'iOS'] as const)('in the %s app the construction kit', (host) => {
  async function connectKit() {
    const app = enterPhone(host, { isKit: true });
    vi.stubEnv('VITE_PRODUCT_LINE', 'pello');
    const { pelloController: controller } = await import('../controllers/OrvanePelloController');
    const { addDevice, emptyRobot } = await import('../../../tests/robots/configured');
    await emptyRobot('Pello');
    addDevice('Trundle', [1, 2, 3, 4]);
    const hardware = (await (await import('../HWInterface')).getInterface()) as PelloDibbitBLE;
    await controller.start();
    const opened = hardware.openConnection();
    await pass(300);
    void hardware.openConnectionToRobot('00A3F22C');
    expect(await outcome(opened)).toBe(true);
    return { app, controller, hardware };
  }
  afterEach(() => void vi.unstubAllEnvs());

  test('follows the sticks and the buttons', async () => {
    const { app, controller } = await connectKit();
    await (await import('../../AppInfo')).appState.setAppState({ tabMode: 'Drive' });
    const { ArrowDirections, createRemoteSession } = await import('../../layout/remoteControl/remoteSession');
    const session = createRemoteSession(controller);
    const close = session.open();
    await pass(12_000);
    session.moveStick('left', 0, 100);
    session.controlPort2(ArrowDirections.Up);
    await pass(300);
    expect([app.robot.isMoving, app.robot.log.at(-1)]).toEqual([true, 'SET_SWITCH_LED 1 100']);
    // The stick is still pushed to 100 here, so the robot can come to rest only because the
    // session closes.
    close();
    await pass(300);
    expect(app.robot.isMoving).toBe(false);
  });

  test('rests with loose motors before its link closes, also when a program ends in the same moment', async () => {
    const { app, controller, hardware } = await connectKit();
    await pass(7000);
    await outcome(controller.drive(25));
    const before = app.log.length;
    // Both endings start in the same tick, so the stop of the program overlaps with the parting of
    // the suspended app.
    app.suspend();
    void controller.stopPello();
    await pass(2000);
    const asked = app.log.slice(before).map(({ name, args }) => args[0] ?? name);
    expect(asked).toContain('END');
    const afterStop = asked.slice(asked.lastIndexOf('BLEStopScriptEngine') + 1);
    // The set merges repeats but keeps the order of first appearance. After the last engine stop
    // the motors are let loose, then the link goes. Another engine stop in between would brake
    // them again, which is why the interface skips it for a robot at rest.
    expect([...new Set(afterStop)]).toEqual(['DRIVE_STOP 2', 'EnableSleep', 'BLEDisconnectFromDevice']);
    expect([app.radio.isConnected, hardware.connectionState]).toEqual([false, Disconnected]);
  });
});

test('an app that no longer answers does not keep the link open in the background', async () => {
  const { app, controller, hardware } = await connect('Android');
  await outcome(controller.drive(50));
  app.silent = ['sendDibbitCommand'];
  app.suspend();
  // The last words cannot get through and are given up after 1500 ms. The remaining second is for
  // the engine stop and the disconnect, separate operations that the app still answers.
  await pass(2500);
  expect([app.robot.isMoving, hardware.connectionState]).toEqual([false, Disconnected]);
});

test("the app's own update is shown, and a robot that doesn't come back from it is lost", async () => {
  const { app, hardware, states } = await connect('iOS');
  const tell = globalThis as unknown as Record<string, (value: number) => void>;
  // The app reports by calling global functions, so this takes the same way in. The first progress
  // notice is what marks the robot as updating.
  tell.onPelloDibbitBLEDeviceFWUpdateProgress?.(10);
  app.radio.drop();
  expect([hardware.connectionState, hardware.canDoWork()]).toEqual([UpdatingFirmware, false]);
  // A link lost during an update counts as a restart, so the state holds at first. When the
  // update's time limit passes, it is completed as failed and the robot is given up.
  await pass(16_000);
  expect([states.slice(-2), hardware.updatingDevice]).toEqual([[UpdatingFirmware, Disconnected], false]);
});

test.each([
  [0, 'has its new software'],
  [2, 'did not work'],
])("people follow the app's own update in a dialog, and are told how it ends (%i)", async (code, words) => {
  const { hardware, MODALCONTROL } = await connect('iOS');
  // The dialog has to be listening before the first progress notice, because the start of an
  // update is announced once.
  (await import('../../layout/robot/smallRobotUpdates')).showHostUpdates(hardware);
  hardware.onPelloDibbitBLEDeviceFWUpdateProgress(10);
  expect(MODALCONTROL.store.get().dialog?.body?.view).toBe('progress');
  hardware.onPelloDibbitBLEDeviceFWUpdateComplete(code);
  await pass(10);
  expect(MODALCONTROL.store.get().dialog?.message).toContain(words);
});

/**
 * After a successful update the interface asks for the newest version and takes it as installed.
 * If that request is refused, a robot without software keeps an unknown version, and the verdict
 * is unsure instead of up to date.
 */
const { UpToDate, Unsure } = UpdateNeededOptions;
test.each<[string, [number, number, number, number], Record<string, string>, UpdateNeededOptions]>([
  ['old', [1, 1, 0, 0], {}, UpToDate],
  ['no', [0, 0, 0, 0], {}, UpToDate],
  ['no', [0, 0, 0, 0], { BLEGetCurrentFirmwareFor: 'offline' }, Unsure],
])(
  'a robot with %s software that the app has updated needs none, also after its restart',
  async (_, firmware, refuses, need) => {
    const { app, hardware } = await connect('Android', { robot: { firmware } });
    expect(hardware.getRobotInfo()?.robotNeedsFirmwareUpdate).toBe(UpdateNeededOptions.NeedsUpdate);
    app.refuses = refuses;
    const tell = globalThis as unknown as Record<string, (...values: unknown[]) => void>;
    tell.onPelloDibbitBLEDeviceFWUpdateProgress?.(100);
    // The link drops before completion is reported, as in a restart. Completion then sets the
    // encounter back to idle, the one stage without a link in which a robot may return without
    // being chosen again.
    app.radio.drop();
    tell.onPelloDibbitBLEDeviceFWUpdateComplete?.(0);
    await pass(100);
    // The version and mode given here do not count. The interface uses its own record of the
    // chosen robot, so the verdict shows whether that record was brought up to date.
    tell.onPelloDibbitBLEDeviceConnected?.('Rosa', '00A3F22C', '1.2.0', 0x10);
    await pass(100);
    expect([hardware.connectionState, hardware.getRobotInfo()?.robotNeedsFirmwareUpdate]).toEqual([
      Connected,
      need,
    ]);
  },
);

test('a robot that the app cannot stop is cut off, with a word', async () => {
  const { app, controller, hardware, MODALCONTROL } = await connect('iOS');
  await outcome(controller.drive(50));
  // The refusal lasts, so the second try fails too. Only then does the interface cut the link and
  // show the alert.
  app.refuses.BLEStopScriptEngine = 'busy';
  await controller.stopScriptEngine();
  await pass(3000);
  expect([hardware.connectionState, app.radio.isConnected]).toEqual([Disconnected, false]);
  expect(MODALCONTROL.store.get().dialog?.message).toContain('did not hear “Stop”');
});

// The interface raises different errors for a refusal and for silence, but the missed line has to
// be reported exactly once in both cases.
test.each(['refuses', 'never answers'])('a line that the app %s is reported as missed', async (how) => {
  const { app, controller } = await connect('iOS');
  const missed = vi.fn();
  (await import('../../GlobalEventSystem')).GlobalEventSystem.on('HWInterface.CommandRefused', missed);
  if (how === 'refuses') app.refuses.sendDibbitCommand = 'busy';
  else app.silent.push('sendDibbitCommand');
  await expect(outcome(controller.driveFor(100, 50))).rejects.toThrow();
  expect(missed).toHaveBeenCalledOnce();
});

test('a robot that falls silent without disconnecting is lost after a few seconds', async () => {
  const { app, controller, hardware } = await connect('Android');
  await outcome(controller.drive(50));
  await pass(10_000);
  // The radio stays connected, so no disconnection notice comes and the silence itself has to be
  // noticed. At 2 seconds the robot still counts as connected, at 5 it is lost.
  app.robot.isSilent = true;
  await pass(2000);
  expect(hardware.connectionState).toBe(Connected);
  await pass(3000);
  expect(hardware.connectionState).toBe(Disconnected);
  expect(app.robot.log.at(-1)).toBe('(stop)');
});

test('no search begins while the app updates the robot', async () => {
  const { app, hardware } = await connect('Android');
  hardware.onPelloDibbitBLEDeviceFWUpdateProgress(10);
  await expect(hardware.openConnection()).rejects.toMatchObject({ messageKey: 'robot.isUpdating' });
  // The refused search must leave the link alone, as the update still runs over it.
  expect([hardware.connectionState, app.radio.isConnected]).toEqual([UpdatingFirmware, true]);
});
