/** A controller that prints as fast as its cable allows, with the console open. */
import { root } from '../prepare.mjs';
import { load, newPage, report, serveLine } from './kit.mjs';

const { bundleOnce, end } = await load('tests/bundle.ts', 'kelda');
const desk = await bundleOnce(new URL('tests/controllers/inPage.ts', `file://${root}`));
await end();

const page = await newPage();
await page.addInitScript({
  content: `window.deskOptions = { granted: true };\n${desk}`,
});
await page.goto(await serveLine('kelda'));
await page.getByRole('button', { name: /Kelda is ready/ }).waitFor();
await page.getByRole('button', { name: 'Console', exact: true }).click();

const longestHold = await page.evaluate(async () => {
  let worst = 0;
  new PerformanceObserver((list) => {
    for (const entry of list.getEntries()) worst = Math.max(worst, entry.duration);
  }).observe({ entryTypes: ['longtask'] });
  for (let line = 1; line <= 10_000; line++) {
    window.desk.brain.print(`line ${line}: speed 50, heading 123.45\r\n`);
    if (line % 100 === 0) await new Promise((resolve) => setTimeout(resolve, 5));
  }
  await new Promise((resolve) => setTimeout(resolve, 500));
  return worst;
});
await page.getByRole('log').getByText('line 10000:').waitFor();
// The browser reports tasks from 50 ms on; no report means that none was that long.
report("10,000 lines of a controller's output, longest hold of the page", longestHold, 50, 'ms', {
  digits: 0,
});
await page.context().close();
