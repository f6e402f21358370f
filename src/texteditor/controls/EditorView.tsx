import { useEffect, useRef } from 'react';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import type { ViewState } from '../codeEditor';
import type { File } from '../models/File';
import { CodeEditor } from './CodeEditor';

interface EditorViewProps {
  file: File;
  editorName: 'editor' | 'viewer';
  /** Gets each new editor, and answers what is to be undone when that goes. Another function makes another editor. */
  onEditor(editor: CodeEditor): () => void;
}

/** Shows one file. Code runs from left to right in every language of the window. */
export function EditorView({ file, editorName, onEditor }: EditorViewProps) {
  const container = useRef<HTMLDivElement>(null);
  const last = useRef<{ file: File; state: ViewState }>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the editor takes the words of its menu when it is made
  useEffect(() => {
    if (!container.current) return;
    const editor = new CodeEditor(container.current, file, editorName);
    const ends = [
      onEditor(editor),
      GlobalEventSystem.subscribe('Editor.GoToPosition', (selection) => {
        editor.goToSelection(selection);
        editor.editor.focus();
      }),
      editor.dispose,
    ];
    // In another language people go on where they were.
    if (last.current?.file === file) editor.editor.restoreViewState(last.current.state);
    GlobalEventSystem.fireEvent('TextEditor.loaded');
    return () => {
      last.current = { file, state: editor.editor.saveViewState() };
      for (const end of ends) end();
    };
  }, [file, editorName, onEditor, i18n.language]);
  return <div ref={container} className="code_editor" dir="ltr" />;
}
