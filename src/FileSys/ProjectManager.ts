import { type AppMode, appState, isVirtualMode, type TargetGeneration } from '../AppInfo';
import { blockEditorPort } from '../controls/blockEditor';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { type MediaSlot, projectMediaPort } from '../controls/projectMedia';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { EditorNotLoadedError } from '../controls/textEditor';
import { TOPMENU_FUNCS, type Work } from '../controls/topMenu';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { MissingFileError, untilFetched } from '../lateFiles';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import {
  PROJECT_DATA_KEY,
  PROJECT_NAME_KEY,
  storageInterface,
  TARGET_GEN_KEY_MIBO,
} from '../StorageInterface';
import { parseWorkspace } from './ConversionManager/workspaceXml';
import { getDefaultProjectData } from './DefaultProjects';
import { fileHandleDB } from './FileHandleDB';
import { ErrorFSFileNotFound, ErrorFSUserCanceledOperation } from './FileSystem/errors';
import { type FileReference, isWritable } from './FileSystem/FileReference';
import { readContent } from './fileContent';
import type { StoredProject } from './LastProject';
import { pick } from './ProjectData/ProjectData';
import type { ProjectRecord } from './ProjectData/ProjectRecord';
import { bytesFromBase64 } from './ProjectData/projectFile';
import { type Project, readProject } from './ProjectData/readProject';
import { ProjectSaver } from './ProjectSaver';
import type { ProjectNote } from './projectPlaces';
import { type RecentProject, recentListStore, refreshRecentList } from './recentList';

const log = getLogger('ProjectManager');
log.setHistoryLogger('ProjectManager');

/** Long work without a pause is saved in between, and a failed save is tried again. */
const autosaveEvery = 10_000;

/** Asked once a project is read. On false the open project stays, and the load ends as cancelled. */
type Confirm = (project: Project) => Promise<boolean>;

interface LoadOptions extends Partial<ProjectNote> {
  /** When the load was asked for, if something had to be fetched first. */
  turn?: number;
  /** The pictures and sounds of a project whose text comes without them. */
  media?: MediaSlot[];
  /** Where the browser kept the project. This window goes on there. */
  place?: string;
  confirm?: Confirm;
}

/** The product line has no projects of the wanted mode and language. */
class NoDefaultProjectError extends Error {
  override readonly name = 'NoDefaultProjectError';
}

/** The one owner of the open project: loads it and brings it back; the saver keeps it. */
export class ProjectManager extends ProjectSaver {
  /** Settles once nothing that this window showed last is on its way any more. */
  lastIsBack: Promise<void> = Promise.resolve();
  private previousTargetGen: TargetGeneration | undefined;
  /** Loads count up, so that a slow one does not push aside what was opened after it. */
  private lastTurn = 0;
  private shownTurn = 0;

  /** Makes the project of a file's text or bytes the open one. A refused file leaves the open project as it is. */
  async loadProjectData(
    projectDataString: string,
    fileReference: FileReference | null = null,
    projectArrayBuffer?: ArrayBuffer,
    {
      name = fileReference?.name,
      fileChanged,
      work = fileReference ? 'inFile' : 'none',
      turn = ++this.lastTurn,
      media: given = [],
      place,
      confirm,
    }: LoadOptions = {},
  ): Promise<void> {
    const content = projectArrayBuffer ?? projectDataString;
    const { project, media } = await readProject(content, this.onProjectCallbackMakeDirty);
    if (confirm && !(await confirm(project))) throw new ErrorFSUserCanceledOperation();
    await this.spareLateWork();
    if (turn < this.shownTurn) return;
    this.shownTurn = turn;
    project.fileReference = fileReference;
    project.fileChanged = fileChanged;
    if (name) project.projectName = name;
    const previous = this._currentProject;
    const previousMedia = projectMediaPort.current?.getFilledSlots();
    try {
      await this.makeCurrent(project, [...media, ...given], work);
    } catch (error) {
      if (this._currentProject === project) {
        project.release();
        this._currentProject = undefined;
        if (previous) await this.bringBack(previous, (await previousMedia) ?? []);
      }
      throw error;
    }
    if (this._currentProject !== project) return;
    if (place !== undefined) await this.lastProject.moveTo(place);
    this.keepCopy();
    // The playground's stored data belongs to the previous project. A new window must not restore it.
    if (currentLine.virtualOnly && this.isCopyKept) this.clearProjectInLocalStorage();
  }

  private async makeCurrent(project: Project, media: MediaSlot[], work: Work): Promise<void> {
    const isOnly = !this._currentProject;
    this._currentProject?.release();
    this._currentProject = project;
    // The page may go away before the project is shown, and its copy must still tell this.
    project.work.begin(work);
    if (!isOnly) this.lastProject.rememberChoice();
    const joined = this.joinFile(project);
    await projectMediaPort.current?.replaceSlots(media);
    await this.loadCurrentProject(isOnly);
    if (this._currentProject !== project) return;
    this.postLoadProjectData();
    if (work === 'unsaved') this.makeDirty(false);
    await joined;
  }

  /** The editors could not show the new project: the one before returns as it was left. */
  private async bringBack(previous: Project, media: MediaSlot[]): Promise<void> {
    const { project } = await readProject(previous.toText(), this.onProjectCallbackMakeDirty);
    if (this._currentProject) return;
    Object.assign(project, pick(previous, ['ownName', 'fileReference', 'fileChanged'] as const));
    await this.makeCurrent(project, media, previous.work.where);
    this.keepCopy();
  }

  loadProjectDataJSON(projectData: ProjectRecord, fileReference: FileReference | null = null): Promise<void> {
    return this.loadProjectData(JSON.stringify(projectData), fileReference);
  }

  loadExampleProject(exampleData: ProjectRecord, name?: string): Promise<void> {
    return this.loadProjectData(JSON.stringify(exampleData), null, undefined, { name });
  }

  async loadExampleProjectBase64String(base64String: string, name?: string): Promise<void> {
    await this.loadProjectData('', null, bytesFromBase64(base64String).buffer, { name });
  }

  /** A template's name follows the language: "python_competition". */
  async loadStandard(
    mode: AppMode,
    lang: string | null,
    hardwareTarget: 'brain' | 'arm' = 'brain',
    model: string | null = null,
  ): Promise<void> {
    const robotModel = model ?? (currentLine.virtualOnly ? appState.getAppState().robotModel : null);
    const turn = ++this.lastTurn;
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
    await this.loadProjectData(JSON.stringify(data), null, undefined, { turn });
  }

  async openProject(fileReference: FileReference, confirm?: Confirm): Promise<void> {
    const turn = ++this.lastTurn;
    const fileSystem = await this.getFileSystem();
    const before = await fileSystem.lastChanged(fileReference);
    const content = await readContent(fileSystem, fileReference);
    // A file from an earlier run tells its date only once the user has let it be read.
    const fileChanged = before ?? (await fileSystem.lastChanged(fileReference));
    const [text, bytes] = typeof content === 'string' ? [content] : ['', content];
    // Where a school forbids the dialogs of writable files, a chosen one can be read and no more, and the project has none.
    const file =
      fileSystem.savesToFileReference && fileReference.pathData instanceof File ? null : fileReference;
    const { name } = fileReference;
    await this.loadProjectData(text, file, bytes, { name, work: 'inFile', fileChanged, turn, confirm });
    void this.noteRecentProject();
  }

  async openProjectFile(fileURI: string, confirm?: Confirm): Promise<void> {
    const fileSystem = await this.getFileSystem();
    await this.openProject(await fileSystem.createFileReferenceFromURI(fileURI), confirm);
  }

  async openRecentProject(index: number, confirm?: Confirm): Promise<void> {
    const project = recentListStore.get().projects[index];
    if (project) await this.openListed(project, confirm);
  }

  async openListed({ file, place }: RecentProject, confirm?: Confirm): Promise<void> {
    if (place !== undefined) await this.openLeftWork(place);
    else if (typeof file === 'string') await this.openProjectFile(file, confirm);
    else await this.openProject(file, confirm);
  }

  private async openLeftWork(place: string): Promise<void> {
    const stored = await this.lastProject.readLeftWork(place);
    if (!stored?.text) throw new ErrorFSFileNotFound();
    // What the browser still knows of the project's file stays where it is, and this window takes a copy.
    await this.restoreCopy(stored, stored.text, stored.fileReference === undefined ? undefined : place);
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
  private async loadCurrentProject(isOnly: boolean): Promise<void> {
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
    this.events.fireEvent('projectLoaded');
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
    const stored = await this.lastProject.claim();
    // Somebody may have opened a project already.
    if (this._currentProject) return true;
    try {
      if (stored?.text) await this.restoreCopy(stored, stored.text);
      else if (stored?.path) await this.openProjectFile(stored.path);
      else if (await this.reopenFile(stored?.fileReference)) return this.leaveFileAlone();
      else if (currentLine.virtualOnly && (await this.localStorageHasProject()))
        await this.restoreFromLocalStorage();
      else return false;
      return this.leaveFileAlone();
    } catch (error) {
      // Where only the program's own files were missing, the next visit tries again.
      await (error instanceof MissingFileError ? this.lastProject.moveOn() : this.lastProject.leave());
      throw error;
    }
  }

  /**
   * The next child at a shared computer finds the last one's program. Its file stays as it is until somebody presses Save; only
   * what the last one had not yet saved still goes there.
   */
  private leaveFileAlone(): true {
    const project = this._currentProject;
    if (project?.fileReference && this.lastProject.isNewVisit && !this.hasUnsavedWork)
      project.fileReference = { ...project.fileReference, hasWritePermission: false };
    return true;
  }

  private async revive(file: FileReference | null | undefined): Promise<FileReference | null> {
    if (!file) return null;
    try {
      const fileSystem = await this.getFileSystem();
      return await fileSystem.reviveReference(file);
    } catch (error) {
      // People get their project even if the file system has not loaded yet. The next Save then asks for permission again.
      return error instanceof MissingFileError
        ? { ...file, hasWritePermission: false, hasFolderWritePermissions: false }
        : null;
    }
  }

  private async reopenFile(reference: FileReference | null | undefined): Promise<boolean> {
    const file = await this.revive(reference);
    return file !== null && this.loadProjectFromIndexedDB(file);
  }

  private async restoreCopy(stored: StoredProject, text: string, place?: string) {
    const { fileReference, isWhole, ...note } = stored;
    const file = await this.revive(fileReference);
    if (file && note.work !== 'unsaved' && this.fileSystem?.savesToFileReference && isWritable(file)) {
      // Without changes of our own the file is right, whoever wrote it last.
      if (await this.loadProjectFromIndexedDB(file)) return;
      log.info('the file of the last project cannot be read; its copy is all there is');
      note.work = 'unsaved';
    }
    // A copy that has lost pictures or sounds must never be saved over the file that still has them.
    if (isWhole) await this.loadProjectData(text, file, undefined, { ...note, place });
    else await this.loadProjectData(text, null, undefined, { ...note, work: 'unsaved', place });
  }

  private async restoreFromLocalStorage(): Promise<void> {
    const name = storageInterface.readKey(PROJECT_NAME_KEY) ?? undefined;
    await this.loadProjectData(storageInterface.readKey(PROJECT_DATA_KEY) ?? '', null, undefined, { name });
  }

  async localStorageHasProject(): Promise<boolean> {
    return Boolean(JSON.parse(storageInterface.readKey(PROJECT_DATA_KEY) ?? 'null'));
  }

  clearProjectInLocalStorage(): void {
    storageInterface.clearKey(PROJECT_DATA_KEY);
    storageInterface.clearKey(PROJECT_NAME_KEY);
  }

  indexedDBHasProject = async (): Promise<boolean> => (await fileHandleDB.getRecentProjects()).length > 0;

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

  getWorkspaceData(xml?: false): string | undefined;
  getWorkspaceData(xml: true): XMLDocument | undefined;
  getWorkspaceData(xml = false): string | XMLDocument | undefined {
    const text = blockEditorPort.current?.getWorkspaceContents();
    return xml && text !== undefined ? parseWorkspace(text) : text;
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
    page?.addEventListener('pagehide', () => this.keepCopy());
    page?.addEventListener('storage', () => this.lastProject.isTaken() && this.keepCopy());
    page?.document.addEventListener('visibilitychange', () => {
      if (page.document.visibilityState !== 'hidden') return;
      this.keepCopy();
      void this.saveQuietly();
    });
    page?.addEventListener('beforeunload', (event) => {
      this.keepCopy();
      // The browser then asks in its own words whether to leave.
      if (this.hasUnsavedWork && !(this.isCopyKept && this.fileSystem?.savesToFileReference))
        event.preventDefault();
    });
  }
}

export const projectManager = new ProjectManager();
