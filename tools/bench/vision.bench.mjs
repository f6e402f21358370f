/** A frame of the vision utility with seven colours and eight codes, against one bare pass over its pixels. */
import { load, median, report } from './kit.mjs';

const paths = [
  'tests/controllers/clip.ts',
  ...['AIVisionSensor', 'colorModel'].map(
    (name) => `packages/robot-config/AIVisionUtility/detection/${name}.ts`,
  ),
];
const modules = [];
for (const path of paths) modules.push(await load(path, 'kelda'));
/**
 * Every module brings an end of its own, and merging keeps just the last. The list of modules is
 * therefore kept for closing them all.
 */
const { drawFrame, AIVisionSensor, applyMatrix } = Object.assign({}, ...modules);

const sensor = new AIVisionSensor();
const colors = [
  [210, 40, 40],
  [40, 170, 60],
  [40, 70, 200],
  [220, 200, 30],
  [200, 40, 200],
  [30, 190, 190],
  [230, 120, 20],
];
for (const [at, rgb] of colors.entries()) sensor.setMatch(at + 1, `C${at}`, ...rgb, 12, 0.25);
// Each code is three neighbouring colour numbers, wrapping from 7 to 1: at 5 gives 6, 7, 1.
for (let at = 0; at < 8; at++) sensor.setSeq(at + 1, '', ...[0, 1, 2].map((step) => ((at + step) % 7) + 1));

const frames = [1, 2, 3].map((seed) => drawFrame(seed));
const pixels = frames[0].slice();
const mask = new Uint8Array(640 * 480);
/**
 * Reads three of the four bytes of each pixel. The sum wraps in the byte array, so 350 is stored
 * as 94, which does not matter for the time.
 */
function barePass() {
  for (let at = 0; at < mask.length; at++)
    mask[at] = pixels[at * 4] + pixels[at * 4 + 1] + pixels[at * 4 + 2];
}
function frame() {
  applyMatrix(pixels);
  sensor.process(pixels);
}
const time = (work, round) => {
  // Every run gets a fresh picture in the same buffer, copied before the clock starts.
  pixels.set(frames[round % 3]);
  const start = performance.now();
  work();
  return performance.now() - start;
};

// A first run outside the count, so that what is set up once weighs on neither times nor bytes.
time(frame, 0);
const [ours, bare] = [[], []];
let allocated = 0;
for (let round = 0; round < 200; round++) {
  const before = process.memoryUsage().arrayBuffers;
  ours.push(time(frame, round));
  // Only growth is added. A collection during a frame makes the difference negative, and must not
  // cancel what other frames allocated.
  allocated += Math.max(0, process.memoryUsage().arrayBuffers - before);
  bare.push(time(barePass, round));
}
const detail = `, ${median(ours).toFixed(2)} ms against ${median(bare).toFixed(2)} ms, ${sensor.boxes.length} boxes`;
report(
  'A camera frame corrected and searched, against a bare pass',
  median(ours) / median(bare),
  5,
  'times',
  { digits: 2, detail },
);
report('Buffers made by 200 such frames', allocated, 0, 'bytes', { digits: 0 });
for (const { end } of modules) await end();
