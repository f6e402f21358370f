import { editor, Range, type TextModel, Uri } from '../codeEditor';
import { languageOf } from '../languages';
import { FileType } from '../languages/identifiers';
import { changedLines } from '../utils/changedLines';
import { getNextKey } from '../utils/getNextKey';
import { indentUnits } from '../utils/placeCommand';

/** One text of the editor. Its buffer is made once and lasts as long as the page. */
export class File {
  readonly key = String(getNextKey());
  readonly buffer: TextModel;
  /** The buffer's text differs from `data`. */
  isDirty = false;
  isBufferReadOnly = false;
  /** The saved text. */
  data = '';
  /** Names the text before the last edit and the present one. Undo brings a text's number back with it. */
  versions: { before: number; now: number };
  /** Hears every edit, but not that another text was put in its place. */
  onDidChangeContent?: () => void;
  private lastSavedVersionId: number;
  /** Names the text that holds nothing of the user's to undo, only what the system has written. */
  private firstVersionId?: number;

  constructor(
    public name: string,
    readonly type: FileType,
  ) {
    this.buffer = editor.createModel('', languageOf(type), Uri.parse(`file://pelmora/${name}`));
    const { length } = indentUnits[type === FileType.Cpp ? 'cpp' : 'python'];
    this.buffer.updateOptions({ tabSize: length, indentSize: length, insertSpaces: true });
    this.lastSavedVersionId = this.buffer.getAlternativeVersionId();
    this.versions = { before: this.lastSavedVersionId, now: this.lastSavedVersionId };
    this.buffer.onDidChangeContent(({ isFlush }) => {
      this.versions = { before: this.versions.now, now: this.buffer.getAlternativeVersionId() };
      if (isFlush) return;
      this.isDirty = this.versions.now !== this.lastSavedVersionId;
      this.onDidChangeContent?.();
    });
  }

  /** Lines end alike on every system. */
  getValue = (): string => this.buffer.getValue(editor.EndOfLinePreference.LF);

  /** Shows `data`, with nothing to undo. */
  updateBuffer(): void {
    this.buffer.setValue(this.data.replace(/\r\n?/g, '\n'));
    this.resetDirty();
  }

  canUndo = (): boolean =>
    this.buffer.canUndo() && this.buffer.getAlternativeVersionId() !== this.firstVersionId;

  /** For what the system writes into the text. */
  setDataDirtyWithUndo(wanted: string): void {
    const isFirst = !this.canUndo();
    this.data = wanted;
    this.edit(wanted);
    if (isFirst) this.firstVersionId = this.buffer.getAlternativeVersionId();
  }

  /**
   * Edits only the lines that differ, so that the cursor, folds and the scroll position stay. One undo takes it back.
   * Answers whether there was anything to edit.
   */
  edit(wanted: string): boolean {
    const { buffer } = this;
    const { from, to, text } = changedLines(buffer.getValue(), wanted.replaceAll('\n', buffer.getEOL()));
    if (from === to && text === '') return false;
    const range = Range.fromPositions(buffer.getPositionAt(from), buffer.getPositionAt(to));
    buffer.pushStackElement();
    buffer.pushEditOperations(null, [{ range, text }], () => null);
    buffer.pushStackElement();
    return true;
  }

  save(): void {
    this.data = this.getValue();
    this.resetDirty();
  }

  /** The language depends on the robot, which another project may have changed. */
  updateLanguage(): void {
    editor.setModelLanguage(this.buffer, languageOf(this.type));
  }

  private resetDirty(): void {
    this.isDirty = false;
    this.lastSavedVersionId = this.buffer.getAlternativeVersionId();
  }
}
