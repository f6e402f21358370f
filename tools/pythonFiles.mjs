/** Python's own files come from our build, never from elsewhere: under python/, beside the page. */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

const files = {
  'pyodide.mjs': 'text/javascript',
  'pyodide.asm.mjs': 'text/javascript',
  'pyodide.asm.wasm': 'application/wasm',
  'python_stdlib.zip': 'application/zip',
  'pyodide-lock.json': 'application/json',
};

/** Pello and Torra's arm run Python live; Lumora, Kelda and Mibo run it in the simulator. */
const linesWithPython = ['pello', 'torra', 'lumora', 'kelda', 'mibo'];

const read = (file) => readFileSync(createRequire(import.meta.url).resolve(`pyodide/${file}`));

const serve = (request, response, next) => {
  const file = /\/python\/([\w.-]+)(?:\?|$)/.exec(request.url ?? '')?.[1] ?? '';
  if (!Object.hasOwn(files, file)) return next();
  response.setHeader('Content-Type', files[file]);
  response.end(read(file));
};

export const pythonFiles = (line) => ({
  name: 'python-files',
  // Whatever the line: demo robots and stand-ins run Python too.
  configureServer: ({ middlewares }) => void middlewares.use(serve),
  generateBundle() {
    if (!linesWithPython.includes(line)) return;
    for (const file of Object.keys(files)) {
      this.emitFile({ type: 'asset', fileName: `python/${file}`, source: read(file) });
    }
  },
});
