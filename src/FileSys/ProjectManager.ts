import { askToStay } from '@pelmora/basics';
import { Mutex } from 'async-mutex';
import { type AppMode, appState, isVirtualMode, type TargetGeneration } from '../AppInfo';
import { blockEditorPort } from '../controls/blockEditor';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { type MediaSlot, projectMediaPort } from '../controls/projectMedia';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { EditorNotLoadedError } from '../controls/textEditor';
import { SaveStatusMessages, TOPMENU_FUNCS } from '../controls/topMenu';
import { EventTable } from '../eventTable';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { DEFAULTPROJECTNAME } from '../globals';
import { MissingFileError, untilFetched } from '../lateFiles';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import { PlatformIsDesktop } from '../platformInfo';
import {
  PROJECT_DATA_KEY,
  PROJECT_NAME_KEY,
  storageInterface,
  TARGET_GEN_KEY_MIBO,
} from '../StorageInterface';
import { parseWorkspace } from './ConversionManager/workspaceXml';
import { getDefaultProjectData } from './DefaultProjects';
import { fileHandleDB } from './FileHandleDB';
import {
  ErrorFSFileNotFound,
  ErrorFSOperationNotSupported,
  ErrorFSReadError,
  ErrorFSUserCanceledOperation,
} from './FileSystem/errors';
import { type FileReference, newReference } from './FileSystem/FileReference';
import { getInterface } from './FileSystem/FileSystem';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
import { isFileHandle } from './FileSystem/fileHandles';
import { lastProject as ownLastProject } from './LastProject';
import type { ProjectRecord } from './ProjectData/ProjectRecord';
import { bytesFromBase64 } from './ProjectData/projectFile';
import type { Project } from './ProjectData/readProject';
import { type About, type Found, ProjectReader, unknownUse } from './ProjectReader';
import { type ManagerEvents, ProjectSaver, type SaveChoice } from './ProjectSaver';
import { recentProjects } from './RecentProjects';
import { type RecentProject, recentListStore, refreshRecentList } from './recentList';

const log = getLogger('ProjectManager');
log.setHistoryLogger('ProjectManager');

/** Long work without a pause is saved in between, and a failed save is tried again. */
const autosaveEvery = 10_000;

/** Asked once a project is read. On false the open project stays, and the load ends as cancelled. */
type Confirm = (project: Project) => Promise<boolean>;

/** The product line has no projects of the wanted mode and language. */
class NoDefaultProjectError extends Error {
  override readonly name = 'NoDefaultProjectError';
}

/** The one owner of the open project: loads it and brings it back. The saver keeps it. */
export class ProjectManager {
  fileSystem: FileSystemBase | undefined;
  /** On from the first project on. */
  isAutoSave = false;
  isSaveable = true;
  /** The regular check leaves its passes out. A change is written all the same. */
  autosavePaused = false;
  /** Settles once nothing that this window showed last is on its way any more. */
  lastIsBack: Promise<void> = Promise.resolve();
  private _currentProject: Project | undefined;
  /** As it stands in the list of recent files. */
  private listed: FileReference | undefined;
  private previousTargetGen: TargetGeneration | undefined;
  private previousSaveStatus: SaveStatusMessages | undefined;
  /** Loads count up, so that a slow one does not push aside what was opened after it. */
  private lastTurn = 0;
  private shownTurn = 0;
  /** One project at a time gives way to another. */
  private readonly replacing = new Mutex();
  private readonly saver: ProjectSaver;
  private readonly reader: ProjectReader;
  private readonly eventCallbacks = new EventTable<ManagerEvents>(log);
  readonly on = this.eventCallbacks.on.bind(this.eventCallbacks);
  readonly off = this.eventCallbacks.off.bind(this.eventCallbacks);

  constructor(
    private readonly loadFileSystem = getInterface,
    private readonly lastProject = ownLastProject,
    private readonly topMenu = TOPMENU_FUNCS,
  ) {
    this.saver = new ProjectSaver(this, lastProject, topMenu, this.eventCallbacks);
    this.reader = new ProjectReader(this, lastProject.visit, this.onProjectCallbackMakeDirty);
    untilFetched(() => this.getFileSystem()).catch((error: unknown) =>
      log.error('this host has no file system', error),
    );
  }

  get currentProject(): Project | undefined {
    return this._currentProject;
  }

  get projectName(): string {
    return this._currentProject?.projectName ?? DEFAULTPROJECTNAME;
  }

  /** The open project is not as it was saved, or as it began. */
  get isDirty(): boolean {
    return this._currentProject?.work.isChanged ?? false;
  }

  /** Something that a person made would be lost with the open project. */
  get hasUnsavedWork(): boolean {
    return this._currentProject?.work.where === 'unsaved';
  }

  /** The open project is unsaved work as somebody who sat here before has left it. It stays in the File menu. */
  get isOthers(): boolean {
    return this.hasUnsavedWork && this.lastProject.isOthers;
  }

  /** The open project is there again when the page has been loaded again. */
  get comesBack(): boolean {
    return this.lastProject.isKept || !this.hasUnsavedWork;
  }

  /** The file system is loaded from the start on. If it is needed and has not arrived, it is fetched again. */
  async getFileSystem(): Promise<FileSystemBase> {
    this.fileSystem ??= await this.loadFileSystem();
    if (!this.fileSystem) throw new ErrorFSOperationNotSupported();
    return this.fileSystem;
  }

  // Saving

  saveProject = (choice?: SaveChoice): Promise<boolean> => this.saver.saveProject(choice);
  saveProjectAs = (name?: string): Promise<boolean> => this.saver.saveProjectAs(name);
  saveQuietly = (): Promise<boolean> => this.saver.saveQuietly();
  renameProject = (name: string): Promise<boolean> => this.saver.renameProject(name);
  setProjectName = (name: string): void => this.saver.setProjectName(name);
  dropChanges = (isDropped?: boolean): void => this.saver.dropChanges(isDropped);
  keepCopySoon = (): Promise<void> => this.saver.keepCopySoon();
  takeAlong = (tab: Window): Promise<void> => this.saver.takeAlong(tab);

  /** Called whenever the project's pictures and sounds, or their names, have changed. */
  async keepMedia(media: MediaSlot[]): Promise<void> {
    await this.lastProject.keepMedia(media);
    if (!this.lastProject.isKept) this.saver.keepCopy();
  }

  /** What the project's text does not tell, such as a picture, needs a save whatever the text. */
  makeDirty(isInText = true): void {
    if (!isInText) this._currentProject?.work.addBesideText();
    this.onProjectCallbackMakeDirty();
  }

  onProjectCallbackMakeDirty = (isChoice = false): void => this.saver.onChange(isChoice);

  /** Nothing of the open project needs to be saved. */
  makeClean(): void {
    this._currentProject?.work.settle(this._currentProject.toText());
    this.saver.tell();
    this.eventCallbacks.fireEvent('projectChanged');
  }

  updateSaveStatus(status: SaveStatusMessages): void {
    const { saved, unsaved, cannotSave } = SaveStatusMessages;
    const project = this._currentProject;
    const written = project?.fileReference && project.canSaveProject ? saved : cannotSave;
    const shown = this.isAutoSave && status === unsaved ? written : status;
    if (shown === this.previousSaveStatus) return;
    this.previousSaveStatus = shown;
    this.topMenu.updateSaveState(shown);
  }

  isAutosaveEnabled = (): boolean => Boolean(this.fileSystem?.savesToFileReference) && this.isAutoSave;
  isSaveEnabled = (): boolean => Boolean(this.fileSystem?.savesToFileReference) && this.isSaveable;

  enableAutosave(): void {
    this.isAutoSave = true;
  }

  setAutosaveIntervalCheckPaused(paused: boolean): void {
    this.autosavePaused = paused;
  }

  triggerAutoSave = (): Promise<void> => this.onAutosaveInterval();

  async onAutosaveInterval(): Promise<void> {
    if (this.isAutosaveEnabled() && !this.autosavePaused) await this.saveQuietly();
  }

  /** Saves the console's text as a file of its own, beside the project. A cancelled choice is no failure to tell of. */
  async saveLogFile(text: string, onFailure?: () => void): Promise<boolean> {
    try {
      const fileSystem = await this.getFileSystem();
      const path = this._currentProject?.fileReference?.pathData ?? null;
      const wanted = newReference(`${this.projectName} - Logs`, 'txt', path);
      const file = await fileSystem.selectFileToSave(wanted);
      await fileSystem.writeFile(file, text);
      return true;
    } catch (error) {
      log.error('the console text was not saved', error);
      if (!(error instanceof ErrorFSUserCanceledOperation)) onFailure?.();
      return false;
    }
  }

  saveProjectToLocalStorage(): void {
    if (!this._currentProject) return;
    storageInterface.writeKey(PROJECT_DATA_KEY, this._currentProject.toText());
    storageInterface.writeKey(PROJECT_NAME_KEY, this.projectName);
  }

  async saveProjectToIndexedDB(): Promise<void> {
    const file = this._currentProject?.fileReference;
    if (file) await fileHandleDB.addRecentProject(file);
  }

  /**
   * Puts the open project first among the recent ones. Each save calls this, and the list tells when a file was used last, to the
   * minute. A list that cannot be kept is no reason to fail.
   */
  async noteRecentProject(): Promise<void> {
    const file = this._currentProject?.fileReference;
    const { listed } = this;
    const minuteOf = (each?: FileReference | null) => Math.floor((each?.use?.time ?? 0) / 60_000);
    const isListed =
      file?.name === listed?.name &&
      file?.pathData === listed?.pathData &&
      minuteOf(file) === minuteOf(listed);
    if (!file?.use || isListed) return;
    this.listed = file;
    try {
      if (typeof file.pathData === 'string') recentProjects.updateRecentFiles(file.pathData, file.use);
      else if (isFileHandle(file.pathData)) await this.saveProjectToIndexedDB();
      await refreshRecentList();
    } catch (error) {
      log.warn('the list of recent projects was not kept', error);
    }
  }

  // Loading

  /**
   * Every way to a project. `find` only reads. It can take minutes, and somebody may have opened another project by then: the late one
   * asks nothing, changes nothing and fails in silence.
   */
  private async load(find: () => Promise<Found | null>, confirm?: Confirm): Promise<void> {
    const turn = ++this.lastTurn;
    const isLate = () => turn < this.shownTurn;
    try {
      const found = await find();
      if (!found || isLate()) return;
      if (confirm && !(await confirm(found.project))) throw new ErrorFSUserCanceledOperation();
      let shown: Promise<void> | undefined;
      await this.replacing.runExclusive(async () => {
        if (isLate()) return;
        if (this._currentProject) await this.saver.spareLateWork();
        else if (!found.isLast) await this.lastProject.goWithout();
        this.shownTurn = turn;
        // The next one waits until this is the open project, and not until it is on the screen.
        shown = this.show(found);
      });
      await shown;
    } catch (error) {
      if (!isLate()) throw error;
      log.info('nobody waits for this project any more', error);
    }
  }

  private async show({ project, media, place }: Found): Promise<void> {
    const previous = this._currentProject;
    const previousMedia = projectMediaPort.current?.getFilledSlots();
    try {
      await this.makeCurrent(project, media);
    } catch (error) {
      if (this._currentProject === project) {
        project.release();
        this._currentProject = undefined;
        if (previous) await this.bringBack(previous, await previousMedia);
      }
      throw error;
    }
    if (this._currentProject !== project) return;
    if (place !== undefined) await this.lastProject.moveTo(place);
    this.saver.keepCopy();
    // The playground's stored data belongs to the previous project. A new window must not restore it.
    if (currentLine.virtualOnly && this.lastProject.isKept) this.clearProjectInLocalStorage();
  }

  private async makeCurrent(project: Project, media: MediaSlot[]): Promise<void> {
    const isOnly = !this._currentProject;
    const { where } = project.work;
    this._currentProject?.release();
    this._currentProject = project;
    if (!isOnly) this.lastProject.rememberChoice();
    const joined = this.saver.joinFile(project);
    await projectMediaPort.current?.replaceSlots(media);
    await this.loadCurrentProject(isOnly);
    if (this._currentProject !== project) return;
    this.postLoadProjectData();
    if (where === 'unsaved') this.makeDirty(false);
    await joined;
    this.setAutosaveIntervalCheckPaused(false);
  }

  /** The editors could not show the new project: the one before returns as it was left. */
  private async bringBack(previous: Project, media: MediaSlot[] = []): Promise<void> {
    const { fileReference, work } = previous;
    const { project } = await this.reader.read(previous.toText(), fileReference, work.note);
    if (this._currentProject) return;
    await this.makeCurrent(project, media);
    this.saver.keepCopy();
  }

  /** Makes the project of a file's text or bytes the open one. A refused file leaves the open project as it is. */
  loadProjectData(
    projectDataString: string,
    fileReference: FileReference | null = null,
    projectArrayBuffer?: ArrayBuffer,
    about?: About,
  ): Promise<void> {
    return this.load(() => this.reader.read(projectArrayBuffer ?? projectDataString, fileReference, about));
  }

  loadExampleProject(exampleData: ProjectRecord, name?: string): Promise<void> {
    return this.loadProjectData(JSON.stringify(exampleData), null, undefined, { name });
  }

  async loadExampleProjectBase64String(base64String: string, name?: string): Promise<void> {
    await this.loadProjectData('', null, bytesFromBase64(base64String).buffer, { name });
  }

  /** A template's name follows the language: "python_competition". */
  loadStandard(
    mode: AppMode,
    lang: string | null,
    hardwareTarget: 'brain' | 'arm' = 'brain',
    model: string | null = null,
  ): Promise<void> {
    const robotModel = model ?? (currentLine.virtualOnly ? appState.getAppState().robotModel : null);
    return this.load(async () => {
      const data = await getDefaultProjectData(mode, lang, hardwareTarget, robotModel);
      if (!data) throw new NoDefaultProjectError();
      // A new project is for the brain that was used last, unless it needs the Python of the second generation.
      if (data.targetBrainGen && lang !== 'python')
        data.targetBrainGen =
          storageInterface.readKey(TARGET_GEN_KEY_MIBO) === 'First'
            ? 'First'
            : appState.getAppState().targetGen;
      // Whoever works in a playground stays there, unless it cannot run the program.
      if (currentLine.playgrounds && isVirtualMode() && !lang?.startsWith('cpp'))
        Object.assign(data, { target: 'Virtual', tallyrunYear: this._currentProject?.tallyrunYear });
      return this.reader.read(JSON.stringify(data));
    });
  }

  private async openFile(
    find: (fileSystem: FileSystemBase) => FileReference | Promise<FileReference>,
    confirm?: Confirm,
  ): Promise<void> {
    await this.load(async () => this.reader.readFile(await find(await this.getFileSystem())), confirm);
    void this.noteRecentProject();
  }

  openProject = (file: FileReference, confirm?: Confirm): Promise<void> => this.openFile(() => file, confirm);

  /** The file of a project that came back at a new visit may have been changed elsewhere. Call it inside the user's press. */
  async openOwnFile(confirm?: Confirm): Promise<void> {
    const project = this._currentProject;
    try {
      if (project?.fileReference) await this.openProject(project.fileReference, confirm);
    } catch (error) {
      // What the window shows is all there is.
      if (error instanceof ErrorFSFileNotFound && this._currentProject === project) this.makeDirty(false);
      throw error;
    }
  }

  /** The list is the same for all who use this computer, so `use` tells whose file it is. */
  openListed({ file, use = unknownUse, place }: RecentProject, confirm?: Confirm): Promise<void> {
    if (place !== undefined) return this.openLeftWork(place);
    return this.openFile(async (fileSystem) => {
      const found = typeof file === 'string' ? await fileSystem.createFileReferenceFromURI(file) : file;
      return { ...found, use };
    }, confirm);
  }

  private async openLeftWork(place: string): Promise<void> {
    await this.load(async () => {
      const stored = await this.lastProject.readLeftWork(place);
      if (!stored?.text) throw new ErrorFSFileNotFound();
      // Its pictures may still be there for another try.
      if (!stored.media) throw new ErrorFSReadError();
      const found = await this.reader.readKept(stored);
      // What the browser still knows of the project's file stays where it is, and this window takes a copy.
      return found && stored.fileReference !== undefined ? { ...found, place } : found;
    });
    await refreshRecentList();
  }

  /** The user's choice of a project file; nothing is opened yet. */
  async chooseProjectFile(): Promise<FileReference> {
    const fileSystem = await this.getFileSystem();
    try {
      return await fileSystem.selectFileToOpen(this._currentProject?.fileReference ?? null);
    } catch (error) {
      // The iOS app tells of a closed dialog as of a file that is not there.
      throw error instanceof ErrorFSFileNotFound ? new ErrorFSUserCanceledOperation() : error;
    }
  }

  /** Shows the open project in the window. Ends early when another one is opened meanwhile. */
  async loadCurrentProject(isOnly = false): Promise<void> {
    const project = this._currentProject;
    if (!project) return;
    await project.updateAppState();
    if (this._currentProject !== project) return;
    blockEditorPort.current?.clearUndoStack();
    PRINTCONSOLECONTROLLER.clearConsoleNow();
    project.updateListeners();
    // An editor can take its time on a slow computer.
    ON_NAME_CHANGE.updateProjectName(this.projectName);
    await project.loadData().catch((error: unknown) => {
      // Without a previous project, this one stays open. The window says what is missing and tries to load it again.
      if (!isOnly || !(error instanceof EditorNotLoadedError)) throw error;
      void untilFetched(error.showText);
    });
    if (this._currentProject !== project) return;
    TOPMENU_FUNCS.updateSlotNumber(project.slot ?? 0);
    try {
      GlobalEventSystem.fireEvent('ProjectManager.ProjectLoad');
    } catch (error) {
      log.error('a listener failed to follow the new project', error);
    }
    blockEditorPort.current?.setSoundsEnabled(storageInterface.readKey('blockeditor_mute') !== 'true');
  }

  postLoadProjectData(): void {
    this.setAutosaveIntervalCheckPaused(true);
    this.enableAutosave();
    this.makeClean();
    this.eventCallbacks.fireEvent('projectLoaded');
  }

  /** Brings back what this window showed last. Answers false when there is nothing; fails when it cannot be opened. */
  restoreLastProject(): Promise<boolean> {
    const restored = this.bringBackLastProject();
    this.lastIsBack = restored.then(
      () => {},
      () => {},
    );
    return restored;
  }

  private async bringBackLastProject(): Promise<boolean> {
    try {
      await this.load(async () => {
        const stored = await this.lastProject.claim();
        const kept = stored && (await this.reader.readKept(stored));
        return kept ? { ...kept, isLast: true } : this.readStoredPlayground();
      });
    } catch (error) {
      // Where only the program's own files were missing, the next visit tries again.
      await (error instanceof MissingFileError ? this.lastProject.moveOn() : this.lastProject.leave());
      throw error;
    }
    return this._currentProject !== undefined;
  }

  private async readStoredPlayground(): Promise<Found | null> {
    if (!currentLine.virtualOnly || !(await this.localStorageHasProject())) return null;
    const name = storageInterface.readKey(PROJECT_NAME_KEY) ?? undefined;
    return this.reader.read(storageInterface.readKey(PROJECT_DATA_KEY) ?? '', null, { name });
  }

  async localStorageHasProject(): Promise<boolean> {
    return Boolean(JSON.parse(storageInterface.readKey(PROJECT_DATA_KEY) ?? 'null'));
  }

  clearProjectInLocalStorage(): void {
    storageInterface.clearKey(PROJECT_DATA_KEY);
    storageInterface.clearKey(PROJECT_NAME_KEY);
  }

  /** Follows the controller's generation, saves now and then, and guards what is unsaved when the page goes away. */
  init(page: Window | undefined = globalThis.window): void {
    this.previousTargetGen = appState.getAppState().targetGen;
    appState.registerEventListener(({ targetGen, mode, lang }) => {
      if (targetGen === this.previousTargetGen) return;
      this.previousTargetGen = targetGen;
      // Python runs on one generation only, so it does not show which brain people use.
      if (mode !== 'Text' || lang !== 'python') storageInterface.writeKey(TARGET_GEN_KEY_MIBO, targetGen);
    });
    setInterval(() => void this.onAutosaveInterval(), autosaveEvery);
    for (const press of ['pointerdown', 'keydown'])
      page?.addEventListener(press, () => this.lastProject.visit.press(), true);
    page?.addEventListener('pagehide', () => this.saver.keepCopy());
    page?.addEventListener('storage', () => this.lastProject.isTaken && this.saver.keepCopy());
    page?.document.addEventListener('visibilitychange', () => {
      if (page.document.visibilityState !== 'hidden') return;
      this.saver.keepCopy();
      void this.saveQuietly();
    });
    // On the way to the browser's own buttons. What is written by then needs no question before the page goes.
    page?.document.addEventListener('mouseleave', () => void this.saveQuietly());
    page?.addEventListener('beforeunload', (event) => {
      this.saver.keepCopy();
      const isInBrowser = this.lastProject.isKept && this.fileSystem?.savesToFileReference;
      // The desktop shell asks nobody: its window would only stay open.
      const isHalfWritten = this.saver.isSaving && !PlatformIsDesktop;
      if (isHalfWritten || (this.hasUnsavedWork && !isInBrowser)) askToStay(event);
      void this.saveQuietly();
    });
  }

  // For callers outside this program. Nothing here is needed by the rest.

  get saveStateUpdateTimeout(): ReturnType<typeof setTimeout> | undefined {
    return this.saver.writeTimer;
  }

  setLastProjectFile = (): void => this.saver.setLastProjectFile();
  setLastProjectData = (): Promise<void> => this.saver.keepText();

  indexedDBHasProject = async (): Promise<boolean> => (await fileHandleDB.getRecentProjects()).length > 0;

  loadProjectDataJSON(projectData: ProjectRecord, fileReference: FileReference | null = null): Promise<void> {
    return this.loadProjectData(JSON.stringify(projectData), fileReference);
  }

  openProjectFile(fileURI: string, confirm?: Confirm): Promise<void> {
    return this.openFile((fileSystem) => fileSystem.createFileReferenceFromURI(fileURI), confirm);
  }

  async openRecentProject(index: number, confirm?: Confirm): Promise<void> {
    const project = recentListStore.get().projects[index];
    if (project) await this.openListed(project, confirm);
  }

  /** Opens a file that the browser's database has kept. Answers false when it cannot be read. */
  async loadProjectFromIndexedDB(fileReference: FileReference): Promise<boolean> {
    const { pathData } = fileReference;
    if (!pathData) {
      const message = "Last saved project's file `reference.pathData` is incorrect type: ";
      log.warn(message, typeof pathData, pathData);
      return false;
    }
    try {
      await this.openProject({ use: unknownUse, ...fileReference });
      return true;
    } catch (error) {
      log.debug('the file of the last project cannot be read', error);
      return false;
    }
  }

  getWorkspaceData(xml?: false): string | undefined;
  getWorkspaceData(xml: true): XMLDocument | undefined;
  getWorkspaceData(xml = false): string | XMLDocument | undefined {
    const text = blockEditorPort.current?.getWorkspaceContents();
    return xml && text !== undefined ? parseWorkspace(text) : text;
  }
}

export const projectManager = new ProjectManager();
