/**
 * What the run buttons show and press. They are there with the first screen; what they control comes with the rest of the
 * program. A press on Start before that is kept until then.
 */
import { createPort } from '../../controls/port';
import { createStore } from '../../store';
import type { RunPhase } from './runControl';

export interface RunPresses {
  play(): void;
  step(): void;
  stop(): void;
}

export const runPhaseStore = createStore<{ phase: RunPhase }>({ phase: 'idle' });
/** Connected once there is a program to run. */
export const runPort = createPort<RunPresses>();

async function playLater(): Promise<void> {
  runPhaseStore.set({ phase: 'preparing' });
  const control = await runPort.ready();
  // Stop has taken the press back, or there was another one.
  if (runPhaseStore.get().phase !== 'preparing') return;
  runPhaseStore.set({ phase: 'idle' });
  control.play();
}

export const runPresses: RunPresses = {
  // Browsers show their list of robots only inside the click itself, so nothing is awaited when all is there.
  play: () => (runPort.current ? runPort.current.play() : void playLater()),
  step: () => runPort.current?.step(),
  stop: () => (runPort.current ? runPort.current.stop() : runPhaseStore.set({ phase: 'idle' })),
};
