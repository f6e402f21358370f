/** Stand-ins for tests: a host with files, and a block editor without a page. */
import { waitms } from '@pelmora/basics';
import type { BlockEditorServices, ProgramChangeEvent } from '../controls/blockEditor';
import { ErrorFSFileNotFound, ErrorFSUserCanceledOperation } from './FileSystem/errors';
import { type FileReference, fileNameOf, newReference } from './FileSystem/FileReference';
import { FileSystemBase } from './FileSystem/FileSystemBase';

export const hat = (more = '') =>
  `<xml><block type="dibbit_events_when_started" id="hat" x="70" y="110">${more}</block></xml>`;

export const dibbitProject = (changes: object = {}) =>
  JSON.stringify({
    mode: 'Blocks',
    platform: 'Dibbit',
    fileFormat: '4.60.0',
    appVersion: '4.67.0',
    workspace: hat(),
    ...changes,
  });

export const reference = (name: string, isWritable = true): FileReference =>
  newReference(name, 'dibbitblocks', `/projects/${name}.dibbitblocks`, isWritable);

/** Keeps its files in memory. A test may hold writes back, let them fail, and choose what the file dialogs answer. */
export class FakeFileSystem extends FileSystemBase {
  savesToFileReference = true;
  readonly supportsStringRename = false;
  readonly files = new Map<string, string>();
  /** What the user picks in the next dialog; null is a dismissed dialog. */
  picked: FileReference | null = null;
  allowsWriting = true;
  /** Browsers without a lasting leave ask people again before a file of an earlier visit is read or written. */
  asksAgain = false;
  failure: Error | null = null;
  /** Resolves when the host has finished the write. */
  writing: Promise<void> = Promise.resolve();
  writesAtOnce = 0;
  mostWritesAtOnce = 0;

  put(file: FileReference, text: string): void {
    this.files.set(fileNameOf(file), text);
  }
  textOf = (file: FileReference): string | undefined => this.files.get(fileNameOf(file));

  async readFile(file: FileReference): Promise<string> {
    const text = this.textOf(file);
    if (text === undefined) throw new ErrorFSFileNotFound();
    return text;
  }
  async writeFile(file: FileReference, content: string): Promise<void> {
    this.mostWritesAtOnce = Math.max(this.mostWritesAtOnce, ++this.writesAtOnce);
    await this.writing;
    this.writesAtOnce--;
    if (this.failure) throw this.failure;
    this.put(file, content);
  }
  override async checkFileExists(file: FileReference): Promise<boolean> {
    return this.files.has(fileNameOf(file));
  }
  override async reviveReference(file: FileReference): Promise<FileReference> {
    return { ...file, hasWritePermission: file.hasWritePermission && !this.asksAgain };
  }
  override async requestWritePermission(_file: FileReference): Promise<boolean> {
    return this.allowsWriting;
  }
  private async pick(): Promise<FileReference> {
    if (!this.picked) throw new ErrorFSUserCanceledOperation();
    return this.picked;
  }
  protected choose = () => this.pick();
  override selectCustomFileToSave = () => this.pick();
  override async createFileReferenceFromURI(path: string): Promise<FileReference> {
    return reference(path.replace(/^.*\/|\..*$/g, ''));
  }
}

/** The browser's locks. Each is held until its user is done, or its window's end; what a closed window asks is never answered. */
export class FakeLocks {
  private readonly held: { name: string; window: object }[] = [];
  private readonly closed = new Set<object>();
  /** How long a page waits for an answer, in milliseconds. */
  answersAfter = 0;

  for(window: object): LockManager {
    return {
      query: async () => ({ held: this.held.map(({ name }) => ({ name })) }),
      request: async (name: string, _: LockOptions, use: (lock: object | null) => unknown) => {
        if (this.answersAfter > 0) await waitms(this.answersAfter);
        return new Promise((resolve) => {
          if (this.closed.has(window)) return;
          if (this.held.some((each) => each.name === name)) return resolve(use(null));
          const lock = { name, window };
          this.held.push(lock);
          void Promise.resolve(use(lock)).then((result) => {
            this.free(lock);
            resolve(result);
          });
        });
      },
    } as unknown as LockManager;
  }

  private free(lock: { name: string; window: object }): void {
    const index = this.held.indexOf(lock);
    if (index >= 0) this.held.splice(index, 1);
  }

  /** The page is gone at once, its locks only after a while. */
  close(window: object, after = 0): void {
    this.closed.add(window);
    const free = () => {
      for (const lock of this.held.filter((each) => each.window === window)) this.free(lock);
    };
    if (after > 0) setTimeout(free, after);
    else free();
  }
}

export class FakeBlockEditor implements BlockEditorServices {
  program: string | undefined;
  private listeners = new Set<(event: ProgramChangeEvent) => void>();
  private isMounted: Promise<void> = Promise.resolve();
  mount = () => {};
  undone = 0;
  counts: Record<string, number> = {};

  /** From now on a program waits until the test mounts the workspace. */
  unmount(): void {
    this.program = undefined;
    this.isMounted = new Promise((resolve) => {
      this.mount = resolve;
    });
  }
  async loadProgram(xmlText: string): Promise<void> {
    await this.isMounted;
    if (xmlText.includes('unknown_to_editor')) throw new Error('The editor cannot show this.');
    this.program = xmlText;
  }
  getWorkspaceContents = () => this.program;
  getStackContents: BlockEditorServices['getStackContents'] = () => undefined;
  readContents: BlockEditorServices['readContents'] = async () => this.program;
  checkProgram: BlockEditorServices['checkProgram'] = () => true;
  clearUndoStack(): void {}
  undo(): void {
    this.undone++;
  }
  getBlockCount = () => this.counts;
  firstCategory = () => '';
  lacksStart = () => undefined;
  hasAttachedBlocks = () => true;
  updateMyBlockArgumentVariableBlock(): void {}
  updateToolboxAfterMyBlockUpdate(): void {}
  rebuildToolbox(): void {}
  rebuildWorkspaceBlocks(): void {}
  setSoundsEnabled(): void {}
  onProgramChange(listener: (event: ProgramChangeEvent) => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }
  getStackPictures = async () => [];
  getNotes = () => [];

  fire(event: Partial<ProgramChangeEvent>): void {
    for (const listener of this.listeners) listener({ type: 'change', changesProgram: true, ...event });
  }
  /** The user changes the program. */
  edit(program: string): void {
    this.program = program;
    this.fire({});
  }
}
