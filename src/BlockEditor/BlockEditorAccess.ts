/** Hands out the block library, with the program's texts, dialogs and log behind it. Nobody else imports it. */
import {
  BlockEditor,
  fetchLibraryTexts,
  setControllerLog,
  setQuestions,
  setSurroundings,
  setWatching,
} from '@pelmora/blockeditor-component';
import { BLOCKEDITOR_MODAL_CONTROL as dialogs } from '../controls/dialogs';
import { watchedValuesPort } from '../controls/monitor';
import { i18n } from '../i18n';
import { getLogger } from '../logger';

export type {
  Alignment,
  BlockArgument,
  BlockColours,
  Blockly,
  EditorBlock,
  Naming,
  OptionLabel,
  OptionRow,
  ThemeDefinition,
  ValueCheck,
} from '@pelmora/blockeditor-component';
export { getPathToMedia } from '@pelmora/blockeditor-component';

export type TargetLanguage = 'cpp' | 'python' | 'js';

const blockText = (key: string, params?: Record<string, unknown>) => i18n.t(`blockeditor:${key}`, params);

setControllerLog(getLogger('BlockEditor'));
setSurroundings({ text: blockText });
setQuestions({
  alert: dialogs.showBlockEditorAlert,
  confirm: dialogs.showBlockEditorConfirm,
  prompt: dialogs.showBlockEditorPrompt,
  list: dialogs.showBlockEditorListPrompt,
  array: dialogs.showBlockEditorArrayPrompt,
});
setWatching({
  isWatched: (value) => watchedValuesPort.current?.isWatched(value) ?? false,
  setWatched: (value, watched) => watchedValuesPort.current?.setWatched(value, watched),
  subscribe: (listener) => watchedValuesPort.current?.subscribe(listener) ?? (() => {}),
});

/** Some of the library's texts have plainer words in the catalogue, under "msg" and the text's name. */
const plainerWords = (lng: string): Record<string, string> =>
  Object.fromEntries(
    i18n.blockTextKeys('msg ').map((key) => [key.slice('msg '.length), blockText(key, { lng })]),
  );

/** The library says these of filled blocks, too. A gap that is one is told as empty in its place. */
const unsaid = { BLOCK_LABEL_HAS_INPUT: '', BLOCK_LABEL_HAS_INPUTS: '' };

const libraryTexts = (language: string) =>
  fetchLibraryTexts(language, () => ({ ...plainerWords(language), ...unsaid }));
i18n.beforeChange(libraryTexts);

/** Puts the library's own words, such as those of its menus, into the language of the page. */
export const updateLibraryTexts = async (language = i18n.language): Promise<void> =>
  (await libraryTexts(language))();

let targetLanguage: TargetLanguage | undefined;

/** The language that block generators write while a program is generated. */
export const getTargetLang = (): TargetLanguage | undefined => targetLanguage;
export const setTargetLang = (language: TargetLanguage | undefined): void => {
  targetLanguage = language;
};

export { BlockEditor };
