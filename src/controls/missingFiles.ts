/** What people are told when files are missing, and the way on. */
import { whyMissing } from '@pelmora/basics';
import { i18n } from '../i18n';
import { MODALCONTROL } from './dialogs';
import { createPort } from './port';

/** Loads the page again once the open project is sure to come back. */
export const loadPageAgainPort = createPort<() => Promise<void>>();

export const loadPageAgain = async (): Promise<void> => loadPageAgainPort.current?.();

/** `message` is for when the server does not answer. */
export async function tellMissing(message: string): Promise<void> {
  const reason = await whyMissing();
  if (reason === 'newVersion') {
    const [again, later] = [i18n.t('panel.loadAgain'), i18n.t('Cancel')];
    MODALCONTROL.showDoubleActionPrompt(i18n.t('panel.newVersion'), again, later, loadPageAgain, () => {});
  } else MODALCONTROL.alert(reason === 'otherPage' ? i18n.t('panel.otherPage') : message);
}
