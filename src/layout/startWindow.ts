import { startPresses } from '@pelmora/basics';
import { appState } from '../AppInfo';
import { loadPageAgainPort } from '../controls/missingFiles';
import { TOPMENU_FUNCS } from '../controls/topMenu';
import { projectManager } from '../FileSys/ProjectManager';
import { loadPageAgain } from '../FileSys/projectOperations';
import { DEFAULTPROJECTNAME } from '../globals';
import { i18n } from '../i18n';

/** A project that nobody has given a name yet is called so in a newly chosen language, too. */
function nameInEachLanguage(): void {
  let unnamed = i18n.t(DEFAULTPROJECTNAME);
  i18n.on('languageChanged', () => {
    const { currentProject, projectName } = projectManager;
    const isUnnamed = projectName === unnamed && !currentProject?.hasFileReference;
    unnamed = i18n.t(DEFAULTPROJECTNAME);
    if (isUnnamed) projectManager.setProjectName(unnamed);
  });
}

/** Joins the window to what it shows. Called once. */
export function startWindow(): void {
  appState.registerEventListener(TOPMENU_FUNCS.updateAppMode);
  loadPageAgainPort.connect(loadPageAgain);
  nameInEachLanguage();
  startPresses();
}
