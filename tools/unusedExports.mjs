/**
 * Finds exports that nothing in this code base uses. Tests do not count: they would keep dead code alive. What is there for
 * callers outside of it says so, in a comment with `@public` right before it.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { parseSync } from 'rolldown/utils';
import { root } from './prepare.mjs';

const isFile = (path) => existsSync(path) && statSync(path).isFile();

/** The file that an import names, if it is one of ours. */
function fileOf(request, from) {
  const path = request.startsWith('@pelmora/')
    ? join(root, 'packages', request.slice('@pelmora/'.length))
    : request.startsWith('.') && join(dirname(from), request);
  return path && ['', '.ts', '.tsx', '/index.ts', '/index.tsx'].map((end) => path + end).find(isFile);
}

const isTest = (file) => /^tests\/|\.test\.tsx?$|\/test[A-Z]\w*\.ts$/.test(file.slice(root.length));

const modules = new Map();
/** In how many files of the program a word stands. */
const holders = new Map();

function read(file) {
  const text = readFileSync(file, 'utf8');
  const { module, comments } = parseSync(file, text);
  let code = text;
  for (const { start, end } of comments)
    code = code.slice(0, start) + ' '.repeat(end - start) + code.slice(end);
  const words = code.match(/[\w$]+/g) ?? [];
  if (!isTest(file)) for (const word of new Set(words)) holders.set(word, (holders.get(word) ?? 0) + 1);
  const isPublic = (place) =>
    comments.some(
      ({ value, end }) =>
        value.includes('@public') && end <= place && /^\s*(type\s+)?$/.test(text.slice(end, place)),
    );
  const exported = module.staticExports.flatMap(({ start, entries }) =>
    entries.map(({ start: place, exportName, importName, moduleRequest }) => ({
      // Without a name it is all that another module has.
      name: exportName.kind === 'None' ? undefined : (exportName.name ?? 'default'),
      place,
      isPublic: isPublic(start) || isPublic(place),
      from: moduleRequest && fileOf(moduleRequest.value, file),
      nameThere: importName.name ?? undefined,
      isWhole: importName.kind === 'All',
    })),
  );
  modules.set(file, { text, code, words, module, exported, used: new Set() });
}

for (const folder of ['', 'src', 'packages', 'tests', 'webapp', 'tools', 'applications'])
  for (const path of readdirSync(join(root, folder), { recursive: folder !== '' }))
    if (/\.(tsx?|mjs)$/.test(path)) read(join(root, folder, path));

/** Follows a name to where it is declared. */
function mark(file, wanted) {
  const found = modules.get(file);
  if (!found || found.used.has(wanted)) return;
  found.used.add(wanted);
  for (const { name = wanted, from, nameThere = wanted } of found.exported)
    if (from && name === wanted) mark(from, nameThere);
}

const namesOf = (file) =>
  (modules.get(file)?.exported ?? []).flatMap(({ name, from }) => name ?? namesOf(from));

/** Who gets a whole module may hand it on: then any file that has the word may use the name. */
function markWhole(file) {
  for (const name of namesOf(file)) if (isTest(file) || holders.get(name) > 1) mark(file, name);
}

for (const [file, { code, module, exported }] of modules) {
  for (const { name, from, isWhole, isPublic } of exported) {
    if (isPublic) mark(file, name);
    // A module that is offered whole offers all that it has.
    if (isPublic && isWhole) for (const each of namesOf(from)) mark(from, each);
  }
  const isUse = (target) => isTest(target) || !isTest(file);
  for (const { moduleRequest, entries } of module.staticImports) {
    const target = fileOf(moduleRequest.value, file);
    if (!target || !isUse(target)) continue;
    for (const { importName } of entries) {
      if (importName.kind === 'NamespaceObject') markWhole(target);
      else mark(target, importName.name ?? 'default');
    }
  }
  const whole = [
    ...[...code.matchAll(/import\(\s*['"`]([^'"`]+)/g)].map(([, request]) => fileOf(request, file)),
    // The bench loads its modules by their paths.
    ...(code.match(/(?:packages|tests)\/[\w/-]+\.ts\b/g) ?? []).map((path) => join(root, path)),
  ];
  for (const target of whole) if (target && isUse(target)) markWhole(target);
}

let isClean = true;
for (const [file, { text, words, exported, used }] of modules) {
  if (/\.d\.m?ts$/.test(file)) continue;
  for (const { name, place } of exported) {
    if (!name || name === 'default' || used.has(name) || words.filter((word) => word === name).length > 1)
      continue;
    isClean = false;
    const line = text.slice(0, place).split('\n').length;
    console.error(
      `${file.slice(root.length)}:${line} ${name} is exported, and nothing uses it: delete it, or mark it with @public`,
    );
  }
}
if (!isClean) process.exit(1);
