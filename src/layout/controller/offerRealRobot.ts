/** A line without playgrounds may still be given a project for a virtual robot. It can be read, and be made one for the real robot. */
import { appState, isVirtualMode } from '../../AppInfo';
import { MODALCONTROL } from '../../controls/dialogs';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { addLineTools } from '../topMenu/lineTools';

const takeRealRobot = () => void appState.setAppState({ targetMode: 'Physical' });

/** Called once, before the first project. */
export function offerRealRobot(): void {
  GlobalEventSystem.on('ProjectManager.ProjectLoad', () => {
    if (!isVirtualMode()) return;
    MODALCONTROL.showCustomPrompt(
      i18n.t('download.noPlayground'),
      i18n.t('download.useRealRobot'),
      i18n.t('Cancel'),
      (yes) => yes && takeRealRobot(),
    );
  });
  addLineTools({
    key: () => appState.getAppState().targetMode,
    options: () =>
      isVirtualMode()
        ? [
            {
              id: 'tools_target',
              label: i18n.t('download.useRealRobot'),
              icon: 'playground',
              callback: takeRealRobot,
            },
          ]
        : [],
  });
}
