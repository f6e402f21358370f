/** Where the window offers and starts the update of the arm. */
import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { armUpdater } from '../../HardwareInterface/Wendal/armInterface';
import { log } from '../../HardwareInterface/Wendal/log';
import { i18n } from '../../i18n';
import { newcomerStore } from '../toolbar/newcomer';
import { runControl } from '../toolbar/runs';
import { armStore } from './armLink';

/** The dialog has told of a failure already. */
export const updateArm = (): Promise<void> =>
  MODALCONTROL.startFWUpdateWendal().catch((error: unknown) => log.warn('the arm was not updated:', error));

export function askToUpdateArm(): void {
  const key = armUpdater.doesNeedUpdate()
    ? 'Firmware Update Required Wendal'
    : 'Force Firmware Update Wendal';
  MODALCONTROL.showFirmwareUpdatePrompt(i18n.t(key), () => {
    log.info('user chose to start FW update');
    return updateArm();
  });
}

let isOffering = false;
const isBusy = () => newcomerStore.get().isNew || !runControl.isIdle();

/** Never a second time while the question or an update is open, and not before a first program, or while one runs. */
export function onArmNeedsUpdate(): void {
  const isDue = () => armStore.get().connected && armUpdater.doesNeedUpdate() && !armUpdater.isUpdating;
  if (isOffering || !isDue()) return;
  isOffering = true;
  void (async () => {
    let isWaiting = true;
    while (isWaiting) {
      await untilIdle();
      await inTurn(() => {
        isWaiting = isBusy();
        if (!isWaiting && isDue()) askToUpdateArm();
      });
    }
    // Its turn comes when the question, and whatever followed it, has left the screen.
    await inTurn(() => {});
    isOffering = false;
  })();
}

const untilIdle = () =>
  new Promise<void>((resolve) => {
    const look = () => {
      if (isBusy()) return;
      stopListening();
      resolve();
    };
    const stopListening = runControl.store.subscribe(look);
    look();
  });
