/** Run and Stop for a controller that holds its programs in slots. Download puts them there. */
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { currentLine } from '../../lines';
import type { RunListener, Runner } from '../../lines/types';
import { getLogger } from '../../logger';
import { connectBrain } from './connect';
import { controllerStore, holdPlatform } from './controllerLink';
import { cancelDownload } from './download';
import { askAgain, prepareSlot } from './prepareSlot';
import { currentSlot } from './program';
import { awaitStart, expectProgram, holdQuestions, programStore, settle, settleStart } from './programWatch';
import { doubtSlot } from './slotPrograms';

const log = getLogger('controllerRunner');
log.setHistoryLogger('Hardware');

/**
 * A stop that fails ends in the log and does not reject; without a platform the answer is
 * undefined.
 */
const askToStop = () =>
  controllerStore
    .get()
    .platform?.stop()
    .catch((error: unknown) => log.warn('the stop was not taken:', error));

export async function createControllerRunner(): Promise<Runner> {
  await holdPlatform();
  const listeners = new Set<RunListener>();
  const tell: RunListener = (...report) => {
    // Goes through a copy, so a listener may add or remove listeners while it is being told.
    for (const hear of [...listeners]) hear(...report);
  };
  const isReady = () => controllerStore.get().brainConnected;
  /** Rises with each Start and Stop: the answer to an earlier one changes nothing. */
  let latestPress = 0;

  let wasRunning = false;
  programStore.subscribe(() => {
    const isRunning = programStore.get().runs === 'yes';
    // Only a change to or from 'yes' is reported. From 'yes' to 'unknown' counts as stopped; from
    // 'unknown' to 'no' says nothing more.
    if (isRunning === wasRunning) return;
    wasRunning = isRunning;
    tell(isRunning ? 'running' : 'stopped');
  });
  controllerStore.subscribe(() => {
    if (!isReady()) tell('stopped');
    tell('changed');
  });

  // The program watch is told of the slot and the coming start before the request goes out. If
  // Start is press 1 and Stop becomes press 2 meanwhile, the late answer finds 1 !== 2 and is
  // dropped. This is checked after both waits. A connection lost by then is not reported as a
  // refusal.
  async function play(): Promise<void> {
    const press = ++latestPress;
    const slot = currentSlot();
    expectProgram(slot);
    awaitStart();
    const started = (await controllerStore.get().platform?.tryToPlay(slot)) ?? 'no';
    if (press !== latestPress) return;
    const refusal = await settleStart(started);
    if (press !== latestPress || !isReady()) return;
    if (refusal) {
      askAgain();
      void doubtSlot(slot);
    }
    tell(programStore.get().runs === 'yes' ? 'running' : 'stopped', refusal);
  }

  // Counting the press first makes a pending play give up. A download is cancelled even without a
  // connection; the robot is asked only with one. If both requests fail, the run is settled as
  // 'unknown', not 'no', since the program may still be going.
  async function stop(isReplaced = false): Promise<void> {
    const press = ++latestPress;
    cancelDownload(isReplaced);
    holdQuestions();
    GlobalEventSystem.fireEvent('SoundSystem.StopAll');
    if (!isReady()) return;
    // One request that is lost on its way must not leave the robot driving.
    const hasStopped = (await askToStop()) || (press === latestPress && isReady() && (await askToStop()));
    if (press !== latestPress) return;
    if (!hasStopped) tell('changed', currentLine.flies ? 'flight.notLanded' : 'download.notStopped');
    await settle(hasStopped ? 'no' : 'unknown');
  }

  return {
    isReady,
    connect: connectBrain,
    prepare: prepareSlot,
    // Callers do not wait: the result reaches them through onReport.
    start: () => void play(),
    // The controller's own buttons start programs too.
    canStop: isReady,
    stop: (isReplaced) => void stop(isReplaced),
    onReport(hear) {
      listeners.add(hear);
      return () => listeners.delete(hear);
    },
  };
}
