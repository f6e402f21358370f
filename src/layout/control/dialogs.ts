/** The dialogs of the picture and sound slots. */
import { MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import type { MediaKind } from '../../ProjectMedia/kinds';
import { preparePicture, type ScreenShape } from '../../ProjectMedia/pictures';
import { MediaRefusedError, type MediaSource } from '../../ProjectMedia/refusal';
import { prepareSound } from '../../ProjectMedia/sounds';
import type { TextKey } from '../../textKeys';
import { playSoundOnPC } from './player';

const log = getLogger('MediaSlots');

export const say = (key: TextKey): void => void MODALCONTROL.alert(i18n.t(key));

/** Tells people why something did not work; `otherwise` is the key for a failure that has no words of its own. */
export const explain =
  (otherwise: TextKey) =>
  (error: unknown): void => {
    log.warn(otherwise, error);
    say(error instanceof MediaRefusedError ? error.messageKey : otherwise);
  };

export async function listenTo(address: string): Promise<void> {
  if (!(await playSoundOnPC(address))) say('media.notPlayed');
}

/** Lets the person pick a picture or sound, and answers it as a slot takes it; nothing when there is none. */
export async function pickMedia(kind: MediaKind, screen: ScreenShape): Promise<Uint8Array | undefined> {
  const showSelector =
    kind === 'image' ? MODALCONTROL.showSarvikImageSelector : MODALCONTROL.showSarvikSoundSelector;
  const source = await new Promise<MediaSource | undefined>((resolve) =>
    showSelector(resolve, () => resolve(undefined)),
  );
  if (source === undefined) return undefined;
  const dialog = MODALCONTROL.showBlockingMessage(i18n.t('media.preparing'));
  try {
    return await (kind === 'image' ? preparePicture(source, screen) : prepareSound(source));
  } catch (error) {
    return void explain('media.notRead')(error);
  } finally {
    MODALCONTROL.close(dialog);
  }
}
