import { isVirtualMode } from '../../../AppInfo';
import { MODALCONTROL } from '../../../controls/dialogs';
import { projectManager } from '../../../FileSys/ProjectManager';
import { GlobalEventSystem } from '../../../GlobalEventSystem';
import { i18n } from '../../../i18n';
import { addLineTools } from '../../topMenu/lineTools';

/** The competition controller has no loudspeaker for recordings: the computer plays them when its program asks. */
export function followSounds(): void {
  GlobalEventSystem.on('HWInterface.SoundRequested', (name) => {
    if (projectManager.currentProject?.keldaSoundsEnabled)
      GlobalEventSystem.fireEvent('SoundSystem.Play', name);
  });
  addLineTools({
    key: () => String(isVirtualMode()),
    // A virtual robot has no command for them.
    options: () =>
      isVirtualMode()
        ? []
        : [
            {
              id: 'tools_sounds',
              label: i18n.t('sounds.title'),
              icon: 'speech',
              callback: MODALCONTROL.showKeldaSoundsPrompt,
            },
          ],
  });
}
