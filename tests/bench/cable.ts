/** A device and a stand-in under the real clock, for the figures of tools/bench/cable.bench.mjs. */

import { waitms } from '@pelmora/basics';
import { OrvaneSerialDeviceKelda } from '../../src/HardwareInterface/DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDeviceKelda';
import { OrvaneWebSerial } from '../../src/HardwareInterface/ORVANESerial/OrvaneWebSerial';
import { type DeskOptions, installDesk } from '../controllers';

async function connect(options: DeskOptions) {
  Object.defineProperty(globalThis, 'navigator', { value: {}, configurable: true });
  const desk = installDesk(globalThis, options);
  const device = new OrvaneSerialDeviceKelda((filters) => new OrvaneWebSerial(filters));
  await device.openConnection();
  return { ...desk, device };
}

/** The least is one reply's time for each packet: a bare timer, measured beside it. */
export async function timeDownloads(size: number, rounds: number) {
  const { device, brain } = await connect({});
  const times = { ours: [] as number[], least: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    let start = performance.now();
    const isThere = await device.downloadProgram(new Uint8Array(size), {
      name: 'Large',
      slot: 0,
      language: 'cpp',
    });
    if (!isThere) throw new Error('the download failed');
    times.ours.push(performance.now() - start);
    start = performance.now();
    for (let sent = 0; sent < size; sent += brain.volumes.packetSize) await waitms(brain.admin.latency);
    times.least.push(performance.now() - start);
  }
  await device.closeConnection();
  return times;
}

/** From asking for Stop until a polled handheld controller has it, at many moments between the polls. */
export async function timeStops(rounds: number): Promise<number[]> {
  const { device, brain } = await connect({ handheld: {} });
  const times: number[] = [];
  let asked = 0;
  brain.stop = () => void times.push(performance.now() - asked);
  for (let round = 0; round < rounds; round++) {
    await waitms(round % 37);
    asked = performance.now();
    await device.stop();
  }
  await device.closeConnection();
  return times;
}
