/** These parts of the library come without types. */
declare module 'monaco-editor/languages/definitions/*' {
  import type { languages } from 'monaco-editor/editor';
  export const conf: languages.LanguageConfiguration;
  // The added `keywords` gives code that reads the list a definite `string[]`.
  export const language: languages.IMonarchLanguage & { keywords: string[] };
}

declare module 'monaco-editor/editor/common/languages' {
  // The answer is null for a language that has no colouring yet, so `setGrammar` disposes with
  // `?.`. It has to ask before it registers the new grammar, since afterwards the same call would
  // hand back the new one.
  export const TokenizationRegistry: { get(language: string): { dispose(): void } | null };
}

declare module 'monaco-editor/platform/actions/common/actions' {
  export const MenuId: { EditorContext: object };
  // An entry may come without a `command`, so readers have to check for it. `title` is left
  // writable because `renameMenuEntry` changes the entry in place.
  export const MenuRegistry: { getMenuItems(menu: object): { command?: { id: string; title: string } }[] };
}

/** Its model works without a page, which is how tests use it. */
declare module 'monaco-editor/editor/common/core/range' {
  export { Range } from 'monaco-editor/editor';
}
declare module 'monaco-editor/editor/common/model/textModel' {
  export const TextModel: {
    new (text: string, language: string, options: object, uri: null, ...services: unknown[]): object;
    DEFAULT_CREATION_OPTIONS: object;
  };
}
declare module 'monaco-editor/editor/common/services/languageService' {
  export const LanguageService: new () => object;
}
declare module 'monaco-editor/platform/undoRedo/common/undoRedoService' {
  export const UndoRedoService: new (dialogs: object, notices: object) => object;
}
