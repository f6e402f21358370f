/** Runs one file of the bench, and says how its figures stand to their goals. */
import { browser, results } from './kit.mjs';

await import(`./${process.argv[2]}`);
let isMissed = false;
for (const { name, value, goal, unit, digits, detail, atLeast } of results) {
  const isMet = atLeast ? value >= goal : value <= goal;
  isMissed ||= !isMet;
  const figure = `${value.toFixed(digits)} ${unit}${detail}`;
  console.log(
    `${isMet ? 'met   ' : 'MISSED'}  ${name}: ${figure} (goal: at ${atLeast ? 'least' : 'most'} ${goal})`,
  );
}
await browser.close();
process.exit(isMissed ? 1 : 0);
