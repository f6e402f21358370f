/** What people are told when files are missing, and the way on. */
import { whyMissing } from '@pelmora/basics';
import { i18n } from '../i18n';
import { needsNewPage, obstacleWords } from '../lateFiles';
import { MODALCONTROL } from './dialogs';
import { createPort } from './port';

/** Loads the page again once the open project is sure to come back. */
export const loadPageAgainPort = createPort<() => Promise<void>>();

export const loadPageAgain = async (): Promise<void> => loadPageAgainPort.current?.();

/** `message` is for when the server does not answer. */
export async function tellMissing(message: string): Promise<void> {
  const reason = await whyMissing();
  const key = obstacleWords[reason];
  const words = key ? i18n.t(key) : message;
  if (needsNewPage(reason)) {
    const [again, later] = [i18n.t('panel.loadAgain'), i18n.t('Cancel')];
    MODALCONTROL.showDoubleActionPrompt(words, again, later, loadPageAgain, () => {});
  } else MODALCONTROL.alert(words);
}
