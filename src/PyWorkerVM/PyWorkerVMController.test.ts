/*
 * Drives the Python controller without a real worker: the tests hand it a plain object and play
 * the worker's part by calling the onmessage that the controller has set on it. Each test starts a
 * program, reports Python as ready and only then sends the messages it is about. The first follows
 * messages to the window, the second the answers that go back to the worker.
 */
import type { PythonWorker } from '@pelmora/python-runtime';
import { expect, test, vi } from 'vitest';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { pelloMotorFuncsMapping } from '../HardwareInterface/controllers/pelloInstructions';
import { highlightManager } from '../HighlightManager';
import { getLogger } from '../logger';
import { VMPythonInterpreterController } from './PyWorkerVMController';
import { PyWorkerHighlightState, PyWorkerPrintColorEnum } from './PyWorkerVMMessages';
import { pelloRobot } from './pelloRobot';

// Vitest replaces the module's functions with spies, so the mark can be checked without any blocks
// on the page.
vi.mock('../HighlightManager');

test('single colours and marks reach the window, not the robot, and a strange print action spoils no other', async () => {
  const worker = { postMessage() {}, terminate() {} } as unknown as PythonWorker;
  const say = (data: object) => worker.onmessage?.({ data } as MessageEvent);
  // Stands for the robot; the test ends by checking that it was not called.
  const handle = vi.fn(async () => undefined);
  const python = new VMPythonInterpreterController(
    { modules: {}, handle, takeStatus: () => ({}), follow: () => () => {}, stop: async () => {} },
    { useStandbyWorker: false, createWorker: () => worker },
  );
  // The promise is held, not awaited, because the ready message that follows has to be sent by the
  // test itself.
  const isSent = python.runProgram({ code: '' });
  say({ command: 'PythonReady', isReady: true });
  await isSent;
  const setColor = vi.spyOn(PRINTCONSOLECONTROLLER, 'setConsoleTextColor');
  const warn = vi.spyOn(getLogger('PyWorkerVM'), 'warn').mockImplementation(() => {});

  say({ command: 'SetPrintConsoleColor', color: PyWorkerPrintColorEnum.cyan });
  say({ command: 'HighlightBlock', block: 'first', state: PyWorkerHighlightState.active });
  // The unknown action comes first on purpose: the text after it in the same list must still be
  // printed.
  say({ command: 'PrintUpdate', actions: [{ action: 'blink' }, { action: 'print', text: 'on' }] });
  python.stopWorker();

  expect(setColor).toHaveBeenCalledWith('cyan');
  expect(highlightManager.activeHighlight).toHaveBeenCalledWith('first');
  expect(warn).toHaveBeenCalledWith('unknown print action', 'blink');
  expect(PRINTCONSOLECONTROLLER.consoleToString()).toContain('on');
  expect(handle).not.toHaveBeenCalled();
});

test('a request whose answer cannot be sent fails, and leaves no program waiting', async () => {
  const heard: unknown[] = [];
  // A real worker copies each message in the same way. A function cannot be copied, so this throws
  // a DataCloneError before anything is noted as heard.
  const postMessage = (message: unknown) => void heard.push(structuredClone(message));
  const worker = { postMessage, terminate() {} } as unknown as PythonWorker;
  const say = (data: object) => worker.onmessage?.({ data } as MessageEvent);
  // The first call answers a number, which can be sent, the second a function, which cannot.
  vi.spyOn(pelloMotorFuncsMapping.stop!, 'callback')
    .mockResolvedValueOnce(7)
    .mockResolvedValueOnce(() => {});
  const python = new VMPythonInterpreterController(pelloRobot, {
    useStandbyWorker: false,
    createWorker: () => worker,
  });
  const isSent = python.runProgram({ code: '' });
  say({ command: 'PythonReady', isReady: true });
  await isSent;

  for (const uuid of [1, 2]) say({ command: 'PelloMotor', uuid, instruction: 'stop' });
  // The answers arrive later, so the check is repeated until both are there. Object() lets the
  // test for a uuid also pass over messages that are no objects.
  await vi.waitFor(() =>
    expect(heard.filter((message) => 'uuid' in Object(message))).toMatchObject([
      { command: 'CommandResultWithValue', uuid: 1, completed: true, value: 7 },
      { command: 'CommandResult', uuid: 2, completed: false, error_name: { name: 'DataCloneError' } },
    ]),
  );
  python.stopWorker();
});
