import { i18n } from '../../i18n';
import type { TextKey } from '../../textKeys';
import { chooseFile } from './chooseFile';
import {
  ErrorFSAccessBlocked,
  ErrorFSAccessDenied,
  ErrorFSFileNotFound,
  ErrorFSReadError,
  ErrorFSReadOnly,
  ErrorFSUserCanceledOperation,
  ErrorFSWriteError,
  ErrorFSWrongExtension,
} from './errors';
import { type FileReference, fileNameOf, newReference, splitFileName } from './FileReference';
import { FileSystemBase } from './FileSystemBase';
import {
  type FilePickers,
  isFileHandle,
  type PermissionOptions,
  type WritableFileHandle,
} from './fileHandles';

/** A refusal that comes faster than this was the browser's own: nobody reads and clicks within a quarter second. */
const fastestAnswer = 250;

const nameOf = (error: unknown) =>
  error instanceof DOMException || error instanceof Error ? error.name : '';

/** The browser's failures as the program's own; `otherwise` is what the operation was doing. */
function asErrorFS(error: unknown, otherwise: new (message?: string) => Error): Error {
  const message = String(error);
  if (nameOf(error) === 'NotFoundError') return new ErrorFSFileNotFound(message);
  if (nameOf(error) === 'NotAllowedError') return new ErrorFSAccessDenied(message);
  if (nameOf(error) === 'NoModificationAllowedError') return new ErrorFSReadOnly(message);
  return new otherwise(message);
}

/** A browser that hands out writable file handles: a project is written again in place, also in later runs. */
export class FileSystemAccess extends FileSystemBase {
  readonly savesToFileReference = true;
  readonly supportsStringRename = false;
  private isPicking = false;

  constructor(private readonly pickers: FilePickers = globalThis as unknown as FilePickers) {
    super();
  }

  private handleOf = (reference: FileReference, action: 'read' | 'write'): WritableFileHandle =>
    this.pathOf(reference, isFileHandle, action);

  async readFile(reference: FileReference): Promise<string> {
    return new TextDecoder().decode(await this.readFileAsData(reference));
  }

  override async readFileAsData(reference: FileReference): Promise<ArrayBuffer> {
    if (reference.pathData instanceof File) return reference.pathData.arrayBuffer();
    const handle = this.handleOf(reference, 'read');
    try {
      // A handle from an earlier run asks again before it is read.
      const allowed = await this.requestBrowserFilePermission(handle, { mode: 'read' });
      if (!allowed) throw new ErrorFSAccessDenied();
      return await (await handle.getFile()).arrayBuffer();
    } catch (error) {
      throw error instanceof ErrorFSAccessBlocked || error instanceof ErrorFSAccessDenied
        ? error
        : asErrorFS(error, ErrorFSReadError);
    }
  }

  async writeFile(reference: FileReference, content: string): Promise<void> {
    await this.writeFileData(this.handleOf(reference, 'write'), new TextEncoder().encode(content));
  }

  override async writeFileWithBuffer(reference: FileReference, content: ArrayBuffer): Promise<void> {
    await this.writeFileData(this.handleOf(reference, 'write'), content);
  }

  /** The browser writes into a copy and puts it in the file's place on closing, so that a failure keeps the old file. */
  async writeFileData(handle: FileSystemFileHandle, content: BufferSource): Promise<void> {
    try {
      const stream = await handle.createWritable();
      try {
        await stream.write(content as FileSystemWriteChunkType);
      } catch (error) {
        await stream.abort().catch(() => {});
        throw error;
      }
      await stream.close();
    } catch (error) {
      throw asErrorFS(error, ErrorFSWriteError);
    }
  }

  override async isWritable(reference: FileReference): Promise<boolean> {
    return (await this.handleOf(reference, 'write').queryPermission({ mode: 'readwrite' })) === 'granted';
  }

  override async reviveReference(reference: FileReference): Promise<FileReference> {
    const allowed = await this.isWritable(reference);
    return { ...reference, hasWritePermission: allowed, hasFolderWritePermissions: allowed };
  }

  override async requestWritePermission(reference: FileReference): Promise<boolean> {
    return this.requestBrowserFilePermission(this.handleOf(reference, 'write'), { mode: 'readwrite' });
  }

  async requestBrowserFilePermission(
    handle: WritableFileHandle,
    options: PermissionOptions,
  ): Promise<boolean> {
    const asked = Date.now();
    if ((await handle.requestPermission(options)) === 'granted') return true;
    if (Date.now() - asked < fastestAnswer) throw new ErrorFSAccessBlocked('suspected file editing blocked');
    return false;
  }

  protected async choose(
    fileType: TextKey,
    reference: FileReference | null,
    extensions: string[],
  ): Promise<FileReference> {
    const pick = () =>
      this.pickers.showOpenFilePicker({
        multiple: false,
        types: fileTypes(fileType, extensions),
        ...startBeside(reference),
      });
    const [chosen] = await this.pick<(File | WritableFileHandle)[]>(pick).catch(async (error: unknown) => {
      // Schools may forbid these dialogs. The ordinary one still gives a file, though only to read.
      if (error instanceof ErrorFSAccessBlocked) return [await chooseFile(extensions)];
      throw error;
    });
    if (!chosen) throw new ErrorFSUserCanceledOperation();
    const { name, fileExtension } = this.splitName(chosen.name, extensions);
    const file = newReference(name, fileExtension, chosen);
    return chosen instanceof File ? file : this.reviveReference(file);
  }

  override async selectCustomFileToSave(fileType: TextKey, reference: FileReference): Promise<FileReference> {
    const handle = await this.pick(() =>
      this.pickers.showSaveFilePicker({
        suggestedName: fileNameOf(reference),
        types: fileTypes(fileType, [reference.fileExtension]),
        ...startBeside(reference),
      }),
    );
    const { name, fileExtension } = splitFileName(handle.name);
    if (fileExtension !== reference.fileExtension) throw new ErrorFSWrongExtension();
    return newReference(name, fileExtension, handle, true);
  }

  /** A browser whose owner forbids it to touch files does not even open its dialogs. */
  private async pick<T>(open: () => Promise<T>): Promise<T> {
    // The browser also refuses a second dialog this way. After a double press, the first one is still open.
    if (this.isPicking) throw new ErrorFSUserCanceledOperation();
    this.isPicking = true;
    try {
      return await open();
    } catch (error) {
      throw nameOf(error) === 'AbortError'
        ? new ErrorFSUserCanceledOperation()
        : new ErrorFSAccessBlocked(String(error));
    } finally {
      this.isPicking = false;
    }
  }
}

const startBeside = (reference: FileReference | null) =>
  isFileHandle(reference?.pathData) ? { startIn: reference.pathData } : {};

const fileTypes = (fileType: TextKey, extensions: string[]) =>
  extensions.length === 0
    ? undefined
    : [
        {
          description: i18n.t(fileType),
          accept: { 'application/x-pelmora': extensions.map((extension) => `.${extension}`) },
        },
      ];
