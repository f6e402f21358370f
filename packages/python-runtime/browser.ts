import type { PythonWorker } from './messages';

/** Where the build keeps Python's files: beside the page, also when that is served from a sub-folder. */
export const pythonFilesURL = (): string | undefined =>
  typeof document === 'undefined' ? undefined : new URL('python/', document.baseURI).href;

export const createPythonWorker = (): PythonWorker =>
  new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'Python' });
