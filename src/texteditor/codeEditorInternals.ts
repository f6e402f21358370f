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

/** Enter indents only where the colours have arrived, which otherwise come in idle moments. */
export function colourUpTo(model: TextModel, lineNumber: number): void {
  const { tokenization } = model as TextModel & {
    tokenization: { forceTokenization(lineNumber: number): void };
  };
  tokenization.forceTokenization(lineNumber);
}

interface Examples extends editor.IEditorContribution {
  isInSnippet(): boolean;
  next(): void;
}

/** The examples that completion has written into a call, while the cursor is among them. */
export const examplesIn = (live: LiveEditor) => live.getContribution<Examples>('snippetController2');
