/** Writes a build into dist/<line>: `npm run build` for Dibbit or PRODUCT_LINE, `npm run build -- --all` for every line. */
import { buildLines, chosenLine, lines } from './lines.mjs';
import { endWith, installPackages } from './prepare.mjs';

await installPackages();
await buildLines(process.argv.includes('--all') ? lines : [chosenLine()]).catch(endWith);
