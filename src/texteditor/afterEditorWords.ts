/** The editor library's own words, such as those of its find bar. It reads them once, while it loads. */
import { i18n } from '../i18n';
import { getLogger } from '../logger';

const log = getLogger('afterEditorWords');

/** It has no Arabic, and speaks English then. */
const translations: Record<string, (() => Promise<unknown>) | undefined> = {
  de: () => import('monaco-editor/nls/lang/de'),
  es: () => import('monaco-editor/nls/lang/es'),
  fr: () => import('monaco-editor/nls/lang/fr'),
  'zh-CN': () => import('monaco-editor/nls/lang/zh-cn'),
};

let words: Promise<unknown> | undefined;

/** Every module that needs the editor is imported through this. An editor in English is better than none. */
export async function afterEditorWords<Module>(load: () => Promise<Module>): Promise<Module> {
  words ??= Promise.resolve(translations[i18n.language]?.()).catch((error: unknown) =>
    log.warn('the editor stays English:', error),
  );
  await words;
  return load();
}
