import { type AppStateRecord, appState } from '../../AppInfo';
import { EditorNotLoadedError, textEditorPort } from '../../controls/textEditor';
import { currentLine } from '../../lines';
import { findRegion, withRegion } from './generatedRegion';
import { ProjectData } from './ProjectData';
import { DamagedProjectError, type ProjectRecord } from './ProjectRecord';

const competitionTemplates = {
  python: /^(?!\s)\w*[^\S\n]*=[^\S\n]*Competition\(/m,
  cpp: /^competition /m,
};

/** Changes of controller and robot model come in quick succession while a project loads. */
const regenerateAfter = 10;

/** What the generated region depends on, beside the devices. */
const robotOf = ({ targetGen, robotModel, targetMode }: AppStateRecord): string =>
  `${targetGen} ${robotModel} ${targetMode}`;

/** A project whose program is one source text. Its device declarations are written by the system. */
export class TextProjectData extends ProjectData {
  readonly mode = 'Text';
  textLanguage: 'python' | 'cpp' = 'python';
  private textContent = '';
  private isShown = false;
  private wasUpdated = false;
  private lastRobot = '';

  constructor(record: ProjectRecord, dirtyCallback: () => void) {
    super(record, dirtyCallback);
    this.parseData();
  }

  override parseData(): void {
    super.parseData();
    this.textContent = this.rawData.textContent ?? '';
    this.textLanguage = this.rawData.textLanguage ?? 'python';
  }

  get kind() {
    return this.textLanguage;
  }

  /** Fails when the file holds no text, even none that is empty. */
  checkProgram(): void {
    if (this.rawData.textContent === undefined) throw new DamagedProjectError('The project holds no text.');
  }

  protected editorState() {
    return { mode: 'Text', lang: this.textLanguage } as const;
  }

  /** The editor holds the live text of the open project. */
  private get source(): string {
    return (this.isShown ? textEditorPort.current?.getValue() : undefined) ?? this.textContent;
  }

  async loadData(): Promise<void> {
    this.lastRobot = robotOf(appState.getAppState());
    this.loadRerozIonfig();
    await this.showText();
  }

  private async showText(): Promise<void> {
    const editor = await textEditorPort.ready();
    const show = await editor.open().catch((cause: unknown) => {
      throw new EditorNotLoadedError(() => this.showText(), cause);
    });
    if (this.isReplaced) return;
    // Default projects and examples leave their region to be written for the robot that they meet.
    const region = findRegion(this.textContent.split('\n'), this.textLanguage);
    const isEmpty = region !== undefined && region.end === region.start + 1;
    // These headers name the project's own colours, pictures and sounds, which are known only now. An older text may have none.
    const isOwn = currentLine.ownMedia !== undefined && (region !== undefined || this.wasUpdated);
    if (isEmpty || isOwn) this.updateGeneratedCode(true);
    show(this.textContent, this.textLanguage);
    this.isShown = true;
  }

  override release(): void {
    this.textContent = this.source;
    this.isShown = false;
    super.release();
  }

  override updateProject(): boolean {
    this.wasUpdated = super.updateProject();
    return this.wasUpdated;
  }

  /** The lines of the two markers, counted from 1, or zeros where one of them is missing. */
  findGeneratedCodeInjectPoint(inRawData = false): { start: number; end: number } {
    if (inRawData && this.isShown) textEditorPort.current?.save();
    const lines = (inRawData ? this.textContent : this.source).split('\n');
    const region = findRegion(lines, this.textLanguage);
    return region ? { start: region.start + 1, end: region.end + 1 } : { start: 0, end: 0 };
  }

  /** Writes the generated region anew, into the editor or into the record. The user's lines stay as they are. */
  updateGeneratedCode(inRawData = false): void {
    const editor = textEditorPort.current;
    const source = withRegion(
      this.source,
      editor?.getGeneratedCode(this.textLanguage) ?? '',
      this.textLanguage,
    );
    if (inRawData) this.textContent = source;
    else if (this.isShown) editor?.replace(source);
  }

  isCompetitionCodeFound = (code: string): boolean => competitionTemplates[this.textLanguage].test(code);

  protected override onAppStateChange(state: AppStateRecord): void {
    super.onAppStateChange(state);
    if (robotOf(state) === this.lastRobot) return;
    this.lastRobot = robotOf(state);
    setTimeout(() => {
      if (!this.isReplaced && appState.getAppState().mode === 'Text') this.updateGeneratedCode();
    }, regenerateAfter);
  }

  protected override toRecord(): ProjectRecord {
    return { ...super.toRecord(), textContent: this.source, textLanguage: this.textLanguage };
  }

  getShareFileContentString = async (): Promise<string> => this.source;
}
