import type { Work } from '../../controls/topMenu';
import { type FileReference, isWritable } from '../FileSystem/FileReference';
import type { ProjectNote } from '../ProjectPlace';
import type { Visit } from '../Visit';
import type { ProjectRecord } from './ProjectRecord';

/** What people only choose for a project, and what follows from that or from the program. Nobody has made it. */
const choices: (keyof ProjectRecord)[] = [
  'appVersion',
  'fileFormat',
  'slot',
  'target',
  'targetBrainGen',
  'downloadLanguage',
  'tallyrunYear',
  'robotModel',
  'playground',
  'minVersion',
];

/** What somebody has made of the project with this text. An archive is compared as it is, and so is a damaged text. */
function workIn(text: string): string {
  try {
    return JSON.stringify({ ...JSON.parse(text), ...Object.fromEntries(choices.map((key) => [key])) });
  } catch {
    return text;
  }
}

export const isSameWork = (one: string, other: string): boolean =>
  one === other || workIn(one) === workIn(other);

/** A project's text. One that is still to be read is a symbol, and equals no other. */
type KnownText = string | symbol;

/**
 * Knows of one project what is in the window, what is in its file, and who may write there. Nothing else decides that: the top
 * bar shows it, the questions before a project goes and the writing follow from it, and the browser's copy is kept with it and
 * begins with it at the next visit.
 */
export class ProjectWork {
  /** The project as it was read last. */
  now: KnownText = Symbol('on its way');
  /** The same as it was saved, or as it began. */
  private saved = this.now;
  /** The name that it had there. */
  private savedName = '';
  /** Where all of it was then. A download is a file, too, though it is out of reach. */
  private savedWhere: Exclude<Work, 'unsaved'> = 'none';
  /** The project as the user has discarded it. */
  private dropped: KnownText | undefined;
  /** The project as its file has refused it. */
  private refused: KnownText | undefined;
  /** Tells what this window has read in the project's file, or written there. Somebody else may have changed it since. */
  fileMark: string | undefined;
  private visit: Visit | undefined;

  constructor(
    private readonly project: { readonly ownName: string; readonly fileReference: FileReference | null },
  ) {}

  get where(): Work {
    const { now, saved, savedWhere } = this;
    if (!this.isChanged) return savedWhere;
    const isOnlyChosen =
      savedWhere === 'none' &&
      !this.isRenamed &&
      typeof now === 'string' &&
      typeof saved === 'string' &&
      isSameWork(now, saved);
    return isOnlyChosen ? 'none' : 'unsaved';
  }

  /** The project is not as it was saved, or as it began. */
  get isChanged(): boolean {
    return this.now !== this.saved || this.isRenamed;
  }

  private get isRenamed(): boolean {
    return this.project.ownName !== this.savedName;
  }

  /** The project's file may be written without asking anybody. */
  get mayWrite(): boolean {
    return isWritable(this.project.fileReference) && this.isOurs;
  }

  /** The project's file is that of whoever sits here now. */
  get isOurs(): boolean {
    return this.visit?.owns(this.project.fileReference) ?? false;
  }

  /** The project has a file, and that may be somebody else's. */
  get isOwnerUnknown(): boolean {
    return this.project.fileReference !== null && !this.isOurs;
  }

  get isDropped(): boolean {
    return this.now === this.dropped;
  }

  get isRefused(): boolean {
    return this.now === this.refused;
  }

  /** What the browser keeps with its copy. */
  get note(): ProjectNote {
    const { project, where, fileMark } = this;
    return { name: project.ownName, work: where, fileMark };
  }

  drop(isDropped: boolean): void {
    this.dropped = isDropped ? this.now : undefined;
  }

  refuse(): void {
    this.refused = this.now;
  }

  /** The project has come from where its work is, to whoever sits here. */
  begin({ work, fileMark }: Omit<ProjectNote, 'name'>, visit: Visit): void {
    Object.assign(this, { fileMark, visit });
    this.savedWhere = work === 'unsaved' ? 'none' : work;
    this.settle(this.now);
    if (work === 'unsaved') this.addBesideText();
  }

  /** Nothing of the project as it is now needs to be saved. */
  settle(text: KnownText): void {
    this.saved = this.now = text;
    this.savedName = this.project.ownName;
  }

  /** The project's file has taken its new name. */
  renameFile(name: string): void {
    this.savedName = name;
  }

  /** Something is new that the project's text does not tell, such as a picture. */
  addBesideText(): void {
    this.saved = Symbol('in no file');
  }

  /** Answers what to call once everything that belongs to the save is stored. A copy that fails changes nothing. */
  beginSave(isOwnFile: boolean): (text: string, name: string) => void {
    // The project's own file may soon hold something else than before, or half of it.
    if (isOwnFile) this.saved = Symbol('being written');
    const { saved } = this;
    return (text, name) => {
      Object.assign(this, { savedWhere: 'inFile', savedName: name });
      this.refused = undefined;
      // Meanwhile something may have come that the text does not tell.
      if (this.saved === saved) this.saved = text;
    };
  }
}
