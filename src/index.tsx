/** Starts the page and draws the root view. Also the place where the shared services are offered to the outside. */
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { updateLibraryTexts } from './BlockEditor/BlockEditorAccess';
import { startProjects } from './FileSys/startProjects';
import { MasterWrapper } from './layout/MasterWrapper';
import { startWindow } from './layout/startWindow';
import { appRoot } from './layout/Vars';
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

/** Called once, when settings and language are known. */
export async function start(): Promise<void> {
  await updateLibraryTexts();
  linkRobotConfig();
  startWindow();
  const { firstProject } = startProjects();
  void startHost(firstProject);

  if (appRoot) {
    createRoot(appRoot).render(
      <StrictMode>
        <MasterWrapper />
      </StrictMode>,
    );
  }
}
