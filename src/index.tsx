/**
 * Starts the program and draws its window. Also the place where the shared services are offered to the outside.
 */

import { startBlockEditor } from './BlockEditor/Core/services';
import { startProjects } from './FileSys/startProjects';
import { untilFetched } from './lateFiles';
import { showWindow } from './layout/showWindow';
import { startWindow } from './layout/startWindow';
import { followRuns } from './layout/toolbar/runs';
import { currentLine, robotsOf } from './lines';
import { getLogger } from './logger';
import { followRobotValues, startMonitor } from './MonitorSystem';
import { startHost } from './nativeInterface/startHost';
import { linkRobotConfig } from './robotConfigLinks';

export { appState } from './AppInfo';
/** @public */
export * as BlockEditorController from './BlockEditor/BlockEditorController';
// Editor and arm are fetched on first use, so they are offered as their ports.
export { armUpdaterPort as armUpdater, MODALCONTROL } from './controls/dialogs';
export { ON_NAME_CHANGE } from './controls/projectName';
export { textEditorPort as textEditor } from './controls/textEditor';
export { projectManager } from './FileSys/ProjectManager';
/** @public */
export { GlobalEventSystem as GES } from './GlobalEventSystem';
/** @public */
export * as HWInterface from './HardwareInterface/HWInterface';
export { openLink } from './helpers';
export { i18n } from './i18n';
/** @public */
export * as PlatformInfo from './platformInfo';
export { desktopUpdaterProxy } from './updater/desktopUpdater';

export const RegisterCustomEnums = async (enumName: string, enumMembers: readonly string[]): Promise<void> =>
  (await import('./texteditor/autocomplete/IntellisenseDB')).RegisterCustomEnums(enumName, enumMembers);

const log = getLogger('index');

/** Called once. Settles when the window is complete and shows a project; fails when a part of it cannot be loaded. */
export async function startProgram(): Promise<void> {
  const { joins = [], follows = [] } = currentLine;
  const hasText = robotsOf(currentLine).some(({ text }) => text);
  // The files of the panels come while the browser is busy with the first screen.
  const panels = untilFetched(() => import('./layout/completeWindow'));
  // Palettes ask for the devices.
  await Promise.all([
    startBlockEditor(linkRobotConfig()),
    hasText && import('./texteditor/join').then(({ joinTextEditor }) => joinTextEditor()),
    ...joins.map((join) => join()),
  ]);
  startWindow();
  startMonitor();
  const { firstProject } = startProjects();
  const firstScreen = showWindow(firstProject);
  followRuns(firstProject, firstScreen);
  void startHost(firstProject);
  const [{ completeWindow }] = await Promise.all([panels, firstScreen]);

  // What the first screen does not show would only delay it.
  followRobotValues();
  for (const follow of follows)
    untilFetched(follow).catch((error: unknown) => log.warn('the robot is not followed', error));
  await completeWindow();
  await firstProject;
}
