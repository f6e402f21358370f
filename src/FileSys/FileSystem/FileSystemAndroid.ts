import { bytesToBase64 } from '../../helpers';
import type { TextKey } from '../../textKeys';
import { ErrorFSOperationNotSupported, ErrorFSUserCanceledOperation } from './errors';
import type { FileReference } from './FileReference';
import { FileSystemPhone } from './FileSystemPhone';

/** Android's locations often say nothing of the file: the app knows its name. */
export class FileSystemAndroid extends FileSystemPhone {
  protected readonly hostName = 'android';

  async selectCustomFileToOpen(
    _fileType: TextKey,
    reference: FileReference | null,
    extensions: string[] = [],
    useGivenReference = false,
  ): Promise<FileReference> {
    if (useGivenReference && reference) return reference;
    const location = await (await this.host()).selectFileToOpen(extensions.join(','));
    if (location === null) throw new ErrorFSUserCanceledOperation();
    return this.createFileReferenceFromURI(location);
  }

  async createFileReferenceFromURI(uri: string): Promise<FileReference> {
    return this.referenceTo(uri, await this.nameOfFile(uri));
  }
  protected findFile = (location: string) => this.createFileReferenceFromURI(location);

  /** Some of Android's apps tell the name with the extension of a project. */
  override async nameOfFile(location: string): Promise<string> {
    const name = await (await this.host()).getProjectName(location, '');
    const extension = this.getOpenProjectExtensions().find((each) => name.endsWith(`.${each}`));
    return extension ? name.slice(0, -extension.length - 1) : name;
  }

  /** The project goes into a new file of that name, where the person wants it. */
  async renameFile(): Promise<FileReference> {
    throw new ErrorFSOperationNotSupported();
  }

  async readFileAsData(reference: FileReference): Promise<ArrayBuffer> {
    return new TextEncoder().encode(await this.readFile(reference)).buffer as ArrayBuffer;
  }

  /** The app writes texts only; the project reader knows base64. */
  writeFileWithBuffer(reference: FileReference, content: ArrayBuffer): Promise<void> {
    return this.writeFile(reference, bytesToBase64(content));
  }
}
