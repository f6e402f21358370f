import type { MediaSlot } from '../controls/projectMedia';
import { MissingFileError } from '../lateFiles';
import { getLogger } from '../logger';
import { chooseSource, type Known } from './comingBack';
import { ErrorFSFileNotFound } from './FileSystem/errors';
import { type FileReference, type FileUse, isWritable } from './FileSystem/FileReference';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
import { isFileHandle } from './FileSystem/fileHandles';
import { markOf, readContent } from './fileContent';
import type { DirtyCallback } from './ProjectData/ProjectData';
import { type Project, readProject } from './ProjectData/readProject';
import type { ProjectNote, StoredProject } from './ProjectPlace';
import { tellWhenSlow } from './slowDisk';
import type { Visit } from './Visit';

const log = getLogger('ProjectReader');

/** Of a file that nobody has noted the use of, as in older programs. */
export const unknownUse: FileUse = { visit: '', time: 0 };

/** A project that nobody sees yet. */
export interface Found {
  project: Project;
  media: MediaSlot[];
  /** Where the browser kept it. The window that shows it goes on there. */
  place?: string;
  /** This window showed it last, and goes on where it lies. */
  isLast?: boolean;
}

/** What is known of a project beside its text. */
export interface About extends Partial<ProjectNote> {
  /** The pictures and sounds of a project whose text comes without them. */
  media?: MediaSlot[] | undefined;
}

/** Who reaches the host's files. */
interface FileOwner {
  readonly fileSystem: FileSystemBase | undefined;
  getFileSystem(): Promise<FileSystemBase>;
}

/** Reads projects, wherever they are. It changes nothing, so that whatever comes too late can be left alone. */
export class ProjectReader {
  constructor(
    private readonly owner: FileOwner,
    private readonly visit: Visit,
    private readonly onChange: DirtyCallback,
  ) {}

  /** Reads a project's text, or the bytes of its file. */
  async read(
    content: string | ArrayBuffer,
    file: FileReference | null = null,
    { name = file?.name, work = file ? 'inFile' : 'none', fileMark, media: given = [] }: About = {},
  ): Promise<Found> {
    const { project, media } = await readProject(content, this.onChange);
    project.fileReference = file;
    if (name) project.projectName = name;
    project.work.begin({ work, fileMark }, this.visit);
    return { project, media: [...media, ...given] };
  }

  async readFile(file: FileReference): Promise<Found> {
    const fileSystem = await this.owner.getFileSystem();
    const content = await tellWhenSlow(readContent(fileSystem, file));
    // Where a school forbids the dialogs of writable files, a chosen one can be read and no more, and the project has none.
    const isOnlyRead = fileSystem.savesToFileReference && file.pathData instanceof File;
    const used = file.use ? file : this.visit.use(file);
    return this.read(content, isOnlyRead ? null : used, {
      name: file.name,
      work: 'inFile',
      fileMark: markOf(content),
    });
  }

  /** Reads what the browser has kept, or its file. Answers null when neither is there. */
  async readKept(stored: StoredProject): Promise<Found | null> {
    const { text, media, name, work, fileMark } = stored;
    const file = await this.revive(stored);
    const isOurs = this.visit.owns(file);
    const known: Known = { hasCopy: text !== '', work, file: this.canRead(file), isOurs };
    let source = chooseSource(known);
    if (file && source?.from === 'file') {
      try {
        return await this.readFile(file);
      } catch (error) {
        // Whoever sat here before has taken it along.
        const isTheirs = !isOurs && error instanceof ErrorFSFileNotFound;
        if (!text && !isTheirs) throw error;
        log.info('the file of the last project cannot be read', error);
        source = chooseSource({ ...known, file: 'no' });
      }
    }
    if (source?.from !== 'copy') return null;
    // A copy that has lost pictures or sounds must never be saved over the file that still has them.
    if (!media?.isWhole)
      return this.read(text, null, { name, work: 'unsaved', fileMark, media: media?.media });
    return this.read(text, file, { name, work: source.work, fileMark, media: media.media });
  }

  /** The file of a project that comes back. Without a copy in the browser its path leads to it, on hosts that know files by paths. */
  private async revive({ text, path, fileReference: file }: StoredProject): Promise<FileReference | null> {
    if (!text && path) {
      const fileSystem = await this.owner.getFileSystem();
      const found = await tellWhenSlow(fileSystem.createFileReferenceFromURI(path));
      return { ...found, use: file?.use ?? unknownUse };
    }
    if (!file) return null;
    try {
      const fileSystem = await this.owner.getFileSystem();
      return await fileSystem.reviveReference(file);
    } catch (error) {
      // People get their project even if the file system has not loaded yet. The next Save then asks for permission again.
      return error instanceof MissingFileError
        ? { ...file, hasWritePermission: false, hasFolderWritePermissions: false }
        : null;
    }
  }

  private canRead(file: FileReference | null): Known['file'] {
    const isInPlace = this.owner.fileSystem?.savesToFileReference;
    // A path is read without asking, also in a folder where nobody may write.
    if ((isWritable(file) || typeof file?.pathData === 'string') && isInPlace) return 'yes';
    return isFileHandle(file?.pathData) && isInPlace !== false ? 'ask' : 'none';
  }
}
