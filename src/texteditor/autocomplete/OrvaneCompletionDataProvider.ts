/** Makes the rows of the completion list, and keeps the context that they are chosen by. */
import type { ApiEnum, ApiFunction, ApiMember, ApiParameter } from '@pelmora/robot-api';
import { exampleArguments, type Scope } from './argumentValues';
import type { CodeContext } from './codeContext';
import type { IntellisenseDB } from './IntellisenseDB';

export type ItemKind =
  'Method' | 'Field' | 'Variable' | 'Class' | 'Enum' | 'EnumMember' | 'Keyword' | 'Module' | 'Value';

export interface CompletionItem {
  label: string;
  insertText: string;
  kind: ItemKind;
  /** Without it the label decides the order. */
  sortText?: string;
  /** The text has places that the tab key visits. */
  isSnippet?: boolean;
  /** The list opens again for the next argument. */
  reopens?: boolean;
  /** Stands beside the label. */
  detail?: string;
  documentation?: string;
}

/** What follows an argument: a comma where another must come, the parenthesis after the last. */
export interface Ending {
  insertComma?: boolean;
  lastParam?: boolean;
}

let readContext: (() => CodeContext) | undefined;
let codeContext: CodeContext | undefined;

export function getCodeContext(): CodeContext | undefined {
  codeContext ??= readContext?.();
  return codeContext;
}
export function setCodeContext(read: () => CodeContext): void {
  readContext = read;
  codeContext = undefined;
}

export const named = (label: string, kind: ItemKind, more?: Partial<CompletionItem>): CompletionItem => ({
  label,
  insertText: label,
  kind,
  ...more,
});

const ended = (item: CompletionItem, { insertComma, lastParam }: Ending): CompletionItem => ({
  ...item,
  insertText: item.insertText + (lastParam ? ')' : insertComma ? ',' : ''),
  reopens: insertComma,
});

export const getEnumMemberSuggestions = (
  row: ApiEnum,
  db: IntellisenseDB,
  ending: Ending = {},
): CompletionItem[] =>
  db
    .getEnumValues(row)
    .map(({ text, sortText }) =>
      ended(named(text, 'EnumMember', { sortText, documentation: row.help }), ending),
    );

/** Has the items of a list keep their order, and the lists that of their letters. */
export const inOrder = (list: string, index: number): string =>
  `${list}_${String(index + 1).padStart(3, '0')}`;

/** They keep their order. */
export const getListSuggestions = (texts: readonly string[], ending: Ending = {}): CompletionItem[] =>
  texts.map((text, index) => ended(named(text, 'Value', { sortText: inOrder('Y', index) }), ending));

export const getKeywordArgSuggestion = ({ name }: ApiParameter): CompletionItem =>
  named(`${name}=`, 'Field', { sortText: `z_${name}`, reopens: true });

const parameterList = ({ parameters }: Pick<ApiFunction, 'parameters'>): string =>
  `(${parameters.map(({ name, isOptional, isRest }) => (isRest ? `${name}…` : isOptional ? `[${name}]` : name)).join(', ')})`;

/** A function comes as a whole call, unless its parentheses are there already. `after` is the rest of the line. */
export function getMemberSuggestions(
  members: readonly ApiMember[],
  scope: Scope,
  after: string,
): CompletionItem[] {
  const { db } = scope;
  return members
    .filter(({ isUnlisted }) => !isUnlisted)
    .map((member, index) => {
      const name = db.nameOf(member);
      // The table begins with what is used most.
      const more = { documentation: member.help, sortText: inOrder('M', index) };
      if (member.kind === 'field') return named(name, 'Field', more);
      const item = named(name, 'Method', { ...more, detail: parameterList(member) });
      if (after.startsWith('(')) return item;
      const places = exampleArguments(member.parameters, scope).map(
        (text, index) => `\${${index + 1}:${text.replace(/[\\$}]/g, '\\$&')}}`,
      );
      const end = db.language === 'cpp' && member.returns === 'void' && after.trim() === '' ? ';' : '';
      return { ...item, insertText: `${name}(${places.join(', ')})${end}`, isSnippet: true };
    });
}
