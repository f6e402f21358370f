/** How long blocks take to become a program. */
import { root } from '../prepare.mjs';
import { median, newPage, report, serve } from './kit.mjs';

const folder = `${root}tests/bench`;
const build = {
  outDir: `${root}dist/bench-generators`,
  rolldownOptions: { input: `${folder}/generators.html` },
};
const address = `${await serve({ root: folder, build }, 'kelda')}generators.html`;

/**
 * Each page holds one program and its own list of times, which the turns below fill.
 */
async function pageWith(which, blockCount) {
  const page = await newPage();
  await page.goto(address);
  await page.evaluate((values) => window.openBlocks(...values), [which, blockCount]);
  return { page, times: [] };
}

const stock = await pageWith('stock', 1000);
const ours = {
  Python: [await pageWith('python', 1000), await pageWith('python', 4000)],
  'C++': [await pageWith('cpp', 1000), await pageWith('cpp', 4000)],
};
const all = [stock, ...Object.values(ours).flat()];
// The first turns show how far the browser is with its compiling, and not how long a program takes.
const warmUp = 20;
// The five pages take their turns one after another, so a slow spell of the machine falls on all
// of them. Of 80 turns the first 20 are dropped, which leaves 60 times per page.
for (let turn = 0; turn < 80; turn += 1) {
  for (const { page, times } of all) {
    const time = await page.evaluate(() => window.timeProgram());
    if (turn >= warmUp) times.push(time);
  }
}

function compare(name, goal, ...pages) {
  const [one, other] = pages.map(({ times }) => median(times));
  report(name, one / other, goal, 'times', {
    digits: 2,
    detail: `, ${one.toFixed(1)} ms against ${other.toFixed(1)} ms`,
  });
}

// The second goal allows four times the blocks five times the time, so growth may be slightly more
// than linear: with 10 ms for 1,000 blocks, 4,000 may take 50 ms.
for (const [language, [small, large]] of Object.entries(ours)) {
  compare(`1,000 blocks as ${language}, against the library's own Python generator`, 1.5, small, stock);
  compare(`4,000 blocks as ${language}, against 1,000`, 5, large, small);
}
for (const { page } of all) await page.context().close();
