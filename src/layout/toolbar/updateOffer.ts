import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { i18n } from '../../i18n';
import { currentTargetName } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import { newcomerStore } from './newcomer';
import { runControl } from './runs';

interface Update {
  question: TextKey;
  isDue(): boolean;
  /** Answers true when the device has its new firmware: then all are looked at again. */
  start(): unknown;
}

/**
 * Offers the first update that is due, each once for a connection. Answers the check, to be run whenever anything changes. It
 * never asks before a first program, while one runs or is about to, while `isBusy`, or over another question.
 */
export function createUpdateOffer(
  updates: readonly Update[],
  isConnected: () => boolean,
  isBusy = () => false,
): () => void {
  const offered = new Set<Update>();
  let isAsking = false;
  const next = () =>
    newcomerStore.get().isNew || !runControl.isIdle() || isBusy()
      ? undefined
      : updates.find((each) => !offered.has(each) && each.isDue());

  function ask(): void {
    isAsking = false;
    // The device may have gone by now, or drive.
    const update = next();
    if (!update) return;
    offered.add(update);
    MODALCONTROL.showFirmwareUpdatePrompt(i18n.t(update.question, { robot: currentTargetName }), async () => {
      if ((await update.start()) === true) offered.clear();
      setTimeout(updatePromptOnConnect, 5);
    });
  }

  function updatePromptOnConnect(): void {
    if (!isConnected()) offered.clear();
    if (isAsking || !next()) return;
    isAsking = true;
    void inTurn(ask);
  }
  return updatePromptOnConnect;
}
