/**
 * Measures speed against its goals, all in one run on this machine: `npm run bench`, or `npm run bench -- size` for the files
 * of tools/bench whose name matches. Ends with an error when a goal is missed. What is compared with a bare library is
 * measured beside it, turn by turn.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { installPackages, root } from './prepare.mjs';

await installPackages();
const [only = ''] = process.argv.slice(2);

let isMissed = false;
for (const file of readdirSync(`${root}tools/bench`)) {
  if (!file.endsWith('.bench.mjs') || !file.includes(only)) continue;
  // Stand-ins of robots leave their marks on a process, and the next file would find them.
  const { status } = spawnSync(process.execPath, [`${root}tools/bench/oneFile.mjs`, file], {
    stdio: 'inherit',
  });
  isMissed ||= status !== 0;
}
process.exit(isMissed ? 1 : 0);
