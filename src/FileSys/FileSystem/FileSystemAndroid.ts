import { bytesToBase64 } from '../../helpers';
import type { TextKey } from '../../textKeys';
import { ErrorFSUserCanceledOperation } from './errors';
import type { FileReference } from './FileReference';
import { FileSystemPhone } from './FileSystemPhone';

/** Android's locations often say nothing of the file: the app knows its name. */
export class FileSystemAndroid extends FileSystemPhone {
  protected override readonly hostName = 'android';

  protected async choose(
    _fileType: TextKey,
    _reference: FileReference | null,
    extensions: string[],
  ): Promise<FileReference> {
    const location = await (await this.host()).selectFileToOpen(extensions.join(','));
    if (location === null) throw new ErrorFSUserCanceledOperation();
    return this.createFileReferenceFromURI(location);
  }

  override async createFileReferenceFromURI(uri: string): Promise<FileReference> {
    return this.referenceTo(uri, await this.nameOfFile(uri));
  }
  protected findFile = (location: string) => this.createFileReferenceFromURI(location);

  /** Some of Android's apps tell the name with the extension of a project. */
  override async nameOfFile(location: string): Promise<string> {
    const name = await (await this.host()).getProjectName(location, '');
    const extension = this.getOpenProjectExtensions().find((each) => name.endsWith(`.${each}`));
    return extension ? name.slice(0, -extension.length - 1) : name;
  }

  override async readFileAsData(reference: FileReference): Promise<ArrayBuffer> {
    return new TextEncoder().encode(await this.readFile(reference)).buffer as ArrayBuffer;
  }

  /** The app writes texts only; the project reader knows base64. */
  override writeFileWithBuffer(reference: FileReference, content: ArrayBuffer): Promise<void> {
    return this.writeFile(reference, bytesToBase64(content));
  }
}
