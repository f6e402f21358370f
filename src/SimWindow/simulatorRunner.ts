/** Start, Step and Stop for a program that drives the robot of a playground. */
import type { HostRunEnd, PythonError } from '@pelmora/python-runtime';
import { appState } from '../AppInfo';
import { getMainWorkspace, hasMixedModeBlocks } from '../BlockEditor/BlockEditorController';
import { genPGConstructors, genPGHeaders } from '../codeGen/virtualRobot';
import { blockEditorPort } from '../controls/blockEditor';
import { MODALCONTROL } from '../controls/dialogs';
import { hasAttachedBlocks } from '../controls/dialogs/emptyProgram';
import { whileWaitingFor } from '../controls/runWait';
import { showFindings } from '../ErrorProcessor/showFindings';
import { projectManager } from '../FileSys/ProjectManager';
import { sendGAEvent } from '../GA';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { highlightManager } from '../HighlightManager';
import { i18n } from '../i18n';
import { currentLine, robotFor } from '../lines';
import type { RunListener, Runner } from '../lines/types';
import { getLogger } from '../logger';
import {
  blockVariableNames,
  endMessages,
  showError,
  showHighlight,
  showPrinted,
  showVariables,
} from '../PyWorkerVM/programOutput';
import type { TextKey } from '../textKeys';
import { SimInterpreterStateEnum, type SimNotice } from './messages';
import { simWindowController as simulator } from './SimWindowController';
import { textProgram } from './textProgram';

const log = getLogger('simulatorRunner');

interface Program {
  code: string;
  /** Only a text project has these: its text as the editor shows it, and what makes an error speak of that one's lines. */
  source?: string;
  ownLines?: (error: PythonError) => PythonError;
  /** What people call the variables that have another name in Python. */
  variableNames?: Map<string, string>;
}

function refuse(messageKey: TextKey): undefined {
  MODALCONTROL.alert(i18n.t(messageKey));
}

/** Nothing when there is no program, and people know why. */
async function readProgram(): Promise<Program | undefined> {
  const state = appState.getAppState();
  if (state.mode === 'Text') {
    if (state.lang !== 'python') return refuse('simulator.noCpp');
    const source = (await projectManager.currentProject?.getShareFileContentString()) ?? '';
    return { ...textProgram(genPGHeaders() + genPGConstructors(), source), source };
  }
  if (!hasAttachedBlocks()) return undefined;
  const code = (await robotFor(state).generate?.())?.('python', true);
  if (code === undefined) return undefined;
  return { code, variableNames: blockVariableNames() };
}

/** The wait ends with the playground, with its failure, which the view tells, when that is closed, or with Stop. */
async function openPlayground(signal: AbortSignal): Promise<boolean> {
  if (simulator.hasWorldFailed) simulator.reload();
  simulator.openSimulator();
  if (simulator.isWorldReady) return true;
  // Beside the playground, also on the weak devices that do not load it before a program comes.
  void simulator
    .pauseForSimWindowReady()
    .then(() => simulator.sendMessageToSim({ command: 'LoadInterpreter' }));
  const givenUp = new Promise<false>((resolve) => {
    signal.addEventListener('abort', () => resolve(false));
  });
  return whileWaitingFor(
    'simulator.loading',
    Promise.race([simulator.pauseForWorldReady(), givenUp]),
    signal,
  );
}

/** One script can be followed block by block; Python text has no blocks to follow. */
function checkIfCanStep(): boolean {
  const hats =
    getMainWorkspace()
      ?.getTopBlocks(false)
      .filter(({ type }) => type.includes('events')) ?? [];
  return hats.length === 1 && !hasMixedModeBlocks();
}

function reportRun(isStep: boolean): void {
  const category = 'Interpreter Actions';
  if (isStep && !currentLine.virtualOnly) {
    sendGAEvent('Step Tallyrun Program', category, 1, simulator.getCurrentTeam());
    return;
  }
  if (isStep) sendGAEvent('Step Program', category);
  sendGAEvent(`Ran Playground ${simulator.getSceneName()}`, category);
}

export function createSimulatorRunner(): Runner {
  let program: Program = { code: '' };
  /** From the moment that the program is sent until its run is over. */
  let isRunning = false;
  /** A stepped program first waits at its hat. That is not worth a press of its own. */
  let isBeforeHat = false;
  let hear: RunListener = () => {};

  function goOn(isStep: boolean): void {
    if (!isRunning) {
      isRunning = true;
      isBeforeHat = isStep;
      reportRun(isStep);
      highlightManager.start();
      simulator.sendSetGeneratedCode('python', program.code);
    }
    // The playground may have gone while a question was open.
    if (!simulator.isWindowReady) onPlaygroundLost();
    else if (isStep) simulator.sendStepInterpreter();
    else simulator.sendStartInterpreter();
  }

  const onPlaygroundLost = () => onRunEnded({ reason: 'stopped' }, 'simulator.lost');

  function onRunEnded(end: HostRunEnd, messageKey = endMessages[end.reason]): void {
    if (!isRunning) return;
    isRunning = false;
    highlightManager.reset();
    hear('stopped', messageKey);
    if (end.reason !== 'error') return;
    const { code, source, ownLines } = program;
    showError(ownLines?.(end.error) ?? end.error, source ?? code, !ownLines).catch((error: unknown) =>
      log.warn('the error could not be marked', error),
    );
  }

  function onNotice(notice: SimNotice): void {
    // What a stopped program had already said is not the next one's.
    if (!isRunning || !simulator.isCodeLoaded) return;
    if (notice.kind === 'print') showPrinted(notice.actions);
    else if (notice.kind === 'highlights') notice.updates.forEach(showHighlight);
    else if (notice.kind === 'interpreterStatus' && notice.status === SimInterpreterStateEnum.paused) {
      if (isBeforeHat) simulator.sendStepInterpreter();
      else hear('paused');
      isBeforeHat = false;
    } else if (notice.kind === 'variables') showVariables(notice.values, program.variableNames);
  }

  // Another project may take the playground away too. That ends the run in the same moment, and needs no word.
  const onWindowClose = () => queueMicrotask(onPlaygroundLost);

  return {
    // A playground is always at hand: a run opens it.
    isReady: () => true,
    connect: async () => true,
    async prepare(signal) {
      showFindings([]);
      const read = await readProgram();
      if (!read || signal.aborted) return false;
      program = read;
      return openPlayground(signal);
    },
    start: () => goOn(false),
    step: () => goOn(true),
    canStep: () => appState.getAppState().mode === 'Blocks' && (!currentLine.virtualOnly || checkIfCanStep()),
    stop() {
      simulator.sendStopInterpreter();
      isRunning = false;
      highlightManager.reset();
    },
    onReport(listener) {
      hear = listener;
      const changed = () => hear('changed');
      simulator.on('onRunEnded', onRunEnded);
      simulator.on('onNotice', onNotice);
      simulator.on('onWindowClose', onWindowClose);
      const ends = [
        blockEditorPort.current?.onProgramChange(({ changesProgram }) => changesProgram && changed()),
        GlobalEventSystem.subscribe('ProjectManager.ProjectLoad', changed),
      ];
      return () => {
        simulator.off('onRunEnded', onRunEnded);
        simulator.off('onNotice', onNotice);
        simulator.off('onWindowClose', onWindowClose);
        for (const end of ends) end?.();
      };
    },
  };
}
