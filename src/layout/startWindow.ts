import { startPresses } from '@pelmora/basics';
import { appState } from '../AppInfo';
import { loadPageAgainPort } from '../controls/missingFiles';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { TOPMENU_FUNCS } from '../controls/topMenu';
import { projectManager } from '../FileSys/ProjectManager';
import { loadPageAgain } from '../FileSys/projectOperations';
import { i18n } from '../i18n';

/** Joins the window to what it shows. Called once. */
export function startWindow(): void {
  appState.registerEventListener(TOPMENU_FUNCS.updateAppMode);
  loadPageAgainPort.connect(loadPageAgain);
  // A project that nobody has named yet is called so in each language.
  i18n.on('languageChanged', () => {
    if (projectManager.currentProject) ON_NAME_CHANGE.updateProjectName(projectManager.projectName);
  });
  startPresses();
}
