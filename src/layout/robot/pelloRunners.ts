/** What stands behind Start, Step and Stop on the construction kit. */
import { appState } from '../../AppInfo';
import { createBlockRunner } from '../../BlockVM/blockRunner';
import { pelloLive } from '../../BlockVM/pelloLive';
import { runWaitStore, whileWaitingFor } from '../../controls/runWait';
import { pelloController } from '../../HardwareInterface/controllers/OrvanePelloController';
import type { Runner } from '../../lines/types';
import { session } from '../remoteControl/kitSession';
import { runControl } from '../toolbar/runs';
import { blocksOrPython } from './blocksOrPython';
import { isUsable, robotStore } from './robotLink';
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
  // A robot that is driven by hand obeys Stop too.
  canStop: () => session.store.get().phase === 'driving',
  stop() {
    session.release();
    runner.stop();
  },
  onReport(hear) {
    const { onUploadBegins } = pelloController._configController;
    const stopRun = () => {
      if (!['idle', 'preparing'].includes(runControl.store.get().phase)) runControl.stop();
    };
    // Python and the robot's configuration take their time, and nobody shall wait for them in vain.
    const missRobot = () => {
      if (!runWaitStore.get().messageKey || isUsable(robotStore.get().connection)) return;
      runControl.stop();
      hear('stopped', 'run.robotLost');
    };
    onUploadBegins.registerCallback(stopRun);
    const ends = [
      robotStore.subscribe(missRobot),
      runner.onReport(hear),
      session.store.subscribe(() => hear('changed')),
    ];
    return () => {
      onUploadBegins.unregisterCallback(stopRun);
      for (const end of ends) end();
    };
  },
});

export const loadTextRunner = async (): Promise<Runner> =>
  onKit((await loadPython()).pythonTextRunner(smallRobotLink));

export const createBlocksRunner = (): Runner =>
  onKit(
    blocksOrPython(createBlockRunner(pelloLive, smallRobotLink), async (generate) =>
      (await loadPython()).pythonBlocksRunner(smallRobotLink, generate),
    ),
  );
