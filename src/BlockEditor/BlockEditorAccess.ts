/** Hands out the block library. Nobody else imports it. */
import { BlockEditor, setSurroundings } from '@pelmora/blockeditor-component';
import { i18n } from '../i18n';

export type {
  Alignment,
  BlockArgument,
  BlockColours,
  BlockDefinition,
  BlockDescriptor,
  Blockly,
  EditorBlock,
  Mutator,
  OptionLabel,
  OptionRow,
  ThemeDefinition,
  ValueCheck,
} from '@pelmora/blockeditor-component';
export { getPathToMedia } from '@pelmora/blockeditor-component';

export type TargetLanguage = 'cpp' | 'python' | 'js';

setSurroundings({ text: (key, params) => i18n.t(`blockeditor:${key}`, params) });

let targetLanguage: TargetLanguage | undefined;

/** The language that block generators write while a program is generated. */
export const getTargetLang = (): TargetLanguage | undefined => targetLanguage;
export const setTargetLang = (language: TargetLanguage | undefined): void => {
  targetLanguage = language;
};

export { BlockEditor };
