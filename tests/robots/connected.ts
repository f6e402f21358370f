/** For unit tests: the program's own interface and controller, connected to a stand-in robot under a fake clock. */
import { vi } from 'vitest';
import { orvaneDibbitController } from '../../src/HardwareInterface/controllers/OrvaneDibbitController';
import { getInterface } from '../../src/HardwareInterface/HWInterface';
import type { PelloDibbitWebBLE } from '../../src/HardwareInterface/PelloDibbit/PelloDibbitWebBLE';
import { outcome, pass } from '../clock';
import { type DemoRobotOptions, installDemoRobot } from './bluetooth';

export async function installRobot(options?: DemoRobotOptions) {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', {});
  const robot = installDemoRobot(globalThis, options);
  const hardware = (await getInterface()) as PelloDibbitWebBLE;
  await orvaneDibbitController.start();
  await hardware.closeConnection();
  return { robot, hardware, controller: orvaneDibbitController };
}

export async function connectRobot(options?: DemoRobotOptions) {
  const installed = await installRobot(options);
  await outcome(installed.hardware.openConnection());
  // The first report tells the controller how things are.
  await pass(200);
  return installed;
}
