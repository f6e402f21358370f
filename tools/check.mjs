/** Types, lint and exports that nothing uses, without the tests: `npm run check`. */
import { installPackages, run, tool } from './prepare.mjs';

await installPackages();
console.log('Checking types and lint ...');
run(tool('tsc'), ['-p', '.']);
run(tool('biome'), ['check', '--max-diagnostics=50', '.']);
run(process.execPath, ['tools/unusedExports.mjs']);
