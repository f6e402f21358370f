/** Start, Step and Stop for a Python program that drives its robot live. */
import type { HostRunEnd } from '@pelmora/python-runtime';
import type { LiveLink } from '../BlockVM/blockRunner';
import { tellMissing } from '../controls/missingFiles';
import { whileWaitingFor } from '../controls/runWait';
import { showFindings } from '../ErrorProcessor/showFindings';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import type { RunListener, Runner } from '../lines/types';
import { getLogger } from '../logger';
import type { VMPythonInterpreterController } from './PyWorkerVMController';
import { PyWorkerVMStateEnum } from './PyWorkerVMMessages';
import { blockVariableNames, endMessages, showError } from './programOutput';

const log = getLogger('pythonRunner');

export interface PythonSource {
  /** The program's text; nothing when there is none, and people know why. */
  read(): string | undefined | Promise<string>;
  /** It was made from blocks, with the calls that mark them: it can be stepped, and an error belongs to a block. */
  isOfBlocks?: boolean;
}

/** Python loads while the runner stands behind the buttons, that is while somebody hears its reports. */
export function createPythonRunner(
  python: VMPythonInterpreterController,
  link: LiveLink,
  source: PythonSource,
): Runner {
  let code = '';
  /** The program has run out, and the robot goes on as it was left. */
  let isFinished = false;
  let hear: RunListener = () => {};

  function goOn(stepping: boolean): void {
    isFinished = false;
    if (python.isRunning) python.continueProgram(stepping);
    else void python.runProgram({ code, stepping });
  }

  function stop(): void {
    if (python.isRunning) void python.stopInterpreter();
    else if (isFinished) python.stopRobot();
    isFinished = false;
  }

  function onRunEnded(end: HostRunEnd): void {
    isFinished = end.reason === 'finished' && !!python.robot.outlivesProgram;
    hear(isFinished ? 'finished' : 'stopped', endMessages[end.reason]);
    if (end.reason !== 'error') return;
    showError(end.error, code, !!source.isOfBlocks).catch((error: unknown) => log.warn('not marked:', error));
  }

  return {
    isReady: link.isReady,
    connect: link.connect,
    async prepare(signal) {
      showFindings([]);
      python.startWorker();
      if (
        !python.isPythonReady &&
        !(await whileWaitingFor('python.loading', python.pauseForPython(), signal))
      ) {
        if (!signal.aborted) void tellMissing(i18n.t('python.failed'));
        return false;
      }
      await python.robotStopped;
      const text = signal.aborted ? undefined : await source.read();
      code = text ?? '';
      python.variableNames = code && source.isOfBlocks ? blockVariableNames() : new Map();
      return text !== undefined;
    },
    start: () => goOn(false),
    ...(source.isOfBlocks && { step: () => goOn(true) }),
    stop,
    onReport(listener) {
      hear = listener;
      python.startWorker();
      python.runEnded.registerCallback(onRunEnded);
      const ends = [
        link.subscribe(() => hear('changed')),
        GlobalEventSystem.subscribe('PyWorkerVM.InterpreterStatus', (status) => {
          if (status === PyWorkerVMStateEnum.paused) hear('paused');
        }),
        // The app goes to the background: nobody watches the robot any more.
        GlobalEventSystem.subscribe('NATIVE.appSuspend', () => {
          stop();
          hear('stopped');
        }),
      ];
      return () => {
        for (const end of ends) end();
        python.runEnded.unregisterCallback(onRunEnded);
        python.stopWorker();
      };
    },
  };
}
