/** Stop, against a stand-in arm. */
import { load, report } from './kit.mjs';

/**
 * The slowest of 30 stops has to meet the goal, not their median.
 */
const { timeStops, end } = await load('tests/bench/arm.ts', 'torra');
report(
  'Stop on the wire of the arm with moves queued, slowest',
  Math.max(...(await timeStops(30))),
  50,
  'ms',
);
await end();
