/*
 * Runs both kinds of scan list without a page, each against a small fake of its source. For the
 * app list, the fake robot records calls and the events go through the real GlobalEventSystem, so
 * a test has to call stop or its listeners would hear the next one. For the desktop list, report
 * plays the shell and calls the registered listeners. Fake timers decide when a redraw happens.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GlobalEventSystem } from '../../../GlobalEventSystem';
import { DeviceConnectionState } from '../../../HardwareInterface/types/HWEnums';
import {
  createBrainScanList,
  createDesktopBrainScanList,
  type DesktopDevice,
  type ScanList,
} from './scanList';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * As long as redrawPause, so one tick brings exactly one redraw. The async form also lets promises
 * settle, which the desktop list needs for its Bluetooth check.
 */
const tick = () => vi.advanceTimersByTimeAsync(2000);
const names = ({ store }: ScanList) => store.get().brains.map(({ name }) => name);
const { Scanning, Connecting, Connected, Disconnected } = DeviceConnectionState;

const brain = (name: string) => ({ name, serial: `serial of ${name}` });
function search(connectionState = Scanning) {
  const robot = {
    connectionState,
    getRobotScanList: () => [brain('Ada')],
    openConnectionToRobot: vi.fn(async () => {}),
    closeConnection: vi.fn(async () => {}),
  };
  const onConnected = vi.fn();
  return { robot, onConnected, list: createBrainScanList(robot, onConnected) };
}

test('robots that were found before the list opened stay in it; later ones come with the next drawing', async () => {
  const { list } = search();
  const stop = list.start();
  expect(names(list)).toEqual(['Ada']);
  await tick();
  expect(names(list)).toEqual(['Ada']);
  GlobalEventSystem.fireEvent('HWInterface.DeviceListUpdate', [brain('Ada'), brain('Bo')]);
  // Each event replaces the whole list, so of two between redraws only the later one is drawn: Ada
  // and Bo are never shown together.
  GlobalEventSystem.fireEvent('HWInterface.DeviceListUpdate', [brain('Bo')]);
  expect(names(list)).toEqual(['Ada']);
  await tick();
  expect(names(list)).toEqual(['Bo']);
  stop();
  // Shows that stop also clears the redraw interval.
  expect(vi.getTimerCount()).toBe(0);
});

test('the list ends by itself when a robot is connected, whoever asked for it', () => {
  const { list, onConnected } = search();
  const stop = list.start();
  GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', Connecting);
  expect(onConnected).not.toHaveBeenCalled();
  GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', Connected);
  expect(onConnected).toHaveBeenCalledOnce();
  stop();
});

// Cancel closes only a link that is still being sought or made. A connected robot is kept, and
// when disconnected there is nothing to close.
test.each([
  [Scanning, 1],
  [Connecting, 1],
  [Connected, 0],
  [Disconnected, 0],
])('Cancel in the state %d closes %d connections', (state, closed) => {
  const { robot, list } = search(state);
  list.cancel();
  expect(robot.closeConnection).toHaveBeenCalledTimes(closed);
});

const device = (deviceName: string): DesktopDevice => ({ deviceName, deviceId: `id of ${deviceName}` });
/**
 * The listeners are held in a set, so a test can see through its size whether stop took the list's
 * own listener off again.
 */
function desktop(isBluetoothOn: () => Promise<boolean>) {
  const listeners = new Set<(devices: DesktopDevice[]) => void>();
  const proxy = {
    on: (_event: string, listener: (devices: DesktopDevice[]) => void) => void listeners.add(listener),
    off: (_event: string, listener: (devices: DesktopDevice[]) => void) => void listeners.delete(listener),
    selectDevice: vi.fn(),
  };
  const report = (...found: string[]) => {
    for (const listener of listeners) listener(found.map(device));
  };
  return { proxy, listeners, report, list: createDesktopBrainScanList(proxy, isBluetoothOn) };
}

test('the desktop list stands in the order of names and drops what is gone', async () => {
  const { list, report, listeners } = desktop(async () => true);
  const stop = list.start();
  report('Dibbit 7', 'Dibbit 2');
  await tick();
  expect(names(list)).toEqual(['Dibbit 2', 'Dibbit 7']);
  // Dibbit 2 is missing from this report and falls out, Dibbit 7 is kept, and Ada is added behind
  // it; sorting by name at the redraw then puts Ada first.
  report('Dibbit 7', 'Ada');
  await tick();
  expect(names(list)).toEqual(['Ada', 'Dibbit 7']);
  stop();
  expect(listeners.size).toBe(0);
});

test('with Bluetooth off the desktop list stays empty until somebody switches it on', async () => {
  let isOn = false;
  const { list, report } = desktop(async () => isOn);
  const stop = list.start();
  report('Ada');
  await tick();
  expect(list.store.get()).toMatchObject({ bluetoothEnabled: false, brains: [] });
  // Ada was reported while Bluetooth was off and was remembered without being drawn. The next tick
  // asks again, gets a yes and draws her, with no new report.
  isOn = true;
  await tick();
  expect(names(list)).toEqual(['Ada']);
  stop();
});

// Choosing and cancelling both end in selectDevice, which closes the request that the page has
// open.
test('the desktop shell always gets its answer', () => {
  const { list, proxy } = desktop(async () => true);
  list.choose('id of Ada');
  list.cancel();
  expect(proxy.selectDevice.mock.calls).toEqual([['id of Ada'], ['']]);
});
