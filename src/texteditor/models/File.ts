import { type Edit, editor, Range, type TextModel, Uri } from '../codeEditor';
import { editBesideHistory } from '../codeEditorInternals';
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
  /** Hears every edit, but not that another text was put in its place. */
  onDidChangeContent?: () => void;
  private lastSavedVersionId: number;
  private isWrittenBeside = false;

  constructor(
    public name: string,
    readonly type: FileType,
  ) {
    this.buffer = editor.createModel('', languageOf(type), Uri.parse(`file://pelmora/${name}`));
    const { length } = indentUnits[type === FileType.Cpp ? 'cpp' : 'python'];
    this.buffer.updateOptions({ tabSize: length, indentSize: length, insertSpaces: true });
    this.lastSavedVersionId = this.buffer.getAlternativeVersionId();
    this.buffer.onDidChangeContent(({ isFlush }) => {
      if (this.isWrittenBeside || isFlush) return;
      this.isDirty = this.buffer.getAlternativeVersionId() !== this.lastSavedVersionId;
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

  /** Shows it as an edit that can be undone. */
  setDataDirtyWithUndo(wanted: string): void {
    this.data = wanted;
    const edit = this.editTo(wanted);
    if (!edit) return;
    this.buffer.pushStackElement();
    this.buffer.pushEditOperations(null, [edit], () => null);
    this.buffer.pushStackElement();
  }

  /** For lines that the system writes into the user's text, from this one on: it is no edit of theirs, and Undo leaves it. */
  writeBeside(wanted: string, firstLine: number): void {
    const edit = this.editTo(wanted);
    if (!edit) return;
    this.isWrittenBeside = true;
    try {
      editBesideHistory(this.buffer, firstLine, edit);
    } finally {
      this.isWrittenBeside = false;
    }
  }

  /** Covers only the lines that differ, so that the cursor, folds and the scroll position stay. */
  private editTo(wanted: string): Edit | undefined {
    const { buffer } = this;
    const { from, to, text } = changedLines(buffer.getValue(), wanted.replaceAll('\n', buffer.getEOL()));
    if (from === to && text === '') return undefined;
    return { range: Range.fromPositions(buffer.getPositionAt(from), buffer.getPositionAt(to)), text };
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
