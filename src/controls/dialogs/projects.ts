/** What is asked and told while a project is opened, converted or pasted into. */
import type { ReactNode } from 'react';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { OSisMac } from '../../platformInfo';
import type { TextKey } from '../../textKeys';
import { learnMore } from './articles';
import type { ProjectChoice } from './bodies';
import { accept, decline, despite } from './buttons';
import type { DialogContent, DialogHost } from './host';

/**
 * The word "cancel" also stands for a dialog that went away without an answer.
 */
export type ConversionAnswer = 'cancel' | 'continue';

/**
 * Returns the content without showing it, so that both conversion questions share their buttons
 * and answers and showGenConversion can still add a body.
 */
const conversion = (message: ReactNode, callback: (answer: ConversionAnswer) => void): DialogContent => ({
  message,
  buttons: [
    despite(i18n.t('Cancel'), () => callback('cancel')),
    accept(i18n.t('Continue'), () => callback('continue')),
  ],
  onGone: () => callback('cancel'),
});

export const createProjectDialogs = ({ renderPrompt }: DialogHost) => ({
  // The choice goes from the view straight to onChoose. Cancel has no callback and there is no
  // onGone, so a caller hears of a choice but not of its absence.
  showNewProjectChoices(choices: ProjectChoice[], onChoose: (choice: ProjectChoice) => void): void {
    renderPrompt({
      message: i18n.t('text.whichProject'),
      body: { view: 'newProject', choices, onChoose },
      buttons: [decline(i18n.t('Cancel'))],
    });
  },

  showGenConversion(message: ReactNode, link: string, callback: (answer: ConversionAnswer) => void): void {
    // The body can be added after the spread without loss, because conversion sets none.
    renderPrompt({ ...conversion(message, callback), body: learnMore(link) });
  },

  showVersionConversion(message: ReactNode, callback: (answer: ConversionAnswer) => void): void {
    renderPrompt(conversion(message, callback));
  },

  /** Tells which blocks a conversion has switched off, or what else it has changed, by their translation keys. */
  showVersionConversionChanges(
    blocks: TextKey[],
    headingKey: TextKey = 'The following blocks have been disabled',
  ): void {
    // Each key becomes one line of the list; an empty array leaves the heading with an empty list.
    // Continue has no callback, so this only informs and the conversion cannot wait for it.
    renderPrompt({
      message: i18n.t(headingKey),
      body: { view: 'lines', lines: blocks.map((key) => i18n.t(key)), isList: true },
      buttons: [accept(i18n.t('Continue'))],
    });
  },

  /** Answers true when the controller's built-in inertial sensor shall take the gyro's place. */
  showGyroConversionOptions(callback: (useInertial: boolean) => void): void {
    renderPrompt({
      message: i18n.t('Gyro conversion question'),
      buttons: [
        decline(i18n.t('Keep the gyro'), () => callback(false)),
        accept(i18n.t('Use the built-in sensor'), () => callback(true)),
      ],
      // Leaving the question keeps the gyro, the same answer as the declining button, so the
      // project changes only on an explicit choice.
      onGone: () => callback(false),
    });
  },

  showOldTallyrunGameProjectPrompt(callback: (goOn: boolean) => void): void {
    // The message says what was found, and the single line in the body asks whether to go on.
    renderPrompt({
      message: i18n.t('old tallyrun game project'),
      body: { view: 'lines', lines: [i18n.t('old tallyrun game continue load?')] },
      buttons: [
        decline(i18n.t('Cancel'), () => callback(false)),
        accept(i18n.t('Continue'), () => callback(true)),
      ],
      // Whoever leaves without choosing does not load the old project.
      onGone: () => callback(false),
    });
  },

  showUnsupportedPaste(): void {
    // The title appears only where currentLine is virtualOnly; otherwise the dialog has just its
    // message. The chord is ⌘V on a Mac and Ctrl+V everywhere else. Both are looked up at each
    // call, and the colon is added here, not in the translation.
    renderPrompt({
      title: currentLine.virtualOnly ? i18n.t('Pasting in Pelmora Lumora Python') : undefined,
      message: `${i18n.t('Paste action is unavailable')}:`,
      body: { view: 'keyChord', chord: OSisMac ? '⌘V' : 'Ctrl+V', after: i18n.t('for paste') },
      buttons: [accept(i18n.t('Close'))],
      closeOnClick: true,
    });
  },
});
