/** What stands behind Start, Step and Stop on the construction kit. */
import { appState } from '../../AppInfo';
import { getMainWorkspace } from '../../BlockEditor/Core/registry';
import { createBlockRunner } from '../../BlockVM/blockRunner';
import { pelloLive } from '../../BlockVM/pelloLive';
import { whileWaitingFor } from '../../controls/runWait';
import { pelloController } from '../../HardwareInterface/controllers/OrvanePelloController';
import { robotFor } from '../../lines';
import type { RunListener, Runner } from '../../lines/types';
import { runControl } from '../toolbar/runs';
import { smallRobotLink } from './smallRobot';

const loadPython = () => import('../../PyWorkerVM/pelloPython');

/** A program begins only once the robot holds its configuration, and ends when that changes or the sticks take over. */
const onKit = (runner: Runner): Runner => ({
  ...runner,
  async prepare(signal) {
    if (appState.getAppState().tabMode === 'Drive') await appState.setAppState({ tabMode: 'Code' });
    if (!(await runner.prepare(signal)) || signal.aborted) return false;
    await whileWaitingFor('pello.gettingReady', pelloController.whenReadyForProgram(), signal);
    return true;
  },
  onReport(hear) {
    const { onUploadBegins } = pelloController._configController;
    const stopRun = () => {
      if (!['idle', 'preparing'].includes(runControl.store.get().phase)) runControl.stop();
    };
    onUploadBegins.registerCallback(stopRun);
    const end = runner.onReport(hear);
    return () => {
      onUploadBegins.unregisterCallback(stopRun);
      end();
    };
  },
});

export const loadTextRunner = async (): Promise<Runner> =>
  onKit((await loadPython()).pythonTextRunner(smallRobotLink));

/** The block machine cannot run blocks that hold Python text. */
const holdsPython = () =>
  getMainWorkspace()
    ?.getAllBlocks()
    .some((block) => block.type.startsWith('mixed_') && block.isEnabled()) ?? false;

/** Blocks run on the block machine. With Python among them they all run as Python, which is loaded only then. */
export function createBlocksRunner(): Runner {
  const machine = createBlockRunner(pelloLive, smallRobotLink);
  let asPython: Runner | undefined;
  let used = machine;
  let hear: RunListener = () => {};
  let stopHearing = () => {};

  function use(runner: Runner): void {
    stopHearing();
    used = runner;
    stopHearing = runner.onReport(hear);
  }

  async function loadAsPython(): Promise<Runner> {
    const [python, generate] = await Promise.all([
      loadPython(),
      robotFor(appState.getAppState()).generate?.(),
    ]);
    return python.pythonBlocksRunner(smallRobotLink, () => generate?.('python', true));
  }

  return onKit({
    isReady: machine.isReady,
    connect: machine.connect,
    async prepare(signal) {
      if (holdsPython()) asPython ??= await loadAsPython();
      if (signal.aborted) return false;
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
  });
}
