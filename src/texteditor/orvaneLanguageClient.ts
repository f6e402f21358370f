/** Answers the editor's requests for completion. There is never more than one registration. */
import { capitalised } from '@pelmora/basics';
import type { AppStateRecord } from '../AppInfo';
import type { TextLanguage } from '../lines/types';
import { getLogger } from '../logger';
import type { CompletionItem } from './autocomplete/OrvaneCompletionDataProvider';
import { OrvaneContextBuilder } from './autocomplete/OrvaneContextBuilder';
import { languages, Range } from './codeEditor';
import { registerLanguage } from './languages';
import { fileTypes, getLangaugeID, languageForFileType } from './languages/identifiers';
import { loadRobotText } from './robotText';

const log = getLogger('OrvaneContextBuilder');

let registration: { dispose(): void } | undefined;
let lastStart = 0;

function toEditorItem(item: CompletionItem, range: Range): languages.CompletionItem {
  const { label, detail, insertText, sortText, documentation } = item;
  return {
    label: { label, detail },
    insertText,
    sortText,
    // In C++ a device is often called like its class, with a capital: small letters offer the device first.
    filterText: item.kind === 'Class' ? capitalised(label) : undefined,
    documentation,
    range,
    kind: languages.CompletionItemKind[item.kind],
    insertTextRules: item.isSnippet ? languages.CompletionItemInsertTextRule.InsertAsSnippet : undefined,
    command: item.reopens ? { id: 'editor.action.triggerSuggest', title: 'Suggest' } : undefined,
  };
}

export function deInit(): void {
  lastStart++;
  registration?.dispose();
  registration = undefined;
}

export async function Init(
  language: TextLanguage,
  platform: string,
  targetMode: AppStateRecord['targetMode'],
  robotModel: string | null,
  hardwareTarget: AppStateRecord['hardwareTarget'],
): Promise<void> {
  log.debug(
    `orvane-language-client : Start up -> language : ${language}, platform : ${platform}, targetMode: ${targetMode}, hardwareTarget: ${hardwareTarget} `,
  );
  deInit();
  const start = lastStart;
  await loadRobotText();
  if (start !== lastStart) return;
  const builder = new OrvaneContextBuilder(language);
  // For a virtual robot the files have another language than the one that completion is filed under.
  const served = new Set([
    getLangaugeID(language, platform, targetMode, robotModel, hardwareTarget),
    languageForFileType(fileTypes[language], targetMode, robotModel, hardwareTarget),
  ]);
  registration = languages.registerCompletionItemProvider(
    [...served].map((id) => registerLanguage(id)),
    {
      triggerCharacters: ['.', '(', ',', ' ', '=', ...(language === 'cpp' ? [':'] : [])],
      provideCompletionItems(model, position, { triggerCharacter }) {
        const { lineNumber, column } = position;
        const typed = model.getLineContent(lineNumber).slice(0, column - 1);
        // A blank, or a single colon, ends many things: a list there would catch the next Enter.
        if (triggerCharacter && !/([.(=]|::|[,=] ?|^(import|from) )$/.test(typed)) return { suggestions: [] };
        const range = new Range(
          lineNumber,
          model.getWordUntilPosition(position).startColumn,
          lineNumber,
          column,
        );
        return {
          incomplete: false,
          suggestions: builder
            .getCompletionItems(model.getLinesContent(), position)
            .map((item) => toEditorItem(item, range)),
        };
      },
    },
  );
}
