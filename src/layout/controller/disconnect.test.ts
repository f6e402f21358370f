/*
 * Checks that a single disconnect closes the Bluetooth and the USB link of one platform, after
 * both were opened side by side.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { outcome } from '../../../tests/clock';
import { BluetoothBrain } from '../../../tests/controllers/bluetooth';
import { setUpDesk } from '../../../tests/controllers/connected';
import { OrvaneConnectionMethod } from '../../HardwareInterface/types/HWEnums';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

it('one press on Disconnect ends both links of a camera robot', async () => {
  // Fresh modules, so that the line set next is the one they read when they are imported below.
  vi.resetModules();
  vi.stubEnv('VITE_PRODUCT_LINE', 'sarvik');
  new BluetoothBrain(setUpDesk({ granted: true, type: 'Sarvik' }).brain).install(navigator);
  const { disconnect } = await import('./connect');
  const platform = (await (await import('./controllerLink')).holdPlatform())!;
  const links = () => [platform.isUSBConnected, platform.isBLEConnected];
  await outcome(platform.openConnection(OrvaneConnectionMethod.BLE));
  await outcome(platform.openEstablishedConnection());
  // Both links must be up first, or the last check would prove nothing.
  expect(links()).toEqual([true, true]);
  await outcome(disconnect());
  expect(links()).toEqual([false, false]);
});
