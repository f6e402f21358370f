/** What people are told when no robot came, and the way on. */
import { MODALCONTROL } from '../controls/dialogs';
import { accept, decline } from '../controls/dialogs/buttons';
import { projectManager } from '../FileSys/ProjectManager';
import { i18n } from '../i18n';
import { currentTargetName } from '../targetPlatform';
import type { TextKey } from '../textKeys';
import { playgroundInstead } from './playground/otherRobot';

/** The page around this one lets it reach no robots. In a tab of its own it may, and goes on with the open project. */
async function openOwnTab(): Promise<void> {
  const address = location.href;
  const tab = window.open('', '_blank');
  if (!tab) return MODALCONTROL.alert(i18n.t('robot.noTab', { address }));
  await projectManager.takeAlong(tab);
  tab.location.replace(address);
}

export function tellNoRobot(key: TextKey): void {
  const message = i18n.t(key, { robot: currentTargetName, platform: currentTargetName });
  if (key === 'robot.inOtherPage') {
    const buttons = [decline(i18n.t('Cancel')), accept(i18n.t('robot.openTab'), openOwnTab)];
    MODALCONTROL.renderPrompt({ message, buttons });
  } else if (key === 'controller.noSerial') {
    // No robot will ever come here.
    MODALCONTROL.alert([message, playgroundInstead()].filter(Boolean).join('\n\n'));
  } else MODALCONTROL.alert(message);
}
