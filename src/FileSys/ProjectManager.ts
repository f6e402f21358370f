import { type AppMode, appState, type TargetGeneration } from '../AppInfo';
import { blockEditorPort } from '../controls/blockEditor';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { type MediaSlot, projectMediaPort } from '../controls/projectMedia';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { SaveStatusMessages, TOPMENU_FUNCS } from '../controls/topMenu';
import { EventTable } from '../eventTable';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { DEFAULTPROJECTNAME } from '../globals';
import { getLogger } from '../logger';
import {
  PROJECT_DATA_KEY,
  PROJECT_NAME_KEY,
  storageInterface,
  TARGET_GEN_KEY_MIBO,
} from '../StorageInterface';
import { targetIsPlaygrounds } from '../targetPlatform';
import { parseWorkspace } from './ConversionManager/workspaceXml';
import { getDefaultProjectData } from './DefaultProjects';
import { fileHandleDB } from './FileHandleDB';
import {
  ErrorFSAccessDenied,
  ErrorFSChangedElsewhere,
  ErrorFSFileRefInvalidData,
  ErrorFSOperationNotSupported,
  ErrorFSUserCanceledOperation,
} from './FileSystem/errors';
import { type FileReference, isWritable } from './FileSystem/FileReference';
import { getInterface } from './FileSystem/FileSystem';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
import { isFileHandle } from './FileSystem/fileHandles';
import { gatherContent, readContent, writeContent } from './fileContent';
import { LastProject, type ProjectNote, type StoredProject } from './LastProject';
import { pick } from './ProjectData/ProjectData';
import type { ProjectRecord } from './ProjectData/ProjectRecord';
import { bytesFromBase64 } from './ProjectData/projectFile';
import { type Project, readProject } from './ProjectData/readProject';
import { recentProjects } from './RecentProjects';
import { recentListStore, refreshRecentList } from './recentList';

const log = getLogger('ProjectManager');

/** A file is written this long after the last change. */
const writeAfter = 1000;
/** Long work without a pause is saved in between, and a failed save is tried again. */
const autosaveEvery = 10_000;

interface LoadOptions {
  name?: string;
  fileChanged?: number;
  /** When the load was asked for, if something had to be fetched first. */
  turn?: number;
}

interface SaveOptions {
  /** A newly chosen file; else the project's own. */
  file?: FileReference;
  /** Writes although somebody else has changed the file since. */
  replace?: boolean;
}

interface ManagerEvents {
  projectLoaded: [];
  /** The browser has no room for the only copy of unsaved work. */
  copyRefused: [];
}

/** The product line has no projects of the wanted mode and language. */
export class NoDefaultProjectError extends Error {
  override readonly name = 'NoDefaultProjectError';
}

/** The one owner of the open project: loads it, keeps it and saves it. */
export class ProjectManager {
  fileSystem: FileSystemBase | undefined;
  isDirty = false;
  isAutoSave = false;
  autosavePaused = false;
  isSaveable = true;
  private _currentProject: Project | undefined;
  private saveStateUpdateTimeout: ReturnType<typeof setTimeout> | undefined;
  private previousSaveStatus: SaveStatusMessages | undefined;
  private previousTargetGen: TargetGeneration | undefined;
  /** Rises with each change, so that a save knows whether anything came after what it wrote. */
  private changes = 0;
  private isCopyKept = true;
  /** Loads count up, so that a slow one does not push aside what was opened after it. */
  private lastTurn = 0;
  private shownTurn = 0;
  private readonly fileSystemLoaded: Promise<FileSystemBase | undefined>;
  private readonly events = new EventTable<ManagerEvents>(['projectLoaded', 'copyRefused'], log);
  readonly on = this.events.on.bind(this.events);
  readonly off = this.events.off.bind(this.events);

  constructor(
    loadFileSystem = getInterface,
    private readonly lastProject = new LastProject(),
  ) {
    this.fileSystemLoaded = loadFileSystem().then((fileSystem) => {
      this.fileSystem = fileSystem;
      return fileSystem;
    });
  }

  get currentProject(): Project | undefined {
    return this._currentProject;
  }

  get projectName(): string {
    return this._currentProject?.projectName ?? DEFAULTPROJECTNAME;
  }

  // Loading

  /** Makes the project of a file's text or bytes the open one. A refused file leaves the open project as it is. */
  async loadProjectData(
    projectDataString: string,
    fileReference: FileReference | null = null,
    projectArrayBuffer?: ArrayBuffer,
    { name = fileReference?.name, fileChanged, turn = ++this.lastTurn }: LoadOptions = {},
  ): Promise<void> {
    const content = projectArrayBuffer ?? projectDataString;
    const { project, media } = await readProject(content, () => this.onProjectCallbackMakeDirty());
    if (turn < this.shownTurn) return;
    this.shownTurn = turn;
    project.fileReference = fileReference;
    project.fileChanged = fileChanged;
    if (name) project.projectName = name;
    const previous = this._currentProject;
    const previousWasDirty = this.isDirty;
    try {
      await this.makeCurrent(project, media);
    } catch (error) {
      if (this._currentProject === project && previous) await this.bringBack(previous, previousWasDirty);
      throw error;
    }
    await this.lastProject.rememberFile(fileReference);
    this.keepCopy();
  }

  private async makeCurrent(project: Project, media: MediaSlot[]): Promise<void> {
    this._currentProject?.release();
    this._currentProject = project;
    clearTimeout(this.saveStateUpdateTimeout);
    await projectMediaPort.current?.replaceSlots(media);
    await this.loadCurrentProject();
    if (this._currentProject === project) this.postLoadProjectData();
  }

  /** The editors could not show the new project: the one before returns as it was left. */
  private async bringBack(previous: Project, wasDirty: boolean): Promise<void> {
    const { project, media } = await readProject(previous.toText(), () => this.onProjectCallbackMakeDirty());
    Object.assign(project, pick(previous, ['projectName', 'fileReference', 'fileChanged'] as const));
    await this.makeCurrent(project, media);
    if (wasDirty) this.makeDirty();
  }

  loadProjectDataJSON(projectData: ProjectRecord, fileReference: FileReference | null = null): Promise<void> {
    return this.loadProjectData(JSON.stringify(projectData), fileReference);
  }

  loadExampleProject(exampleData: ProjectRecord): Promise<void> {
    return this.loadProjectDataJSON(exampleData);
  }

  async loadExampleProjectBase64String(base64String: string): Promise<void> {
    await this.loadProjectData('', null, bytesFromBase64(base64String).buffer);
  }

  async loadStandard(
    mode: AppMode,
    lang: string | null,
    hardwareTarget: 'brain' | 'arm' = 'brain',
    model: string | null = null,
  ): Promise<void> {
    const robotModel = model ?? (targetIsPlaygrounds ? appState.getAppState().robotModel : null);
    const turn = ++this.lastTurn;
    const data = await getDefaultProjectData(mode, lang, hardwareTarget, robotModel);
    if (!data) throw new NoDefaultProjectError();
    if (data.targetBrainGen) await appState.setAppState({ targetGen: data.targetBrainGen });
    await this.loadProjectData(JSON.stringify(data), null, undefined, { turn });
  }

  async openProject(fileReference: FileReference): Promise<void> {
    const turn = ++this.lastTurn;
    const fileSystem = await this.getFileSystem();
    const fileChanged = await fileSystem.lastChanged(fileReference);
    const content = await readContent(fileSystem, fileReference);
    const [text, bytes] = typeof content === 'string' ? [content] : ['', content];
    await this.loadProjectData(text, fileReference, bytes, { fileChanged, turn });
    await this.noteRecentProject();
  }

  async openProjectFile(fileURI: string): Promise<void> {
    const fileSystem = await this.getFileSystem();
    await this.openProject(await fileSystem.createFileReferenceFromURI(fileURI));
  }

  async openRecentProject(index: number): Promise<void> {
    const file = recentListStore.get().projects[index]?.file;
    if (typeof file === 'string') await this.openProjectFile(file);
    else if (file) await this.openProject(file);
  }

  /** The user's choice of a project file; nothing is opened yet. */
  async chooseProjectFile(): Promise<FileReference> {
    const fileSystem = await this.getFileSystem();
    return fileSystem.selectFileToOpen(this._currentProject?.fileReference ?? null);
  }

  /** Shows the open project in the window. Ends early when another one is opened meanwhile. */
  async loadCurrentProject(): Promise<void> {
    const project = this._currentProject;
    if (!project) return;
    await project.updateAppState();
    if (this._currentProject !== project) return;
    blockEditorPort.current?.clearUndoStack();
    PRINTCONSOLECONTROLLER.clearConsoleNow();
    project.updateListeners();
    await project.loadData();
    if (this._currentProject !== project) return;
    TOPMENU_FUNCS.updateSlotNumber(project.slot ?? 0);
    ON_NAME_CHANGE.updateProjectName();
    try {
      GlobalEventSystem.fireEvent('ProjectManager.ProjectLoad');
    } catch (error) {
      log.error('a listener failed to follow the new project', error);
    }
    blockEditorPort.current?.setSoundsEnabled(storageInterface.readKey('blockeditor_mute') !== 'true');
  }

  postLoadProjectData(): void {
    this.setAutosaveIntervalCheckPaused(true);
    this.updateSaveStatus(this.canWriteFile ? SaveStatusMessages.saved : SaveStatusMessages.cannotSave);
    this.enableAutosave();
    this.makeClean();
    this.events.fireEvent('projectLoaded');
  }

  // Saving

  /** The host saves into files, and the open project's file may be written without asking. */
  private get canWriteFile(): boolean {
    return Boolean(this.fileSystem?.savesToFileReference) && isWritable(this._currentProject?.fileReference);
  }

  /**
   * The user's Save. Asks for write access where it is missing, and for a file where the project has none. Answers false
   * when the user cancels. `replace` writes although somebody else has changed the file.
   */
  async saveProject({ replace = false } = {}): Promise<boolean> {
    const project = this._currentProject;
    const reference = project?.fileReference;
    if (!project || !reference) return project ? this.saveProjectAs() : false;
    const fileSystem = await this.getFileSystem();
    if (fileSystem.savesToFileReference && !isWritable(reference)) {
      if (!(await fileSystem.requestWritePermission(reference))) throw new ErrorFSAccessDenied();
      project.fileReference = { ...reference, hasWritePermission: true, hasFolderWritePermissions: true };
    }
    await this.save(project, { replace });
    return true;
  }

  /** Lets the user choose the file, which gives the project its name. Answers false when the user cancels. */
  async saveProjectAs(name?: string): Promise<boolean> {
    const project = this._currentProject;
    if (!project) return false;
    const fileSystem = await this.getFileSystem();
    try {
      const file = await fileSystem.selectFileToSave({
        name: name ?? project.projectName,
        pathData: project.fileReference?.pathData ?? null,
        fileExtension: project.getFileExtension(),
        hasWritePermission: false,
        hasFolderWritePermissions: false,
      });
      await this.save(project, { file });
      return true;
    } catch (error) {
      if (error instanceof ErrorFSUserCanceledOperation) return false;
      throw error;
    }
  }

  /** Saves without ever asking: only where the file may be written. Answers whether everything is in the file now. */
  async saveQuietly(): Promise<boolean> {
    const project = this._currentProject;
    if (!project || !this.canWriteFile) return false;
    if (!this.isDirty) return true;
    try {
      await this.save(project, {});
      return this._currentProject === project && !this.isDirty;
    } catch (error) {
      log.warn('the project could not be saved', error);
      return false;
    }
  }

  private async save(project: Project, options: SaveOptions): Promise<void> {
    const isOpen = () => this._currentProject === project;
    try {
      await project.fileSemaphore.run(() => this.write(project, options));
    } catch (error) {
      if (isOpen()) this.updateSaveStatus(SaveStatusMessages.cannotSave);
      throw error;
    }
    if (!isOpen()) return;
    if (options.file) {
      this.setProjectName(options.file.name);
      await this.lastProject.rememberFile(options.file);
      await this.noteRecentProject();
    }
    if (!this.isDirty)
      this.updateSaveStatus(this.canWriteFile ? SaveStatusMessages.saved : SaveStatusMessages.cannotSave);
    this.keepCopy();
  }

  /** A chosen file becomes the project's own only after it was written. */
  private async write(project: Project, { file, replace = false }: SaveOptions): Promise<void> {
    const fileSystem = await this.getFileSystem();
    const target = file ?? project.fileReference;
    if (!target) throw new ErrorFSFileRefInvalidData();
    if (!file && !replace && isLater(await fileSystem.lastChanged(target), project.fileChanged)) {
      throw new ErrorFSChangedElsewhere();
    }
    const { changes } = this;
    await writeContent(fileSystem, target, await gatherContent(project));
    project.fileReference = target;
    project.fileChanged = await fileSystem.lastChanged(target);
    if (this._currentProject === project && this.changes === changes) this.makeClean();
  }

  triggerAutoSave(): Promise<void> {
    return this.onAutosaveInterval();
  }

  private async onAutosaveInterval(): Promise<void> {
    if (this.isAutosaveEnabled() && !this.autosavePaused && this.isDirty) await this.saveQuietly();
  }

  /** Saves the console's text as a file of its own, beside the project. Answers false when the user chose no place for it. */
  async saveLogFile(text: string): Promise<boolean> {
    try {
      const fileSystem = await this.getFileSystem();
      const file = await fileSystem.selectFileToSave({
        name: `${this.projectName} - Logs`,
        pathData: this._currentProject?.fileReference?.pathData ?? null,
        fileExtension: 'txt',
        hasWritePermission: false,
        hasFolderWritePermissions: false,
      });
      await fileSystem.writeFile(file, text);
      return true;
    } catch (error) {
      log.error('the console text was not saved', error);
      if (error instanceof ErrorFSUserCanceledOperation) return false;
      throw error;
    }
  }

  // Changes and the save status

  makeDirty(): void {
    this.onProjectCallbackMakeDirty();
  }

  makeClean(): void {
    this.isDirty = false;
  }

  onProjectCallbackMakeDirty(): void {
    const project = this._currentProject;
    if (!project) return;
    this.isDirty = true;
    this.changes++;
    this.autosavePaused = false;
    clearTimeout(this.saveStateUpdateTimeout);
    this.saveStateUpdateTimeout = setTimeout(() => {
      if (this._currentProject !== project) return;
      this.keepCopy();
      void this.saveQuietly();
    }, writeAfter);
    const { savesToFileReference = false } = this.fileSystem ?? {};
    if (savesToFileReference && !project.canSaveProject) this.updateSaveStatus(SaveStatusMessages.cannotSave);
    else if (this.isAutoSave && this.canWriteFile) this.updateSaveStatus(SaveStatusMessages.saving);
    else this.updateSaveStatus(SaveStatusMessages.unsaved);
  }

  updateSaveStatus(status: SaveStatusMessages): void {
    const { saved, unsaved, cannotSave } = SaveStatusMessages;
    const shown = status === unsaved && this.isAutoSave ? (this.canWriteFile ? saved : cannotSave) : status;
    if (shown === this.previousSaveStatus) return;
    this.previousSaveStatus = shown;
    TOPMENU_FUNCS.updateSaveState(shown);
  }

  isAutosaveEnabled = (): boolean => Boolean(this.fileSystem?.savesToFileReference) && this.isAutoSave;
  isSaveEnabled = (): boolean => Boolean(this.fileSystem?.savesToFileReference) && this.isSaveable;

  enableAutosave(): void {
    this.isAutoSave = true;
  }

  setAutosaveIntervalCheckPaused(paused: boolean): void {
    this.autosavePaused = paused;
  }

  // What outlasts the page

  private get note(): ProjectNote {
    return {
      name: this.projectName,
      unsaved: this.isDirty,
      fileChanged: this._currentProject?.fileChanged,
    };
  }

  /** Keeps the open project in the browser: by its path when everything is in a file that has one, else its text. */
  private keepCopy(): void {
    const project = this._currentProject;
    if (!project) return;
    const hasPath = typeof project.fileReference?.pathData === 'string';
    this.isCopyKept = hasPath && !this.isDirty ? this.setLastProjectFile() : this.keepText(project.toText());
    if (!this.isCopyKept && this.isDirty && !this.canWriteFile) this.events.fireEvent('copyRefused');
  }

  private keepText(text: string): boolean {
    return this.lastProject.keepData(text, this.note);
  }

  setLastProjectFile(): boolean {
    const path = this._currentProject?.fileReference?.pathData;
    return this.lastProject.keepFile(path ? String(path) : '', this.note);
  }

  async setLastProjectData(): Promise<void> {
    if (this._currentProject) this.keepText(await this._currentProject.getFileContentString());
  }

  /** Brings back what this window showed last. Answers false when there is nothing; fails when it cannot be opened. */
  async restoreLastProject(): Promise<boolean> {
    const stored = await this.lastProject.claim();
    // Somebody may have opened a project already.
    if (this._currentProject) return true;
    try {
      if (stored?.text) await this.restoreCopy(stored, stored.text);
      else if (stored?.path) await this.openProjectFile(stored.path);
      else if (targetIsPlaygrounds && (await this.localStorageHasProject()))
        await this.restoreFromLocalStorage();
      else return false;
      return true;
    } catch (error) {
      await this.lastProject.leave();
      throw error;
    }
  }

  private async restoreCopy({ name, unsaved, fileChanged, fileReference }: StoredProject, text: string) {
    const fileSystem = await this.getFileSystem();
    const file = fileReference && (await fileSystem.reviveReference(fileReference).catch(() => null));
    if (file && !unsaved && isWritable(file)) {
      // Without changes of our own the file is right, whoever wrote it last.
      try {
        return await this.openProject(file);
      } catch (error) {
        log.info('the file of the last project cannot be read; its copy is shown', error);
      }
    }
    await this.loadProjectData(text, file, undefined, { name, fileChanged });
    if (unsaved) this.makeDirty();
  }

  private async restoreFromLocalStorage(): Promise<void> {
    const name = storageInterface.readKey(PROJECT_NAME_KEY) ?? undefined;
    await this.loadProjectData(storageInterface.readKey(PROJECT_DATA_KEY) ?? '', null, undefined, { name });
  }

  saveProjectToLocalStorage(): void {
    if (!this._currentProject) return;
    storageInterface.writeKey(PROJECT_DATA_KEY, this._currentProject.toText());
    storageInterface.writeKey(PROJECT_NAME_KEY, this.projectName);
  }

  async localStorageHasProject(): Promise<boolean> {
    return Boolean(JSON.parse(storageInterface.readKey(PROJECT_DATA_KEY) ?? 'null'));
  }

  clearProjectInLocalStorage(): void {
    storageInterface.clearKey(PROJECT_DATA_KEY);
    storageInterface.clearKey(PROJECT_NAME_KEY);
  }

  indexedDBHasProject = async (): Promise<boolean> => (await fileHandleDB.getRecentProjects()).length > 0;

  async saveProjectToIndexedDB(): Promise<void> {
    const { fileReference } = this._currentProject ?? {};
    if (fileReference) await fileHandleDB.addRecentProject(fileReference);
  }

  async loadProjectFromIndexedDB(fileReference: FileReference): Promise<boolean> {
    const { pathData } = fileReference;
    if (!pathData) {
      log.warn(
        "Last saved project's file `reference.pathData` is incorrect type: ",
        typeof pathData,
        pathData,
      );
      return false;
    }
    try {
      await this.openProject(fileReference);
      return true;
    } catch (error) {
      log.debug('the stored project was not opened', error);
      return false;
    }
  }

  /** Puts the open project first among the recent ones. A list that cannot be kept is no reason to fail. */
  private async noteRecentProject(): Promise<void> {
    const path = this._currentProject?.fileReference?.pathData;
    try {
      if (typeof path === 'string') recentProjects.updateRecentFiles(path);
      else if (isFileHandle(path)) await this.saveProjectToIndexedDB();
      await refreshRecentList();
    } catch (error) {
      log.warn('the list of recent projects was not kept', error);
    }
  }

  // The rest

  setProjectName(name: string): void {
    if (this._currentProject && this._currentProject.projectName !== name) {
      this._currentProject.projectName = name;
      this.keepCopy();
    }
    ON_NAME_CHANGE.updateProjectName();
  }

  /** The project's file takes the name too: by its reference, or as a new file where the host cannot rename. */
  async renameProject(name: string): Promise<boolean> {
    const project = this._currentProject;
    if (!project || name === project.projectName) return true;
    if (project.fileReference) {
      const fileSystem = await this.getFileSystem();
      if (!fileSystem.supportsStringRename) return this.saveProjectAs(name);
      project.fileReference = await fileSystem.renameFile(project.fileReference, name);
    }
    this.setProjectName(name);
    return true;
  }

  getWorkspaceData(xml?: false): string | undefined;
  getWorkspaceData(xml: true): XMLDocument | undefined;
  getWorkspaceData(xml = false): string | XMLDocument | undefined {
    const text = blockEditorPort.current?.getWorkspaceContents();
    return xml && text !== undefined ? parseWorkspace(text) : text;
  }

  /** The file system is loaded from the start on; where it could not be, nothing can be opened or saved. */
  private async getFileSystem(): Promise<FileSystemBase> {
    const fileSystem = await this.fileSystemLoaded;
    if (!fileSystem) throw new ErrorFSOperationNotSupported();
    return fileSystem;
  }

  /** Follows the controller's generation, saves now and then, and guards what is unsaved when the page goes away. */
  init(page: Window | undefined = globalThis.window): void {
    this.previousTargetGen = appState.getAppState().targetGen;
    appState.registerEventListener(({ targetGen }) => {
      if (targetGen === this.previousTargetGen) return;
      this.previousTargetGen = targetGen;
      storageInterface.writeKey(TARGET_GEN_KEY_MIBO, targetGen);
      if (this.isAutosaveEnabled()) void this.saveQuietly();
    });
    setInterval(() => void this.onAutosaveInterval(), autosaveEvery);
    page?.addEventListener('pagehide', () => this.keepCopy());
    page?.document.addEventListener('visibilitychange', () => {
      if (page.document.visibilityState === 'hidden') this.keepCopy();
    });
    page?.addEventListener('beforeunload', (event) => {
      this.keepCopy();
      // The browser then asks in its own words whether to leave.
      if (this.isDirty && !(this.isCopyKept && this.fileSystem?.savesToFileReference)) event.preventDefault();
    });
  }
}

const isLater = (time: number | undefined, known: number | undefined): boolean =>
  time !== undefined && known !== undefined && time > known;

export const projectManager = new ProjectManager();
