/**
 * Long operations against the robot. The dialog follows the operation's event while it is shown; the operation's owner
 * closes it. Every show operation answers the dialog's id, so that an owner closes its own dialog and no later one.
 */
import type { DispatcherEvent } from '../../dispatcher';
import { i18n } from '../../i18n';
import type { TextKey } from '../../textKeys';
import type { DialogBody, Follow, ProgressReport } from './bodies';
import { decline } from './buttons';
import type { DialogHost } from './host';
import { updateDialog } from './updateProgress';

/** Step of a program download, as the platform interfaces number it. */
const downloadSteps: Record<number, TextKey> = {
  1: 'Sending the program',
  2: 'Checking the robot',
  3: 'Preparing the robot',
  4: 'Done',
};

/**
 * Turns an event into a function that a dialog body can subscribe with. Nothing is registered
 * until that function is called with a listener; it returns the way to stop, which the subscriber
 * has to call when it goes. The read function translates the event's data into what the view
 * understands.
 */
export function follow<Data, Report>(
  event: DispatcherEvent<Data>,
  read: (data: Data) => Report,
): Follow<Report> {
  return (listener) => {
    // The wrapper is kept in a constant because unregistering needs the very function that was
    // registered. Each subscription gets its own, so ending one leaves the others alone.
    const callback = (data: Data) => listener(read(data));
    event.registerCallback(callback);
    return () => event.unregisterCallback(callback);
  };
}

/**
 * Wraps a bare number as a report; the value is passed on without scaling or clamping.
 */
const fraction = (value: number): ProgressReport => ({ fraction: value });

/**
 * What a program download reports: progress goes to the bar unchanged, and state picks the step's
 * text from downloadSteps.
 */
export interface DownloadProgress {
  progress: number;
  state: number;
}

/**
 * The result is spread into MODALCONTROL and also handed to the firmware dialogs. updateDialog
 * needs the whole host because it watches the host's store as well; the other dialogs need
 * renderPrompt alone.
 */
export const createProgressDialogs = (host: DialogHost) => {
  const { renderPrompt } = host;
  const bar = (progress: Follow<ProgressReport>, note?: string): DialogBody => ({
    view: 'progress',
    follow: progress,
    note,
  });

  return {
    // Clicking away, where it is enabled, ends only the dialog. The operation is not told and goes
    // on.
    showGenericProgress: (
      label: string,
      progressUpdateEvent: DispatcherEvent<number>,
      enableClickAway = false,
    ): number =>
      renderPrompt({
        message: label,
        body: bar(follow(progressUpdateEvent, fraction)),
        closeOnClick: enableClickAway,
      }),

    /** Cancelling closes the dialog and tells the operation to stop. */
    showDownloadProgress: (
      progressEvent: DispatcherEvent<DownloadProgress>,
      _language: string,
      cancelCallback?: () => void,
    ): number =>
      renderPrompt({
        title: i18n.t('Sending your program to the robot'),
        body: bar(
          follow(progressEvent, ({ progress, state }) => {
            // State 2 gives "Checking the robot". A state outside 1 to 4 finds no key, and the
            // check before the translation then leaves the step undefined while the bar still
            // moves.
            const step = downloadSteps[state];
            return { fraction: progress, step: step && i18n.t(step) };
          }),
        ),
        buttons: cancelCallback ? [decline(i18n.t('Cancel'), cancelCallback)] : [],
        closeOnEscape: false,
      }),

    // A build reports no progress, so this shows the loading view without following an event.
    // Cancelling must be possible here, whereas showDownloadProgress leaves out its button when it
    // gets no callback.
    showBuildProgress: (cancelCallback: () => void): number =>
      renderPrompt({
        message: i18n.t('download.building'),
        body: { view: 'loading' },
        buttons: [decline(i18n.t('Cancel'), cancelCallback)],
        closeOnEscape: false,
      }),

    showWebBrainUpdateProgress: updateDialog(host, 'brain'),
    showArmUpdateProgress: updateDialog(host, 'arm'),
    showWebControllerUpdateProgress: updateDialog(host, 'controller'),

    // This event wraps its number in an object, so it is unpacked before fraction can take it. The
    // note asks to keep the update going.
    showPythonFilesUpdateProgress: (progressEvent: DispatcherEvent<{ progress: number }>): number =>
      renderPrompt({
        title: i18n.t('Preparing the robot for Python'),
        body: bar(
          follow(progressEvent, ({ progress }) => fraction(progress)),
          i18n.t('Keep update going'),
        ),
      }),

    showFWUpdateProgress: (progressEvent: DispatcherEvent<number>): number =>
      renderPrompt({
        title: i18n.t('Robot update'),
        body: bar(follow(progressEvent, fraction), i18n.t('Keep update going')),
      }),

    // The message is shown as it comes, so the caller has to translate it first.
    showPelloUpdateProgress: (progressEvent: DispatcherEvent<number>, message: string): number =>
      renderPrompt({
        title: i18n.t('Robot update'),
        message,
        body: bar(follow(progressEvent, fraction), i18n.t('Keep update going')),
      }),
  };
};
