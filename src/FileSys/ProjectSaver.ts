import { failAfter } from '@pelmora/basics';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { SaveStatusMessages, type TOPMENU_FUNCS } from '../controls/topMenu';
import type { EventTable } from '../eventTable';
import { bytesToBase64 } from '../helpers';
import { getLogger } from '../logger';
import { downloadFile } from '../share';
import {
  ErrorFSAccessBlocked,
  ErrorFSAccessDenied,
  ErrorFSChangedElsewhere,
  ErrorFSFileRefInvalidData,
  ErrorFSOperationNotSupported,
  ErrorFSOwnerUnknown,
  ErrorFSReadError,
  ErrorFSUserCanceledOperation,
  ErrorFSWriteError,
} from './FileSystem/errors';
import { type FileReference, fileNameOf, newReference, type PathData } from './FileSystem/FileReference';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
import { isFileHandle, isSameFile } from './FileSystem/fileHandles';
import { gatherContent, markOf, readContent, writeContent } from './fileContent';
import type { LastProject } from './LastProject';
import type { Project } from './ProjectData/readProject';
import { longestWait } from './slowDisk';

const log = getLogger('ProjectSaver');

/** A file is written this long after the last change. */
const writeAfter = 1000;
/** The browser's copy is never further behind, however long somebody works without a pause. */
const copyAfter = 1500;

export interface SaveChoice {
  /** Writes although somebody else has changed the file since. */
  replace?: boolean;
  /** Somebody who sits here now has said that the file is theirs. */
  isOurs?: boolean;
}

interface SaveOptions extends SaveChoice {
  /** A newly chosen file; else the project's own. */
  file?: FileReference;
  /** The file goes to the browser's downloads and is out of reach from then on. */
  asDownload?: boolean;
  /** Somebody has pressed Save. */
  isPressed?: boolean;
}

export interface ManagerEvents {
  projectLoaded: [];
  /** The open project was changed, changed back or replaced. */
  projectChanged: [];
  /** The browser has no room for the only copy of unsaved work. */
  copyRefused: [];
}

/** Who has the open project. */
interface ProjectOwner {
  readonly currentProject: Project | undefined;
  readonly fileSystem: FileSystemBase | undefined;
  getFileSystem(): Promise<FileSystemBase>;
  noteRecentProject(): Promise<void>;
  updateSaveStatus(status: SaveStatusMessages): void;
}

/**
 * Brings the open project into its file and into the browser's own copy, and tells the top bar. What is to be done follows from
 * the project's `work`.
 */
export class ProjectSaver {
  /** Runs from a change until it is written. */
  writeTimer: ReturnType<typeof setTimeout> | undefined;
  private copyTimer: ReturnType<typeof setTimeout> | undefined;
  /** What is being written. A drive that was away can take it long after everybody has given it up. */
  private readonly underWay = new Set<PathData>();

  constructor(
    private readonly owner: ProjectOwner,
    private readonly lastProject: LastProject,
    private readonly topMenu: Pick<typeof TOPMENU_FUNCS, 'updateWork'>,
    private readonly events: EventTable<ManagerEvents>,
  ) {}

  private get project(): Project | undefined {
    return this.owner.currentProject;
  }

  /** The host saves into files, and the open project's file may be written without asking. */
  private get writesFile(): boolean {
    return Boolean(this.owner.fileSystem?.savesToFileReference && this.project?.work.mayWrite);
  }

  /** The project's file is being written, or soon will be. */
  get isSaving(): boolean {
    const { work, fileSemaphore } = this.project ?? {};
    // What was refused is tried again and again.
    if (!work || work.isRefused || !this.owner.fileSystem?.savesToFileReference) return false;
    return (work.mayWrite && work.isChanged && !work.isDropped) || Boolean(fileSemaphore?.isLocked());
  }

  // Into the file

  /**
   * The user's Save. Asks for write access where it is missing, and for a file where the project has none. Answers false
   * when the user cancels.
   */
  async saveProject({ replace, isOurs }: SaveChoice = {}): Promise<boolean> {
    const { project } = this;
    // Who presses Save again while the chosen file is being written is not asked for another.
    await project?.fileSemaphore.waitForUnlock();
    if (!project?.fileReference) return project ? this.saveProjectAs() : false;
    const fileSystem = await this.owner.getFileSystem();
    if (fileSystem.savesToFileReference) await this.askForLeave(project, fileSystem, isOurs);
    await this.save(project, { replace, isPressed: true });
    return true;
  }

  /** The browser's own question, where it has one, names the file and not its owner: children say yes to it. */
  private async askForLeave(project: Project, fileSystem: FileSystemBase, isOurs = false): Promise<void> {
    const { fileReference, work } = project;
    if (!fileReference) return;
    if (!work.isOurs && !isOurs) throw new ErrorFSOwnerUnknown();
    // While the browser asks, the lid may be closed, and the next child sit down.
    const used = this.lastProject.visit.use(fileReference);
    const isWritable = await fileSystem.isWritable(fileReference);
    if (!isWritable && !(await fileSystem.requestWritePermission(fileReference)))
      throw new ErrorFSAccessDenied();
    // Or somebody has chosen another file, which stays.
    if (project.fileReference?.pathData === fileReference.pathData)
      project.fileReference = { ...used, hasWritePermission: true, hasFolderWritePermissions: true };
  }

  /**
   * Lets the user choose the file, which gives the project its name. Answers false when the user cancels. The file before gets
   * the latest changes, but only after the choice: browsers open their dialog within seconds after a click, or not at all.
   */
  async saveProjectAs(name?: string): Promise<boolean> {
    const { project } = this;
    if (!project) return false;
    const fileSystem = await this.owner.getFileSystem();
    const path = project.fileReference?.pathData ?? null;
    const file = newReference(name ?? project.projectName, project.getFileExtension(), path);
    try {
      const chosen = await fileSystem.selectFileToSave(file);
      if (!project.work.isRefused) await this.saveQuietly();
      await this.save(project, { file: chosen });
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
    const { project } = this;
    const wasSaving = project?.fileSemaphore.isLocked();
    // The save that is under way may be all that is needed, and gives a new project its file.
    await project?.fileSemaphore.waitForUnlock();
    if (!project || this.project !== project) return false;
    const { isChanged, isDropped, isRefused } = project.work;
    if (!isChanged) return true;
    // What has failed just now, perhaps after a long time, would fail again.
    if (!this.writesFile || isDropped || (wasSaving && isRefused)) return false;
    try {
      await this.save(project, {});
      return this.project === project && !project.work.isChanged;
    } catch (error) {
      log.warn('the project could not be saved', error);
      if (this.project === project && !this.lastProject.isKept) this.events.fireEvent('copyRefused');
      return false;
    }
  }

  /** Another project comes. People may have worked on while it was on its way; the File menu offers what is in no file. */
  async spareLateWork(): Promise<void> {
    await this.keepCopySoon();
    const { where, isDropped } = this.project?.work ?? {};
    if (where !== 'unsaved') return;
    if (this.lastProject.isOthers) await this.lastProject.setAside();
    else if (!isDropped && !(await this.saveQuietly())) await this.lastProject.moveOn();
  }

  private async save(project: Project, options: SaveOptions): Promise<void> {
    const isOpen = () => this.project === project;
    let text: string;
    try {
      text = await project.fileSemaphore.runExclusive(() => {
        // Whoever has just chosen a file on a slow disk would choose it again.
        if (options.file && !options.asDownload) this.tell();
        const written = this.write(project, options);
        const giveUp = () => {
          // The drive may come back, and the project with it.
          written.then(() => this.tell()).catch((error: unknown) => log.info('given up', error));
          return new ErrorFSWriteError('the disk does not answer');
        };
        return failAfter(longestWait, written, giveUp).catch((error: unknown) => {
          // A copy that failed says nothing about the project's own file. Who waits for this save finds it refused.
          if (!options.file) project.work.refuse();
          throw error;
        });
      });
    } catch (error) {
      const { fileReference } = project;
      if (!options.file && error instanceof ErrorFSAccessDenied && isFileHandle(fileReference?.pathData))
        project.fileReference = { ...fileReference, hasWritePermission: false };
      if (isOpen()) this.tell();
      throw error;
    }
    if (!isOpen()) return;
    // What has changed meanwhile is kept in its own time.
    if (project.work.now === text) this.keepCopy(text);
    ON_NAME_CHANGE.updateProjectName(project.projectName);
    this.tell();
    void this.owner.noteRecentProject();
    // What has been made since goes into a new file by itself.
    if (options.file && project.work.isChanged) this.onChange();
  }

  /**
   * A chosen file becomes the project's own only after it was written. Answers the text that is in the file. A disk that was away
   * may end this after everybody has given it up.
   */
  private async write(project: Project, options: SaveOptions): Promise<string> {
    const { file, asDownload, replace } = options;
    const fileSystem = await this.owner.getFileSystem();
    const { work } = project;
    const target = file ?? project.fileReference;
    if (!target) throw new ErrorFSFileRefInvalidData();
    // While a slow disk takes it, the next child may sit down.
    const used = this.lastProject.visit.use(target);
    const before = project.fileReference?.pathData;
    const checkPlace = () => {
      if (project.fileReference?.pathData !== before)
        throw new ErrorFSWriteError('the project is elsewhere now');
    };
    if (!file && fileSystem.savesToFileReference) {
      // Browsers take a permission back after a while. The user's next Save asks for it again.
      if (!(await fileSystem.isWritable(target))) throw new ErrorFSAccessDenied();
      if (!replace) await this.spareOthers(project, await this.look(fileSystem, target, options));
      checkPlace();
      // The lid was closed meanwhile, and the next child has opened it.
      if (!this.lastProject.visit.owns(target)) throw new ErrorFSOwnerUnknown();
    }
    const endSave = work.beginSave(target.pathData === project.fileReference?.pathData);
    const name = file?.name ?? project.ownName;
    const text = await this.read(project);
    const content = await gatherContent(project, text);
    if (asDownload) downloadFile(fileNameOf(target), content, 'application/octet-stream');
    else await this.writeAlone(fileSystem, target, content);
    checkPlace();
    project.fileReference = asDownload ? null : used;
    work.fileMark = markOf(content);
    if (this.project === project) await this.lastProject.rememberFile(project.fileReference);
    if (file) project.projectName = name;
    endSave(text, name);
    return text;
  }

  /** One write to a file at a time: an earlier one that ends later would put the older program back. */
  private async writeAlone(
    fileSystem: FileSystemBase,
    file: FileReference,
    content: string | ArrayBuffer,
  ): Promise<void> {
    const { pathData } = file;
    for (const path of this.underWay)
      if (await isSameFile(path, pathData)) throw new ErrorFSWriteError('an earlier write has not ended');
    this.underWay.add(pathData);
    await writeContent(fileSystem, file, content).finally(() => this.underWay.delete(pathData));
  }

  /** A hand-in folder takes files, and shows nobody what is in them. Whoever presses Save there wants it written. */
  private async look(
    fileSystem: FileSystemBase,
    file: FileReference,
    { isPressed }: SaveOptions,
  ): Promise<string | ArrayBuffer> {
    try {
      return await readContent(fileSystem, file);
    } catch (error) {
      const isHidden = error instanceof ErrorFSAccessDenied || error instanceof ErrorFSReadError;
      if (isPressed && isHidden) return '';
      throw error;
    }
  }

  /** Another stick may be in the place of the one before, and the file may have been changed on another computer. */
  private async spareOthers(project: Project, content: string | ArrayBuffer): Promise<void> {
    const mark = markOf(content);
    if (mark === '' || mark === project.work.fileMark) return;
    // A page that went away while it wrote could not note what.
    const ours = await gatherContent(project, await this.read(project));
    if (mark !== markOf(ours)) throw new ErrorFSChangedElsewhere();
  }

  /** The project's file takes the name too: by its reference, or as a new file where the host cannot rename. */
  async renameProject(name: string): Promise<boolean> {
    const { project } = this;
    if (!project || name === project.projectName) return true;
    // Renaming the file can take a while, and another project may be opened in that time.
    const isOpen = () => this.project === project;
    let isFileRenamed = false;
    let joined: Promise<void> | undefined;
    if (project.fileReference) {
      const fileSystem = await this.owner.getFileSystem();
      try {
        // A save under way would write to the old name.
        await project.fileSemaphore.runExclusive(async () => {
          const { fileReference } = project;
          if (!fileReference) return;
          const renamed = await fileSystem.renameFile(fileReference, name);
          project.fileReference = { ...renamed, use: fileReference.use };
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
    if (!isFileRenamed) this.onChange();
    await joined;
    if (joined) void this.owner.noteRecentProject();
    return true;
  }

  setProjectName(name: string): void {
    const { project } = this;
    if (project && project.ownName !== name) {
      project.projectName = name;
      this.keepCopy();
    }
    if (project) ON_NAME_CHANGE.updateProjectName(project.projectName);
  }

  // What the top bar says

  /** "Saved" is told last: whoever then closes the tab finds the project joined to its file. */
  async joinFile(project: Project): Promise<void> {
    await this.lastProject.rememberFile(project.fileReference ?? null);
    if (this.project === project) this.tell();
  }

  tell(): void {
    const { work, fileSemaphore } = this.project ?? {};
    if (!work || (work.where === 'inFile' && !this.lastProject.isFileKnown)) return;
    const { saved, saving, cannotSave } = SaveStatusMessages;
    this.topMenu.updateWork(work.where);
    if (fileSemaphore?.isLocked()) this.owner.updateSaveStatus(saving);
    else if (!this.writesFile || work.isRefused) this.owner.updateSaveStatus(cannotSave);
    else this.owner.updateSaveStatus(work.isChanged ? saving : saved);
  }

  /** Does not hold the page while it reads a large program. What changes meanwhile is told, and read again. */
  private async read(project: Project): Promise<string> {
    const { now } = project.work;
    const text = await project.getFileContentString();
    if (this.project === project && project.work.now === now) this.learn(project, text);
    return text;
  }

  private readNow(): string | undefined {
    const { project } = this;
    const text = project?.toText();
    if (project && text !== undefined) this.learn(project, text);
    return text;
  }

  private learn({ isShown, work }: Project, text: string): void {
    // The editors may still be changing what a file held.
    if (!isShown || text === work.now) return;
    work.now = text;
    this.tell();
  }

  /** The user has discarded the unsaved changes. They are only written by a Save, or together with the next change. */
  dropChanges(isDropped = true): void {
    this.readNow();
    this.project?.work.drop(isDropped);
  }

  onChange(isChoice = false): void {
    const { project } = this;
    if (!project) return;
    project.work.now = isChoice ? project.toText() : Symbol('changed');
    this.tell();
    this.events.fireEvent('projectChanged');
    clearTimeout(this.writeTimer);
    this.writeTimer = setTimeout(() => {
      this.writeTimer = undefined;
      if (this.project === project) void this.keepCopySoon().then(() => this.saveQuietly());
    }, writeAfter);
    this.copyTimer ??= setTimeout(() => void this.keepCopySoon(), copyAfter);
  }

  // Into the browser's own copy

  /** Keeps the open project in the browser, by its path or by its text. Without a text it reads that at once. */
  keepCopy(text = this.readNow()): void {
    const { project, lastProject } = this;
    if (!project || text === undefined) return;
    const path = project.fileReference?.pathData;
    // Everything is in a file that can be found again by its path.
    const isPathEnough =
      typeof path === 'string' && this.owner.fileSystem?.keepsLocations !== false && !project.work.isChanged;
    if (isPathEnough) lastProject.keep({ path }, project.work.note);
    else lastProject.keep({ text }, project.work.note);
    if (!lastProject.isKept && project.work.where === 'unsaved' && !this.writesFile)
      this.events.fireEvent('copyRefused');
  }

  /** By its path alone, unless this would forget something that is in no file. */
  setLastProjectFile(): void {
    const text = this.readNow();
    const { fileReference, work } = this.project ?? {};
    const path = fileReference?.pathData;
    if (work?.isChanged) this.keepCopy(text);
    else if (work) this.lastProject.keep({ path: typeof path === 'string' ? path : '' }, work.note);
  }

  /** Keeps the project's text, also where its path would be enough. */
  async keepText(): Promise<void> {
    const { project } = this;
    const text = project && (await this.read(project));
    if (project && text !== undefined && this.project === project)
      this.lastProject.keep({ text }, project.work.note);
  }

  /** For when the page goes on: a large program would hold it. */
  async keepCopySoon(): Promise<void> {
    clearTimeout(this.copyTimer);
    this.copyTimer = undefined;
    const { project } = this;
    const text = project && (await this.read(project));
    if (this.project === project) this.keepCopy(text);
  }

  /** A tab that was just opened begins with the open project, as after a reload. Call it before the tab loads the program. */
  async takeAlong(tab: Window): Promise<void> {
    const text = this.readNow();
    const { project } = this;
    if (!project || text === undefined) return;
    const content = await gatherContent(project, text).catch((error: unknown) => {
      log.warn('the pictures and sounds stay behind', error);
      return text;
    });
    const kept = typeof content === 'string' ? content : bytesToBase64(content);
    this.lastProject.takeAlong(tab, kept, project.work.note);
  }
}
