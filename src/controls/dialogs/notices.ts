/** Notices on the program itself: its updates, who made it, and the hidden menu for support. */
import type { DispatcherEvent } from '../../dispatcher';
import { i18n } from '../../i18n';
import type { ChangeLogEntry } from './bodies';
import { accept, decline } from './buttons';
import { ActionButtonColors, type DialogHost } from './host';
import { follow } from './progress';

/**
 * Only showInstallerDownloadProgress returns an id, since its dialog belongs to a running
 * operation. The others are shown and forgotten, and tell their caller nothing about how they were
 * left.
 */
export const createNotices = ({ renderPrompt }: DialogHost) => ({
  showUpdateAvailable(
    currentVersion: string,
    newVersion: string,
    updateURL: string,
    changelogs: ChangeLogEntry[],
  ): void {
    // The second button carries the address in place of a callback, so the caller does not learn
    // which button was pressed. The body spells its field changeLogs, unlike the parameter.
    renderPrompt({
      title: i18n.t('There is a new version'),
      body: { view: 'updateNotice', currentVersion, newVersion, changeLogs: changelogs },
      buttons: [decline(i18n.t('Later')), { ...accept(i18n.t('Get it')), address: updateURL }],
      closeOnClick: true,
    });
  },

  showUpdateAvailableDesktop(): void {
    renderPrompt({ title: i18n.t('Pelmora update'), body: { view: 'desktopUpdate' }, closeOnEscape: true });
  },

  // A value of 0.4 gives the fraction 0.4 and no step; 1 or more adds the step "Done". Reaching
  // the end does not close the dialog from here: that is left to the Close button or to the owner
  // of the id.
  showInstallerDownloadProgress: (progressUpdateEvent: DispatcherEvent<number>): number =>
    renderPrompt({
      title: i18n.t('Getting the new version'),
      body: {
        view: 'progress',
        follow: follow(progressUpdateEvent, (value) => ({
          fraction: value,
          step: value >= 1 ? i18n.t('Done') : undefined,
        })),
      },
      // The download goes on behind the work.
      buttons: [decline(i18n.t('Close'))],
    }),

  showCredits(): void {
    renderPrompt({
      title: i18n.t('Credits'),
      body: { view: 'credits' },
      buttons: [accept(i18n.t('Close'))],
      closeOnClick: true,
    });
  },

  /** For support staff: its words stay in English. */
  showDevMenu(): void {
    // The colour follows the spread so that it replaces the one accept may have given the button.
    renderPrompt({
      title: 'Developer menu',
      body: { view: 'developerMenu' },
      buttons: [{ ...accept('Close'), color: ActionButtonColors.orange }],
    });
  },

  // The view gets no callback, so whatever becomes of the feedback is its own matter.
  showFeedback(): void {
    renderPrompt({
      title: i18n.t('Tell us what you think'),
      body: { view: 'feedback' },
      closeOnEscape: true,
    });
  },

  showKeldaSoundsPrompt(): void {
    renderPrompt({ title: i18n.t('sounds.title'), body: { view: 'keldaSounds' }, closeOnEscape: true });
  },

  showSpeechSettings(): void {
    renderPrompt({ title: i18n.t('Speech settings'), body: { view: 'speechSettings' }, closeOnEscape: true });
  },
});
