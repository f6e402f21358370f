/**
 * Starts all of the program that stands behind the first screen, and completes the window. Also the place where the shared
 * services are offered to the outside.
 */
import { startProjects } from './FileSys/startProjects';
import { showWindow } from './layout/showWindow';
import { startWindow } from './layout/startWindow';
import { runControl } from './layout/toolbar/robotRun';
import { runPort } from './layout/toolbar/runPresses';
import { startHost } from './nativeInterface/startHost';
import { linkRobotConfig } from './robotConfigLinks';

export { appState } from './AppInfo';
export * as BlockEditorController from './BlockEditor/BlockEditorController';
export { MODALCONTROL } from './controls/dialogs';
export { ON_NAME_CHANGE } from './controls/projectName';
export { projectManager } from './FileSys/ProjectManager';
export { GlobalEventSystem as GES } from './GlobalEventSystem';
export * as HWInterface from './HardwareInterface/HWInterface';
export { openLink } from './helpers';
export { i18n } from './i18n';
export * as PlatformInfo from './platformInfo';
export { desktopUpdaterProxy } from './updater/desktopUpdater';

linkRobotConfig();
startWindow();
const { firstProject } = startProjects();
// What lies in the workspace runs without a project, too.
firstProject.catch(() => runPort.connect(runControl));
/** Settles when the window is complete. */
export const windowShown = showWindow(firstProject);
void startHost(firstProject);
