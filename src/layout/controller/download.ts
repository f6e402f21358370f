/** Download and Build, from the press to the last word. */
import { USER_FLASH_MAX_FILE_SIZE } from '@pelmora/device-link';
import { appState } from '../../AppInfo';
import { compilerSettings } from '../../Compiler/compilerSettings';
import { showConsole } from '../../controls/console';
import { MODALCONTROL } from '../../controls/dialogs';
import { hasAttachedBlocks } from '../../controls/dialogs/emptyProgram';
import { tellMissing } from '../../controls/missingFiles';
import { whileWaitingFor } from '../../controls/runWait';
import { beginTry } from '../../controls/told';
import { DispatcherEvent } from '../../dispatcher';
import type { Finding } from '../../ErrorProcessor/Finding';
import { adjustLineNumbers } from '../../ErrorProcessor/lineMapping';
import { atLine, explainFindings } from '../../ErrorProcessor/pythonMistakes';
import { showFindings } from '../../ErrorProcessor/showFindings';
import { projectManager } from '../../FileSys/ProjectManager';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import {
  type DownloadPlatformInterface,
  failureOf,
  unlessAborted,
} from '../../HardwareInterface/DownloadPlatform/DownloadPlatformInterface';
import { miboKind } from '../../HardwareInterface/DownloadPlatform/Mibo/MiboInterface';
import { type Answer, answerTo } from '../../HardwareInterface/types/Answer';
import type { DownloadResult, ProgramOptions } from '../../HardwareInterface/types/Download';
import { DownloadResultCode, DownloadState } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { MissingFileError } from '../../lateFiles';
import { fetchSettings } from '../../lateSettings';
import { compiles, currentLine } from '../../lines';
import { getLogger } from '../../logger';
import { isOnline } from '../../online';
import { createStore } from '../../store';
import type { TextKey } from '../../textKeys';
import { playLabel } from '../toolbar/playLabel';
import { runControl, whenProgramIsThere } from '../toolbar/runs';
import { connectBrain } from './connect';
import { controllerStore, holdPlatform } from './controllerLink';
import { blockLanguages, drivesByHand, type Program, readProgram } from './program';
import { awaitStart, expectProgram, forgetMistakes, listMistakes, settle, settleStart } from './programWatch';
import { changeSlot, lookAtOpenProgram, lookAtSlot, noteProgram, slotHere } from './slotPrograms';

const log = getLogger('download');
log.setHistoryLogger('Hardware');

type Platform = DownloadPlatformInterface;

export const downloadStore = createStore({ isBusy: false });

/** Success and a cancel need no word; a failure without a known cause asks for a report. */
const failureWords: Partial<Record<DownloadResultCode, TextKey>> = {
  [DownloadResultCode.downloadError]: 'download.failed',
  [DownloadResultCode.compilerTimeout]: 'download.compilerTimeout',
  [DownloadResultCode.compilerError]: 'download.compilerError',
  [DownloadResultCode.shellDisabled]: 'download.shellDisabled',
  [DownloadResultCode.notReachable]: 'download.notReachable',
  [DownloadResultCode.invalidVM]: 'download.invalidVM',
  [DownloadResultCode.tooLarge]: 'download.tooLarge',
  [DownloadResultCode.storageFull]: 'download.noRoom',
};

/** A pulled cable causes one of these, depending on the step. */
const onTheWire = [DownloadResultCode.downloadError, DownloadResultCode.invalidVM];

let press = new AbortController();
/** It was made while a project is being opened, and is meant for that one. */
let awaitsProject = false;

/** Ends the download or build that is under way, at whatever step it is. One that waits for another project outlasts its coming. */
export function cancelDownload(isReplaced = false): void {
  if (isReplaced && awaitsProject) return;
  press.abort();
  controllerStore.get().platform?.cancelDownload();
}

const say = (key: TextKey, params?: Record<string, string | number>) =>
  MODALCONTROL.alert(i18n.t(key, params));

/** Marks the findings in the program, and lists them in the console. That opens only for what is seen nowhere else. */
function report(
  program: Program,
  { findings: found, messages }: Pick<DownloadResult, 'findings' | 'messages'>,
): void {
  const findings = program.language === 'python' ? explainFindings(found, program.code) : found;
  const areSeen = showFindings(adjustLineNumbers(findings, program.blockIds));
  const inWords = ({ line, message }: Finding) => {
    const [words = '', ...ofChecker] = message.split('\n');
    return [...ofChecker, atLine({ line, words })];
  };
  const errors = findings.filter(({ type }) => type === 'error');
  const mistakes = errors.length > 0 ? errors.flatMap(inWords) : messages;
  listMistakes(mistakes);
  if (!areSeen) showConsole(mistakes);
}

function explain(program: Program, outcome: Omit<DownloadResult, 'started'>): void {
  const { result } = outcome;
  if (result === DownloadResultCode.compilerError) report(program, outcome);
  const isLost = onTheWire.includes(result) && !controllerStore.get().brainConnected;
  const key = isLost ? 'download.robotGone' : failureWords[result];
  if (result === DownloadResultCode.fileMissing) void tellMissing(i18n.t('download.noPythonFiles'));
  else if (key) say(key, { megabytes: USER_FLASH_MAX_FILE_SIZE / 2 ** 20 });
  else if (result === DownloadResultCode.error) MODALCONTROL.showDownloadErrorPrompt();
}

/** Whether the program can be built for this controller here. If not, the person knows why. */
async function canBuild(platform: Platform, { language }: Program): Promise<boolean> {
  const { targetGen } = appState.getAppState();
  if (currentLine.generations && platform.kind !== miboKind(targetGen === 'Second')) {
    say(`download.needs${targetGen}Generation`);
    return false;
  }
  if (appState.getAppState().mode === 'Blocks' && !drivesByHand() && !hasAttachedBlocks()) return false;
  if (language === 'python') return true;
  // A service may be set in what has not arrived yet.
  if (!compilerSettings.hasCompiler) await fetchSettings();
  if (!compilerSettings.hasCompiler) {
    say(blockLanguages().includes('python') ? 'download.noCompiler' : 'download.noCompilerNoPython');
    return false;
  }
  if (!compilerSettings.useCloud || (await isOnline(true))) return true;
  return new Promise((resolve) => MODALCONTROL.showCloudCompileNoInternetError(resolve));
}

/** Answers whether the program still runs. */
const stopAgain = async (platform: Platform): Promise<Answer> =>
  (await answerTo(platform.stop())) === 'yes' ? 'no' : 'unknown';

/** Answers whether the program is in its slot. Without `options` it starts there, if the line's programs do. */
async function send(platform: Platform, program: Program, options?: ProgramOptions): Promise<boolean> {
  const { code, text, slot, name, language, blockIds, hasController } = program;
  const [place, project] = [slotHere(slot), projectManager.currentProject?.UUID];
  let starts = false;
  const onArrived = (checksum: number, isStarted: boolean) => {
    if (text !== undefined) noteProgram(place, checksum, { text, project, blockIds });
    starts = isStarted;
    if (starts) awaitStart();
  };
  const progressEvent = new DispatcherEvent<{ progress: number; state: DownloadState }>();
  const showProgress = () => MODALCONTROL.showDownloadProgress(progressEvent, language, cancelDownload);
  let dialog = showProgress();
  // Stop ends a download too. The dialog must not wait until the current piece has been sent.
  press.signal.addEventListener('abort', () => MODALCONTROL.close(dialog));
  async function confirmFindings(findings: Finding[]): Promise<boolean> {
    report(program, { findings, messages: [] });
    const goesOn = await new Promise<boolean>((resolve) => MODALCONTROL.showPythonError(resolve));
    if (goesOn) dialog = showProgress();
    return goesOn;
  }

  forgetMistakes();
  expectProgram(slot);
  const endChange = changeSlot(place);
  GlobalEventSystem.fireEvent('HWInterface.StartDownload');
  const outcome = await platform
    .downloadProjectAndRun(
      code,
      slot,
      name,
      language,
      ({ progress, state = DownloadState.None }) => progressEvent.fire({ progress, state }),
      { ...options, hasController, confirmFindings, onArrived },
    )
    .finally(() => {
      endChange();
      MODALCONTROL.close(dialog);
      GlobalEventSystem.fireEvent('HWInterface.FinishDownload');
    });
  // A program that starts in spite of Cancel is stopped again.
  if (starts && press.signal.aborted) await settle(await stopAgain(platform));
  else if (starts) {
    const refusal = await settleStart(outcome.started);
    if (refusal && !press.signal.aborted) say(refusal, { play: i18n.t(playLabel) });
  }
  explain(program, outcome);
  await Promise.all([lookAtOpenProgram(), lookAtSlot(slot)]);
  return outcome.result === DownloadResultCode.success;
}

async function compile(platform: Platform, program: Program): Promise<boolean> {
  const { code, slot, name, language, hasController } = program;
  const { signal } = press;
  forgetMistakes();
  const dialog = MODALCONTROL.showBuildProgress(cancelDownload);
  const compiling = platform.compileProject(code, slot, name, language, { hasController });
  const compiled = await unlessAborted(compiling, signal).finally(() => MODALCONTROL.close(dialog));
  if (signal.aborted) return false;
  if (!compiled) MODALCONTROL.showDownloadErrorPrompt();
  else if (!compiled.image) explain(program, { ...compiled, result: failureOf(compiled) });
  else if (compiled.findings.some(({ type }) => type === 'error'))
    explain(program, { ...compiled, result: DownloadResultCode.compilerError });
  else {
    // Warnings stay at their lines.
    showFindings(compiled.findings);
    say(compiled.isChecked ? 'download.built' : 'download.notChecked');
  }
  return compiled?.image !== undefined;
}

/** One at a time. `prepare` answers whether to go on. Answers as `finish` does. */
async function begin(prepare: () => Promise<boolean>, finish: typeof compile): Promise<boolean> {
  if (downloadStore.get().isBusy) return false;
  downloadStore.set({ isBusy: true });
  press = new AbortController();
  const { signal } = press;
  try {
    if (!(await prepare())) return false;
    const [platform, program] = [await holdPlatform(), await readProgram()];
    if (!platform) say('robot.notReady');
    else if (program && (await canBuild(platform, program)) && !signal.aborted)
      return await finish(platform, program);
  } catch (error) {
    log.error('the program was not sent:', error);
    if (error instanceof MissingFileError) void tellMissing(i18n.t('panel.missing'));
    else MODALCONTROL.showDownloadErrorPrompt();
  } finally {
    downloadStore.set({ isBusy: false });
  }
  return false;
}

async function awaitProgram(): Promise<boolean> {
  beginTry();
  awaitsProject = true;
  const isThere = await unlessAborted(whenProgramIsThere(), press.signal);
  awaitsProject = false;
  return isThere ?? false;
}

export const download = (): Promise<boolean> =>
  begin(async () => {
    if (!controllerStore.get().brainConnected && !(await connectBrain())) return false;
    return (await awaitProgram()) && runControl.offerToSave(press.signal);
  }, send);

/** For Start and Run, which have connected and asked already, and start the program themselves. */
export const sendToSlot = (): Promise<boolean> =>
  begin(
    async () => true,
    (platform, program) => send(platform, program, { autoRun: false }),
  );

/** The robot takes nothing else until the piece that is being sent has arrived. Ends with Stop, too. */
export async function whenDownloadIsOver(signal: AbortSignal): Promise<void> {
  if (!downloadStore.get().isBusy) return;
  const isOver = new Promise<void>((resolve) => {
    const stopListening = downloadStore.subscribe(() => {
      if (downloadStore.get().isBusy) return;
      stopListening();
      resolve();
    });
  });
  await whileWaitingFor('download.ending', unlessAborted(isOver, signal), signal);
}

/** Finds a text project's mistakes while no controller is there. */
export const build = (): Promise<boolean> => begin(awaitProgram, compile);

export const offersBuild = (): boolean =>
  compiles && appState.getAppState().mode === 'Text' && !controllerStore.get().brainConnected;

/** What the button does, and its key combination. */
export const downloadOrBuild = (): void => void (offersBuild() ? build() : download());
