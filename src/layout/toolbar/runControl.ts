/** Start, Step and Stop: when each may be pressed and what it does, without a page. */
import { beginOutput } from '../../controls/console';
import { beginTry } from '../../controls/told';
import type { Load, Runner, RunReport } from '../../lines/types';
import { createStore } from '../../store';
import type { TextKey } from '../../textKeys';

/**
 * What the program is doing. `preparing` lasts from the press until the first block runs: a robot is being chosen, a
 * question is open or the program is being loaded. `paused` waits between two steps. After the last block, in `finished`,
 * the robot may still be driving, so Stop stays.
 */
export type RunPhase = 'idle' | 'preparing' | 'running' | 'stepping' | 'paused' | 'finished';

export interface RunServices {
  /**
   * Settles once the first project, or the one that is being opened, is there or will not come. Answers false when it could
   * not be opened: the program that is still there is not the one to run.
   */
  whenProgramIsThere(): Promise<boolean>;
  hasUnsavedChanges(): boolean;
  /** Nothing when the question went unanswered. It goes away with the signal. */
  askToSave(signal: AbortSignal): Promise<{ save: boolean; showAgain: boolean } | undefined>;
  /** Ends without failing: a save that went wrong or was called off is no reason to keep the robot waiting. */
  save(): Promise<void>;
  /** Tells the person why nothing runs. */
  explain(error: unknown): void;
  /** Tells the person why the run is over. */
  explainEnd(messageKey: TextKey): void;
}

/** What the runner says of itself. */
interface Readiness {
  isConnected: boolean;
  /** Whether this program can run one block at a time. */
  canStep: boolean;
  /** A program may run that nobody started here. */
  canStop?: boolean;
}

/** No block runs, and none is about to. */
const isWaiting = (phase: RunPhase) => phase === 'idle' || phase === 'paused' || phase === 'finished';

/** A program has begun, and nobody has ended it. */
export const isPlaying = (phase: RunPhase): boolean => phase !== 'idle' && phase !== 'preparing';

export const enabledButtons = (phase: RunPhase, { isConnected, canStep, canStop = false }: Readiness) => ({
  play: isWaiting(phase),
  step: isWaiting(phase) && isConnected && canStep,
  stop: phase !== 'idle' || canStop,
});

export function createRunControl(services: RunServices) {
  const store = createStore<{ phase: RunPhase } & Readiness>({
    phase: 'idle',
    isConnected: false,
    canStep: false,
  });
  const loaded = new Map<Load<Runner>, Promise<Runner>>();
  let chosen: Load<Runner> | undefined;
  /** That of `chosen`, once it is there. */
  let runner: Runner | undefined;
  let stopListening = () => {};
  let asksToSave = true;
  /** Each press on Start, Step or Stop overtakes whatever an earlier one still waits for. */
  let latestPress = new AbortController();
  /** The press that waits for a project. Whatever comes with that belongs to its run. */
  let waitingPress: AbortSignal | undefined;

  const phase = () => store.get().phase;
  const enter = (next: RunPhase) => store.set({ phase: next });

  function lookAtRunner(): void {
    store.set({
      isConnected: runner?.isReady() ?? false,
      canStep: runner?.step !== undefined && (runner.canStep?.() ?? true),
      canStop: runner?.canStop?.() ?? false,
    });
  }

  function hear(what: RunReport, messageKey?: TextKey): void {
    const now = phase();
    if (what === 'running' && isWaiting(now)) enter('running');
    if (what === 'paused' && now === 'stepping') enter('paused');
    if (what === 'finished' && (now === 'running' || now === 'stepping')) enter('finished');
    if (what === 'stopped' && now !== 'preparing') enter('idle');
    if (messageKey) services.explainEnd(messageKey);
    // A link may try to get its robot back. Until then the program would run on without one.
    if (what === 'changed' && now !== 'idle' && now !== 'preparing' && !runner?.isReady()) {
      stop();
      services.explainEnd('run.robotLost');
    }
    lookAtRunner();
  }

  async function loadRunner(): Promise<Runner> {
    const load = chosen;
    if (!load) throw new Error('Nothing runs this kind of project.');
    const loading = loaded.get(load) ?? load();
    loaded.set(load, loading);
    loading.catch(() => loaded.delete(load));
    const found = await loading;
    if (load === chosen && !runner) {
      runner = found;
      stopListening = found.onReport(hear);
      lookAtRunner();
    }
    return found;
  }

  /** Answers whether to go on. Closing the question without an answer cancels the run. */
  async function offerToSave(signal: AbortSignal): Promise<boolean> {
    if (!asksToSave || !services.hasUnsavedChanges()) return true;
    const answer = await services.askToSave(signal);
    if (!answer) return false;
    asksToSave = answer.showAgain;
    if (answer.save) await services.save();
    return true;
  }

  async function awaitProgram(press: AbortSignal): Promise<boolean> {
    waitingPress = press;
    const isThere = await services.whenProgramIsThere();
    if (waitingPress === press) waitingPress = undefined;
    return isThere;
  }

  async function begin(as: 'running' | 'stepping'): Promise<void> {
    latestPress.abort();
    latestPress = new AbortController();
    const { signal } = latestPress;
    // What the last program left the robot doing ends here, before any question.
    if (phase() === 'finished') runner?.stop();
    enter('preparing');
    beginTry();
    try {
      // A robot takes its time to connect. The project that comes meanwhile is the one that was meant.
      const isComing = awaitProgram(signal);
      // Browsers show their list of robots only inside the click, so nothing is awaited when the runner is there.
      let used = runner ?? (await loadRunner());
      if (signal.aborted || !(used.isReady() || (await used.connect(signal)))) return;
      // Another one may be on its way by now.
      if (!(await isComing) || signal.aborted || !(await awaitProgram(signal))) return;
      if (!signal.aborted && used !== runner) {
        // The project has another one.
        used = await loadRunner();
        if (signal.aborted || !(used.isReady() || (await used.connect(signal)))) return;
      }
      if (signal.aborted || !(await offerToSave(signal))) return;
      if (signal.aborted || !(await used.prepare(signal)) || signal.aborted) return;
      // The robot may have been lost while a question was on the screen.
      if (!used.isReady()) {
        services.explainEnd('run.robotLost');
        return;
      }
      enter(as);
      beginOutput();
      if (as === 'running') used.start();
      else used.step?.();
    } catch (error) {
      if (signal.aborted) return;
      enter('idle');
      services.explain(error);
    } finally {
      if (!signal.aborted && phase() === 'preparing') enter('idle');
    }
  }

  /** The robot first: a window that fails to show it, or takes its time, must not keep the robot moving. */
  function stop(isReplaced = false): void {
    runner?.stop(isReplaced);
    latestPress.abort();
    enter('idle');
  }

  /** Another project comes: the blocks on the screen are always the ones that run. A press that waits for it is kept. */
  function giveWay(): void {
    const isMeant = phase() === 'preparing' && waitingPress === latestPress.signal;
    if (phase() !== 'idle' && !isMeant) stop(true);
  }

  return {
    store,
    stop: () => stop(),
    giveWay,
    offerToSave,
    isIdle: () => phase() === 'idle',

    /** Puts another runner behind the buttons, and ends the run of the one before. A failed load is tried again by Start. */
    async choose(load: Load<Runner> | undefined, notBefore?: Promise<void>): Promise<void> {
      if (load === chosen) return;
      if (chosen) giveWay();
      stopListening();
      chosen = load;
      runner = undefined;
      lookAtRunner();
      if (notBefore) await notBefore;
      if (load && load === chosen) await loadRunner();
    },

    async play(): Promise<void> {
      if (phase() === 'paused') {
        enter('running');
        runner?.start();
      } else if (isWaiting(phase())) {
        await begin('running');
      }
    },

    async step(): Promise<void> {
      if (phase() === 'paused') {
        enter('stepping');
        runner?.step?.();
      } else if (enabledButtons(phase(), store.get()).step) {
        await begin('stepping');
      }
    },
  };
}
