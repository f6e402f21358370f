/** One live editor in a container. */

import { isAtEdge } from '@pelmora/basics';
import { sayAside } from '../../controls/aside';
import { displayTextHelpEvent, HELPFUNCTION } from '../../controls/help';
import type { EditCommand, Selection } from '../../controls/textEditor';
import { findRegion } from '../../FileSys/ProjectData/generatedRegion';
import { i18n } from '../../i18n';
import type { TextLanguage } from '../../lines/types';
import { OrvaneContextBuilder } from '../autocomplete/OrvaneContextBuilder';
import { type EditorOptions, editor, KeyCode, KeyMod, type LiveEditor, Range } from '../codeEditor';
import { chooseWordsByTaps, colourUpTo, examplesIn, renameMenuEntry } from '../codeEditorInternals';
import { FileType } from '../languages/identifiers';
import type { File } from '../models/File';
import { commandWordAt } from '../utils/commandWord';
import { FontSizeMemory } from '../utils/FontSizeMemory';
import { tidyLines } from '../utils/tidyLines';
import { keepShapeOfLines, pasteCommand } from './paste';
import { stepFor } from './signsTyped';
import '../texteditor.css';

/** The library's actions for each command, or the step by which the letters grow. */
const editCommands = {
  cut: 'editor.action.clipboardCutAction',
  copy: 'editor.action.clipboardCopyAction',
  paste: pasteCommand,
  undo: 'undo',
  redo: 'redo',
  find: 'actions.find',
  findNext: 'editor.action.nextMatchFindAction',
  findPrevious: 'editor.action.previousMatchFindAction',
  findAndReplace: 'editor.action.startFindReplaceAction',
  openCommandPalette: 'editor.action.quickCommand',
  editorZoomIn: 1,
  editorZoomOut: -1,
  editorZoomReset: 0,
  addLineComment: 'editor.action.addCommentLine',
  removeLineComment: 'editor.action.removeCommentLine',
  toggleLineComment: 'editor.action.commentLine',
  toggleBlockComment: 'editor.action.blockComment',
} satisfies Record<Exclude<EditCommand, 'format'>, string | number>;

const inMenu = [
  'find',
  'toggleLineComment',
  'format',
  'editorZoomIn',
  'editorZoomOut',
  'editorZoomReset',
] as const satisfies EditCommand[];

/** The library puts these into the menu itself, in words that would not follow the window's language. */
const renamedInMenu = ['cut', 'copy', 'paste', 'openCommandPalette'] as const;

/** The library has this for its own parts, and does not list it. */
interface Hiding {
  /** With `isNews` also where they are as before: a new text has shown its lines again. */
  setHiddenAreas(ranges: Range[], source: string, isNews: true): void;
}

const usualOptions = (): EditorOptions => ({
  automaticLayout: true,
  useShadowDOM: false,
  lineNumbers: 'on',
  lineNumbersMinChars: 4,
  cursorStyle: 'line',
  fontFamily: getComputedStyle(document.documentElement).getPropertyValue('--font-code'),
  minimap: { enabled: false },
  hideCursorInOverviewRuler: true,
  overviewRulerBorder: false,
  scrollBeyondLastLine: false,
  scrollBeyondLastColumn: 0,
  padding: { top: 12, bottom: 96 },
  showFoldingControls: 'always',
  wordBasedSuggestions: 'off',
  // The part that drags text is not loaded. Left on, a click inside chosen text would wait for it.
  dragAndDrop: false,
  // Nor is the part that keeps headings in sight. Left on, the text jumps at the first key to make room for them.
  stickyScroll: { enabled: false },
  // Enter after a word that is complete begins a new line.
  acceptSuggestionOnEnter: 'smart',
  suggest: { snippetsPreventQuickSuggestions: false },
  suggestLineHeight: 30,
  renderValidationDecorations: 'on',
  bracketPairColorization: { enabled: false },
});

let isWayOutTold = false;

/** Once in a visit, where everybody reads it: whoever goes by keys would be caught in the program. */
function tellWayOut(): void {
  if (!isWayOutTold) sayAside(i18n.t('text.wayOut'));
  isWayOutTold = true;
}

function skipGrip(hold: Event): void {
  const { pageX: clientX } = hold as MouseEvent;
  if (isAtEdge({ pointerType: 'touch', clientX })) hold.stopPropagation();
}

export class CodeEditor {
  readonly editor: LiveEditor;
  private readonly fontSize: FontSizeMemory;
  private readonly language: TextLanguage;

  constructor(container: HTMLElement, file: File, editorName: string, options: EditorOptions = {}) {
    this.fontSize = FontSizeMemory.of(editorName);
    container.dataset.eachPress = '';
    this.editor = editor.create(container, {
      ...usualOptions(),
      fontSize: this.fontSize.size,
      ariaLabel: i18n.t(`text.label.${editorName}`),
      model: file.buffer,
      readOnly: file.isBufferReadOnly,
      readOnlyMessage: { value: i18n.t('text.readOnly') },
      ...options,
    });
    // A thumb that has held the tablet there would leave a menu behind.
    container.addEventListener('-monaco-gesturecontextmenu', skipGrip, true);
    this.registerActions();
    this.letTabLeave(editorName === 'editor');
    chooseWordsByTaps(this.editor);
    keepShapeOfLines(this.editor);
    this.language = file.type === FileType.Cpp ? 'cpp' : 'python';
    this.letWordsStand(new OrvaneContextBuilder(this.language));
    if (!file.isBufferReadOnly) this.writeSignsOnce(this.language);
  }

  dispose = (): void => this.editor.dispose();

  runEditCommand(cmd: EditCommand): void {
    if (cmd === 'format') {
      this.tidy();
      return;
    }
    const command = Object.hasOwn(editCommands, cmd) ? editCommands[cmd] : undefined;
    if (typeof command === 'number') this.editor.updateOptions({ fontSize: this.fontSize.change(command) });
    if (!command || typeof command === 'number') return;
    this.editor.focus();
    if (cmd === 'toggleLineComment') this.chooseOwnLines();
    this.editor.trigger('menu', command, null);
  }

  private tidy(): void {
    const model = this.editor.getModel();
    if (!model) return;
    const first = this.firstOwnLine;
    const lines = model.getLinesContent().slice(first - 1);
    const steps = tidyLines(lines, this.language, model.getOptions().indentSize);
    this.editor.focus();
    this.editor.pushUndoStop();
    this.editor.executeEdits(
      'menu',
      steps.map(({ line, from, to, text }) => ({
        range: new Range(first + line, from + 1, first + line, to + 1),
        text,
      })),
    );
    this.editor.pushUndoStop();
  }

  /** What the system wrote, with its lines counted from 0. */
  get region() {
    return findRegion(this.editor.getModel()?.getLinesContent() ?? [], this.language);
  }

  /** The one below the robot's lines. */
  get firstOwnLine(): number {
    return (this.region?.end ?? -1) + 2;
  }

  /** The robot's lines take no comment signs. Chosen with the others they would have these get a second one, and keep it. */
  private chooseOwnLines(): void {
    const [below, chosen] = [this.firstOwnLine, this.editor.getSelection()];
    if (chosen && chosen.startLineNumber < below && chosen.endLineNumber >= below)
      this.editor.setSelection(new Range(below, 1, chosen.endLineNumber, chosen.endColumn));
  }

  goToSelection({
    startLineNumber,
    startColumn,
    endLineNumber = startLineNumber,
    endColumn = startColumn,
  }: Selection): void {
    const range = new Range(startLineNumber, startColumn, endLineNumber, endColumn);
    this.editor.setSelection(range);
    this.editor.revealRangeInCenter(range, editor.ScrollType.Immediate);
  }

  /** Folds what the system wrote. The library takes its time, and a press in between would land on another line than it was meant for. */
  async foldRegion(): Promise<void> {
    const { region } = this;
    if (!region) return;
    const hide = (ranges: Range[]) =>
      (this.editor as unknown as Hiding).setHiddenAreas(ranges, 'folding', true);
    hide([new Range(region.start + 2, 1, region.end + 1, 1)]);
    await this.editor.getAction('editor.fold')?.run({ selectionLines: [region.start], levels: 1 });
    hide([]);
  }

  get wordAtCursor(): string {
    const position = this.editor.getPosition();
    const line = position && this.editor.getModel()?.getLineContent(position.lineNumber);
    return line ? commandWordAt(line, position.column) : '';
  }

  private registerActions(): void {
    const { CtrlCmd, Alt } = KeyMod;
    const actions: editor.IActionDescriptor[] = [
      {
        id: 'commandHelp',
        label: i18n.t('text.commandHelp'),
        contextMenuGroupId: 'navigation',
        run: () => {
          HELPFUNCTION.setPinnedStatus(false);
          displayTextHelpEvent.fire(this.wordAtCursor);
        },
      },
      ...inMenu.map((id, contextMenuOrder) => ({
        id,
        label: i18n.t(`text.command.${id}`),
        contextMenuGroupId: 'y_view',
        contextMenuOrder,
        keybindings: id === 'toggleLineComment' ? [CtrlCmd | KeyCode.Slash] : [],
        run: () => this.runEditCommand(id),
      })),
    ];
    for (const id of renamedInMenu) renameMenuEntry(editCommands[id], i18n.t(`text.command.${id}`));
    const added = actions.map((action) => this.editor.addAction(action));
    this.editor.onDidDispose(() => {
      for (const action of added) action.dispose();
    });
    // People hit these keys by mistake when they start a program, so they must not edit it.
    const idle = [CtrlCmd | KeyCode.KeyB, CtrlCmd | KeyCode.Enter, CtrlCmd | Alt | KeyCode.Enter];
    this.editor.onKeyDown((event) => {
      if (!idle.some((keys) => event.equals(keys))) return;
      event.preventDefault();
      event.stopPropagation();
    });
  }

  /**
   * The tab key indents. Right after Escape it moves on, as everywhere else in the window, and so it does when it has just
   * led here: whoever is only passing through must not change the program.
   */
  private letTabLeave(isProgram: boolean): void {
    const container = this.editor.getContainerDomNode();
    let leaves = false;
    let isIndenting = false;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Shift') return;
      if (event.key === 'Tab' && leaves) event.stopPropagation();
      isIndenting = event.key === 'Tab' && !leaves;
      if (isIndenting && isProgram && !this.isSuggesting) tellWayOut();
      leaves = event.key === 'Escape' && !this.isSuggesting;
    };
    const onKeyUp = ({ key }: KeyboardEvent) => {
      if (key === 'Tab') leaves = !isIndenting;
      isIndenting &&= key !== 'Tab';
    };
    container.addEventListener('keydown', onKeyDown, true);
    container.addEventListener('keyup', onKeyUp, true);
    container.addEventListener(
      'pointerdown',
      () => {
        leaves = false;
      },
      true,
    );
  }

  /** Enter takes a word from the completion list only to end one that was begun, or when the arrow keys have chosen it. */
  private letWordsStand(builder: OrvaneContextBuilder): void {
    const arrows = [KeyCode.UpArrow, KeyCode.DownArrow, KeyCode.PageUp, KeyCode.PageDown];
    let hasChosen = false;
    this.editor.onKeyDown(({ keyCode }) => {
      const [model, position] = [this.editor.getModel(), this.editor.getPosition()];
      if (model && position) {
        colourUpTo(model, position.lineNumber);
        if (keyCode === KeyCode.Enter && !hasChosen && builder.isWholeWord(model.getLinesContent(), position))
          this.editor.trigger('keyboard', 'hideSuggestWidget', null);
      }
      hasChosen = arrows.includes(keyCode);
    });
  }

  private writeSignsOnce(language: TextLanguage): void {
    this.editor.onKeyDown((event) => {
      const { key, ctrlKey, altKey, metaKey } = event.browserEvent;
      const [model, selection] = [this.editor.getModel(), this.editor.getSelection()];
      // With both keys a sign is written on many keyboards.
      if (metaKey || (ctrlKey && !altKey) || !model || !selection) return;
      const text = model.getValue();
      const from = model.getOffsetAt(selection.getStartPosition());
      const to = model.getOffsetAt(selection.getEndPosition());
      const examples = examplesIn(this.editor);
      const place = {
        before: text.slice(0, from),
        selected: text.slice(from, to),
        after: text.slice(to),
        isInCall: examples?.isInSnippet() ?? false,
      };
      const step = stepFor(key, place, language);
      if (step === 'replace') this.editor.executeEdits('keyboard', [{ range: selection, text: '' }]);
      if (!step || step === 'replace') return;
      event.preventDefault();
      event.stopPropagation();
      if (step === 'next') examples?.next();
      if (typeof step === 'string') return;
      const { back = 0, drop = 0, pass } = step;
      const range = Range.fromPositions(model.getPositionAt(from - back), model.getPositionAt(to + drop));
      if (back + drop > 0) this.editor.executeEdits('keyboard', [{ range, text: '' }]);
      this.editor.setPosition(model.getPositionAt((back + drop > 0 ? from - back : to) + pass));
    });
  }

  /** The library does not say whether its completion list is open, but its page does. */
  get isSuggesting(): boolean {
    return this.editor.getContainerDomNode().querySelector('.suggest-widget.visible') !== null;
  }
}
