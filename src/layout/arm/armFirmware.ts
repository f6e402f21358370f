/** Where the window offers and starts the update of the arm. */
import { MODALCONTROL } from '../../controls/dialogs';
import { armUpdater } from '../../HardwareInterface/Wendal/armInterface';
import { log } from '../../HardwareInterface/Wendal/log';
import { i18n } from '../../i18n';
import { createUpdateOffer } from '../toolbar/updateOffer';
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

/** To be called whenever the arm or the run changes. */
export const onArmNeedsUpdate = createUpdateOffer(
  [
    {
      question: 'Firmware Update Required Wendal',
      isDue: () => armStore.get().connected && armUpdater.doesNeedUpdate() && !armUpdater.isUpdating,
      start: updateArm,
    },
  ],
  () => armStore.get().connected,
);
