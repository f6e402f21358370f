import { appState } from '../AppInfo';
import { ON_NAME_CHANGE, projectNameStore } from '../controls/projectName';
import { TOPMENU_FUNCS } from '../controls/topMenu';
import { projectManager } from '../FileSys/ProjectManager';
import { loadLaterParts } from './laterParts';
import { followRobot } from './robot/connectRobot';
import { startTheme } from './theme';
import { followRuns, runControl } from './toolbar/robotRun';

/** Joins the window to what it shows. Called once, before it is drawn. */
export function startWindow(): void {
  startTheme();
  void loadLaterParts();
  appState.registerEventListener(TOPMENU_FUNCS.updateAppMode);
  ON_NAME_CHANGE.updateProjectName = () => projectNameStore.set({ projectName: projectManager.projectName });
  followRuns();
  const isBusy = () => runControl.store.get().phase !== 'idle';
  void followRobot(isBusy, (listener) => {
    runControl.store.subscribe(() => {
      if (!isBusy()) listener();
    });
  });
}
