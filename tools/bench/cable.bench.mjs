/** Downloads and Stop, against a stand-in controller that takes 2 ms for a reply. */
import { load, report, reportRatio } from './kit.mjs';

const { timeDownloads, timeStops, end } = await load('tests/bench/cable.ts', 'kelda');
const { ours, least } = await timeDownloads(200 * 1024, 7);
reportRatio('200 KB to a controller, against the least that its packet size allows', 1.2, ours, least);
report(
  'Stop on the wire while a handheld controller is polled, slowest',
  Math.max(...(await timeStops(200))),
  50,
  'ms',
);
await end();
