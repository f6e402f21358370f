/** All checks: types, lint, unit tests, browser tests. `npm test -- console` runs only the tests whose file matches. */
import { createServer } from 'node:net';
import { buildLines, lines, testServices } from './lines.mjs';
import {
  endWith,
  ensureCompiler,
  findChromium,
  findLightChromium,
  installPackages,
  run,
  runBeside,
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

const only = process.argv.slice(2);
ensureCompiler();
const browsers = runBeside(process.execPath, ['tools/browsers.mjs']);
await installPackages();
if (only.length > 0) run(tool('vitest'), ['run', '--passWithNoTests', ...only]);
else {
  await import('./check.mjs');
  // Unit tests also wait, and leave room for the builds. These say nothing before all unit tests have had their say.
  const builds = buildLines(lines, testServices).catch((error) => ({ error }));
  await runBeside(tool('vitest'), ['run']);
  const built = await builds;
  if (built.error) endWith(built.error);
  process.stderr.write(built);
  process.env.LINES_ARE_BUILT = '1';
}
await browsers;
process.env.LIGHT_CHROMIUM_PATH = findLightChromium();
process.env.CHROMIUM_PATH = findChromium();
process.env.TEST_PORT ||= await findPort();
run(tool('playwright'), ['test', '--pass-with-no-tests', ...only]);
