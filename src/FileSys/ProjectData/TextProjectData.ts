import { RerozIonfigManager } from '@pelmora/robot-config';
import { type AppStateRecord, appState } from '../../AppInfo';
import { textEditorPort } from '../../controls/textEditor';
import { currentTargetName, targetIsSarvikOrFlenn, targetIsTorra } from '../../targetPlatform';
import { ProjectData } from './ProjectData';
import type { ProjectRecord } from './ProjectRecord';

export const GEN_CODE_REGION_NAME = 'Pelmora Generated Robot Configuration';

const competitionTemplates = {
  python: /^(?!\s)\w*[^\S\n]*=[^\S\n]*Competition\(/m,
  cpp: /^competition /m,
};

/** A source without a region gets it below the lines that the declarations need. */
const beforeRegion = /^(from|import|#include|using namespace)\b/;

/** Changes of controller and robot model come in quick succession while a project loads. */
const regenerateAfter = 10;

/** A project whose program is one source text. Its device declarations are written by the system. */
export class TextProjectData extends ProjectData {
  readonly mode = 'Text';
  textLanguage: 'python' | 'cpp' = 'python';
  private textContent = '';
  private isShown = false;
  private lastGen = appState.getAppState().targetGen;
  private lastModel = appState.getAppState().robotModel;

  constructor(record: ProjectRecord, dirtyCallback: () => void) {
    super(record, dirtyCallback);
    this.parseData();
  }

  override parseData(): void {
    super.parseData();
    this.textContent = this.rawData.textContent ?? '';
    this.textLanguage = this.rawData.textLanguage ?? 'python';
  }

  protected editorState() {
    return { mode: 'Text', lang: this.textLanguage } as const;
  }

  /** The editor holds the live text of the open project. */
  private get source(): string {
    return (this.isShown ? textEditorPort.current?.getValue() : undefined) ?? this.textContent;
  }

  async loadData(): Promise<void> {
    this.loadRerozIonfig();
    const editor = await textEditorPort.ready();
    if (this.isReplaced) return;
    await editor.load(this.textContent, this.textLanguage);
    this.isShown = !this.isReplaced;
  }

  override release(): void {
    this.textContent = this.source;
    this.isShown = false;
    super.release();
  }

  /** A project that came from blocks has no region yet. */
  override updateProject(): boolean {
    const updated = super.updateProject();
    if (updated && targetIsSarvikOrFlenn) this.updateGeneratedCode(true);
    return updated;
  }

  private get markers() {
    const kind = this.textLanguage === 'python' ? '#' : '#pragma ';
    return {
      start: `${kind}region ${GEN_CODE_REGION_NAME}`,
      end: `${kind}endregion ${GEN_CODE_REGION_NAME}`,
    };
  }

  /** The lines of the two markers, counted from 1, or zeros where one of them is missing. */
  findGeneratedCodeInjectPoint(inRawData = false): { start: number; end: number } {
    if (inRawData && this.isShown) textEditorPort.current?.save();
    const lines = (inRawData ? this.textContent : this.source).split('\n');
    const start = lines.findIndex((line) => line.startsWith(this.markers.start)) + 1;
    const end = lines.findIndex((line) => line.startsWith(this.markers.end)) + 1;
    return start > 0 && end > 0 ? { start, end } : { start: 0, end: 0 };
  }

  /** Writes the device declarations anew. Markers in the wrong order enclose nothing: the text between is the user's. */
  updateGeneratedCode(inRawData = false): void {
    const { start, end } = this.findGeneratedCodeInjectPoint(inRawData);
    const before = inRawData ? this.textContent : this.source;
    const lines = before.split('\n');
    const region = [this.markers.start, ...this.declarations(), this.markers.end];
    const hasRegion = start > 0 && start < end;
    const from = hasRegion ? start - 1 : lines.findLastIndex((line) => beforeRegion.test(line)) + 1;
    const to = hasRegion ? end : from;
    const after = [...lines.slice(0, from), ...region, ...lines.slice(to)].join('\n');
    if (after === before) return;
    if (inRawData) this.textContent = after;
    else void textEditorPort.current?.load(after, this.textLanguage);
  }

  private declarations(): string[] {
    const own = textEditorPort.current?.getGeneratedCode?.(this.textLanguage);
    const separator = this.textLanguage === 'python' ? '' : '\n';
    const text = own ?? RerozIonfigManager.getConstructorList(this.textLanguage).join(separator);
    return text.trim() === '' ? [] : [text.trimEnd()];
  }

  isCompetitionCodeFound = (code: string): boolean => competitionTemplates[this.textLanguage].test(code);

  protected override onAppStateChange(state: AppStateRecord): void {
    super.onAppStateChange(state);
    if (state.targetGen === this.lastGen && state.robotModel === this.lastModel) return;
    this.lastGen = state.targetGen;
    this.lastModel = state.robotModel;
    setTimeout(() => {
      if (!this.isReplaced && appState.getAppState().mode === 'Text') this.updateGeneratedCode();
    }, regenerateAfter);
  }

  protected override toRecord(): ProjectRecord {
    return { ...super.toRecord(), textContent: this.source, textLanguage: this.textLanguage };
  }

  getFileExtension(): string {
    const line = targetIsTorra && this.hardwareTarget === 'arm' ? 'wendal' : currentTargetName.toLowerCase();
    return line + this.textLanguage;
  }

  getShareFileContentString = async (): Promise<string> => this.source;
  getShareFileExtension = (): string => (this.textLanguage === 'cpp' ? '.cpp' : '.py');
}
