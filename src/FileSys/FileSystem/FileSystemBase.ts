import { type AppMode, appState } from '../../AppInfo';
import { EventBus } from '../../GlobalEventSystem';
import { getNameFromURI } from '../../helpers';
import { currentLine, robotsOf } from '../../lines';
import type { ProjectKind, TextLanguage } from '../../lines/types';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import { ErrorFSFileRefInvalidData, ErrorFSOperationNotSupported, ErrorFSWrongExtension } from './errors';
import { type FileReference, isWritable, type PathData, splitFileName } from './FileReference';

const log = getLogger('FileSystemBase');

type Action = 'read' | 'write' | 'check';

const everyKind: ProjectKind[] = ['blocks', 'cpp', 'python'];

/** What a shared or exported copy of a project ends in. */
export const shareExtensions: Record<ProjectKind, string> = { blocks: '.pdf', cpp: '.cpp', python: '.py' };

/** What every host's file system offers. Each operation that a host cannot do fails as not supported. */
export abstract class FileSystemBase {
  /** A save goes back into the file that the project was opened from. */
  abstract readonly savesToFileReference: boolean;
  /** A new name changes the reference alone; no file is moved. */
  abstract readonly supportsStringRename: boolean;
  /** A path or URI still leads to its file in a later run. */
  readonly keepsLocations: boolean = true;
  /** Named by hosts that own their files, or write none. */
  protected readonly hostName: string = '';
  private readonly events = new EventBus<Record<string, unknown[]>>(log);
  readonly on = this.events.on.bind(this.events);
  readonly off = this.events.off.bind(this.events);
  readonly fireEvent = this.events.fireEvent.bind(this.events);

  abstract readFile(reference: FileReference): Promise<string>;
  abstract writeFile(reference: FileReference, content: string): Promise<void>;
  /** Lets the user choose a file. */
  protected abstract choose(
    fileType: TextKey,
    reference: FileReference | null,
    extensions: string[],
  ): Promise<FileReference>;

  /** Only browsers with writable file handles ask people. */
  async requestWritePermission({ pathData }: FileReference): Promise<boolean> {
    if (this.hostName) log.warn(`requestWritePermission should not get called for ${this.hostName}`);
    return Boolean(pathData);
  }
  async readFileAsData(_reference: FileReference): Promise<ArrayBuffer> {
    throw new ErrorFSOperationNotSupported();
  }
  async writeFileWithBuffer(_reference: FileReference, _content: ArrayBuffer): Promise<void> {
    throw new ErrorFSOperationNotSupported();
  }
  async renameFile(_reference: FileReference, _newName: string): Promise<FileReference> {
    throw new ErrorFSOperationNotSupported();
  }
  async createFileReferenceFromURI(_path: string): Promise<FileReference> {
    throw new ErrorFSOperationNotSupported();
  }
  async checkFileExists(_reference: FileReference): Promise<boolean> {
    throw new ErrorFSOperationNotSupported(
      'File exists check operation is not supported on the current platform',
    );
  }

  async selectCustomFileToOpen(
    fileType: TextKey,
    reference: FileReference | null,
    extensions: string[] = [],
    useGivenReference = false,
  ): Promise<FileReference> {
    return useGivenReference && reference ? reference : this.choose(fileType, reference, extensions);
  }

  /** Not every dialog keeps people from choosing another kind of file. */
  protected splitName(name: string, extensions: string[]): Pick<FileReference, 'name' | 'fileExtension'> {
    const parts = splitFileName(name, extensions);
    if (extensions.length > 0 && !extensions.includes(parts.fileExtension))
      throw new ErrorFSWrongExtension(parts.fileExtension);
    return parts;
  }

  /** The project dialogs are the general ones with the line's own extensions. */
  selectFileToOpen(
    reference: FileReference | null,
    extensions = this.getOpenProjectExtensions(),
    useGivenReference = false,
  ): Promise<FileReference> {
    return this.selectCustomFileToOpen('Project', reference, extensions, useGivenReference);
  }

  selectFileToSave(reference: FileReference): Promise<FileReference> {
    return this.selectCustomFileToSave('Project', reference);
  }

  /** A host without a save dialog of its own saves to the reference that it was given. */
  async selectCustomFileToSave(fileType: TextKey, reference: FileReference): Promise<FileReference> {
    log.debug('selectCustomFileToSave', fileType, reference.name);
    return reference;
  }

  /** Whether the file may be written now, without asking anybody. */
  async isWritable(reference: FileReference): Promise<boolean> {
    return isWritable(reference);
  }

  /** What leads this host to the file. */
  protected pathOf<Path extends PathData>(
    { pathData }: FileReference,
    isKnown: (path: PathData) => path is Path,
    action: Action,
  ): Path {
    if (pathData && isKnown(pathData)) return pathData;
    log.error(`unable to ${action} file. no path data in the file ref`);
    throw new ErrorFSFileRefInvalidData();
  }

  /** The path or URI, on hosts that know files by it. */
  protected locationOf = (reference: FileReference, action: Action): string =>
    this.pathOf(reference, (path): path is string => typeof path === 'string', action);

  /** What people call the file at a path or URI: its name without folder and extension. */
  async nameOfFile(location: string): Promise<string> {
    return this.splitLocation(location).name;
  }

  /** The same name, and the extension. */
  protected splitLocation(location: string): Pick<FileReference, 'name' | 'fileExtension'> {
    return splitFileName(getNameFromURI(location), this.getOpenProjectExtensions());
  }

  /** Makes a reference from an earlier run usable, without asking the user anything. */
  async reviveReference(reference: FileReference): Promise<FileReference> {
    return reference;
  }

  async markPelmoraReady(): Promise<void> {}

  /** The simulator edition names files of every kind, though it makes none in C++. */
  getOpenProjectExtensions(): string[] {
    return robotsOf(currentLine).flatMap(({ id, kinds }) =>
      (currentLine.virtualOnly ? everyKind : kinds).map((kind) => `${id}${kind}`),
    );
  }

  getShareExtension(mode?: AppMode | '', lang?: TextLanguage | '' | null): string {
    const state = appState.getAppState();
    const kind = (mode || state.mode) === 'Blocks' ? 'blocks' : lang || state.lang;
    if (!kind) log.error('No supported platform for extension');
    return kind ? shareExtensions[kind] : '';
  }
}
