/** What may stand between a project and a program on the robot. */
import { i18n } from '../../i18n';
import type { DuplicateVariable } from './bodies';
import { accept, decline, despite, ok } from './buttons';
import type { DialogHost } from './host';

export const createDownloadChecks = ({ renderPrompt }: DialogHost) => ({
  showDuplicateVariablesError(data: DuplicateVariable[]): void {
    renderPrompt({
      message: i18n.t('Found Duplicate Variables'),
      body: { view: 'duplicates', records: data },
      buttons: [ok()],
      closeOnClick: true,
    });
  },

  /** The robot would run another program than the open one. Answers what the person wants; nothing for neither. */
  showOlderProgram(message: string, callback: (choice?: 'send' | 'older') => void): number {
    return renderPrompt({
      message,
      buttons: [
        decline(i18n.t('Cancel'), () => callback()),
        decline(i18n.t('download.runOlder'), () => callback('older')),
        accept(i18n.t('download.sendThis'), () => callback('send')),
      ],
      onGone: () => callback(),
    });
  },

  /** Answers true when the person wants to try anyway. */
  showCloudCompileNoInternetError(callback: (goOn: boolean) => void): void {
    const stop = () => callback(false);
    renderPrompt({
      message: i18n.t('no Internet access try anyway'),
      buttons: [accept(i18n.t('Cancel'), stop), despite(i18n.t('Yes'), () => callback(true))],
      closeOnClick: true,
      onGone: stop,
    });
  },

  /** Answers true when the person wants the program on the robot in spite of its faults. */
  showPythonError(callback: (goOn: boolean) => void): void {
    const stop = () => callback(false);
    renderPrompt({
      message: i18n.t('download.compilerError'),
      buttons: [despite(i18n.t('Download Anyway'), () => callback(true)), ok(undefined, stop)],
      closeOnClick: true,
      onGone: stop,
    });
  },
});
