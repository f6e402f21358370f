/** Whether a program runs on the controller, as far as it can be asked, and where in the project its errors lie. */
import { PRINTCONSOLECONTROLLER, showConsole } from '../../controls/console';
import { PythonErrorProcessor } from '../../ErrorProcessor/PythonErrorProcessor';
import { showFindings } from '../../ErrorProcessor/showFindings';
import { TracebackReader } from '../../ErrorProcessor/TracebackReader';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import { createStore } from '../../store';
import { controllerStore } from './controllerLink';
import { blocksOfSlot } from './slotPrograms';

const log = getLogger('programWatch');

/** So often, in milliseconds, a controller is asked whether its program still runs. */
const askingPause = 500;

/**
 * `mayRun`: a program was started from here, and the controller has neither told of its end nor taken a Stop. That outlasts
 * `isRunning` on a link that cannot ask, and when the link is gone.
 */
export const programStore = createStore({ isRunning: false, mayRun: false });

let startedSlot: number | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Before the start: a program can fail sooner than the controller says that it has started. */
export function expectProgram(slot: number): void {
  endWatch();
  startedSlot = slot;
  showFindings([]);
  // The last run may have ended in the red of an error.
  PRINTCONSOLECONTROLLER.resetConsoleUserTextColor();
}

/** Nothing where the controller cannot tell. */
export const askWhetherItRuns = (): Promise<boolean | undefined> | undefined =>
  controllerStore
    .get()
    .platform?.isProgramRunning()
    .catch((error: unknown) => void log.debug(error));

/** The program counts as running until the controller says otherwise, cannot say, or is gone. */
export function watchProgram(): void {
  clearTimeout(timer);
  programStore.set({ isRunning: true, mayRun: true });
  const asking = setTimeout(async () => {
    const isRunning = await askWhetherItRuns();
    if (timer !== asking) return;
    if (isRunning) return watchProgram();
    if (isRunning === false) forgetRun();
    else endWatch();
  }, askingPause);
  timer = asking;
}

/** For a program that may have gone on while nobody asked. */
export async function watchAgain(): Promise<void> {
  const isRunning = await askWhetherItRuns();
  if (isRunning) watchProgram();
  else if (isRunning === false) forgetRun();
}

export function endWatch(): void {
  clearTimeout(timer);
  timer = undefined;
  programStore.set({ isRunning: false });
}

export function forgetRun(): void {
  endWatch();
  programStore.set({ mayRun: false });
}

function onTraceback(lines: string[]): void {
  const blockIds = startedSlot === undefined ? undefined : blocksOfSlot(startedSlot);
  const error = new PythonErrorProcessor().process(lines, blockIds);
  if (!error) return;
  showConsole();
  if (blockIds) showFindings([error]);
}

/** Called once. */
export function followPrograms(): void {
  const reader = new TracebackReader(onTraceback);
  GlobalEventSystem.on('HWInterface.TerminalDataUpdate', (text) => reader.receive(text));
  let wasConnected = false;
  controllerStore.subscribe(() => {
    const { brainConnected } = controllerStore.get();
    const isBack = brainConnected && !wasConnected;
    wasConnected = brainConnected;
    if (isBack && programStore.get().mayRun) watchProgram();
  });
}
