import type { Work } from '../../controls/topMenu';
import type { ProjectRecord } from './ProjectRecord';

/** What people only choose for a project, and what follows from that. It is kept with the project, but nobody has made it. */
const choices: (keyof ProjectRecord)[] = [
  'slot',
  'target',
  'targetBrainGen',
  'downloadLanguage',
  'tallyrunYear',
  'robotModel',
  'playground',
  'minVersion',
];

/** What somebody has made of the project with this text. */
const workIn = (text: string): string =>
  JSON.stringify({ ...JSON.parse(text), ...Object.fromEntries(choices.map((key) => [key])) });

/** A project's text. One that is still to be read is a symbol, and equals no other. */
type KnownText = string | symbol;

/**
 * Knows where the work on one project is. Nothing else decides that: the top bar shows it, the browser's copy is kept with
 * it and begins with it at the next visit, and the questions before a project goes follow from it.
 */
export class ProjectWork {
  /** The project as it was read last. */
  now: KnownText = Symbol('on its way');
  /** The same as it is in its file, or as it began. */
  private saved = this.now;
  /** The name that it has there. */
  private savedName = '';
  /** A download is a file, too, though it is out of reach. */
  private isInFile = false;
  /** The project as the user has discarded it. */
  private dropped: KnownText | undefined;

  constructor(private readonly project: { readonly ownName: string }) {}

  get where(): Work {
    const { now, saved } = this;
    if (!this.isChanged) return this.isInFile ? 'inFile' : 'none';
    const isOnlyChosen =
      !this.isInFile &&
      !this.isRenamed &&
      typeof now === 'string' &&
      typeof saved === 'string' &&
      workIn(now) === workIn(saved);
    return isOnlyChosen ? 'none' : 'unsaved';
  }

  /** The project is not as it was saved, or as it began. */
  get isChanged(): boolean {
    return this.now !== this.saved || this.isRenamed;
  }

  private get isRenamed(): boolean {
    return this.project.ownName !== this.savedName;
  }

  get isDropped(): boolean {
    return this.now === this.dropped;
  }

  drop(): void {
    this.dropped = this.now;
  }

  /** The project has come from where its work is. */
  begin(where: Work): void {
    this.isInFile = where === 'inFile';
    this.settle(this.now);
    if (where === 'unsaved') this.addBesideText();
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
      this.isInFile = true;
      this.savedName = name;
      // Meanwhile something may have come that the text does not tell.
      if (this.saved === saved) this.saved = text;
    };
  }
}
