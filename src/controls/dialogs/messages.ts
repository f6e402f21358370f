/*
 * Turns a call into a description of one dialog and hands it to the host's renderPrompt; no state
 * is kept here between calls. No method waits for the person: an outcome comes back through the
 * callbacks that the caller passed. Where a caller must hear of the end in any case, the same
 * answer is wired to a button and to onGone. Only showBlockingMessage and loading return the
 * dialog's id, because their callers have to close them.
 */
import type { ReactNode } from 'react';
import { i18n } from '../../i18n';
import { OSisWindows } from '../../platformInfo';
import type { TextKey } from '../../textKeys';
import { learnMore } from './articles';
import { accept, decline, ok } from './buttons';
import type { DialogHost } from './host';
import { textPrompt } from './prompts';
import { changedFrom } from './textChecks';

/** Messages, questions and notices that any part of the program may show. */
export const createMessageDialogs = ({ renderPrompt }: DialogHost) => ({
  // With hideCloseButton the list of buttons is empty, so nextActionLabel has no effect. The
  // caller gets neither an id nor a callback.
  alert(message: ReactNode, nextActionLabel?: string, hideCloseButton = false): void {
    renderPrompt({ message, buttons: hideCloseButton ? [] : [ok(nextActionLabel)], closeOnClick: true });
  },

  // The callback stands at the button and at onGone, so the caller also goes on when the message
  // is left without pressing OK.
  alertAndWait(message: ReactNode, callback: () => void, nextActionLabel?: string): void {
    renderPrompt({ message, buttons: [ok(nextActionLabel, callback)], onGone: callback });
  },

  // The undefined leaves the label to ok, so that the callback lands in its second parameter.
  alertAndWaitLearnMore(message: ReactNode, callback: () => void, link: string): void {
    renderPrompt({
      message,
      body: learnMore(link),
      buttons: [ok(undefined, callback)],
      onGone: callback,
    });
  },

  // The colon after the heading and the dash before each line are added here, so the translated
  // texts should not bring their own.
  alertWithSubMessage(messageKey: TextKey, subMessageKeys: TextKey[]): void {
    const lines = subMessageKeys.map((key) => `- ${i18n.t(key)}`);
    renderPrompt({
      message: `${i18n.t(messageKey)}:`,
      body: { view: 'lines', lines },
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
    // Only the empty string means that there is no code. The comparison is strict, so an errorCode
    // of 0 still gets its errorCode body.
    renderPrompt({
      message,
      body: errorCode === '' ? undefined : { view: 'errorCode', code: errorCode },
      buttons: [ok(nextActionLabel, callback)],
      onGone: callback,
    });
  },

  showInvalidExtensionPrompt(
    callback: () => void,
    nextActionLabel: string | undefined,
    extension: string,
  ): void {
    // The two keys differ by platform only; both texts get the same extension filled in.
    const key = OSisWindows ? 'Invalid file extension message windows' : 'Invalid file extension message';
    renderPrompt({
      message: i18n.t(key, { extension }),
      buttons: [ok(nextActionLabel, callback)],
      onGone: callback,
    });
  },

  // Unlike showNoWriteAccessPrompt, this passes the errorCode body whatever the code is, and
  // nobody is told when the message is closed.
  showAdvertisingError(message: ReactNode, errorCode: string | number): void {
    renderPrompt({
      message,
      body: { view: 'errorCode', code: errorCode },
      buttons: [ok()],
      closeOnClick: true,
    });
  },

  // Only Yes reports back. A caller that must also hear of a refusal needs showCustomPrompt, since
  // Cancel and clicking away stay silent here.
  showPrompt(message: ReactNode, callbackIfYes: () => void): void {
    renderPrompt({
      message,
      buttons: [decline(i18n.t('Cancel')), accept(i18n.t('Yes'), callbackIfYes)],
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
    const yes = () => callback(true);
    const no = () => callback(false);
    // Flipping swaps the roles of the two texts, not their meaning. With yesText "Keep" and noText
    // "Drop", the flipped dialog declines with "Keep" and accepts with "Drop", yet "Keep" still
    // reports true and "Drop" false.
    renderPrompt({
      message,
      buttons: flipButtons
        ? [decline(yesText, yes), accept(noText, no)]
        : [decline(noText, no), accept(yesText, yes)],
      onGone: no,
    });
  },

  showDoubleActionPrompt(
    message: ReactNode,
    yesLabel: string,
    noLabel: string,
    callbackIfYes: () => void,
    callbackIfCancel: () => void,
    /** Both buttons act. A dialog that goes unanswered runs neither action, and releases its caller through this. */
    onGone?: () => void,
  ): void {
    // onGone is handed on as it came: without it, a caller hears nothing when someone clicks the
    // dialog away.
    renderPrompt({
      message,
      buttons: [decline(noLabel, callbackIfCancel), accept(yesLabel, callbackIfYes)],
      closeOnClick: true,
      onGone,
    });
  },

  showDeletePrompt(message: ReactNode, callback: (yes: boolean) => void): void {
    // isDefault comes after each spread so that it wins over whatever decline and accept have set;
    // put before it, it could be overwritten.
    renderPrompt({
      message,
      // Enter keeps what is there.
      buttons: [
        { ...decline(i18n.t('No'), () => callback(false)), isDefault: true },
        { ...accept(i18n.t('Yes'), () => callback(true)), isDefault: false },
      ],
      closeOnClick: true,
      // Leaving the question counts as a no, so nothing is deleted without a press on Yes.
      onGone: () => callback(false),
    });
  },

  /** Stays until its caller closes it. */
  showBlockingMessage: (message: ReactNode): number => renderPrompt({ message }),
  // There is no button and no callback: the caller keeps the id and closes the dialog with it when
  // the loading ends.
  loading: (): number => renderPrompt({ message: i18n.t('Loading'), body: { view: 'loading' } }),

  /** Asks for another name. Answers null when the old one stays. */
  showRenamePrompt(item: string, callback: (name: string | null) => void, current = ''): void {
    // changedFrom refuses the unchanged name with an empty complaint and a blank one with words,
    // so the callback gets a new name or null. closeOnClick is added because textPrompt itself
    // only asks for closing on Escape.
    renderPrompt({
      ...textPrompt({
        title: item,
        label: i18n.t('New name'),
        start: current,
        check: changedFrom(current),
        answer: callback,
      }),
      closeOnClick: true,
    });
  },
});
