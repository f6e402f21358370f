import { execFile } from 'node:child_process';
import { rmSync } from 'node:fs';
import os from 'node:os';
import { promisify } from 'node:util';
import { root } from './prepare.mjs';

/** The eight product lines that this code base builds, by the value of PRODUCT_LINE. */
export const lines = ['dibbit', 'kelda', 'mibo', 'torra', 'pello', 'sarvik', 'flenn', 'lumora'];

/** The line that this run is for, by its name. Ends with a plain word when there is no such line. */
export function chosenLine(word = process.env.PRODUCT_LINE) {
  const line = (word || 'dibbit').toLowerCase();
  if (lines.includes(line)) return line;
  console.error(`There is no product line "${line}". The lines are ${lines.join(', ')}.`);
  process.exit(1);
}

/** For the tests only: a line under a name that the program does not know. */
const copies = { ninth: 'flenn' };

/** For the tests only: where their services are. Each test names its own in the page's settings. */
export const testServices = {
  contentServer: 'https://*.test',
  helpSite: 'https://help.test',
  // Another host than the linter's: a header that allows "ws:" allows "wss:", too.
  compilerService: 'https://127.0.0.1:*',
  linterService: 'http://localhost:*',
};

export const isKnown = (name) => lines.includes(name) || Object.hasOwn(copies, name);

/** Writes a line into dist/<line>, and answers the build's warnings. Fails with what it has printed, and leaves nothing half done. */
export async function buildLine(line, laterServices = {}) {
  const vite = `${root}node_modules/vite/bin/vite.js`;
  const options = {
    cwd: root,
    env: {
      ...process.env,
      PRODUCT_LINE: copies[line] ?? line,
      PRODUCT_NAME: line,
      LATER_SERVICES: JSON.stringify(laterServices),
    },
  };
  const build = promisify(execFile)(process.execPath, [vite, 'build', '--logLevel', 'warn'], options);
  const end = () => build.child.kill();
  process.once('exit', end);
  try {
    return (await build).stderr;
  } catch (error) {
    rmSync(`${root}dist/${line}`, { recursive: true, force: true });
    throw error;
  } finally {
    process.off('exit', end);
  }
}

/** Answers the warnings of all builds. */
export async function buildLines(wanted, laterServices) {
  console.log(`Building ${wanted.join(', ')} ...`);
  const waiting = [...wanted];
  let warnings = '';
  const work = async () => {
    for (let line = waiting.shift(); line; line = waiting.shift())
      warnings += await buildLine(line, laterServices);
  };
  // A build keeps about two cores busy.
  await Promise.all(Array.from({ length: Math.min(4, Math.ceil(os.availableParallelism() / 2)) }, work));
  return warnings;
}

/** The files that each web server knows. To some, all others are only bytes. */
export const contentTypes = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
};
