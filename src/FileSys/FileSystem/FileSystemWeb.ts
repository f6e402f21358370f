/*
 * Works with files in a browser that gives a page no lasting access to them. The chosen File
 * object is kept in the reference as its path data, and reading takes the bytes from there.
 * Writing starts a download under the reference's name and never touches the chosen file, so
 * renaming only has to make a new reference.
 */
import { getLogger } from '../../logger';
import { downloadFile } from '../../share';
import type { TextKey } from '../../textKeys';
import { chooseFile } from './chooseFile';
import { ErrorFS, ErrorFSFileRefInvalidData } from './errors';
import { type FileReference, fileNameOf, newReference } from './FileReference';
import { FileSystemBase } from './FileSystemBase';

const log = getLogger('FileSystemWeb');

/** A browser that reads the file that a user chose, and saves by offering a download. */
export class FileSystemWeb extends FileSystemBase {
  readonly savesToFileReference = false;
  readonly supportsStringRename = true;
  protected override readonly hostName = 'web';

  async readFile(reference: FileReference): Promise<string> {
    return new TextDecoder().decode(await this.readFileAsData(reference));
  }

  override async readFileAsData(reference: FileReference): Promise<ArrayBuffer> {
    // Only a File counts as path data here. A reference that renameFile has made holds null
    // instead, so it can name a download but has nothing to read.
    const file = this.pathOf(reference, (path): path is File => path instanceof File, 'read');
    try {
      return await file.arrayBuffer();
    } catch (error) {
      throw new ErrorFS(String(error));
    }
  }

  async writeFile(reference: FileReference, content: string | ArrayBuffer): Promise<void> {
    // The promise resolves once the download is handed over. It doesn't tell whether the user has
    // stored the file.
    downloadFile(fileNameOf(reference), content, 'application/octet-stream');
  }
  override writeFileWithBuffer = (reference: FileReference, content: ArrayBuffer): Promise<void> =>
    this.writeFile(reference, content);

  override async renameFile({ name, fileExtension }: FileReference, newName: string): Promise<FileReference> {
    // Both parts are needed to name the next download. If both are missing, the log mentions the
    // name only.
    if (!name || !fileExtension) {
      log.error(`unable to write file. no ${name ? 'file extension' : 'name'} in the file ref`);
      throw new ErrorFSFileRefInvalidData();
    }
    return newReference(newName, fileExtension, null, true);
  }

  protected async choose(
    _fileType: TextKey,
    _reference: FileReference | null,
    extensions: string[],
  ): Promise<FileReference> {
    // Nothing is awaited before this call, because the browser opens its dialog only as part of a
    // click. A dismissed dialog rejects here and passes through to the caller.
    const file = await chooseFile(extensions);
    const { name, fileExtension } = this.splitName(file.name, extensions);
    return newReference(name, fileExtension, file);
  }
}
