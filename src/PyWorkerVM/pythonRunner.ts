/** Start, Step and Stop for a Python program that drives its robot live. */
import type { HostRunEnd, PythonError } from '@pelmora/python-runtime';
import type { LiveLink } from '../BlockVM/blockRunner';
import { consoleDockStore, PRINTCONSOLECONTROLLER } from '../controls/console';
import { MODALCONTROL } from '../controls/dialogs';
import { whileWaitingFor } from '../controls/runWait';
import { getErrorProcessor } from '../ErrorProcessor';
import { showFindings } from '../ErrorProcessor/showFindings';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import type { RunListener, Runner } from '../lines/types';
import { getLogger } from '../logger';
import type { VMPythonInterpreterController } from './PyWorkerVMController';
import { PyWorkerVMStateEnum } from './PyWorkerVMMessages';

const log = getLogger('pythonRunner');

export interface PythonSource {
  /** The program's text; nothing when there is none, and people know why. */
  read(): string | undefined;
  /** It was made from blocks, with the calls that mark them: it can be stepped, and an error belongs to a block. */
  isOfBlocks?: boolean;
}

const endMessages: Partial<Record<HostRunEnd['reason'], string>> = {
  watchdog: 'python.stuck',
  pythonFailed: 'python.failed',
};

/** For each line, the block whose mark came last before it. */
function blocksOfLines(code: string): (string | undefined)[] {
  let block: string | undefined;
  return code.split('\n').map((line) => {
    block = /^\s*highlight_block\('(.*)'\)$/.exec(line)?.[1] ?? block;
    return block;
  });
}

async function showError(error: PythonError, code: string, isOfBlocks: boolean): Promise<void> {
  const output = PRINTCONSOLECONTROLLER;
  // Nobody has seen the lines that blocks become.
  const words = isOfBlocks ? `${error.name}: ${error.message}` : error.traceback;
  if (output.getCurrentLineText()) output.addNewLine();
  output.setConsoleSystemTextColor('red');
  for (const line of words.split('\n')) {
    output.addText(line);
    output.addNewLine();
  }
  output.resetConsoleUserTextColor();
  if (!isOfBlocks) consoleDockStore.set({ isOpen: true });
  const finding = (await getErrorProcessor())?.process(error.traceback);
  const blockId = isOfBlocks ? blocksOfLines(code)[(error.line ?? 0) - 1] : undefined;
  if (finding) showFindings([{ ...finding, blockId }]);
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
        if (!signal.aborted) MODALCONTROL.alert(i18n.t('python.failed'));
        return false;
      }
      await python.robotStopped;
      const text = signal.aborted ? undefined : source.read();
      code = text ?? '';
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
