/** Python's own files come from our build, never from elsewhere: under python/, beside the page. */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { root } from './prepare.mjs';

const require = createRequire(import.meta.url);
const read = (file) => readFileSync(require.resolve(`pyodide/${file}`));
const library = 'python_stdlib.zip';

/** It would list all packages that there are for Python, and a program has none of them. */
function lockFileContents() {
  const { info } = JSON.parse(read('pyodide-lock.json'));
  return { info, packages: {} };
}

/** Safari before 16.4 refuses a script with `static {}`. Fields of classes do the same. */
const withoutStaticBlocks = (script) => script.replace(/\bstatic\{((?:[^{}]|\{\})*)\}/g, 'static _=$1;');

/** By the names that a build gives them: servers know no other ending of a script than `.js`. */
const files = {
  'pyodide.js': () =>
    `${read('pyodide.mjs')}\nexport const lockFileContents = ${JSON.stringify(lockFileContents())};`,
  'pyodide.asm.js': () => withoutStaticBlocks(`${read('pyodide.asm.mjs')}`),
  'pyodide.asm.wasm': () => read('pyodide.asm.wasm'),
  [library]: () => read(library),
};

/** Pello and Torra's arm run Python live; Lumora, Kelda and Mibo run it in the simulator. */
const linesWithPython = ['pello', 'torra', 'lumora', 'kelda', 'mibo'];

/** What a build has under that name; nothing for any other. */
export const pythonFile = (name) => (Object.hasOwn(files, name) ? files[name]() : undefined);

const serve = (request, response, next) => {
  const name = /\/python\/[\d.]+\/([\w.]+)$/.exec(request.url ?? '')?.[1] ?? '';
  const file = pythonFile(name);
  if (!file) return next();
  if (name.endsWith('.js')) response.setHeader('Content-Type', 'text/javascript');
  response.end(file);
};

/** The other modules are left as text: compiled ones are larger, and few programs ask for them. */
const compileNeeded = `
import importlib.util, marshal, sys, zipfile
sys.dont_write_bytecode = True
sys.path.append("/runtime")
import pelmora_runtime.program

library = next(path for path in sys.path if path.endswith(".zip"))
needed = {module.__spec__.origin for module in list(sys.modules.values()) if getattr(module, "__spec__", None)}
# A file that is never compared with its text.
header = importlib.util.MAGIC_NUMBER + bytes([1] + 11 * [0])
with zipfile.ZipFile(library) as plain, zipfile.ZipFile("/compiled.zip", "w") as compiled:
    for file in plain.infolist():
        content = plain.read(file)
        origin = f"{library}/{file.filename}"
        if origin in needed:
            content = header + marshal.dumps(compile(content, origin, "exec", dont_inherit=True))
            file.filename += "c"
        compiled.writestr(file, content)
`;

/** Python's library, with the modules compiled that each program needs. A page takes longer for that than for the rest of Python. */
async function compileLibrary() {
  const { loadPyodide } = await import('pyodide');
  const python = await loadPyodide();
  python.mountNodeFS('/runtime', `${root}packages/python-runtime`);
  python.runPython(compileNeeded);
  return python.FS.readFile('/compiled.zip');
}

export const pythonFiles = (line) => ({
  name: 'python-files',
  // Whatever the line: demo robots and stand-ins run Python too.
  configureServer: ({ middlewares }) => void middlewares.use(serve),
  async generateBundle() {
    if (!linesWithPython.includes(line)) return;
    const { version } = require('pyodide/package.json');
    for (const [file, read] of Object.entries(files)) {
      const source = file === library ? await compileLibrary() : read();
      this.emitFile({ type: 'asset', fileName: `python/${version}/${file}`, source });
    }
  },
});
