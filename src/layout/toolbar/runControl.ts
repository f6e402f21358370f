/** Start, Step and Stop: when each may be pressed and what it does, without a page. */
import { createStore, type Store } from '../../store';

/**
 * What the program is doing. `preparing` lasts from the press until the first block runs: a robot is being chosen, a
 * question is open or the program is being loaded. `paused` waits between two steps. After the last block, in `finished`,
 * the robot may still be driving, so Stop stays.
 */
export type RunPhase = 'idle' | 'preparing' | 'running' | 'stepping' | 'paused' | 'finished';

export interface ProgramRunner {
  /** Ends the run before, if there is one. */
  setVMCode(code: string): Promise<void>;
  startVM(): void;
  stepVM(): void;
  stopVM(): void;
}

export interface RunServices {
  runner: ProgramRunner;
  isConnected(): boolean;
  /** Lets the person choose a robot. Browsers allow that only inside the click, so nothing may be awaited before it. */
  connect(): Promise<boolean>;
  /** The program as it stands in the editor. */
  getProgram(): string | undefined;
  hasUnsavedChanges(): boolean;
  askToSave(): Promise<{ save: boolean; showAgain: boolean }>;
  /** Ends without failing: a save that went wrong or was called off is no reason to keep the robot waiting. */
  save(): Promise<void>;
  /** Tells the person why nothing runs. */
  explain(error: unknown): void;
  explainLostRobot(): void;
}

interface Connection {
  isConnected: boolean;
  /** Whether this program can run one block at a time. */
  canStep: boolean;
}

/** No block runs, and none is about to. */
const isWaiting = (phase: RunPhase) => phase === 'idle' || phase === 'paused' || phase === 'finished';

export const enabledButtons = (phase: RunPhase, { isConnected, canStep }: Connection) => ({
  play: isWaiting(phase),
  step: isWaiting(phase) && isConnected && canStep,
  stop: phase !== 'idle',
});

export function createRunControl(
  services: RunServices,
  store: Store<{ phase: RunPhase }> = createStore<{ phase: RunPhase }>({ phase: 'idle' }),
) {
  const { runner } = services;
  let asksToSave = true;
  /** Each press on Start, Step or Stop overtakes whatever an earlier one still waits for. */
  let latestPress = 0;

  const phase = () => store.get().phase;
  const enter = (next: RunPhase) => store.set({ phase: next });

  async function offerToSave(): Promise<void> {
    if (!asksToSave || !services.hasUnsavedChanges()) return;
    const { save, showAgain } = await services.askToSave();
    asksToSave = showAgain;
    if (save) await services.save();
  }

  async function begin(as: 'running' | 'stepping', needsRobot: boolean): Promise<void> {
    const press = ++latestPress;
    const isOvertaken = () => press !== latestPress;
    // What the last program left the robot doing ends here, before any question.
    if (phase() === 'finished') runner.stopVM();
    const connecting = needsRobot && !services.isConnected() ? services.connect() : Promise.resolve(true);
    enter('preparing');
    try {
      if (!(await connecting) || isOvertaken()) return;
      await offerToSave();
      const program = services.getProgram();
      if (isOvertaken() || program === undefined) return;
      await runner.setVMCode(program);
      if (isOvertaken()) return;
      // Questions take their time, and robots go meanwhile.
      if (!services.isConnected()) {
        services.explainLostRobot();
        return;
      }
      enter(as);
      if (as === 'running') runner.startVM();
      else runner.stepVM();
    } catch (error) {
      if (isOvertaken()) return;
      enter('idle');
      services.explain(error);
    } finally {
      if (!isOvertaken() && phase() === 'preparing') enter('idle');
    }
  }

  return {
    store,

    async play(): Promise<void> {
      if (phase() === 'paused') {
        enter('running');
        runner.startVM();
      } else if (isWaiting(phase())) {
        await begin('running', true);
      }
    },

    async step(): Promise<void> {
      if (phase() === 'paused') {
        enter('stepping');
        runner.stepVM();
      } else if (isWaiting(phase()) && services.isConnected()) {
        await begin('stepping', false);
      }
    },

    /** The robot first: a window that fails to show it, or takes its time, must not keep the robot moving. */
    stop(): void {
      latestPress++;
      runner.stopVM();
      enter('idle');
    },

    /** Reports of the running program. */
    onPaused(): void {
      if (phase() === 'stepping') enter('paused');
    },
    onFinished(): void {
      if (phase() === 'running' || phase() === 'stepping') enter('finished');
    },
    onStopped(): void {
      if (phase() !== 'preparing') enter('idle');
    },
  };
}
