/**
 * Writes the licences of the packages that the page is made of into webapp/public/static/ThirdPartyNotice.json, for the credits
 * dialog: `node tools/credits.mjs` after a change of the dependencies.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const target = join(root, 'webapp/public/static/ThirdPartyNotice.json');

/** The block editor asks for it only where there is no browser. */
const notInThePage = (name) => name === 'jsdom' || name.startsWith('@types/');

const readPackage = (folder) => JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

/** The folder of an installed package, looked for as Node does: beside the package that asks, then further up. */
function findPackage(name, from) {
  for (const folder of createRequire(join(from, 'package.json')).resolve.paths(name) ?? []) {
    if (existsSync(join(folder, name, 'package.json'))) return join(folder, name);
  }
  return null;
}

function collect(folder, found = new Map()) {
  const { dependencies = {}, optionalDependencies = {} } = readPackage(folder);
  for (const name of Object.keys({ ...dependencies, ...optionalDependencies })) {
    const installed = notInThePage(name) ? null : findPackage(name, folder);
    if (!installed || found.has(installed)) continue;
    found.set(installed, name);
    collect(installed, found);
  }
  return found;
}

function credit(folder, name) {
  const { license } = readPackage(folder);
  const files = readdirSync(folder).filter((file) => /^(licen[cs]e|copying|notice)/i.test(file));
  const licenseText = files.map((file) => readFileSync(join(folder, file), 'utf8').trim()).join('\n\n');
  const copyright = /^\W*(copyright (?!\[|notice|owner|licen[cs]e|holder|and |law|interest).+)$/im
    .exec(licenseText)?.[1]
    ?.trim();
  return {
    name,
    licenses: license ?? 'unknown',
    ...(copyright && { copyright }),
    licenseText:
      licenseText || `${name} is published under the ${license} licence and brings no text of its own.`,
  };
}

const credits = [...collect(root)]
  .map(([folder, name]) => [name, credit(folder, name)])
  .sort(([a], [b]) => a.localeCompare(b, 'en'));
writeFileSync(target, `${JSON.stringify(Object.fromEntries(credits), null, 2)}\n`);
console.log(`${credits.length} packages are credited.`);
