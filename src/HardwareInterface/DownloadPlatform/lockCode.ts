/** A locked controller shows four digits on its screen, and takes a page that can name them. They are never logged. */
import { MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';

export function lockCodeValidator(value: string): string | undefined {
  if (value.length < 4) return 'id is too short. id must be 4 characters.';
  if (value.length > 4) return 'id is too long. id must be 4 characters.';
  return /^\d+$/.test(value) ? undefined : 'contains invalid characters. id must be 4 decimal characters.';
}

/** Answers null when the person gives up, or the signal says that the controller has gone. */
export function askForLockCode(wasWrong: boolean, signal: AbortSignal): Promise<string | null> {
  return new Promise((resolve) => {
    const check = (text: string) => (lockCodeValidator(text) ? i18n.t('controller.lockCodeForm') : null);
    const message = wasWrong ? i18n.t('controller.lockCodeWrong') : undefined;
    const dialog = MODALCONTROL.showBrainLockCodePrompt(check, resolve, message);
    signal.addEventListener('abort', () => MODALCONTROL.close(dialog), { once: true });
  });
}
