import { type AIVisionSensorSettings, copyAIVisionSettings } from '@pelmora/robot-config/AIVisionUtility';
import { MODALCONTROL } from '../../controls/dialogs';
import { projectManager } from '../../FileSys/ProjectManager';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { AI_VISION_MODAL_CONTROL } from '../../widget/AIVisionModal';

const log = getLogger('AIVisionSetting');

/** Milliseconds in which the robot's screen view lets go of the link. */
const handOverTime = 300;

export interface TagSwitch {
  setTagDetection(enabled: boolean): Promise<void>;
}

/** A copy. Until a project says otherwise, a robot's own camera looks for tags and for objects. */
export const projectVisionSettings = (): AIVisionSensorSettings =>
  copyAIVisionSettings(projectManager.currentProject?.aiVisionSettings ?? { tags: true, AIObjects: true });

let isOpen = false;

/** The camera's link is the utility's own until it is closed. */
export const isVisionOpen = (): boolean => isOpen;

/** Opens the utility on a copy of the project's settings. Whatever happens then, its closing is announced. */
export async function openVisionSettings(robot?: TagSwitch): Promise<void> {
  if (isOpen) return;
  isOpen = true;
  const announceClosing = () => {
    isOpen = false;
    GlobalEventSystem.fireEvent('RightPanel.CloseAIVisionConfig');
  };
  GlobalEventSystem.fireEvent('RightPanel.OpenAIVisionConfig');
  await waitms(handOverTime);
  try {
    await robot?.setTagDetection(true);
  } catch (error) {
    log.warn('the tags were not switched on:', error);
    MODALCONTROL.alert(i18n.t('vision.robotSilent'));
    return announceClosing();
  }
  const project = projectManager.currentProject;
  const config = { ...projectVisionSettings(), tags: true };
  await AI_VISION_MODAL_CONTROL.showVisionUtility(config, (result) => {
    if (result) project?.updateAIVisionSettings(result as AIVisionSensorSettings);
    announceClosing();
  });
}
