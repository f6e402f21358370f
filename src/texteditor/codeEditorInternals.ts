/** What the code editor's library does not offer in its interface. Look here first when its version changes. */
import { TokenizationRegistry } from 'monaco-editor/editor/common/languages';
import { MenuId, MenuRegistry } from 'monaco-editor/platform/actions/common/actions';
import { type editor, type Grammar, type LiveEditor, languages, type TextModel } from './codeEditor';

/** Colours a language by this grammar from now on. The library keeps a former one for good unless it is told to let go. */
export function setGrammar(language: string, grammar: Grammar): void {
  const former = TokenizationRegistry.get(language);
  languages.setMonarchTokensProvider(language, grammar);
  former?.dispose();
}

/** Gives one of the library's own entries in the context menu other words. */
export function renameMenuEntry(id: string, title: string): void {
  for (const { command } of MenuRegistry.getMenuItems(MenuId.EditorContext))
    if (command?.id === id) command.title = title;
}

/** The editor indents and closes brackets only where the colours have arrived, which otherwise come in idle moments. */
export function colourUpTo(model: TextModel, lineNumber: number): void {
  const { tokenization } = model as TextModel & {
    tokenization: { forceTokenization(lineNumber: number): void };
  };
  tokenization.forceTokenization(lineNumber);
}

/** Two taps choose a word. The library knows that on an iPad; on other tablets it only puts the cursor there. */
export function chooseWordsByTaps(live: LiveEditor): void {
  const text = live.getContainerDomNode().querySelector('.lines-content');
  text?.addEventListener('-monaco-gesturetap', (event) => {
    const { tapCount, pageX, pageY } = event as Event & Record<'tapCount' | 'pageX' | 'pageY', number>;
    const position = live.getTargetAtClientPoint(pageX, pageY)?.position;
    if (tapCount === 2 && position) live.trigger('touch', '_wordSelect', { position });
  });
}

interface Examples extends editor.IEditorContribution {
  isInSnippet(): boolean;
  next(): void;
}

/** The examples that completion has written into a call, while the cursor is among them. */
export const examplesIn = (live: LiveEditor) => live.getContribution<Examples>('snippetController2');

/** Whether the find bar makes an edit of a text. The library tells it in a last argument that its interface leaves out. */
export function isReplacement(editArguments: readonly unknown[]): boolean {
  const source = editArguments.at(-1) as { metadata?: { detailedSource?: string } } | undefined;
  return /^replace(All)?$/.test(source?.metadata?.detailedSource ?? '');
}

/** One step of Undo and Redo: offsets and selections, each as they are with the step undone ("old") and done ("new"). */
interface Step {
  _data: {
    changes: { oldPosition: number; oldText: string; newPosition: number; newText: string }[];
    beforeCursorState: Lines[];
    afterCursorState: Lines[];
  };
  open(): void;
  close(): void;
}
type Lines = Record<'selectionStartLineNumber' | 'positionLineNumber', number>;
type WithHistory = TextModel & {
  _undoRedoService: { getElements(uri: unknown): Record<'past' | 'future', Step[]> };
  _overwriteAlternativeVersionId(version: number): void;
};

const linesOf = (text: string): number => text.split('\n').length;

/**
 * Changes lines that no step of the history has touched, and is none itself: the steps go on from where their text is now. The
 * changed lines lie together; the first of them is named, counted from 1.
 */
export function editBesideHistory(model: TextModel, first: number, edit: editor.ISingleEditOperation): void {
  const own = model as WithHistory;
  const before = { line: first, offset: model.getOffsetAt({ lineNumber: first, column: 1 }) };
  const [version, length, lines] = [
    model.getAlternativeVersionId(),
    model.getValueLength(),
    model.getLineCount(),
  ];
  model.applyEdits([edit]);
  own._overwriteAlternativeVersionId(version);
  const by = { offset: model.getValueLength() - length, lines: model.getLineCount() - lines };

  const moveSelections = (selections: Lines[], from: number) => {
    for (const selection of selections)
      for (const key of ['selectionStartLineNumber', 'positionLineNumber'] as const)
        if (selection[key] > from) selection[key] += by.lines;
  };
  const { past, future } = own._undoRedoService.getElements(model.uri);
  for (const [steps, near, far] of [
    [past, 'new', 'old'],
    [future, 'old', 'new'],
  ] as const) {
    // What a step has changed above the lines tells where they were beyond it.
    let { line, offset } = before;
    for (const step of [...steps].reverse()) {
      step.close();
      step.open();
      const { changes, beforeCursorState, afterCursorState } = step._data;
      const cursors = { old: beforeCursorState, new: afterCursorState };
      moveSelections(cursors[near], line);
      const above = changes.filter((change) => change[`${near}Position`] <= offset);
      for (const change of changes) {
        if (above.includes(change)) continue;
        change.oldPosition += by.offset;
        change.newPosition += by.offset;
      }
      for (const change of above) {
        offset += change[`${far}Text`].length - change[`${near}Text`].length;
        line += linesOf(change[`${far}Text`]) - linesOf(change[`${near}Text`]);
      }
      moveSelections(cursors[far], line);
      step.close();
    }
  }
}
