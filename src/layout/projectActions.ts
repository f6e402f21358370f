/** What the File menu and the project's name do. Each ends with a word to the person when it did not work. */
import type { AppMode } from '../AppInfo';
import { appState } from '../AppInfo';
import type { ExampleRecord } from '../data/ExamplesData';
import { exportProject } from '../FileSys/exportProject';
import { projectManager } from '../FileSys/ProjectManager';
import * as operations from '../FileSys/projectOperations';
import { sendGAEvent } from '../GA';
import { sendResearchMenuEvent } from '../GA/ResearchEvents';
import { i18n } from '../i18n';
import { currentBrowser, WebBrowsers } from '../platformInfo';
import { chooseNewProject } from './newProjects';
import { projectOf } from './scenes/exampleList';
import type { ProjectActions } from './topMenu/fileMenu';

/** Ends without failing, also when nothing was saved. */
export const saveProjectAs = (): Promise<void> => tell(operations.saveProjectAs());

const tell = (outcome: Promise<operations.Outcome>): Promise<void> => outcome.then(operations.tellOutcome);

/** The host apps write each change by themselves where they can: there Save has something to do only in between. */
function save(): Promise<operations.Outcome> | undefined {
  if (currentBrowser !== WebBrowsers.None) return operations.saveProject();
  if (!projectManager.isAutosaveEnabled()) return operations.saveProjectAs();
  return projectManager.isDirty ? operations.saveProject() : undefined;
}

const newWorkspace = (mode: AppMode): void =>
  chooseNewProject(mode, ({ kind, template, hardwareTarget }) => {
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
    const saving = save();
    if (saving) void tell(saving);
  },
  saveAs() {
    sendGAEvent('Save Project As', 'File System Actions', 1, 'Manual');
    void saveProjectAs();
  },
  exportPDF: () => void exportProject(),
};

export const openExample = (example: ExampleRecord): void =>
  void tell(operations.openExample(projectOf(example, appState.getAppState()), i18n.t(example.name)));

export const renameProject = (name: string): void => void tell(operations.renameProject(name));
