/** What stands behind Run, Step and Stop in a project for the arm. */
import { createBlockRunner } from '../../BlockVM/blockRunner';
import { wendalLive } from '../../BlockVM/wendalLive';
import { MODALCONTROL } from '../../controls/dialogs';
import { whileWaitingFor } from '../../controls/runWait';
import { showFindings } from '../../ErrorProcessor/showFindings';
import { projectManager } from '../../FileSys/ProjectManager';
import { sendGAEvent } from '../../GA';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { armInterface as arm } from '../../HardwareInterface/Wendal/armInterface';
import { ArmNotConnectedError, ZeroNeededError } from '../../HardwareInterface/Wendal/errors';
import { log } from '../../HardwareInterface/Wendal/log';
import { i18n } from '../../i18n';
import type { Runner } from '../../lines/types';
import type { PythonSource } from '../../PyWorkerVM/pythonRunner';
import type { TextKey } from '../../textKeys';
import { blocksOrPython } from '../robot/blocksOrPython';
import { armLink, armStore } from './armLink';

/** Every run begins in the safe position, with the magnet off and the tower green. Answers whether the arm got there. */
async function resetArmStates(signal: AbortSignal): Promise<boolean> {
  try {
    if (arm.isZeroNeeded()) throw new ZeroNeededError();
    armStore.set({ isTaken: true });
    await whileWaitingFor('arm.gettingReady', arm.initializeArm(), signal);
    return true;
  } catch (error) {
    if (signal.aborted) return false;
    log.warn('the arm did not get ready:', error);
    const key = error instanceof ArmNotConnectedError ? 'arm.lost' : 'arm.notReady';
    MODALCONTROL.alert(i18n.t(error instanceof ZeroNeededError ? 'arm.zeroAdvice' : key));
    return false;
  }
}

/** A run lasts until its last block is through and the arm stands still. Stop halts the arm, whatever moves it. */
function onArm(runner: Runner): Runner {
  let isRunning = false;
  let isFinishing = false;

  function stop(): void {
    isRunning = isFinishing = false;
    // The runner only halts the arm during a program. The way to the start position and the teach pendant move it, too.
    void arm.halt();
    runner.stop();
  }
  const going = (begin: () => void) => () => {
    isRunning = true;
    isFinishing = false;
    begin();
  };

  return {
    ...runner,
    async prepare(signal) {
      showFindings([]);
      return (await runner.prepare(signal)) && !signal.aborted && resetArmStates(signal);
    },
    start: going(runner.start),
    step: runner.step && going(runner.step),
    stop,
    canStop: armLink.isReady,
    onReport(hear) {
      const end = (messageKey?: TextKey) => {
        stop();
        hear('stopped', messageKey);
      };
      const ends = [
        runner.onReport((what, messageKey) => {
          if (what === 'stopped') isRunning = isFinishing = false;
          if (what === 'finished') isFinishing = true;
          else if (what === 'changed' && isRunning && !armLink.isReady()) end('arm.lost');
          else hear(what, messageKey);
        }),
        arm.subscribe('armInformationUpdate', () => isFinishing && arm.isDone() && end()),
        GlobalEventSystem.subscribe('Arm.BlockFailed', ({ blockId, message, endsRun }) => {
          if (endsRun) end();
          showFindings([{ line: 0, column: 0, type: 'error', message, blockId }]);
        }),
      ];
      return () => {
        for (const each of ends) each();
      };
    },
  };
}

const loadPython = async (source: PythonSource): Promise<Runner> =>
  (await import('../../PyWorkerVM/wendalPython')).armPythonRunner(armLink, source);

export function createBlocksRunner(): Runner {
  const machine = createBlockRunner(wendalLive, armLink);
  const runner = onArm(blocksOrPython(machine, (read) => loadPython({ read, isOfBlocks: true })));
  return {
    ...runner,
    step() {
      sendGAEvent('Step Arm Program', 'Interpreter Actions', 1);
      runner.step?.();
    },
  };
}

export const loadTextRunner = async (): Promise<Runner> =>
  onArm(await loadPython({ read: () => projectManager.currentProject?.getShareFileContentString() }));
