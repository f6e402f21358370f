/** Small notices on how sharing a project went. */
import { i18n } from '../../i18n';
import { settings } from '../../settings';
import type { TextKey } from '../../textKeys';
import { accept, ok } from './buttons';
import type { DialogHost } from './host';

export const createShareNotices = ({ renderPrompt }: DialogHost) => {
  // Returns a function that shows the notice, so building the table below opens nothing. The keys
  // are translated inside it, at each showing, and therefore in the language that is set by then.
  const notice = (title: TextKey, message: TextKey) => () => {
    renderPrompt({
      title: i18n.t(title),
      message: i18n.t(message),
      buttons: [accept(i18n.t('Continue'))],
      isNarrow: true,
      closeOnClick: 'anywhere',
    });
  };
  return {
    /** Answers false when the notice was left in another way than by its button. */
    showShareDownloadStartedPrompt(resolve: (goOn: boolean) => void): void {
      // Written out and not built with notice, because it must report back: true from the button,
      // false from onGone.
      renderPrompt({
        title: i18n.t('Download Started'),
        message: i18n.t('Note that your browser may require approval to download the project file'),
        buttons: [accept(i18n.t('Continue'), () => resolve(true))],
        isNarrow: true,
        closeOnClick: 'anywhere',
        onGone: () => resolve(false),
      });
    },
    showShareDownloadedPrompt: notice('Success!', 'Your project successfully downloaded on your device'),
    showShareDownloadFailedPrompt: notice(
      'Share Download Failed',
      'Unable to download your project on your device',
    ),
    showShareUploadedPrompt: notice('Success!', 'Your project was successfully shared'),
    showShareUploadFailedPrompt: notice('Upload Failed', 'Unable to share your project'),
    showShareFailedPrompt: notice('Share Failed', 'Unable to share your project'),
    // The advice depends on settings.feedbackService at the moment of showing: with it the person
    // is pointed to feedback, without it to trying again or asking. Unlike the other notices here,
    // this one does not ask to be closed by a click anywhere, so the advice is not lost to a stray
    // click.
    showDownloadErrorPrompt(): void {
      renderPrompt({
        title: i18n.t('Project download failed'),
        message: i18n.t(
          settings.feedbackService
            ? 'If the issue persists, send feedback with diagnostic data included to help resolve the problem'
            : 'Try again or ask',
        ),
        buttons: [ok()],
        isNarrow: true,
      });
    },
  };
};
