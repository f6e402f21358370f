/** Takes commands into an editor: where they are let go, or at the cursor. */
import type { TextLanguage } from '../../lines/types';
import { type LiveEditor, Range } from '../codeEditor';
import type { DropTarget, Point } from '../editorEvents';
import { type Insertion, type Position, placeCommand } from '../utils/placeCommand';

export class CodeEditorDragNDropProvider implements DropTarget {
  private readonly marks;

  constructor(
    private readonly editor: LiveEditor,
    private readonly language: TextLanguage,
  ) {
    this.marks = editor.createDecorationsCollection();
    this.takeChosenText(editor.getDomNode());
  }

  /** What is chosen in the help or in another window is dragged by the browser. It gets lines of its own. */
  private takeChosenText(element: HTMLElement | null): void {
    element?.addEventListener('dragover', (event) => {
      if (event.dataTransfer?.types.includes('text/plain')) this.onDragOver(event, '', true);
    });
    element?.addEventListener('dragleave', this.onDragEnd);
    element?.addEventListener('drop', (event) => {
      const text = event.dataTransfer?.getData('text/plain').replaceAll('\r', '').trimEnd();
      if (text && this.onDrop(event, text, true)) event.preventDefault();
    });
  }

  onDragOver(point: Point, text: string, addLineBelow: boolean): void {
    const place = this.place(this.positionAt(point), text, addLineBelow);
    this.marks.clear();
    if (!place) return;
    const { lineNumber, column } = place;
    const isInLine = !addLineBelow && column > 1 && !place.text.startsWith('\n');
    const options = isInLine
      ? { beforeContentClassName: 'drop_in_line' }
      : { isWholeLine: true, className: column === 1 ? 'drop_on_line' : 'drop_below_line' };
    this.marks.set([{ range: new Range(lineNumber, column, lineNumber, column), options }]);
  }

  onDragEnd = (): void => this.marks.clear();

  onDrop(point: Point, text: string, addLineBelow: boolean): boolean {
    // A list that closes now takes the dragged command with it, which then hears of no end.
    this.onDragEnd();
    return this.apply(this.place(this.positionAt(point), text, addLineBelow));
  }

  insertAtCursor = (text: string, addLineBelow: boolean): boolean =>
    this.apply(this.place(this.editor.getPosition(), text, addLineBelow));

  /** Nothing outside of the editor, and where something lies over it. */
  private positionAt({ clientX, clientY }: Point): Position | null | undefined {
    if (!this.editor.getContainerDomNode().contains(document.elementFromPoint(clientX, clientY))) return null;
    return this.editor.getTargetAtClientPoint(clientX, clientY)?.position;
  }

  private place(
    position: Position | null | undefined,
    text: string,
    addLineBelow: boolean,
  ): Insertion | undefined {
    const lines = this.editor.getModel()?.getLinesContent();
    return lines && position
      ? placeCommand(lines, position, { text, addLineBelow }, this.language)
      : undefined;
  }

  private apply(place: Insertion | undefined): boolean {
    const { editor } = this;
    if (!place) return false;
    const { lineNumber, column, endColumn, text } = place;
    // Undo leads back to here.
    editor.setPosition({ lineNumber, column });
    editor.pushUndoStop();
    editor.executeEdits('toolbox', [{ range: new Range(lineNumber, column, lineNumber, endColumn), text }]);
    editor.pushUndoStop();
    // In a loop or a condition the next command belongs inside.
    const added = text.replace(/\n *}$/, '').split('\n');
    const end = {
      lineNumber: lineNumber + added.length - 1,
      column: (added.length > 1 ? 1 : column) + (added.at(-1)?.length ?? 0),
    };
    editor.setPosition(end);
    editor.revealPositionInCenterIfOutsideViewport(end);
    editor.focus();
    return true;
  }
}
