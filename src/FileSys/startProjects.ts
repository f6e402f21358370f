import { RCSettings, RerozIonfigManager, type TargetPlatform } from '@pelmora/robot-config';
import { appState } from '../AppInfo';
import { sayAside } from '../controls/aside';
import { MODALCONTROL } from '../controls/dialogs';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { topMenuStore } from '../controls/topMenu';
import { i18n } from '../i18n';
import { currentLine, robotName } from '../lines';
import { idle } from '../loadAhead';
import { getLogger } from '../logger';
import { storageInterface, TARGET_GEN_KEY_MIBO } from '../StorageInterface';
import { compatibilityManager } from './CompatibilityManager';
import { projectManager } from './ProjectManager';
import { recentProjects } from './RecentProjects';
import { refreshRecentList } from './recentList';

const log = getLogger('startProjects');

async function showFirstProject(): Promise<void> {
  try {
    if (await projectManager.restoreLastProject()) return;
  } catch (error) {
    log.error('the last project cannot be opened', error);
    sayAside(i18n.t('project.notRestored'));
  }
  if (!projectManager.currentProject) await projectManager.loadStandard('Blocks', null);
}

/**
 * Starts the projects: the last one comes back, else the line's default one. Called once, before the window is drawn.
 * `firstProject` settles when the project is on the screen, which needs the window: draw it without waiting.
 */
export function startProjects(): { firstProject: Promise<void> } {
  RCSettings.makeProjectDirtyFunc = () => projectManager.makeDirty();
  RCSettings.MiboCompatibilityManager = compatibilityManager;
  RCSettings.userPrompts = MODALCONTROL;
  RCSettings.i18n = i18n;
  RCSettings.builtInCamera = currentLine.builtInCamera ?? null;
  if (!currentLine.virtualOnly) RCSettings.TARGET_PLATFORM = robotName as TargetPlatform;
  RerozIonfigManager.initRerozIonfig();
  if (storageInterface.readKey(TARGET_GEN_KEY_MIBO) === 'First' && currentLine.generations) {
    void appState.setAppState({ targetGen: 'First' });
  }

  projectManager.init();
  let takeBack: (() => void) | undefined;
  projectManager.on('copyRefused', () => {
    takeBack ??= sayAside(i18n.t('project.noRoom'));
  });
  projectManager.on('projectLoaded', () => {
    takeBack?.();
    takeBack = undefined;
  });
  // "Your work will be gone" must not stand beside "Saved".
  topMenuStore.subscribe(() => topMenuStore.get().work === 'inFile' && takeBack?.());
  // Only the File menu shows them, and it reads them again when it opens.
  const listed = recentProjects.init().then(idle).then(refreshRecentList);
  listed.catch((error: unknown) => log.warn('the recent projects cannot be listed', error));

  const firstProject = showFirstProject();
  firstProject.catch((error: unknown) => {
    log.error('no project could be shown', error);
    // The window stops waiting for one.
    ON_NAME_CHANGE.updateProjectName(projectManager.projectName);
  });
  return { firstProject };
}
