import { EditorNotLoadedError, textEditorPort } from '../../controls/textEditor';
import { findRegion, sourceOfFile } from './generatedRegion';
import { type DirtyCallback, ProjectData } from './ProjectData';
import { DamagedProjectError, type ProjectRecord } from './ProjectRecord';

const competitionTemplates = {
  python: /^(?!\s)\w*[^\S\n]*=[^\S\n]*Competition\(/m,
  cpp: /^competition /m,
};

/** A project whose program is one source text. Its device declarations are written by the system. */
export class TextProjectData extends ProjectData {
  readonly mode = 'Text';
  textLanguage: 'python' | 'cpp' = 'python';
  private textContent = '';

  constructor(record: ProjectRecord, dirtyCallback: DirtyCallback) {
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

  /** Fails when the file has no text at all. An empty text is fine. */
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
    this.takeFromEditors();
    this.loadRerozIonfig();
    await this.showText();
  }

  private async showText(): Promise<void> {
    const editor = await textEditorPort.ready();
    const show = await editor.open().catch((cause: unknown) => {
      throw new EditorNotLoadedError(() => this.showText(), cause);
    });
    if (this.isReplaced) return;
    this.updateGeneratedCode();
    show(this.textContent, this.textLanguage);
    this.isShown = true;
  }

  protected override takeFromEditors(): void {
    this.textContent = this.source;
    super.takeFromEditors();
  }

  /** The lines of the two markers, counted from 1, or zeros where one of them is missing. */
  findGeneratedCodeInjectPoint(inRawData = false): { start: number; end: number } {
    if (inRawData && this.isShown) textEditorPort.current?.save();
    const lines = (inRawData ? this.textContent : this.source).split('\n');
    const region = findRegion(lines, this.textLanguage);
    return region ? { start: region.start + 1, end: region.end + 1 } : { start: 0, end: 0 };
  }

  /** Fits the text of a file to its robot. Once it is shown, the editor sees to that. */
  updateGeneratedCode(): void {
    const generated = textEditorPort.current?.getGeneratedCode(this.textLanguage) ?? '';
    this.textContent = sourceOfFile(this.textContent, generated, this.textLanguage);
  }

  isCompetitionCodeFound = (code: string): boolean => competitionTemplates[this.textLanguage].test(code);

  protected override toRecord(): ProjectRecord {
    return { ...super.toRecord(), textContent: this.source, textLanguage: this.textLanguage };
  }

  getShareFileContentString = async (): Promise<string> => this.source;
}
