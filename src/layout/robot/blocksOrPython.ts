/*
 * Puts two runners behind one and picks between them at each prepare, by the blocks in the
 * workspace. Start, step and stop go to the runner picked last, so prepare has to come before
 * them. The listener hears that runner only.
 */
import { appState } from '../../AppInfo';
import { getMainWorkspace } from '../../BlockEditor/Core/registry';
import { robotFor } from '../../lines';
import type { RunListener, Runner } from '../../lines/types';

/** The block machine cannot run blocks that hold Python text. */
const holdsPython = () =>
  getMainWorkspace()
    ?.getAllBlocks()
    .some((block) => block.type.startsWith('mixed_') && block.isEnabled()) ?? false;

/** Blocks run on the block machine. With Python among them they all run as Python, which is loaded only then. */
export function blocksOrPython(
  machine: Runner,
  loadPython: (generate: () => string | undefined) => Promise<Runner>,
): Runner {
  let asPython: Runner | undefined;
  let used = machine;
  let hear: RunListener = () => {};
  let stopHearing = () => {};

  function use(runner: Runner): void {
    // The old runner is unhooked first, so the two never report side by side.
    stopHearing();
    used = runner;
    stopHearing = runner.onReport(hear);
  }

  async function loadAsPython(): Promise<Runner> {
    const generate = await robotFor(appState.getAppState()).generate?.();
    return loadPython(() => generate?.('python', true));
  }

  return {
    isReady: machine.isReady,
    connect: machine.connect,
    async prepare(signal) {
      if (holdsPython()) asPython ??= await loadAsPython();
      // An abort during the load leaves the runner in use as it was.
      if (signal.aborted) return false;
      // Asks again, as the blocks may have changed during the load.
      const wanted = (holdsPython() && asPython) || machine;
      if (wanted !== used) use(wanted);
      return used.prepare(signal);
    },
    start: () => used.start(),
    step: () => used.step?.(),
    stop: () => used.stop(),
    onReport(listener) {
      hear = listener;
      use(machine);
      return () => {
        stopHearing();
        stopHearing = () => {};
      };
    },
  };
}
