import type { PythonRuntime, PythonWorker } from '@pelmora/python-runtime';
import { servePython } from '../packages/python-runtime/serve';

/** A worker's stand-in on the caller's own thread, for where there are no workers. Those of one runtime take turns. */
export function createLocalWorker(runtime: PythonRuntime): PythonWorker {
  let isEnded = false;
  const deliver = (action: () => void) => queueMicrotask(() => isEnded || action());
  const take = servePython(
    (data) => deliver(() => worker.onmessage?.({ data } as MessageEvent)),
    async () => runtime,
  );
  const worker: PythonWorker = {
    onmessage: null,
    onerror: null,
    postMessage(message) {
      const copy = structuredClone(message);
      deliver(() => take(copy));
    },
    terminate() {
      isEnded = true;
      take({ command: 'StopInterpreter' });
    },
  };
  return worker;
}
