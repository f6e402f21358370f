/** All checks: types, lint, unit tests, browser tests. `npm test -- console` runs only the tests whose file matches. */
import { createServer } from 'node:net';
import { buildLines, lines, testServices } from './lines.mjs';
import {
  ensureChromium,
  ensureCompiler,
  ensureLightChromium,
  ensureOthers,
  installPackages,
  run,
  tool,
} from './prepare.mjs';

/** The browser tests' usual port, or any other one while that is taken. */
const findPort = (wanted = 5199) =>
  new Promise((resolve) => {
    const server = createServer();
    server.once('error', () => resolve(findPort(0)));
    server.listen(wanted, 'localhost', () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });

await installPackages();
const only = process.argv.slice(2);
process.env.LIGHT_CHROMIUM_PATH = ensureLightChromium();
process.env.CHROMIUM_PATH = ensureChromium();
ensureCompiler();
ensureOthers();
if (only.length === 0) await import('./check.mjs');
run(tool('vitest'), ['run', '--passWithNoTests', ...only]);
if (only.length === 0) {
  await buildLines(lines, testServices);
  process.env.LINES_ARE_BUILT = '1';
}
process.env.TEST_PORT ||= await findPort();
run(tool('playwright'), ['test', '--pass-with-no-tests', ...only]);
