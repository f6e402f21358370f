/** The arm's driver and a stand-in under the real clock, for the figure of tools/bench/arm.bench.mjs. */

import { waitms } from '@pelmora/basics';
import { OrvaneSerialDeviceWendal } from '../../src/HardwareInterface/DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDeviceWendal';
import { OrvaneWebSerial } from '../../src/HardwareInterface/ORVANESerial/OrvaneWebSerial';
import { ArmPrivatePM } from '../../src/HardwareInterface/Wendal/ArmPrivatePM';
import { WendalOrvaneSerial } from '../../src/HardwareInterface/Wendal/genericComs/WendalOrvaneSerial';
import { installDesk } from '../controllers';

/** From asking for Stop until the arm has it, with fifty moves queued before an arm that takes 100 ms for a reply. */
export async function timeStops(rounds: number): Promise<number[]> {
  Object.defineProperty(globalThis, 'navigator', { value: {}, configurable: true });
  const arm = installDesk(globalThis, { arm: {}, userPortFirst: true }).arm!;
  const link = new WendalOrvaneSerial(
    new OrvaneSerialDeviceWendal((filters) => new OrvaneWebSerial(filters)),
  );
  const driver = new ArmPrivatePM(link, 50);
  if ((await driver.openChosenPort()) !== 'arm') throw new Error('the arm has not answered');
  arm.user.latency = 100;
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    for (let move = 0; move < 50; move++) driver.moveTo(150, move % 2 ? 100 : -100, 100).catch(() => {});
    await waitms(110 + ((round * 7) % 100));
    const start = performance.now();
    const halted = driver.halt();
    while (arm.commands.at(-1)?.name !== 'HALT') await new Promise(setImmediate);
    times.push(performance.now() - start);
    await halted;
  }
  await link.close();
  return times;
}
