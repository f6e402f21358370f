import { createDialogHost } from '../controls/dialogs';
import { notice } from '../controls/dialogs/buttons';
import { i18n } from '../i18n';
import { DialogLayer } from './dialogs/DialogLayer';

const host = createDialogHost();

/** The simulator edition greets with a word of its own in place of the news. */
export const ANNOUNCEMENTPORTAL = {
  renderPrompt: host.renderPrompt,
  close: (): void => host.close(),
  getCurrentLanguage: (): string => i18n.language,
  showAnnouncement: (): Promise<void> =>
    notice(host, {
      title: i18n.t('Welcome to the playgrounds'),
      message: i18n.t('Build a program, press Start and watch the robot drive on your screen.'),
    }),
};

export const Announcement = () => <DialogLayer host={host} />;
