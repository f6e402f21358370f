/** Start, Step and Stop: when each may be pressed and what it does, without a page. */
import { createStore } from '../../store';

/**
 * What the program is doing. `preparing` lasts from the press until the first block runs: a robot is being chosen, a
 * question is open or the program is being loaded. `paused` waits between two steps.
 */
export type RunPhase = 'idle' | 'preparing' | 'running' | 'stepping' | 'paused';

export interface ProgramRunner {
  setVMCode(code: string): void | Promise<void>;
  startVM(): void | Promise<void>;
  stepVM(): void | Promise<void>;
  stopVM(): void | Promise<void>;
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
  save(): Promise<void>;
  /** Tells the person why nothing runs. */
  explain(error: unknown): void;
}

interface Connection {
  isConnected: boolean;
  /** Whether this program can run one block at a time. */
  canStep: boolean;
}

export const enabledButtons = (phase: RunPhase, { isConnected, canStep }: Connection) => {
  const isWaiting = phase === 'idle' || phase === 'paused';
  return { play: isWaiting, step: isWaiting && isConnected && canStep, stop: phase !== 'idle' };
};

export function createRunControl(services: RunServices) {
  const store = createStore<{ phase: RunPhase }>({ phase: 'idle' });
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
    if (!save) return;
    try {
      await services.save();
    } catch (error) {
      // A save that failed or was called off is shown beside the project's name; the robot need not wait for it.
      services.explain(error);
    }
  }

  async function begin(as: 'running' | 'stepping', needsRobot: boolean): Promise<void> {
    const press = ++latestPress;
    const isOvertaken = () => press !== latestPress;
    const connecting = needsRobot && !services.isConnected() ? services.connect() : Promise.resolve(true);
    enter('preparing');
    try {
      if (!(await connecting) || isOvertaken()) return;
      await offerToSave();
      const program = services.getProgram();
      if (isOvertaken() || program === undefined) return;
      await runner.setVMCode(program);
      if (isOvertaken()) return;
      enter(as);
      await (as === 'running' ? runner.startVM() : runner.stepVM());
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
        await runner.startVM();
      } else if (phase() === 'idle') {
        await begin('running', true);
      }
    },

    async step(): Promise<void> {
      if (phase() === 'paused') {
        enter('stepping');
        await runner.stepVM();
      } else if (phase() === 'idle' && services.isConnected()) {
        await begin('stepping', false);
      }
    },

    stop(): void {
      latestPress++;
      enter('idle');
      void runner.stopVM();
    },

    /** Reports of the running program. */
    onPaused(): void {
      if (phase() === 'stepping') enter('paused');
    },
    onStopped(): void {
      if (phase() !== 'preparing') enter('idle');
    },
  };
}
