/** The dialogs of the picture and sound slots. */
import { MODALCONTROL } from '../../controls/dialogs';
import { decline } from '../../controls/dialogs/buttons';
import { follow } from '../../controls/dialogs/progress';
import { textPrompt } from '../../controls/dialogs/prompts';
import type { DispatcherEvent } from '../../dispatcher';
import { OperationNotSupportedError } from '../../HardwareInterface/types/HWErrors';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import type { MediaKind } from '../../ProjectMedia/kinds';
import { preparePicture, type ScreenShape } from '../../ProjectMedia/pictures';
import { MediaRefusedError, type MediaSource } from '../../ProjectMedia/refusal';
import { prepareSound } from '../../ProjectMedia/sounds';
import { playSoundOnPC } from './player';

const log = getLogger('MediaSlots');

export const say = (key: string): void => void MODALCONTROL.alert(i18n.t(key));

/** Tells people why something did not work; `otherwise` is the key for a failure that has no words of its own. */
export const explain =
  (otherwise: string) =>
  (error: unknown): void => {
    log.warn(otherwise, error);
    if (error instanceof MediaRefusedError) say(error.messageKey);
    else say(error instanceof OperationNotSupportedError ? 'media.notInApp' : otherwise);
  };

export async function listenTo(address: string): Promise<void> {
  if (!(await playSoundOnPC(address))) say('media.notPlayed');
}

/** Lets the person pick a picture or sound, and answers it as a slot takes it; nothing when there is none. */
export async function pickMedia(kind: MediaKind, screen: ScreenShape): Promise<Uint8Array | undefined> {
  const source = await new Promise<MediaSource | undefined>((resolve) => {
    const dismiss = () => resolve(undefined);
    MODALCONTROL.renderPrompt({
      title: i18n.t(`media.${kind}.choose`),
      body: { view: 'mediaPicker', kind, uploadCallback: resolve },
      buttons: [decline(i18n.t('Cancel'), dismiss)],
      closeOnClick: true,
      onGone: dismiss,
    });
  });
  if (source === undefined) return undefined;
  const dialog = MODALCONTROL.renderPrompt({ message: i18n.t('media.preparing'), body: { view: 'loading' } });
  try {
    return await (kind === 'image' ? preparePicture(source, screen) : prepareSound(source));
  } catch (error) {
    return void explain('media.notRead')(error);
  } finally {
    MODALCONTROL.close(dialog);
  }
}

/** Answers the dialog's id; the caller closes it. */
export const loadSarvikImages = (
  label: string,
  progress: DispatcherEvent<number>,
  cancel: () => void,
): number =>
  MODALCONTROL.renderPrompt({
    message: label,
    body: { view: 'progress', follow: follow(progress, (fraction) => ({ fraction })) },
    buttons: [decline(i18n.t('Cancel'), cancel)],
  });

export function showRenamePrompt(
  title: string,
  start: string,
  rules: { shape(text: string): string; check(name: string): string | null },
  callback: (name: string) => void,
): void {
  const answer = (name: string | null) => name !== null && callback(name);
  MODALCONTROL.renderPrompt(textPrompt({ title, label: i18n.t('media.name'), start, ...rules, answer }));
}
