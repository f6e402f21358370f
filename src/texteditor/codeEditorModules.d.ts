/** These parts of the library come without types. */
declare module 'monaco-editor/languages/definitions/*' {
  import type { languages } from 'monaco-editor/editor';
  export const conf: languages.LanguageConfiguration;
  export const language: languages.IMonarchLanguage & { keywords: string[] };
}

declare module 'monaco-editor/editor/common/languages' {
  export const TokenizationRegistry: { get(language: string): { dispose(): void } | null };
}

declare module 'monaco-editor/platform/actions/common/actions' {
  export const MenuId: { EditorContext: object };
  export const MenuRegistry: { getMenuItems(menu: object): { command?: { id: string; title: string } }[] };
}
