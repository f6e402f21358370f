/** For unit tests: a driver on a cable to a stand-in arm, under a fake clock. */
import { appState } from '../../src/AppInfo';
import { OrvaneSerialDeviceWendal } from '../../src/HardwareInterface/DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDeviceWendal';
import { OrvaneWebSerial } from '../../src/HardwareInterface/ORVANESerial/OrvaneWebSerial';
import { ArmPrivatePM } from '../../src/HardwareInterface/Wendal/ArmPrivatePM';
import { CommandQueue } from '../../src/HardwareInterface/Wendal/cmdQueue';
import { WendalDummySerial } from '../../src/HardwareInterface/Wendal/genericComs/WendalDummySerial';
import { WendalOrvaneSerial } from '../../src/HardwareInterface/Wendal/genericComs/WendalOrvaneSerial';
import { WendalUpdater } from '../../src/HardwareInterface/Wendal/WendalUpdater';
import { outcome } from '../clock';
import type { DeskOptions } from '.';
import { setUpDesk } from './connected';

/**
 * Sets everything up but opens no port, so a test can watch the connection being made. `options`
 * are spread last and may replace the type or the arm's settings.
 */
export async function armOnDesk(options: DeskOptions = {}, given?: ArmPrivatePM) {
  const desk = setUpDesk({ type: 'Torra', arm: {}, userPortFirst: true, ...options });
  // The queue belongs to the class, not to a driver, so commands left by an earlier test would
  // still be in it.
  CommandQueue.clear();
  await appState.setAppState({ hardwareTarget: 'arm' });
  // A new driver starts on a dummy line, which `setConnectionInstance` replaces below with the
  // link to the desk.
  const driver = given ?? new ArmPrivatePM(new WendalDummySerial(), 50);
  const link = new WendalOrvaneSerial(
    new OrvaneSerialDeviceWendal((filters) => new OrvaneWebSerial(filters)),
  );
  driver.setConnectionInstance(link);
  return { ...desk, arm: desk.arm!, driver, link };
}

/**
 * Throws unless opening ends in 'arm', so that a test never goes on with a dead line. Emptying
 * `commands` in place then leaves only what the test itself causes.
 */
export async function connectedArm(options?: DeskOptions, given?: ArmPrivatePM) {
  const desk = await armOnDesk(options, given);
  if ((await outcome(desk.driver.openChosenPort())) !== 'arm') throw new Error('the arm has not answered');
  desk.arm.commands.length = 0;
  return desk;
}

/**
 * The updater gets the link's device while no port is open yet; opening is left to the test.
 */
export async function armWithUpdater(options?: DeskOptions) {
  const desk = await armOnDesk(options);
  const updater = new WendalUpdater(desk.driver);
  updater.attach(desk.link.device);
  return { ...desk, updater };
}
