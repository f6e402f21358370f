/** What the File menu and the project's name do. Each ends with a word to the person when it did not work. */
import { type AppMode, appState } from '../AppInfo';
import { speak } from '../controls/aside';
import { MODALCONTROL } from '../controls/dialogs';
import { unfinishedDevicePort } from '../controls/panels';
import { topMenuStore } from '../controls/topMenu';
import type { ExampleRecord } from '../data/ExamplesData';
import { exportProject } from '../FileSys/exportProject';
import { projectManager } from '../FileSys/ProjectManager';
import * as operations from '../FileSys/projectOperations';
import { sendGAEvent } from '../GA';
import { sendResearchMenuEvent } from '../GA/ResearchEvents';
import { i18n } from '../i18n';
import { currentBrowser, WebBrowsers } from '../platformInfo';
import { chooseNewProject, pythonObstacle } from './newProjects';
import { projectOf } from './scenes/exampleList';
import type { ProjectActions } from './topMenu/fileMenu';

/** Ends without failing, also when nothing was saved. */
export const saveProjectAs = (): Promise<void> => tell(operations.saveProjectAs());

const tell = (outcome: Promise<operations.Outcome>): Promise<void> => outcome.then(operations.tellOutcome);

const saySaved = (): void => {
  if (topMenuStore.get().work === 'inFile') speak(i18n.t('Saved'));
};

/** A device that is half set up would be missing in the file. `goOn` runs inside a click, as file dialogs need it. */
function deleteDevicePrompt(goOn: () => void): void {
  const device = unfinishedDevicePort.current;
  if (!device?.isThere()) {
    goOn();
    return;
  }
  MODALCONTROL.showDeleteDevicePrompt(i18n.t('devices.unfinished'), (isAgreed) => {
    if (!isAgreed) return;
    device.drop();
    goOn();
  });
}

/** The host apps write each change into the project's file by themselves. Save is for what waits, or has no file yet. */
function saveInHost(): void {
  const { isDirty, currentProject } = projectManager;
  if (!projectManager.isAutosaveEnabled()) void saveProjectAs();
  else if (isDirty || !currentProject?.fileReference) void tell(operations.saveProject());
}

const newWorkspace = (mode: AppMode): void =>
  chooseNewProject(mode, ({ kind, template, hardwareTarget }) => {
    const obstacle = kind === 'python' && pythonObstacle({ ...appState.getAppState(), mode, hardwareTarget });
    if (obstacle) {
      MODALCONTROL.alert(i18n.t(obstacle));
      return;
    }
    const lang = kind === 'blocks' ? null : [kind, template].filter(Boolean).join('_');
    void tell(operations.newProject(mode, lang, undefined, hardwareTarget));
  });

export const projectActions: ProjectActions = {
  newProject: () => newWorkspace('Blocks'),
  newTextProject() {
    sendResearchMenuEvent('menuSelect', 'file', 'new Text Project');
    newWorkspace('Text');
  },
  open: () => void tell(operations.openProject()),
  openRecent: (index) => void tell(operations.openRecentProject(index)),
  save() {
    sendGAEvent('Save Project', 'File System Actions', 1, 'Manual');
    if (currentBrowser === WebBrowsers.None) deleteDevicePrompt(saveInHost);
    else void tell(operations.saveProject()).then(saySaved);
  },
  saveAs: () =>
    deleteDevicePrompt(() => {
      sendGAEvent('Save Project As', 'File System Actions', 1, 'Manual');
      void saveProjectAs();
    }),
  exportPDF: () => void exportProject(),
};

/** "1. Drive a square": the number puts the easiest examples first in the list. The project goes without it. */
const withoutPlace = (name: string) => name.replace(/^\d+\. /, '');

export const openExample = (example: ExampleRecord): void =>
  void tell(
    operations.openExample(
      projectOf(example, appState.getAppState()),
      withoutPlace(i18n.nameOf(example.name)),
    ),
  );

export const openOwnFile = (): void => void tell(operations.openOwnFile());

export const renameProject = (name: string): void =>
  deleteDevicePrompt(() => void tell(operations.renameProject(name)));
