import type { MediaSlot } from '../controls/projectMedia';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { SaveStatusMessages, TOPMENU_FUNCS, type Work } from '../controls/topMenu';
import { EventTable } from '../eventTable';
import { DEFAULTPROJECTNAME } from '../globals';
import { bytesToBase64 } from '../helpers';
import { untilFetched } from '../lateFiles';
import { getLogger } from '../logger';
import { PROJECT_DATA_KEY, PROJECT_NAME_KEY, storageInterface } from '../StorageInterface';
import { downloadFile } from '../share';
import { fileHandleDB } from './FileHandleDB';
import {
  ErrorFSAccessBlocked,
  ErrorFSAccessDenied,
  ErrorFSChangedElsewhere,
  ErrorFSFileRefInvalidData,
  ErrorFSOperationNotSupported,
  ErrorFSUserCanceledOperation,
} from './FileSystem/errors';
import { type FileReference, fileNameOf, isWritable } from './FileSystem/FileReference';
import { getInterface } from './FileSystem/FileSystem';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
import { isFileHandle } from './FileSystem/fileHandles';
import { gatherContent, holds, writeContent } from './fileContent';
import { lastProject as ownLastProject } from './LastProject';
import type { Project } from './ProjectData/readProject';
import type { ProjectNote } from './projectPlaces';
import { recentProjects } from './RecentProjects';
import { refreshRecentList } from './recentList';

const log = getLogger('ProjectSaver');

/** A file is written this long after the last change. */
const writeAfter = 1000;

interface SaveOptions {
  /** A newly chosen file; else the project's own. */
  file?: FileReference;
  /** The file goes to the browser's downloads and is out of reach from then on. */
  asDownload?: boolean;
  /** Writes although somebody else has changed the file since. */
  replace?: boolean;
}

interface ManagerEvents {
  projectLoaded: [];
  /** The open project was changed, changed back or replaced. */
  projectChanged: [];
  /** The browser has no room for the only copy of unsaved work. */
  copyRefused: [];
}

/** The open project on its way into its file and into the browser's own copy, and what the top bar says about it. */
export class ProjectSaver {
  fileSystem: FileSystemBase | undefined;
  isAutoSave = false;
  autosavePaused = false;
  isSaveable = true;
  protected _currentProject: Project | undefined;
  private saveStateUpdateTimeout: ReturnType<typeof setTimeout> | undefined;
  private previousSaveStatus: SaveStatusMessages | undefined;
  protected isCopyKept = true;
  private isMediaKept = true;
  /** The browser's database knows the open project's file. */
  private isJoined = true;
  protected readonly events = new EventTable<ManagerEvents>(log);
  readonly on = this.events.on.bind(this.events);
  readonly off = this.events.off.bind(this.events);

  constructor(
    private readonly loadFileSystem = getInterface,
    protected readonly lastProject = ownLastProject,
    private readonly topMenu = TOPMENU_FUNCS,
  ) {
    untilFetched(() => this.getFileSystem()).catch((error: unknown) =>
      log.error('this host has no file system', error),
    );
  }

  /** The open project is not as it was saved, or as it began. */
  get isDirty(): boolean {
    return this._currentProject?.work.isChanged ?? false;
  }

  private get work(): Work {
    return this._currentProject?.work.where ?? 'none';
  }

  /** Something that a person made would be lost with the open project. */
  get hasUnsavedWork(): boolean {
    return this.work === 'unsaved';
  }

  /** The open project is there again when the page has been loaded again. */
  get comesBack(): boolean {
    return this.isCopyKept || !this.hasUnsavedWork;
  }

  get currentProject(): Project | undefined {
    return this._currentProject;
  }

  get projectName(): string {
    return this._currentProject?.projectName ?? DEFAULTPROJECTNAME;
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
    // Who presses Save again while the chosen file is being written is not asked for another.
    await project?.fileSemaphore.waitForUnlock();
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
    const file = {
      name: name ?? project.projectName,
      pathData: project.fileReference?.pathData ?? null,
      fileExtension: project.getFileExtension(),
      hasWritePermission: false,
      hasFolderWritePermissions: false,
    };
    try {
      await this.save(project, { file: await fileSystem.selectFileToSave(file) });
    } catch (error) {
      if (error instanceof ErrorFSUserCanceledOperation) return false;
      // Schools may forbid the browser to write files. Downloads still work there.
      if (!(error instanceof ErrorFSAccessBlocked)) throw error;
      await this.save(project, { file: { ...file, pathData: null }, asDownload: true });
    }
    return true;
  }

  /** Saves without ever asking: only where the file may be written. Answers whether everything is in the file now. */
  async saveQuietly(): Promise<boolean> {
    const project = this._currentProject;
    // The save that is under way may be all that is needed, and gives a new project its file.
    await project?.fileSemaphore.waitForUnlock();
    if (!project || this._currentProject !== project) return false;
    if (!this.isDirty) return true;
    if (!this.canWriteFile || project.work.isDropped) return false;
    try {
      await this.save(project, {});
      return this._currentProject === project && !this.isDirty;
    } catch (error) {
      log.warn('the project could not be saved', error);
      if (this._currentProject === project && !this.isCopyKept) this.events.fireEvent('copyRefused');
      return false;
    }
  }

  /** Another project comes. People may have worked on while it was on its way; the File menu offers what is in no file. */
  protected async spareLateWork(): Promise<void> {
    await this.keepCopySoon();
    const { work } = this._currentProject ?? {};
    const isSpared = !this.hasUnsavedWork || work?.isDropped || (await this.saveQuietly());
    if (!isSpared) await this.lastProject.moveOn();
  }

  /** The user has discarded the unsaved changes. They are only written by a Save, or together with the next change. */
  dropChanges(): void {
    this.readNow();
    this._currentProject?.work.drop();
  }

  private async save(project: Project, options: SaveOptions): Promise<void> {
    const isOpen = () => this._currentProject === project;
    const before = this.previousSaveStatus ?? SaveStatusMessages.cannotSave;
    // Whoever has just chosen a file on a slow disk would choose it again.
    if (options.file && !options.asDownload) this.updateSaveStatus(SaveStatusMessages.saving);
    let text: string;
    try {
      text = await project.fileSemaphore.runExclusive(() => this.write(project, options));
    } catch (error) {
      // Browsers take a permission back after a while. The user's next Save asks for it again.
      const { fileReference } = project;
      if (!options.file && error instanceof ErrorFSAccessDenied && isFileHandle(fileReference?.pathData))
        project.fileReference = { ...fileReference, hasWritePermission: false };
      if (!isOpen()) throw error;
      // A copy that failed says nothing about the project's own file.
      this.updateSaveStatus(options.file ? before : SaveStatusMessages.cannotSave);
      this.tellWork();
      throw error;
    }
    if (!isOpen()) return;
    // What has changed meanwhile is kept in its own time.
    if (project.work.now === text) this.keepCopy(text);
    ON_NAME_CHANGE.updateProjectName(this.projectName);
    this.tellWork();
    if (!options.file) return;
    // What has been made since goes into the new file by itself.
    if (this.isDirty) this.makeDirty();
    void this.noteRecentProject();
  }

  /** A chosen file becomes the project's own only after it was written. Answers the text that is in the file. */
  private async write(project: Project, { file, asDownload, replace }: SaveOptions): Promise<string> {
    const fileSystem = await this.getFileSystem();
    const target = file ?? project.fileReference;
    if (!target) throw new ErrorFSFileRefInvalidData();
    const isChanged = !file && !replace && isOther(await fileSystem.lastChanged(target), project.fileChanged);
    const isOurs = async () =>
      holds(fileSystem, target, await gatherContent(project, await this.read(project)));
    // A page that went away while it wrote could not note when that was.
    if (isChanged && !(await isOurs())) throw new ErrorFSChangedElsewhere();
    const endSave = project.work.beginSave(target.pathData === project.fileReference?.pathData);
    const name = file?.name ?? project.ownName;
    const text = await this.read(project);
    const content = await gatherContent(project, text);
    if (asDownload) downloadFile(fileNameOf(target), content, 'application/octet-stream');
    else await writeContent(fileSystem, target, content);
    project.fileReference = asDownload ? null : target;
    project.fileChanged = asDownload ? undefined : await fileSystem.lastChanged(target);
    if (file && this._currentProject === project) await this.joinFile(project);
    if (file) project.projectName = name;
    endSave(text, name);
    return text;
  }

  triggerAutoSave(): Promise<void> {
    return this.onAutosaveInterval();
  }

  protected async onAutosaveInterval(): Promise<void> {
    if (this.autosavePaused || !this.isDirty) return;
    // The copy is usually written after a pause. People who work without one get it here.
    if (this.saveStateUpdateTimeout) await this.keepCopySoon();
    if (this.isAutosaveEnabled()) await this.saveQuietly();
  }

  /** Saves the console's text as a file of its own, beside the project. A cancelled choice is no failure to tell of. */
  async saveLogFile(text: string, onFailure?: () => void): Promise<boolean> {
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
      if (!(error instanceof ErrorFSUserCanceledOperation)) onFailure?.();
      return false;
    }
  }

  // Changes and the save status

  /** What the project's text does not tell, such as a picture, needs a save whatever the text. */
  makeDirty(isInText = true): void {
    if (!isInText) this._currentProject?.work.addBesideText();
    this.onProjectCallbackMakeDirty();
  }

  /** Nothing of the open project needs to be saved. */
  makeClean(): void {
    this._currentProject?.work.settle(this._currentProject.toText());
    this.tellWork();
    this.events.fireEvent('projectChanged');
  }

  /** "Saved" is told last: whoever then closes the tab finds the project joined to its file. */
  protected async joinFile(project: Project): Promise<void> {
    this.isJoined = false;
    await this.lastProject.rememberFile(project.fileReference ?? null);
    if (this._currentProject !== project) return;
    this.isJoined = true;
    this.tellWork();
  }

  private tellWork(): void {
    if (this.work === 'inFile' && !this.isJoined) return;
    this.topMenu.updateWork(this.work);
    if (!this.isDirty)
      this.updateSaveStatus(this.canWriteFile ? SaveStatusMessages.saved : SaveStatusMessages.cannotSave);
  }

  /** Does not hold the page while it reads a large program. What changes meanwhile is told, and read again. */
  private async read(project: Project): Promise<string> {
    const { now } = project.work;
    const text = await project.getFileContentString();
    if (this._currentProject === project && project.work.now === now) this.learn(project, text);
    return text;
  }

  private readNow(): string | undefined {
    const project = this._currentProject;
    const text = project?.toText();
    if (project && text !== undefined) this.learn(project, text);
    return text;
  }

  private learn({ isShown, work }: Project, text: string): void {
    // The editors may still be changing what a file held.
    if (!isShown || text === work.now) return;
    work.now = text;
    this.tellWork();
  }

  onProjectCallbackMakeDirty = (isChoice = false): void => {
    const project = this._currentProject;
    if (!project) return;
    project.work.now = isChoice ? project.toText() : Symbol('changed');
    this.tellWork();
    this.events.fireEvent('projectChanged');
    this.autosavePaused = false;
    clearTimeout(this.saveStateUpdateTimeout);
    this.saveStateUpdateTimeout = setTimeout(() => {
      this.saveStateUpdateTimeout = undefined;
      if (this._currentProject !== project) return;
      void this.keepCopySoon().then(() => this.saveQuietly());
    }, writeAfter);
    // Somebody may have chosen again what was there before.
    if (!this.isDirty) return;
    const isWritten = this.isAutoSave && this.canWriteFile;
    this.updateSaveStatus(isWritten ? SaveStatusMessages.saving : SaveStatusMessages.unsaved);
  };

  updateSaveStatus(status: SaveStatusMessages): void {
    const { saved, unsaved, cannotSave } = SaveStatusMessages;
    const shown = status === unsaved && this.isAutoSave ? (this.canWriteFile ? saved : cannotSave) : status;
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

  // The browser's own copy

  private get note(): ProjectNote {
    return {
      name: this._currentProject?.ownName ?? '',
      work: this.work,
      fileChanged: this._currentProject?.fileChanged,
    };
  }

  /** Everything is in a file that can be found again by its path. */
  private get isPathEnough(): boolean {
    const hasPath =
      typeof this._currentProject?.fileReference?.pathData === 'string' &&
      this.fileSystem?.keepsLocations !== false;
    return hasPath && !this.isDirty;
  }

  /** Keeps the open project in the browser, by its path or by its text. Without a text it reads that at once. */
  protected keepCopy(text = this.readNow()): void {
    if (text === undefined) return;
    this.isCopyKept = this.isPathEnough ? this.setLastProjectFile() : this.keepText(text) && this.isMediaKept;
    if (!this.isCopyKept && this.hasUnsavedWork && !this.canWriteFile) this.events.fireEvent('copyRefused');
  }

  /** For when the page goes on: a large program would hold it. */
  async keepCopySoon(): Promise<void> {
    const { _currentProject: project } = this;
    const text = project && (await this.read(project));
    if (this._currentProject === project) this.keepCopy(text);
  }

  /** Called whenever the project's pictures and sounds, or their names, have changed. */
  async keepMedia(media: MediaSlot[]): Promise<void> {
    this.isMediaKept = await this.lastProject.keepMedia(media);
    if (!this.isMediaKept) this.keepCopy();
  }

  private keepText(text: string): boolean {
    return this.lastProject.keepData(text, this.note);
  }

  setLastProjectFile(): boolean {
    const path = this._currentProject?.fileReference?.pathData;
    return this.lastProject.keepFile(typeof path === 'string' ? path : '', this.note);
  }

  /** A tab that was just opened begins with the open project, as after a reload. Call it before the tab loads the program. */
  async takeAlong(tab: Window): Promise<void> {
    const text = this.readNow();
    if (!this._currentProject || text === undefined) return;
    const content = await gatherContent(this._currentProject, text).catch((error: unknown) => {
      log.warn('the pictures and sounds stay behind', error);
      return text;
    });
    this.lastProject.takeAlong(
      tab,
      typeof content === 'string' ? content : bytesToBase64(content),
      this.note,
    );
  }

  async setLastProjectData(): Promise<void> {
    if (this._currentProject) this.keepText(await this._currentProject.getFileContentString());
  }

  saveProjectToLocalStorage(): void {
    if (!this._currentProject) return;
    storageInterface.writeKey(PROJECT_DATA_KEY, this._currentProject.toText());
    storageInterface.writeKey(PROJECT_NAME_KEY, this.projectName);
  }

  async saveProjectToIndexedDB(): Promise<void> {
    const { fileReference } = this._currentProject ?? {};
    if (fileReference) await fileHandleDB.addRecentProject(fileReference);
  }

  /** Puts the open project first among the recent ones. A list that cannot be kept is no reason to fail. */
  protected async noteRecentProject(): Promise<void> {
    const path = this._currentProject?.fileReference?.pathData;
    try {
      if (typeof path === 'string') recentProjects.updateRecentFiles(path);
      else if (isFileHandle(path)) await this.saveProjectToIndexedDB();
      await refreshRecentList();
    } catch (error) {
      log.warn('the list of recent projects was not kept', error);
    }
  }

  // The name

  setProjectName(name: string): void {
    if (this._currentProject && this._currentProject.ownName !== name) {
      this._currentProject.projectName = name;
      this.keepCopy();
    }
    ON_NAME_CHANGE.updateProjectName(this.projectName);
  }

  /** The project's file takes the name too: by its reference, or as a new file where the host cannot rename. */
  async renameProject(name: string): Promise<boolean> {
    const project = this._currentProject;
    if (!project || name === project.projectName) return true;
    // Renaming the file can take a while, and another project may be opened in that time.
    const isOpen = () => this._currentProject === project;
    let isFileRenamed = false;
    let joined: Promise<void> | undefined;
    if (project.fileReference) {
      const fileSystem = await this.getFileSystem();
      try {
        // A save under way would write to the old name.
        await project.fileSemaphore.runExclusive(async () => {
          const { fileReference } = project;
          project.fileReference = fileReference && (await fileSystem.renameFile(fileReference, name));
        });
      } catch (error) {
        if (error instanceof ErrorFSOperationNotSupported) return isOpen() && this.saveProjectAs(name);
        throw error;
      }
      if (!isOpen()) return true;
      isFileRenamed = !fileSystem.supportsStringRename;
      if (isFileRenamed) project.work.renameFile(name);
      joined = this.joinFile(project);
    }
    this.setProjectName(name);
    if (!isFileRenamed) this.makeDirty();
    await joined;
    if (joined) void this.noteRecentProject();
    return true;
  }

  /** The file system is loaded from the start on. If it is needed and has not arrived, it is fetched again. */
  protected async getFileSystem(): Promise<FileSystemBase> {
    this.fileSystem ??= await this.loadFileSystem();
    if (!this.fileSystem) throw new ErrorFSOperationNotSupported();
    return this.fileSystem;
  }
}

/** USB sticks round dates down to two seconds. */
const roundedBy = 2000;

/** Whether that is the date of another file. An older one lies there when somebody has put in another stick. */
const isOther = (time: number | undefined, known: number | undefined): boolean =>
  time !== undefined && known !== undefined && (time > known || time < known - roundedBy);
