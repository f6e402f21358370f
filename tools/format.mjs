/** Puts the layout of all files right: `npm run format`. */
import { installPackages, run, tool } from './prepare.mjs';

await installPackages();
run(tool('biome'), ['check', '--write', '.']);
