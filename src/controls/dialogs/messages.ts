import type { ReactNode } from 'react';
import { openLink } from '../../helpers';
import { i18n } from '../../i18n';
import { OSisWindows } from '../../platformInfo';
import { ActionButtonColors, type DialogButton, type DialogHost } from './host';

const { blue, accessible_grey: grey } = ActionButtonColors;

const ok = (label = i18n.t('OK'), action?: () => void): DialogButton => ({
  label,
  color: blue,
  action,
  isDefault: true,
});

/** Messages, questions and notices that any part of the program may show. */
export const createMessageDialogs = ({ renderPrompt }: DialogHost) => ({
  alert(message: ReactNode, nextActionLabel?: string, hideCloseButton = false): void {
    renderPrompt({ message, buttons: hideCloseButton ? [] : [ok(nextActionLabel)], closeOnClick: true });
  },

  alertAndWait(message: ReactNode, callback: () => void, nextActionLabel?: string): void {
    renderPrompt({ message, buttons: [ok(nextActionLabel, callback)], onGone: callback });
  },

  alertAndWaitLearnMore(message: ReactNode, callback: () => void, link: string): void {
    renderPrompt({
      message,
      props: { link: { label: `${i18n.t('Learn More')} >`, open: () => void openLink(link) } },
      buttons: [ok(undefined, callback)],
      onGone: callback,
    });
  },

  alertWithSubMessage(messageKey: string, subMessageKeys: string[]): void {
    const lines = subMessageKeys.map((key) => `- ${i18n.t(key)}`);
    renderPrompt({
      message: `${i18n.t(messageKey)}:`,
      props: { lines },
      buttons: [ok()],
      closeOnClick: true,
    });
  },

  showNoWriteAccessPrompt(
    message: ReactNode,
    callback: () => void = () => {},
    nextActionLabel?: string,
    errorCode: string | number = '',
  ): void {
    const lines = errorCode === '' ? [] : [`${i18n.t('error code')}: ${errorCode}`];
    renderPrompt({ message, props: { lines }, buttons: [ok(nextActionLabel, callback)], onGone: callback });
  },

  showInvalidExtensionPrompt(
    callback: () => void,
    nextActionLabel: string | undefined,
    extension: string,
  ): void {
    const key = OSisWindows ? 'Invalid file extension message windows' : 'Invalid file extension message';
    renderPrompt({
      message: i18n.t(key, { extension }),
      buttons: [ok(nextActionLabel, callback)],
      onGone: callback,
    });
  },

  showAdvertisingError(message: ReactNode, errorCode: string | number): void {
    const lines = [`${i18n.t('error code')}: ${errorCode}`];
    renderPrompt({ message, props: { lines }, buttons: [ok()], closeOnClick: true });
  },

  showPrompt(message: ReactNode, callbackIfYes: () => void): void {
    renderPrompt({
      message,
      buttons: [
        { label: i18n.t('Cancel'), color: grey },
        { label: i18n.t('Yes'), color: blue, action: callbackIfYes, isDefault: true },
      ],
      closeOnClick: true,
    });
  },

  showCustomPrompt(
    message: ReactNode,
    yesText: string,
    noText: string,
    callback: (yes: boolean) => void,
    flipButtons = false,
  ): void {
    const yes = { label: yesText, action: () => callback(true) };
    const no = { label: noText, action: () => callback(false) };
    const [left, right] = flipButtons ? [yes, no] : [no, yes];
    renderPrompt({
      message,
      buttons: [
        { ...left, color: grey },
        { ...right, color: blue, isDefault: true },
      ],
      onGone: () => callback(false),
    });
  },

  showDoubleActionPrompt(
    message: ReactNode,
    yesLabel: string,
    noLabel: string,
    callbackIfYes: () => void,
    callbackIfCancel: () => void,
  ): void {
    renderPrompt({
      message,
      buttons: [
        { label: noLabel, color: grey, action: callbackIfCancel },
        { label: yesLabel, color: blue, action: callbackIfYes, isDefault: true },
      ],
      closeOnClick: true,
    });
  },

  showDeletePrompt(message: ReactNode, callback: (yes: boolean) => void): void {
    renderPrompt({
      message,
      buttons: [
        { label: i18n.t('No'), color: grey, action: () => callback(false) },
        { label: i18n.t('Yes'), color: blue, action: () => callback(true), isDefault: true },
      ],
      closeOnClick: true,
      onGone: () => callback(false),
    });
  },

  /** Stays until its caller closes it. */
  showBlockingMessage: (message: ReactNode): number => renderPrompt({ message }),
  loading: (): number => renderPrompt({ message: i18n.t('Loading'), view: 'loading' }),
});
