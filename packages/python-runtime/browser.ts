import { fetchFile } from '@pelmora/basics';
import type { PythonFiles, PythonWorker } from './messages';

let files: Promise<PythonFiles> | undefined;

async function fetchAll(): Promise<PythonFiles> {
  const { version } = (await import('pyodide/package.json')).default;
  // Beside the page, also when that is served from a sub-folder. A page never gets the files of another version.
  const folder = new URL(`python/${version}/`, document.baseURI).href;
  const fetchBlob = async (name: string, type = '') =>
    new Blob([await fetchFile(`${folder}${name}`)], { type });
  const [engine, library] = await Promise.all([
    fetchBlob('pyodide.asm.wasm', 'application/wasm'),
    fetchBlob('python_stdlib.zip'),
    // The worker runs these by their address, and then finds them with the browser.
    ...['pyodide.js', 'pyodide.asm.js'].map((name) => fetchBlob(name)),
  ]);
  return { folder, engine: engine!, library: library! };
}

/** Fetched once for all workers of a page. After a failure the next call asks again. Node has Python's files at hand. */
export async function fetchPythonFiles(): Promise<PythonFiles | undefined> {
  if (typeof document === 'undefined') return undefined;
  files ??= fetchAll().catch((error: unknown) => {
    files = undefined;
    throw error;
  });
  return files;
}

export const createPythonWorker = (): PythonWorker =>
  new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'Python' });
