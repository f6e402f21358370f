/** The program of a text project: the toolbox, the editor, and the problems below it. */
import { type ComponentType, useCallback } from 'react';
import { appState } from '../AppInfo';
import { displayTextHelpEvent } from '../controls/help';
import { RIGHT_PANEL_CONTROL, SideDisplays } from '../controls/panels';
import { editCommandEvent } from '../controls/textEditor';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { devicesPanelFor } from '../lines';
import type { TextLanguage } from '../lines/types';
import { useAppState } from '../useAppState';
import { declaringIn } from './autocomplete/codeContext';
import { IntellisenseDB } from './autocomplete/IntellisenseDB';
import { unknownDevices } from './autocomplete/unknownDevices';
import { KeyCode, Range } from './codeEditor';
import { getHelpObjectsForCommand } from './components/help/helpSystemData';
import { Problems } from './components/Problems';
import { CommandToolbox } from './components/toolbox/CommandToolbox';
import type { CodeEditor } from './controls/CodeEditor';
import { CodeEditorDragNDropProvider } from './controls/CodeEditorDragNDropProvider';
import { EditorView } from './controls/EditorView';
import { toMarkers } from './controls/markers';
import { editorEvents } from './editorEvents';
import type { File } from './models/File';
import { moveProblems, type Problem, problemsStore, setUnknownNames } from './problems';
import { currentHeader, robotTextStore } from './robotText';
import { loadTextEditorFiles, textEditorFiles } from './TextEditorFiles';
import { lineToGoOn } from './utils/lineToGoOn';

/** Why the cursor moves when a program is opened. */
const opening = 'opening';

/** Folds what the system wrote, and puts the cursor where people go on. */
function showStart(view: CodeEditor, file: File, language: TextLanguage): void {
  const lines = file.buffer.getLinesContent();
  const lineNumber = lineToGoOn(lines, view.firstOwnLine - 1, language);
  const { length } = lines[lineNumber - 1] ?? '';
  // What stands for a program that is yet to be written gives way to it.
  const placeholder = /\bpass$/.exec(lines[lineNumber - 1] ?? '');
  const range = new Range(lineNumber, (placeholder?.index ?? length) + 1, lineNumber, length + 1);
  view.editor.setSelection(range, opening);
  const begin = () => view.editor.setScrollTop(0);
  const folded = view.foldRegion();
  begin();
  // Folding brings the cursor into view. On a slow computer somebody already writes by then, and stays at their line.
  void folded.then(() => view.editor.getSelection()?.equalsRange(range) && begin());
  view.editor.focus();
}

/** An input method writes over its own letters, so it has to begin where they will stand: below the robot's lines. */
function composeBelowRegion(view: CodeEditor): void {
  const { editor } = view;
  editor.onKeyDown(({ keyCode }) => {
    const { region } = view;
    const chosen = editor.getSelection();
    if (keyCode !== KeyCode.KEY_IN_COMPOSITION || !region || !chosen) return;
    if (chosen.endLineNumber > region.start && chosen.startLineNumber <= region.end + 1)
      editor.trigger('keyboard', 'type', { text: '\n' });
  });
}

/** While the help is open it is about the command at the cursor. */
function followCursor(view: CodeEditor): () => void {
  let shown = '';
  const showHelp = () => {
    const word = RIGHT_PANEL_CONTROL.isHelpTabOpened() ? view.wordAtCursor : '';
    if (word && word !== shown && getHelpObjectsForCommand(word)) displayTextHelpEvent.fire(word);
    shown = word;
  };
  view.editor.onDidChangeCursorPosition(showHelp);
  return GlobalEventSystem.subscribe('RightPanel.ChangePanel', (display) => {
    shown = '';
    // The panel opens after this event. Help that was asked for by name arrives later still.
    if (display === SideDisplays.Help) queueMicrotask(showHelp);
  });
}

/**
 * A new error is brought into view, and stays there while console and problems open below, until the cursor is moved. So does
 * the line that somebody writes in, when the keyboard on the screen takes its room.
 */
function keepInView({ editor }: CodeEditor): () => void {
  let line: number | undefined;
  /** A program that was only opened is read from its beginning. */
  let isPlaced = false;
  const reveal = () => line && editor.revealLineInCenterIfOutsideViewport(line);
  editor.onDidLayoutChange(() => {
    const cursor = editor.getPosition();
    if (line) reveal();
    else if (cursor && isPlaced && editor.hasTextFocus()) editor.revealPosition(cursor);
  });
  editor.onDidChangeCursorPosition(({ source }) => {
    line = undefined;
    isPlaced = source !== opening;
  });
  return GlobalEventSystem.subscribe('Editor.ErrorReport', (findings) => {
    if (findings.length === 0) return;
    line = problemsStore.get().problems.find(({ type, place }) => type === 'error' && place >= 1)?.place;
    reveal();
  });
}

const notThere = (name: string): string =>
  devicesPanelFor(appState.getAppState())
    ? i18n.t('text.deviceGone', { name })
    : i18n.t('mistake.noCommand', { name: i18n.t('mistake.code', { code: name }) });

function connect(view: CodeEditor, file: File, language: TextLanguage): () => void {
  const mark = () => {
    const findings = problemsStore.get().problems.map((each) => ({ ...each, line: each.place }));
    textEditorFiles().updateMarkers(file, toMarkers(findings, file));
  };
  const database = new IntellisenseDB(language);
  const lookForNames = () =>
    setUnknownNames(
      unknownDevices(file.buffer.getLinesContent(), currentHeader(language), database).map((each) => ({
        ...each,
        type: 'error',
        message: notThere(each.name),
      })),
    );
  const target = new CodeEditorDragNDropProvider(view.editor, language);
  const run = view.runEditCommand.bind(view);
  editorEvents.current = target;
  editCommandEvent.registerCallback(run);
  const ends = [
    problemsStore.subscribe(mark),
    robotTextStore.subscribe(lookForNames),
    () => setUnknownNames([]),
    GlobalEventSystem.subscribe('ProjectManager.ProjectLoad', () => showStart(view, file, language)),
    followCursor(view),
    keepInView(view),
  ];
  view.editor.onDidChangeModelContent(() => {
    if (problemsStore.get().problems.length > 0) moveProblems(file.getValue(), declaringIn(database));
    lookForNames();
  });
  composeBelowRegion(view);
  lookForNames();
  mark();
  showStart(view, file, language);
  return () => {
    for (const end of ends) end();
    editCommandEvent.unregisterCallback(run);
    if (editorEvents.current === target) editorEvents.current = undefined;
  };
}

function goTo({ line, place, column }: Problem): void {
  if (line >= 1)
    GlobalEventSystem.fireEvent('Editor.GoToPosition', {
      startLineNumber: place || line,
      startColumn: Math.max(1, column),
    });
}

function TextEditor() {
  const language = useAppState().lang ?? 'python';
  const file = textEditorFiles().editorFile;
  const onEditor = useCallback((view: CodeEditor) => connect(view, file, language), [file, language]);
  return (
    <div className="text_editor">
      <CommandToolbox />
      <div className="text_editor_program">
        <div className="text_editor_head">
          <span dir="ltr">{file.name}</span>
        </div>
        <EditorView file={file} editorName="editor" onEditor={onEditor} />
        <Problems fileName={file.name} onChoose={goTo} />
      </div>
    </div>
  );
}

export async function loadTextEditor(): Promise<ComponentType<{ isShowing: boolean }>> {
  await loadTextEditorFiles();
  return TextEditor;
}
