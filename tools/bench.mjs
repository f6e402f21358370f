/**
 * Measures speed against its goals, all in one run on this machine: `npm run bench`, or `npm run bench -- size` for the files
 * of tools/bench whose name matches. Ends with an error when a goal is missed. What is compared with a bare library is
 * measured beside it, turn by turn.
 */
import { readdirSync } from 'node:fs';
import { installPackages, root } from './prepare.mjs';

await installPackages();
const { browser, results } = await import('./bench/kit.mjs');
const [only = ''] = process.argv.slice(2);

let isMissed = false;
for (const file of readdirSync(`${root}tools/bench`)) {
  if (!file.endsWith('.bench.mjs') || !file.includes(only)) continue;
  await import(`./bench/${file}`);
  for (const { name, value, goal, unit, digits, detail, atLeast } of results.splice(0)) {
    const isMet = atLeast ? value >= goal : value <= goal;
    isMissed ||= !isMet;
    const figure = `${value.toFixed(digits)} ${unit}${detail}`;
    console.log(
      `${isMet ? 'met   ' : 'MISSED'}  ${name}: ${figure} (goal: at ${atLeast ? 'least' : 'most'} ${goal})`,
    );
  }
}
await browser.close();
process.exit(isMissed ? 1 : 0);
