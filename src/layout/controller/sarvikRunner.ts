/**
 * Run and Stop on the camera robot. Over Bluetooth, blocks that only move the robot run live, lit one by one and without
 * a download; everything else runs from its slot.
 */
import { appState } from '../../AppInfo';
import { programBlocks } from '../../BlockEditor/Core/registry';
import { liveOpcodes, SarvikBlocks } from '../../BlockEditor/Extensions/SarvikBlocks';
import { createBlockRunner } from '../../BlockVM/blockRunner';
import type { LiveLine } from '../../BlockVM/liveLine';
import { blockToOpcode } from '../../BlockVM/opcodes';
import { blockEditorPort } from '../../controls/blockEditor';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { sarvikController } from '../../HardwareInterface/controllers/OrvaneSarvikController';
import type { Runner } from '../../lines/types';
import { controllerStore } from './controllerLink';
import { createControllerRunner } from './controllerRunner';

const extensionId = 'sarvikBlocks';

const sarvikLive: LiveLine = {
  extensionId,
  timerHat: `${extensionId}_sarvik_logic_when_timer`,
  buttonHat: '',
  async load() {
    await sarvikController.start();
    return { Extension: SarvikBlocks, stop: () => sarvikController.stopScriptEngine() };
  },
};

function runsLive(type: string): boolean {
  const [, own] = blockToOpcode(type, extensionId).split(`${extensionId}_`);
  return own === undefined || liveOpcodes.includes(own);
}

function hasLiveLink(): boolean {
  const { platform } = controllerStore.get();
  return platform !== undefined && 'live' in platform && platform.isBLEConnected;
}

const canRunLive = (): boolean =>
  hasLiveLink() &&
  appState.getAppState().mode === 'Blocks' &&
  blockEditorPort.current?.hasAttachedBlocks() === true &&
  programBlocks().every(
    (block) => block.isShadow() || !block.getRootBlock().isHatBlock() || runsLive(block.type),
  );

export async function createSarvikRunner(): Promise<Runner> {
  const slots = await createControllerRunner();
  const live = createBlockRunner(sarvikLive, { ...slots, subscribe: () => () => {} });
  let used = slots;
  /** From the start of a live run until it is stopped. */
  let isLive = false;
  let hasMissedPart = false;
  return {
    ...slots,
    prepare(signal) {
      hasMissedPart = false;
      used = canRunLive() ? live : slots;
      return used.prepare(signal);
    },
    start() {
      isLive = used === live;
      used.start();
    },
    stop(isReplaced) {
      if (used === live) live.stop();
      used = slots;
      isLive = false;
      slots.stop(isReplaced);
    },
    onReport(hear) {
      const ends = [
        slots.onReport(hear),
        live.onReport((what, messageKey) => {
          if (used !== live) return;
          if (what === 'stopped') isLive = false;
          // The program goes on after a command that the robot refused, but its end must not count as a success.
          const tells = what === 'finished' && hasMissedPart;
          if (tells) hasMissedPart = false;
          hear(what, tells ? 'run.missedPart' : messageKey);
        }),
        GlobalEventSystem.subscribe('HWInterface.CommandRefused', () => {
          hasMissedPart = true;
        }),
        // Bluetooth can go while a cable keeps a robot connected.
        controllerStore.subscribe(() => {
          if (!isLive || hasLiveLink()) return;
          isLive = false;
          live.stop();
          hear('stopped', controllerStore.get().isSentAway ? undefined : 'cameraRobots.liveLost');
        }),
      ];
      return () => {
        for (const end of ends) end();
      };
    },
  };
}
