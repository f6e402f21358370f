/** Whether a program runs on the controller, as far as it has said so, and where in the project its errors lie. */
import { beginOutput, printNotice, showConsole } from '../../controls/console';
import { PythonErrorProcessor } from '../../ErrorProcessor/PythonErrorProcessor';
import { atLine } from '../../ErrorProcessor/pythonMistakes';
import { showFindings } from '../../ErrorProcessor/showFindings';
import { TracebackReader } from '../../ErrorProcessor/TracebackReader';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import type { Answer } from '../../HardwareInterface/types/Answer';
import { getLogger } from '../../logger';
import { createStore } from '../../store';
import type { TextKey } from '../../textKeys';
import { controllerStore } from './controllerLink';
import { isFilled, linesOfSlot } from './slotPrograms';

const log = getLogger('programWatch');

/** Milliseconds from an answer to the next question. The controller's own buttons start programs, too. */
const pauseAfter = { yes: 500, unknown: 500, no: 2000 };

/**
 * Whether a program runs. That is unknown from the request to start one until the controller has told of it, where it cannot be
 * asked, and when the link goes in a run.
 */
export const programStore = createStore<{ runs: Answer }>({ runs: 'no' });

let startedSlot: number | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
/** Counts up whenever the answer to an open question no longer matters. */
let question = 0;

/** Drops the current question: its answer would be out of date. */
export function holdQuestions(): void {
  clearTimeout(timer);
  question += 1;
}

/** Asks again and again, where the controller can answer. Without an answer, a "yes" from before becomes unknown. */
async function ask(): Promise<void> {
  holdQuestions();
  const asked = question;
  const { platform, brainConnected } = controllerStore.get();
  if (!platform || !brainConnected) return;
  const answer = await platform.isProgramRunning().catch((error: unknown): Answer => {
    log.debug(error);
    return 'unknown';
  });
  if (asked !== question) return;
  const runs = answer ?? 'unknown';
  if (runs !== 'unknown' || programStore.get().runs === 'yes') programStore.set({ runs });
  if (answer) timer = setTimeout(ask, pauseAfter[answer]);
}

/** The console lists the mistakes of the newest build only: those before may be mended. */
let unlistMistakes = () => {};

export function listMistakes(words: readonly string[]): void {
  unlistMistakes();
  unlistMistakes = printNotice(words);
}

/** In the program and in the console. */
export function forgetMistakes(): void {
  unlistMistakes();
  showFindings([]);
}

/** Before the start: a program can fail sooner than the controller says that it has started. */
export function expectProgram(slot: number): void {
  startedSlot = slot;
  beginOutput();
}

let beforeStart: Answer = 'no';

/** Called before a start is requested. If the answer gets lost, the program may still run. */
export function awaitStart(): void {
  holdQuestions();
  beforeStart = programStore.get().runs;
  programStore.set({ runs: 'unknown' });
}

/**
 * Takes the result of that start. One that is refused leaves a program running that ran before. Answers what to tell people when
 * theirs has not started.
 */
export async function settleStart(started: Answer): Promise<TextKey | undefined> {
  await settle(started === 'no' ? beforeStart : started);
  if (started !== 'no' && programStore.get().runs !== 'no') return undefined;
  const isThere = startedSlot !== undefined && isFilled(startedSlot);
  return isThere ? 'download.startRefused' : 'download.notStarted';
}

/** Takes what a request has brought about, then asks the controller. After a start it waits a moment before that. */
export async function settle(runs: Answer): Promise<void> {
  holdQuestions();
  programStore.set({ runs });
  if (runs === 'yes') timer = setTimeout(ask, pauseAfter.yes);
  else await ask();
}

function onTraceback(lines: string[]): void {
  const program = startedSlot === undefined ? undefined : linesOfSlot(startedSlot);
  const error = new PythonErrorProcessor().process(lines, program?.blockIds, program?.source);
  if (!error) return;
  showConsole(lines);
  if (!program) return;
  showFindings([error]);
  const [words = ''] = error.message.split('\n');
  const said = program.source === undefined ? error.blockMessage : atLine({ line: error.line, words });
  // The console is about to show the robot's own words, which come first.
  queueMicrotask(() => printNotice(said.split('\n').filter((line) => !lines.includes(line))));
}

/** Called once. */
export function followPrograms(): void {
  const reader = new TracebackReader(onTraceback);
  GlobalEventSystem.on('HWInterface.TerminalDataUpdate', (text) => reader.receive(text));
  let followed = 0;
  controllerStore.subscribe(() => {
    const { brainConnected, arrivals } = controllerStore.get();
    if (!brainConnected) {
      // People pull the cable so that the robot can drive: its program goes on, but is no longer followed.
      holdQuestions();
      if (programStore.get().runs === 'yes') programStore.set({ runs: 'unknown' });
    } else if (arrivals !== followed) {
      followed = arrivals;
      void ask();
    }
  });
}
