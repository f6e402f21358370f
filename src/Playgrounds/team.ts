/*
 * Decides whether the present playground's scores are sent out, and asks the person for a team,
 * which the simulator's controller then holds.
 */
import { isVirtualMode } from '../AppInfo';
import { MODALCONTROL } from '../controls/dialogs';
import { tallyrunPlaygrounds } from '../controls/simulator';
import { i18n } from '../i18n';
import { simWindowController as simulator } from '../SimWindow/SimWindowController';
import { settings } from '../settings';

/** Whether the scores of the present playground go to the score service. */
export const sendsScores = (): boolean =>
  settings.scoreService !== '' && isVirtualMode() && tallyrunPlaygrounds.includes(simulator.getSceneName());

export const askForTeam = (): void =>
  MODALCONTROL.showValuePrompt(
    i18n.t('simulator.team.signIn'),
    i18n.t('simulator.team.number'),
    '',
    (team) => {
      // An empty answer leaves the current team as it was; blanks around a number are cut off.
      if (team) simulator.setCurrentTeam(team.trim());
    },
  );
