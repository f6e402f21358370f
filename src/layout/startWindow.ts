import { appState } from '../AppInfo';
import { ON_NAME_CHANGE, projectNameStore } from '../controls/projectName';
import { TOPMENU_FUNCS } from '../controls/topMenu';
import { projectManager } from '../FileSys/ProjectManager';
import { completeWindow } from './completeWindow';
import { loadLaterParts } from './laterParts';
import { followRobot } from './robot/connectRobot';
import { followRuns, runControl } from './toolbar/robotRun';

/** Joins the window to what it shows, and completes it. Called once. */
export function startWindow(): void {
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
  completeWindow();
}
