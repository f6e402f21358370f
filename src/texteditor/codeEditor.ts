/** The code editor's library, with the features that are used. Its words and its internals have a file each. */
import 'monaco-editor/editor/contrib/suggest/browser/suggestController';
import 'monaco-editor/features/bracketMatching/register';
import 'monaco-editor/features/clipboard/register';
import 'monaco-editor/features/codicon/register';
import 'monaco-editor/features/comment/register';
import 'monaco-editor/features/contextmenu/register';
import 'monaco-editor/features/find/register';
import 'monaco-editor/features/folding/register';
import 'monaco-editor/features/gotoError/register';
import 'monaco-editor/features/hover/register';
import 'monaco-editor/features/iPadShowKeyboard/register';
import 'monaco-editor/features/linesOperations/register';
import 'monaco-editor/features/quickCommand/register';
import 'monaco-editor/features/readOnlyMessage/register';
import 'monaco-editor/features/snippet/register';
import 'monaco-editor/features/wordOperations/register';
import { editor, KeyCode, KeyMod, languages, MarkerSeverity, Range, Uri } from 'monaco-editor/editor';
import EditorWorker from 'monaco-editor/editor/editor.worker?worker';
import * as cpp from 'monaco-editor/languages/definitions/cpp/cpp';
import * as python from 'monaco-editor/languages/definitions/python/python';

// Without this the editor starts well, and fails when it first has work for the background.
Object.assign(globalThis, { MonacoEnvironment: { getWorker: () => new EditorWorker() } });

/**
 * Names for the library's types, so that other files can use them without importing the library
 * themselves. They leave nothing behind at run time.
 */
export type TextModel = editor.ITextModel;
export type LiveEditor = editor.IStandaloneCodeEditor;
export type EditorOptions = editor.IStandaloneEditorConstructionOptions;
/**
 * Null is part of it because the library's saveViewState answers null while the editor has no
 * model.
 */
export type ViewState = editor.ICodeEditorViewState | null;
export type Edit = editor.IIdentifiedSingleEditOperation;
/**
 * Lines and columns count from 1 here, unlike the offsets of tokens.
 */
export type Marker = editor.IMarkerData;
export type Grammar = languages.IMonarchLanguage;

/**
 * The whole modules, each with its grammar and its bracket and comment settings. Importing these
 * definitions does not register a language.
 */
export const standardLanguages = { cpp, python };
/**
 * Whoever takes these from here can rely on the features being registered and the worker being
 * set, since this module runs to its end before the one that imports it.
 */
export { editor, KeyCode, KeyMod, languages, MarkerSeverity, Range, Uri };
