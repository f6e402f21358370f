/** The dialogs of the camera robots' picture and sound slots. */
import type { DispatcherEvent } from '../../dispatcher';
import { i18n } from '../../i18n';
import { projectMediaPort } from '../projectMedia';
import type { BodyOf } from './bodies';
import { decline } from './buttons';
import type { DialogHost } from './host';
import { follow } from './progress';
import { textPrompt } from './prompts';

type Picker = BodyOf<'mediaPicker'>;

/** A slot's name is a constant of the program. */
const asSlotName = (text: string): string => text.toUpperCase().replace(/\s+/g, '_');

export const createMediaDialogs = ({ renderPrompt }: DialogHost) => {
  /** `onDismiss` hears that nothing was chosen. */
  const selector =
    (kind: Picker['kind']) =>
    (uploadCallback: Picker['uploadCallback'], onDismiss?: () => void): void => {
      renderPrompt({
        title: i18n.t(`media.${kind}.choose`),
        body: { view: 'mediaPicker', kind, uploadCallback },
        buttons: [decline(i18n.t('Cancel'), onDismiss)],
        closeOnClick: true,
        onGone: onDismiss,
      });
    };

  return {
    showSarvikImageSelector: selector('image'),
    showSarvikSoundSelector: selector('sound'),

    /** Answers the dialog's id; the caller closes it. */
    loadSarvikImages: (
      label: string,
      progressEvent: DispatcherEvent<number>,
      cancelCallback: (goOn: false) => void,
    ): number =>
      renderPrompt({
        message: label,
        body: { view: 'progress', follow: follow(progressEvent, (fraction) => ({ fraction })) },
        buttons: [decline(i18n.t('Cancel'), () => cancelCallback(false))],
        closeOnEscape: false,
      }),

    /** Pictures and sounds share their names, so the slot's kind does not matter. Calls back only with a new name. */
    showRenameFlennAssetPrompt(item: string, callback: (name: string) => void, current = ''): void {
      const check = (name: string) => {
        if (name === '' || name === current) return '';
        const fault = projectMediaPort.current?.faultOfName(name);
        return fault ? i18n.t(`media.name.${fault}`) : null;
      };
      const answer = (name: string | null) => name !== null && callback(name);
      const label = i18n.t('media.name');
      renderPrompt(textPrompt({ title: item, label, start: current, shape: asSlotName, check, answer }));
    },
  };
};
