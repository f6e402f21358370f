/** Decides what is offered at the cursor: members after a point, values in a call, and otherwise the names that exist. */
import { type ApiParameter, CALL } from '@pelmora/robot-api';
import { readBefore, type Token } from '@pelmora/statements';
import type { TextLanguage } from '../../lines/types';
import type { Position } from '../utils/placeCommand';
import { type Scope, valuesOfType } from './argumentValues';
import { chainEndingAt, getNextParsingPoint, isMemberSign } from './chains';
import { buildCodeContext, type CodeContext, type Meaning, meaningOf } from './codeContext';
import { gameElements } from './gameElements';
import { IntellisenseDB } from './IntellisenseDB';
import {
  type CompletionItem,
  type Ending,
  getCodeContext,
  getEnumMemberSuggestions,
  getKeywordArgSuggestion,
  getListSuggestions,
  getMemberSuggestions,
  named,
  setCodeContext,
} from './OrvaneCompletionDataProvider';

/** Has the program read again when its names are next asked for. Most key strokes ask for none. */
export async function BuildContext(
  language: TextLanguage,
  readLines: () => readonly string[],
  readHeader: () => readonly string[] = () => [],
): Promise<void> {
  // Both readers run inside this closure, so they give the text as it stands when the names are
  // asked for, not as it stood at this call. The result is kept until the next call.
  setCodeContext(() => buildCodeContext(readLines(), new IntellisenseDB(language), readHeader()));
}

const keywords: Record<TextLanguage, string> = {
  python: `and break class continue def elif else except False for from global if import in is None not or pass return True try
    while abs float int len max min print range round str`,
  cpp: `auto bool break case char class const continue default do double else enum false float for if int printf return static
    struct switch true void while`,
};

/** After these words a new name is made up. */
const naming = /^(def|class|for|as|void|int|double|float|bool|char|auto|struct)$/;

/**
 * A repeated key keeps its first place in the list but takes the last item given. Callers
 * therefore put the item that should win last. The detail is part of the key, so overloads with
 * different parameter lists both stay.
 */
const once = (items: CompletionItem[]): CompletionItem[] => [
  ...new Map(items.map((item) => [`${item.label}${item.detail}`, item])).values(),
];

/** Which argument of which call the tokens end in. */
function enclosingCall(tokens: readonly Token[]) {
  let index = 0;
  // Brackets that are closed already are stepped over, so in `f(g(1, 2), ` the comma inside `g`
  // does not count. The walk meets one comma before the parenthesis of `f`, which gives index 1.
  let at = getNextParsingPoint(tokens, tokens.length - 1);
  const typed = tokens.slice(at + 1).map(({ text }) => text);
  for (; tokens[at]?.text === ','; index++) at = getNextParsingPoint(tokens, at - 1);
  // For `wait(5, units=` the typed part is `units` and `=`, so the keyword is `units`. Any other
  // text after the separator is an expression already begun, and the next line gives up on it.
  const keyword = typed.length === 2 && typed[1] === '=' ? typed[0] : undefined;
  if (tokens[at]?.text !== '(' || (typed.length > 0 && !keyword)) return undefined;
  return { chain: chainEndingAt(tokens, at - 1).chain, index, keyword };
}

export class OrvaneContextBuilder {
  constructor(
    private readonly language: TextLanguage,
    private readonly db = new IntellisenseDB(language),
  ) {}

  /**
   * The checks go from the narrowest place to the widest: text that takes no names, members after
   * a sign, new names, modules, then values and general names. Each early return keeps the later
   * lists out.
   */
  getCompletionItems(
    lines: readonly string[],
    position: Position,
    context: CodeContext = getCodeContext() ?? buildCodeContext(lines, this.db),
  ): CompletionItem[] {
    const { tokens, endState } = readBefore(lines, position, this.language);
    const { lineNumber, column } = position;
    const last = tokens.at(-1);
    // Columns count from 1 and offsets from 0: `cam` at offset 0 ends at 3, which touches a cursor
    // in column 4.
    const touches = !!last && last.offset + last.text.length === column - 1;
    if (endState || /remark|open/.test(last?.type ?? '') || (touches && last.type === 'number')) return [];
    const isInWord = touches && last.type === 'identifier';
    // The word being typed is taken off, so `def my` is judged by `def` just as an empty place
    // after it is.
    const before = isInWord ? tokens.slice(0, -1) : tokens;
    // The rest of the word under the cursor goes too. With the cursor inside `drive(`, this begins
    // with the parenthesis, and no second pair is inserted.
    const after = (lines[lineNumber - 1] ?? '').slice(column - 1).replace(/^\w*/, '');
    const scope = { db: this.db, context };
    const previous = before.at(-1)?.text ?? '';

    if (isMemberSign(before.at(-1))) {
      const { chain } = chainEndingAt(before, before.length - 2);
      return once(this.membersOf(meaningOf(chain, context, this.db), { ...scope, device: chain[0] }, after));
    }
    if (naming.test(previous)) return [];
    if (before.length === 1 && ['import', 'from'].includes(previous))
      return this.db.getModules().map((name) => named(name, 'Module'));
    // An empty list from the first call still counts as an answer. Only undefined, for no such
    // comparison, lets the arguments be looked for.
    const fitting = this.identities(before, scope) ?? this.argumentsOf(before, scope, after);
    // Right after `(`, `,` or `=` the general names wait for a first letter. After a plain `x =`
    // outside of a call, the list is therefore empty until then.
    const isAtArgument = !isInWord && /^[(,]$|=$/.test(previous);
    // What fits the place wins over the same name in the general list.
    return once([...(isAtArgument ? [] : this.names(scope, after)), ...fitting]);
  }

  /** Whether the word that ends at the cursor can stand as it is. A robot's command still wants its arguments. */
  isWholeWord(lines: readonly string[], position: Position): boolean {
    const { tokens } = readBefore(lines, position, this.language);
    const last = tokens.at(-1);
    if (last?.type !== 'identifier' || last.offset + last.text.length !== position.column - 1) return false;
    // Any letter can be somebody's variable.
    if (last.text.length === 1 && !isMemberSign(tokens.at(-2))) return true;
    // A function is a snippet as long as no parenthesis follows the cursor, so its bare name does
    // not count as whole. With `(` behind it the same name does.
    return this.getCompletionItems(lines, position).some(
      ({ label, isSnippet }) => label === last.text && !isSnippet,
    );
  }

  private membersOf(meaning: Meaning | undefined, scope: Scope, after: string): CompletionItem[] {
    const { db } = this;
    switch (meaning?.kind) {
      case 'object':
        // A list offers nothing itself. Once it is indexed, as in `objects[0].`, its meaning is no
        // longer a container and the members of the item appear.
        return meaning.container ? [] : getMemberSuggestions(db.getMembers(meaning.owner), scope, after);
      case 'enum':
        return db
          .getEnumValues(meaning.row)
          .map(({ name, sortText }) => named(name, 'EnumMember', { sortText }));
      case 'class':
        return [
          ...getMemberSuggestions(db.getStaticMembers(meaning.owner), scope, after),
          ...this.types(db.nameOf(meaning.owner) + db.scope),
        ];
      case 'namespace':
        return this.libraryNames(scope, after);
      default:
        return [];
    }
  }

  /** The classes and enumerations whose names go on from the prefix by one word. */
  private types(prefix: string): CompletionItem[] {
    const { classes, enums } = this.db.api;
    return [...classes, ...enums].flatMap((row) => {
      const name = this.db.nameOf(row);
      const rest = name.startsWith(prefix) ? name.slice(prefix.length) : '';
      // With the prefix `A::`, `A::B` is offered as `B`, while `A::B::C` leaves `B::C` and is
      // dropped. Rows without a name in this language leave an empty rest and go as well.
      return /^\w+$/.test(rest)
        ? named(rest, 'values' in row ? 'Enum' : 'Class', { documentation: row.help })
        : [];
    });
  }

  private libraryNames(scope: Scope, after: string): CompletionItem[] {
    const { db } = this;
    // Values that need their enumeration's name in front contain a point or colons and fail the
    // test. They are reached through the enumeration instead.
    const constants = db.api.enums
      .flatMap((row) => db.getEnumValues(row))
      .filter(({ text }) => /^\w+$/.test(text));
    return [
      ...this.types(''),
      ...constants.map(({ text }) => named(text, 'EnumMember')),
      ...getMemberSuggestions(db.api.members.filter(db.nameOf), scope, after),
    ];
  }

  private names(scope: Scope, after: string): CompletionItem[] {
    const { variables, functions, imports, instances } = scope.context;
    // The ranks sort the program's own names first, then keywords, then the library, all behind
    // the fitting values. The array runs the other way round, so that a program's own name
    // replaces a library row with the same key.
    const ranked = (rank: string) => (item: CompletionItem) => ({
      ...item,
      sortText: `zz${rank}${item.label}`,
    });
    return [
      ...this.libraryNames(scope, after).map(ranked('c')),
      ...keywords[this.language]
        .split(/\s+/)
        .map((word) => named(word, 'Keyword'))
        .map(ranked('b')),
      ...[
        ...this.db.getModules().flatMap((name) => (imports.has(name) ? named(name, 'Module') : [])),
        ...[...functions].map((name) => named(name, 'Method')),
        ...[...variables].map((name) =>
          named(name, 'Variable', { documentation: instances.get(name)?.owner.help }),
        ),
      ].map(ranked('a')),
    ];
  }

  /** After `.id ==`: what a camera's object can be. */
  private identities(tokens: readonly Token[], scope: Scope): CompletionItem[] | undefined {
    if (
      !/\.id[=!]=$/.test(
        tokens
          .slice(-3)
          .map(({ text }) => text)
          .join(''),
      )
    )
      return undefined;
    const { db, context } = scope;
    const taught = [...context.instances.values()].filter(({ owner }) => /desc$/.test(db.nameOf(owner)));
    return [
      ...getListSuggestions([
        ...taught.map(({ instanceName }) => `${instanceName}.id`),
        ...gameElements(scope),
      ]),
      ...db.api.enums
        .filter((row) => db.nameOf(row) === 'GameElements')
        .flatMap((row) => getEnumMemberSuggestions(row, db)),
    ];
  }

  private overloadsOf(meaning: Meaning | undefined): ApiParameter[][] {
    if (meaning?.kind === 'class') return meaning.owner.constructors;
    if (meaning?.kind === 'function') return meaning.overloads.map(({ parameters }) => parameters);
    // An object can be called too, if its class has a member named `CALL`. `getMembers` leaves
    // that one out unless it is asked for by name.
    const called = meaning?.kind === 'object' ? this.db.getMembers(meaning.owner, CALL) : [];
    return called.flatMap((member) => (member.kind === 'function' ? [member.parameters] : []));
  }

  private argumentsOf(tokens: readonly Token[], outer: Scope, after: string): CompletionItem[] {
    const call = enclosingCall(tokens);
    if (!call) return [];
    const { chain, index, keyword } = call;
    const scope = { ...outer, device: chain.length > 1 ? chain[0] : undefined };
    // Where overloads offer the same value the first one decides what follows it.
    return [...this.overloadsOf(meaningOf(chain, scope.context, this.db))].reverse().flatMap((parameters) => {
      const rest = parameters.findIndex(({ isRest }) => isRest);
      // Every argument from the rest parameter on belongs to it: with the rest at 1, the argument
      // at index 4 maps to 1. An index past the end, or an unknown keyword, finds no parameter and
      // yields nothing.
      const at = keyword
        ? parameters.findIndex(({ name }) => name === keyword)
        : Math.min(index, rest < 0 ? index : rest);
      const parameter = parameters[at];
      if (!parameter) return [];
      const next = keyword ? undefined : parameters[at + 1];
      // The call goes on where this form of it ends.
      if (!keyword && !next && !parameter.isRest && /^\s*,/.test(after)) return [];
      // For a form `(x, y, [z])`, a value for `x` brings a comma because `y` is required. A value
      // for `y` brings the closing parenthesis, unless the rest of the line already has a comma or
      // a parenthesis.
      const isMoreDue = !!next && !next.isOptional && !next.isRest;
      const ending: Ending = {
        insertComma: isMoreDue && !/^\s*,/.test(after),
        lastParam: !isMoreDue && !/[,)]/.test(after),
      };
      // The kind that is wanted most comes first, and all of it.
      const values = parameter.types.flatMap((type, place) => {
        const row = this.db.enumOfType(type);
        const items = row
          ? getEnumMemberSuggestions(row, this.db, ending)
          : getListSuggestions(valuesOfType(type, scope), ending);
        // The place of the type leads the key, so `0_Y_002` stays ahead of `1_Y_001`.
        return items.map((item) => ({ ...item, sortText: `${place}_${item.sortText}` }));
      });
      // Keywords are offered from the first optional parameter on, the current one included, or
      // once a rest parameter has taken at least one value. For `f(a, [b], [c])` at index 1 these
      // are `b=` and `c=`.
      const takesKeywords = this.language === 'python' && !keyword && (parameter.isOptional || index > at);
      const optional = takesKeywords ? parameters.slice(at).filter(({ isOptional }) => isOptional) : [];
      return [...values, ...optional.map(getKeywordArgSuggestion)];
    });
  }
}
