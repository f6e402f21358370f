/** Writes a build into dist/<line>: `npm run build` for Dibbit or PRODUCT_LINE, `npm run build -- --all` for every line. */
import { chosenLine, lines } from './lines.mjs';
import { installPackages, run, tool } from './prepare.mjs';

await installPackages();
const chosen = process.argv.includes('--all') ? lines : [chosenLine()];
for (const line of chosen) {
  console.log(`Building ${line} ...`);
  run(tool('vite'), ['build', '--logLevel', 'warn'], { env: { ...process.env, PRODUCT_LINE: line } });
}
