import type { PythonWorker } from '@pelmora/python-runtime';
import { expect, test, vi } from 'vitest';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { highlightManager } from '../HighlightManager';
import { getLogger } from '../logger';
import { VMPythonInterpreterController } from './PyWorkerVMController';
import { PyWorkerHighlightState, PyWorkerPrintColorEnum } from './PyWorkerVMMessages';

vi.mock('../HighlightManager');

test('single colours and marks reach the window, not the robot, and a strange print action spoils no other', async () => {
  const worker = { postMessage() {}, terminate() {} } as unknown as PythonWorker;
  const say = (data: object) => worker.onmessage?.({ data } as MessageEvent);
  const handle = vi.fn(async () => undefined);
  const python = new VMPythonInterpreterController(
    { modules: {}, handle, takeStatus: () => ({}), follow: () => () => {}, stop: async () => {} },
    { useStandbyWorker: false, createWorker: () => worker },
  );
  const isSent = python.runProgram({ code: '' });
  say({ command: 'PythonReady', isReady: true });
  await isSent;
  const setColor = vi.spyOn(PRINTCONSOLECONTROLLER, 'setConsoleTextColor');
  const warn = vi.spyOn(getLogger('PyWorkerVM'), 'warn').mockImplementation(() => {});

  say({ command: 'SetPrintConsoleColor', color: PyWorkerPrintColorEnum.cyan });
  say({ command: 'HighlightBlock', block: 'first', state: PyWorkerHighlightState.active });
  say({ command: 'PrintUpdate', actions: [{ action: 'blink' }, { action: 'print', text: 'on' }] });
  python.stopWorker();

  expect(setColor).toHaveBeenCalledWith('cyan');
  expect(highlightManager.activeHighlight).toHaveBeenCalledWith('first');
  expect(warn).toHaveBeenCalledWith('unknown print action', 'blink');
  expect(PRINTCONSOLECONTROLLER.consoleToString()).toContain('on');
  expect(handle).not.toHaveBeenCalled();
});
