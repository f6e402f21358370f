/** A project of these lines is for a real robot or for a virtual one, and some people do not know of the other. */
import type { AppStateRecord } from '../../AppInfo';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';

export const hasBothRobots = !!currentLine.playgrounds && !currentLine.virtualOnly;

/** The rows of the Tools menu that lead there, for texts. */
export const wayTo = (targetMode: AppStateRecord['targetMode']) => ({
  tools: i18n.t('Tools'),
  target: i18n.t('simulator.target'),
  robot: i18n.t(`simulator.target.${targetMode}`),
});

/** For who is asked for a robot and has none. */
export const playgroundInstead = (): string =>
  hasBothRobots ? i18n.t('playground.instead', wayTo('Virtual')) : '';
