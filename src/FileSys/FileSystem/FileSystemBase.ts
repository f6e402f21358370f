import { type AppMode, appState } from '../../AppInfo';
import { getNameFromURI } from '../../helpers';
import { currentLine, robotsOf } from '../../lines';
import type { ProjectKind, TextLanguage } from '../../lines/types';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import { type FileReference, isWritable, splitFileName } from './FileReference';

const log = getLogger('FileSystemBase');

const everyKind: ProjectKind[] = ['blocks', 'cpp', 'python'];

/** What a shared or exported copy of a project ends in. */
export const shareExtensions: Record<ProjectKind, string> = { blocks: '.pdf', cpp: '.cpp', python: '.py' };

type Callback = (...args: unknown[]) => void;

/** What every host's file system offers. Each operation that a host cannot do fails as not supported. */
export abstract class FileSystemBase {
  /** A save goes back into the file that the project was opened from. */
  abstract readonly savesToFileReference: boolean;
  /** A new name changes the reference alone; no file is moved. */
  abstract readonly supportsStringRename: boolean;
  /** A path or URI still leads to its file in a later run. */
  readonly keepsLocations: boolean = true;
  private readonly callbacks = new Map<string, Callback[]>();

  abstract readFile(reference: FileReference): Promise<string>;
  abstract readFileAsData(reference: FileReference): Promise<ArrayBuffer>;
  abstract writeFile(reference: FileReference, content: string): Promise<void>;
  abstract writeFileWithBuffer(reference: FileReference, content: ArrayBuffer): Promise<void>;
  abstract renameFile(reference: FileReference, newName: string): Promise<FileReference>;
  abstract checkFileExists(reference: FileReference): Promise<boolean>;
  abstract requestWritePermission(reference: FileReference): Promise<boolean>;
  abstract selectCustomFileToOpen(
    fileType: TextKey,
    reference: FileReference | null,
    extensions?: string[],
    useGivenReference?: boolean,
  ): Promise<FileReference>;
  abstract createFileReferenceFromURI(path: string): Promise<FileReference>;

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

  on(name: string, callback: Callback): void {
    const list = this.callbacks.get(name) ?? [];
    if (!list.includes(callback)) this.callbacks.set(name, [...list, callback]);
  }

  off(name: string, callback: Callback): void {
    this.callbacks.set(
      name,
      (this.callbacks.get(name) ?? []).filter((each) => each !== callback),
    );
  }

  fireEvent(name: string, ...args: unknown[]): void {
    for (const callback of this.callbacks.get(name) ?? []) {
      try {
        callback(...args);
      } catch (error) {
        log.error('A listener of the file system failed:', name, error);
      }
    }
  }
}
