/** Writes a build into dist/<line>: `npm run build -- kelda` for that line, `npm run build -- --all` for every line. */
import { buildLines, chosenLine, lines } from './lines.mjs';
import { endWith, installPackages } from './prepare.mjs';

await installPackages();
const [line] = process.argv.slice(2);
process.stderr.write(await buildLines(line === '--all' ? lines : [chosenLine(line)]).catch(endWith));
