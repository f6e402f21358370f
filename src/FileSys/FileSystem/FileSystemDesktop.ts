/*
 * Reads, writes, looks for and picks project files by handing full paths to one bridge to the
 * desktop shell. A dialog yields a path, the path becomes a file reference, and later calls take
 * the path out of that reference again. The bridge's own errors are turned into the shared file
 * errors on the way out. A shell that gives no answer is the exception when a file is read or
 * looked for: that error passes through unchanged, because silence does not tell whether the file
 * is there.
 */
import { bytesToBase64, ensureArrayBuffer } from '../../helpers';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import { isArchive } from '../ProjectData/projectFile';
import {
  ErrorDesktopFSAccessDenied,
  ErrorDesktopFSNoAnswer,
  ErrorDesktopFSOperationNotSupported,
  ErrorDesktopFSWriteError,
  OrvaneDesktopFileSystemProxy,
} from './DesktopFileSystemBridge';
import {
  ErrorFSAccessDenied,
  ErrorFSFileAlreadyExists,
  ErrorFSFileNotFound,
  ErrorFSReadError,
  ErrorFSUserCanceledOperation,
  ErrorFSWriteError,
} from './errors';
import { type FileReference, fileNameOf } from './FileReference';
import { FileSystemBase } from './FileSystemBase';

const log = getLogger('FileSystemDesktop');

const fileSystemBridge = new OrvaneDesktopFileSystemProxy();

/**
 * Cuts off the last separator and what follows it, for both kinds of slash: "C:\work\Maze.abc"
 * gives "C:\work", and "Maze.abc" alone gives "". No reference, or path data that is not a string,
 * also gives "".
 */
const folderOf = (reference: FileReference | null): string => {
  const path = reference?.pathData;
  return typeof path === 'string' ? path.replace(/[\\/]?[^\\/]*$/, '') : '';
};

/** The desktop shell: files are known by their full path, also in later runs. */
export class FileSystemDesktop extends FileSystemBase {
  readonly savesToFileReference = true;
  readonly supportsStringRename = false;

  /** Zipped projects are no text: the project reader takes their bytes as base64. */
  async readFile(reference: FileReference): Promise<string> {
    const path = this.locationOf(reference, 'read');
    try {
      // The bytes alone decide which form is returned; the file's extension plays no part. The
      // decoder is not a strict one: bytes that are no valid UTF-8 become replacement characters
      // and raise no error.
      const bytes = ensureArrayBuffer(await fileSystemBridge.readFileAsBuffer(path));
      return isArchive(bytes) ? bytesToBase64(bytes) : new TextDecoder().decode(bytes);
    } catch (error) {
      log.warn('the file cannot be read:', error);
      // Whatever else is asked of that drive would take as long again.
      if (error instanceof ErrorDesktopFSNoAnswer) throw error;
      // The bridge is asked a second time only to choose the right error. If this question fails
      // too, the file counts as present, so that the first error decides what the caller is told.
      const isThere = await fileSystemBridge.checkFileExists(path).catch(() => true);
      if (!isThere) throw new ErrorFSFileNotFound();
      throw error instanceof ErrorDesktopFSAccessDenied ? new ErrorFSAccessDenied() : new ErrorFSReadError();
    }
  }

  override async readFileAsData(): Promise<ArrayBuffer> {
    throw new ErrorDesktopFSOperationNotSupported();
  }

  async writeFile(reference: FileReference, content: string | ArrayBuffer): Promise<void> {
    // This stands outside the try block, so that an error about the reference itself reaches the
    // caller as it is and isn't reported as a failed write.
    const path = this.locationOf(reference, 'write');
    try {
      await fileSystemBridge.writeFile(path, content);
    } catch (error) {
      log.warn('the file cannot be written:', error);
      // Unlike in reading, a missing answer gets no case of its own here: all but a refused access
      // ends as a write error.
      throw error instanceof ErrorDesktopFSAccessDenied ? new ErrorFSAccessDenied() : new ErrorFSWriteError();
    }
  }
  /**
   * This is a field with an arrow function, so each instance gets its own and "this" stays bound
   * when the function is passed on. Buffers and texts take the same way through writeFile.
   */
  override writeFileWithBuffer = (reference: FileReference, content: ArrayBuffer): Promise<void> =>
    this.writeFile(reference, content);

  override async checkFileExists(reference: FileReference): Promise<boolean> {
    const path = this.locationOf(reference, 'check');
    try {
      return await fileSystemBridge.checkFileExists(path);
    } catch (error) {
      log.warn('the file cannot be looked for:', error);
      // It may be there again tomorrow, and must not leave the list of recent files.
      if (error instanceof ErrorDesktopFSNoAnswer) throw error;
      // Errors other than a missing answer count as "not there", so callers need to handle only
      // the one error that the bridge may raise here.
      return false;
    }
  }

  protected async choose(
    fileType: TextKey,
    reference: FileReference | null,
    extensions: string[],
  ): Promise<FileReference> {
    const filter = { name: i18n.t(fileType), extensions };
    const path = await fileSystemBridge.selectFileToOpen(folderOf(reference), filter);
    // An empty path and a missing one both mean that nothing was chosen. Callers get an error for
    // it and never a reference without a path.
    if (!path) throw new ErrorFSUserCanceledOperation();
    this.splitName(path, extensions);
    return this.createFileReferenceFromURI(path);
  }

  /** Not every system's dialog adds the extension to a name that was typed. */
  override async selectCustomFileToSave(fileType: TextKey, reference: FileReference): Promise<FileReference> {
    const filter = { name: i18n.t(fileType), extensions: [reference.fileExtension] };
    const chosen = await fileSystemBridge.selectFileToSave(
      folderOf(reference),
      fileNameOf(reference),
      filter,
    );
    if (!chosen) throw new ErrorFSUserCanceledOperation();
    // An empty extension stays empty and gets no dot. Every path ends with an empty string, so the
    // next line then takes the chosen path as it is. With the extension "abc", "/work/Maze"
    // becomes "/work/Maze.abc", while "/work/Maze.abc" is left alone.
    const ending = reference.fileExtension && `.${reference.fileExtension}`;
    if (chosen.endsWith(ending)) return this.createFileReferenceFromURI(chosen);
    // The dialog only knew the name without the extension, so it has not asked about replacing this file.
    const file = await this.createFileReferenceFromURI(chosen + ending);
    // The look comes before the reference is handed out, since the caller may write to it at once.
    // If the shell doesn't answer, checkFileExists throws and no reference is returned either.
    if (await this.checkFileExists(file)) throw new ErrorFSFileAlreadyExists();
    return file;
  }

  override async createFileReferenceFromURI(path: string): Promise<FileReference> {
    // The shell is asked before the reference is built, so an error here means that there is no
    // reference at all. Only the folder's permission comes from this answer; the one for the file
    // is set to true without a question.
    const hasFolderWritePermissions = await this.verifyFolderPermission(path);
    return {
      ...this.splitLocation(path),
      pathData: path,
      hasWritePermission: true,
      hasFolderWritePermissions,
    };
  }

  /**
   * A plain "no" from the shell is returned as false and is no error. Only a failed question
   * throws: refusals and write errors in their shared form, anything else, such as a missing
   * answer, unchanged.
   */
  async verifyFolderPermission(path: string): Promise<boolean> {
    try {
      return await fileSystemBridge.fileHasWriteAccess(path);
    } catch (error) {
      if (error instanceof ErrorDesktopFSAccessDenied) throw new ErrorFSAccessDenied();
      if (error instanceof ErrorDesktopFSWriteError) throw new ErrorFSWriteError();
      throw error;
    }
  }

  override markPelmoraReady(): Promise<void> {
    return fileSystemBridge.markPelmoraReady();
  }
}
