/**
 * Python in the page. A robot's modules are plain Python on top of `pelmora_runtime/__init__.py`.
 * Pages extend `PythonWorkerHost`; tests and stand-ins use the runtime itself.
 */
import type { PythonFiles } from './messages';
import type { PythonRuntime } from './runtime';

export * from './browser';
export * from './host';
export * from './messages';
export type { PythonRuntime } from './runtime';

/** Python on the caller's own thread. Takes seconds: once for a test file. In a page, give it `fetchPythonFiles()`. */
export const loadPythonRuntime = async (files?: PythonFiles): Promise<PythonRuntime> =>
  (await import('./runtime')).loadPythonRuntime(files);
