/** The buttons that most dialogs are made of: declining stands left in grey, accepting right in blue. */
import { i18n } from '../../i18n';
import { ActionButtonColors, type DialogButton, type DialogContent, type DialogHost } from './host';

export const accept = (label: string, action?: () => void): DialogButton => ({
  label,
  color: ActionButtonColors.blue,
  action,
  isDefault: true,
});

export const decline = (label: string, action?: () => void): DialogButton => ({
  label,
  color: ActionButtonColors.accessible_grey,
  action,
});

/** Goes on although the dialog warns of it. */
export const despite = (label: string, action?: () => void): DialogButton => ({
  label,
  color: ActionButtonColors.red,
  action,
});

export const ok = (label?: string, action?: () => void): DialogButton =>
  accept(label ?? i18n.t('OK'), action);

/** Shows a notice that a button, or a click outside it, closes. Settles once it has left the screen, in whichever way. */
export const notice = ({ renderPrompt }: DialogHost, content: DialogContent): Promise<void> =>
  new Promise((resolve) => {
    renderPrompt({ ...content, buttons: [ok(undefined, resolve)], closeOnClick: true, onGone: resolve });
  });
