/** For unit tests: the construction kit's controller, connected to its stand-in under a fake clock. */
import { vi } from 'vitest';
import { pass } from '../clock';
import type { DemoRobotOptions } from './bluetooth';
import { addDevice, emptyRobot } from './configured';
import { installDemoPello } from './pello';

export type Build = [type: string, ports: number[], name?: string][];
export const trundle: Build = [['Trundle', [1, 2, 3, 4]]];
export const arm: Build = [['Robot Arm', [1, 3, 4]]];

/** The test file has chosen the Pello line. The robot has just connected: its configuration is still to come. */
export async function connectPello(build: Build, options: DemoRobotOptions = {}) {
  const { getInterface } = await import('../../src/HardwareInterface/HWInterface');
  const { pelloController: controller } = await import(
    '../../src/HardwareInterface/controllers/OrvanePelloController'
  );
  const hardware = await getInterface();
  vi.useFakeTimers();
  vi.stubGlobal('navigator', {});
  const robot = installDemoPello(globalThis, options);
  await hardware?.closeConnection();
  await emptyRobot('Pello');
  for (const [type, ports, name] of build) addDevice(type, ports, { name });
  await controller.start();
  const opened = hardware?.openConnection();
  while (!hardware?.isBrainConnected()) await pass(5);
  await opened;
  return { robot, controller, hardware };
}

/** Configured, calibrated and with an empty log. */
export async function readyPello(build: Build) {
  const connected = await connectPello(build);
  await pass(6000);
  connected.robot.received.length = 0;
  return connected;
}
