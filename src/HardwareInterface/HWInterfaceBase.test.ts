import { expect, test, vi } from 'vitest';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { getLogger } from '../logger';
import { HWInterfaceBase } from './HWInterfaceBase';
import { DeviceConnectionState } from './types/HWEnums';

const { Connected, Disconnected, Scanning } = DeviceConnectionState;

class TestInterface extends HWInterfaceBase {
  connectionState = Disconnected;
  protected override lowLevelLogMaxLineLimit = 2;
  getRobotInfo = () => undefined;
  isBrainConnected = () => false;
  protected override getLowLevelLogger = () => getLogger('test device');
  bind = () => this.bindLowLevelLogger();
}

test('the state is announced at every trigger, the hooks run only on a change', () => {
  const hardware = new TestInterface();
  const heard: unknown[] = [];
  hardware.on('deviceConnected', () => heard.push('connected'));
  hardware.on('deviceDisconnected', () => heard.push('disconnected'));
  GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state) => heard.push(state));
  for (const state of [Disconnected, Connected, Connected, Scanning, Disconnected]) {
    hardware.connectionState = state;
    hardware.triggerConnectionStateChange();
  }
  expect(heard).toEqual([
    Disconnected,
    Connected,
    'connected',
    Connected,
    Scanning,
    Disconnected,
    'disconnected',
  ]);
});

test('the newest lines of the device layer are kept, also those that the console does not show', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const hardware = new TestInterface();
  hardware.bind();
  const device = getLogger('test device');
  device.debug('first');
  device.debug('second', undefined, 2, { port: 3 });
  device.warn('third');
  expect(hardware.lowLevelLogLines.map((line) => line.replace(/^\[.*?Z\] /, ''))).toEqual([
    'debug (test device): second undefined 2 {"port":3}',
    'warn (test device): third',
  ]);
  expect([log.mock.calls.length, warn.mock.calls]).toEqual([0, [['third']]]);
  expect(() => hardware.setLowLevelLogLevel(6)).toThrow(RangeError);
});
