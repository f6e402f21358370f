/** All checks: types, lint, unit tests, browser tests. `npm test -- console` runs only the tests whose file matches. */
import { ensureChromium, installPackages, run, tool } from './prepare.mjs';

installPackages();
const only = process.argv.slice(2);
process.env.CHROMIUM_PATH = ensureChromium();
if (only.length === 0) await import('./check.mjs');
run(tool('vitest'), ['run', '--passWithNoTests', ...only]);
run(tool('playwright'), ['test', '--pass-with-no-tests', ...only]);
