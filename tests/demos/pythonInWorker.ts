/** Python for the brain on the desk, in a worker of its own: the program beside it stays quick while Python loads and runs. */
import { createPythonWorker, pythonFilesURL, type RobotMessage, type RunEnd } from '@pelmora/python-runtime';
import type { Python } from '../controllers/python';

export async function loadPythonInWorker(): Promise<Python> {
  const worker = createPythonWorker();
  let hear = (_message: RobotMessage): void => {};
  let end = (_reason: RunEnd): void => {};
  const isReady = new Promise<void>((resolve, reject) => {
    worker.onerror = reject;
    worker.onmessage = ({ data }) => {
      if (data.command === 'PythonFailed') reject(new Error(data.reason));
      else if (data.command === 'PythonReady') data.isReady && resolve();
      else if (data.command === 'ProgramEnded') end(data.end);
      else hear(data);
    };
  });
  worker.postMessage({ command: 'Setup', modules: {}, indexURL: pythonFilesURL() });
  await isReady;
  return {
    start(program, listener) {
      hear = listener;
      const ended = new Promise<RunEnd>((resolve) => {
        end = resolve;
      });
      worker.postMessage({ command: 'RunProgram', program });
      return {
        ended,
        receive: (message) => worker.postMessage(message),
        stop() {
          worker.postMessage({ command: 'StopInterpreter' });
          end({ reason: 'stopped' });
        },
      };
    },
  };
}
