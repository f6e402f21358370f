import { getLogger } from '../../logger';
import { downloadFile } from '../../share';
import type { TextKey } from '../../textKeys';
import { chooseFile } from './chooseFile';
import {
  ErrorFS,
  ErrorFSFileRefInvalidData,
  ErrorFSOperationNotSupported,
  ErrorFSWrongExtension,
} from './errors';
import { type FileReference, fileNameOf, splitFileName } from './FileReference';
import { FileSystemBase } from './FileSystemBase';

const log = getLogger('FileSystemWeb');

/** A browser that reads the file that a user chose, and saves by offering a download. */
export class FileSystemWeb extends FileSystemBase {
  readonly savesToFileReference = false;
  readonly supportsStringRename = true;

  private chosenFile({ pathData }: FileReference): File {
    if (pathData instanceof File) return pathData;
    log.error('unable to read file. no path data in the file ref');
    throw new ErrorFSFileRefInvalidData();
  }

  async readFile(reference: FileReference): Promise<string> {
    const bytes = await this.readFileAsData(reference);
    return new TextDecoder().decode(bytes);
  }

  async readFileAsData(reference: FileReference): Promise<ArrayBuffer> {
    const file = this.chosenFile(reference);
    try {
      return await file.arrayBuffer();
    } catch (error) {
      throw new ErrorFS(String(error));
    }
  }

  async writeFile(reference: FileReference, content: string): Promise<void> {
    downloadFile(fileNameOf(reference), content, 'application/octet-stream');
  }

  async writeFileWithBuffer(reference: FileReference, content: ArrayBuffer): Promise<void> {
    downloadFile(fileNameOf(reference), content, 'application/octet-stream');
  }

  async renameFile({ name, fileExtension }: FileReference, newName: string): Promise<FileReference> {
    if (!name || !fileExtension) {
      log.error(`unable to write file. no ${name ? 'file extension' : 'name'} in the file ref`);
      throw new ErrorFSFileRefInvalidData();
    }
    return {
      name: newName,
      pathData: null,
      fileExtension,
      hasWritePermission: true,
      hasFolderWritePermissions: true,
    };
  }

  async checkFileExists(): Promise<boolean> {
    throw new ErrorFSOperationNotSupported(
      'File exists check operation is not supported on the current platform',
    );
  }

  async createFileReferenceFromURI(): Promise<FileReference> {
    throw new ErrorFSOperationNotSupported();
  }

  async requestWritePermission({ pathData }: FileReference): Promise<boolean> {
    log.warn('requestWritePermission should not get called for web');
    return Boolean(pathData);
  }

  async selectCustomFileToOpen(
    _fileType: TextKey,
    reference: FileReference | null,
    extensions: string[] = [],
    useGivenReference = false,
  ): Promise<FileReference> {
    if (useGivenReference && reference) return reference;
    const file = await chooseFile(extensions);
    const parts = splitFileName(file.name, extensions);
    if (extensions.length > 0 && !extensions.includes(parts.fileExtension))
      throw new ErrorFSWrongExtension(parts.fileExtension);
    return { ...parts, pathData: file, hasWritePermission: false, hasFolderWritePermissions: false };
  }
}
