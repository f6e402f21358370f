/**
 * Finds exports that nothing in this code base uses. What is there for callers outside of it says so, in a comment with
 * `@public` right before it.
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

const modules = new Map();
/** In how many files a word stands. */
const holders = new Map();

function read(file) {
  const text = readFileSync(file, 'utf8');
  const { module, comments } = parseSync(file, text);
  let code = text;
  for (const { start, end } of comments)
    code = code.slice(0, start) + ' '.repeat(end - start) + code.slice(end);
  const words = code.match(/[\w$]+/g) ?? [];
  for (const word of new Set(words)) holders.set(word, (holders.get(word) ?? 0) + 1);
  const exported = module.staticExports.flatMap(({ start, entries }) =>
    entries.map(({ exportName, importName, moduleRequest }) => ({
      // Without a name it is all that another module has.
      name: exportName.kind === 'None' ? undefined : (exportName.name ?? 'default'),
      places: [start, exportName.start],
      from: moduleRequest && fileOf(moduleRequest.value, file),
      nameThere: importName.name ?? undefined,
    })),
  );
  modules.set(file, { text, code, words, module, comments, exported, used: new Set() });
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
  for (const name of namesOf(file)) if (holders.get(name) > 1) mark(file, name);
}

for (const [file, { code, module }] of modules) {
  for (const { moduleRequest, entries } of module.staticImports) {
    const target = fileOf(moduleRequest.value, file);
    for (const { importName } of entries) {
      if (importName.kind === 'NamespaceObject') markWhole(target);
      else mark(target, importName.name ?? 'default');
    }
  }
  for (const [, request] of code.matchAll(/import\(\s*['"`]([^'"`]+)/g)) markWhole(fileOf(request, file));
  // The bench loads its modules by their paths.
  for (const [path] of code.matchAll(/(?:packages|tests)\/[\w/-]+\.ts\b/g)) markWhole(join(root, path));
}

let isClean = true;
for (const [file, { text, words, comments, exported, used }] of modules) {
  if (/\.d\.m?ts$/.test(file)) continue;
  const isPublic = (place) =>
    comments.some(
      ({ value, end }) => value.includes('@public') && /^\s*(type\s+)?$/.test(text.slice(end, place)),
    );
  for (const { name, places } of exported) {
    if (
      !name ||
      name === 'default' ||
      used.has(name) ||
      words.filter((word) => word === name).length > 1 ||
      places.some(isPublic)
    )
      continue;
    isClean = false;
    const line = text.slice(0, places[1] ?? places[0]).split('\n').length;
    console.error(
      `${file.slice(root.length)}:${line} ${name} is exported, and nothing uses it: delete it, or mark it with @public`,
    );
  }
}
if (!isClean) process.exit(1);
