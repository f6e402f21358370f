/** A small editor over the code of a block, with the completion of the large one. */
import { clamp } from '@pelmora/basics';
import { type CodeFieldEditor, prototypesIn } from '@pelmora/blockeditor-component';
import { BlockEditor, type Blockly } from '../BlockEditor/BlockEditorAccess';
import { functionName } from '../BlockEditor/Generators/myBlocks';
import { type EditorOptions, Range } from './codeEditor';
import { CodeEditor } from './controls/CodeEditor';
import { currentHeader, currentText } from './robotText';
import { textEditorFiles } from './TextEditorFiles';
import { plainSigns } from './utils/plainSigns';

/** In pixels. A short text leaves room to go on, and the editor keeps away from the window's edge. */
const leastWidth = 280;
const margin = 12;

const optionsFor = (scale: number): EditorOptions => ({
  lineNumbers: 'off',
  glyphMargin: false,
  folding: false,
  lineDecorationsWidth: 5,
  lineNumbersMinChars: 0,
  fontSize: 16 * scale,
  scrollbar: { vertical: 'hidden', horizontal: 'hidden' },
  overviewRulerLanes: 0,
  renderLineHighlight: 'none',
  padding: { top: 4, bottom: 4 },
  contextmenu: false,
});

/** The devices, the variables and My Blocks, so that completion knows them. */
function generateConstructors(workspace: Blockly.Workspace): string {
  currentText()?.setUp();
  const { Python } = BlockEditor;
  Python.init(workspace);
  const variables = workspace
    .getAllVariables()
    .map((variable) => `${Python.getVariableName(variable.getId())} = 0`);
  const myBlocks = prototypesIn(workspace).map((prototype) => `def ${functionName(prototype, Python)}():`);
  return [currentHeader('python'), ...variables, ...myBlocks].join('\n');
}

/** Grows with the text, from where the field is, and stays inside the window. */
function fitToText(host: HTMLElement, { editor }: CodeEditor, area: DOMRect): void {
  const longest = Math.max(...(editor.getModel()?.getLinesContent() ?? ['']).map(({ length }) => length));
  const letter = editor.getRawOptions().fontSize ?? 16;
  const width = Math.min(
    Math.max(leastWidth, area.width, (longest + 3) * letter * 0.62),
    innerWidth - 2 * margin,
  );
  const height = Math.min(Math.max(area.height, editor.getContentHeight()), innerHeight - 2 * margin);
  const within = (wanted: number, room: number) => clamp(wanted, margin, room - margin);
  Object.assign(host.style, {
    left: `${within(area.left, innerWidth - width)}px`,
    top: `${within(area.top, innerHeight - height)}px`,
    width: `${width}px`,
    height: `${height}px`,
  });
  editor.layout({ width, height });
}

let closeOpenEditor: (() => void) | undefined;

/** Each edit reaches the block at once. It ends with Escape, a press elsewhere, the loss of the focus or of the block. */
export const editBlockText: CodeFieldEditor = (field) => {
  const files = textEditorFiles();
  closeOpenEditor?.();
  const { block, scale, selection, isOneLine } = field;
  const file = files.blockEditorFile;
  file.data = field.text;
  file.updateBuffer();
  files.initialize('python', file, () => generateConstructors(block.workspace));

  const host = Object.assign(document.createElement('div'), { className: 'block_code_editor', dir: 'ltr' });
  document.body.append(host);
  const view = new CodeEditor(host, file, 'block', optionsFor(scale));
  const area = field.area();
  const listening = new AbortController();
  const close = (takesFocus = false) => {
    if (listening.signal.aborted) return;
    listening.abort();
    files.onBlockEditorChange = undefined;
    // The editor may be in the middle of telling of its lost focus.
    queueMicrotask(() => {
      view.dispose();
      host.remove();
      field.finish(takesFocus);
    });
  };
  closeOpenEditor = close;
  files.onBlockEditorChange = () =>
    block.isDeadOrDying() ? close() : field.change(plainSigns(file.getValue(), 'python'));

  const whileOpen = { capture: true, signal: listening.signal };
  const closeFromOutside = ({ target }: Event) =>
    !(target instanceof Node && host.contains(target)) && close();
  for (const name of ['pointerdown', 'wheel', 'focusin'])
    document.addEventListener(name, closeFromOutside, whileOpen);
  host.addEventListener(
    'keydown',
    (event) => {
      if (view.isSuggesting || !(event.key === 'Escape' || (event.key === 'Enter' && isOneLine))) return;
      event.preventDefault();
      event.stopPropagation();
      close(true);
    },
    whileOpen,
  );
  view.editor.onDidChangeModelContent(() =>
    queueMicrotask(() => listening.signal.aborted || fitToText(host, view, area)),
  );
  fitToText(host, view, area);
  const [from, to] = selection.map((offset) => file.buffer.getPositionAt(offset));
  if (from && to) view.editor.setSelection(Range.fromPositions(from, to));
  view.editor.focus();
};
