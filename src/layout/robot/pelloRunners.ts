/** What stands behind Start, Step and Stop on the construction kit. */
import { appState } from '../../AppInfo';
import { createBlockRunner } from '../../BlockVM/blockRunner';
import { pelloLive } from '../../BlockVM/pelloLive';
import { whileWaitingFor } from '../../controls/runWait';
import { pelloController } from '../../HardwareInterface/controllers/OrvanePelloController';
import type { Runner } from '../../lines/types';
import { runControl } from '../toolbar/runs';
import { blocksOrPython } from './blocksOrPython';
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

export const createBlocksRunner = (): Runner =>
  onKit(
    blocksOrPython(createBlockRunner(pelloLive, smallRobotLink), async (generate) =>
      (await loadPython()).pythonBlocksRunner(smallRobotLink, generate),
    ),
  );
