/**
 * Where a statement of a program begins and ends, and what is text or a remark. Whoever reads code asks here. It takes half-written
 * programs as they are: what somebody has left open must not make the lines around it another program.
 */

export type TextLanguage = 'cpp' | 'python';

export interface Token {
  /** The lines between it and the first one of its statement. */
  line: number;
  /** From the start of its line, counted from 0. */
  offset: number;
  text: string;
  /** "open" is a text that its line ends, though nobody has closed it. A command such as "#define" counts as a remark. */
  type: 'identifier' | 'number' | 'string' | 'open' | 'remark' | 'sign';
  /** A piece of a text or a remark that began in a line above. */
  isRest?: boolean;
}

export interface Statement {
  /** Its lines, counted from 0. Another statement may begin or end in them. */
  first: number;
  last: number;
  /** Without remarks. The same array as long as its text is the same. */
  tokens: readonly Token[];
}

/** One line, with all that is in it. */
export interface Row {
  tokens: readonly Token[];
  /** What has to come before there is code again; empty in code. */
  endState: string;
}

/** Its blanks in front belong to a text that began in a line above. */
export const beginsInText = ({ tokens: [first] }: Row): boolean => !!first?.isRest && first.type !== 'remark';

/** What can be said of a line without the others. */
interface Line extends Row {
  /** Neither remarks nor what belongs to an open text. */
  code: readonly Token[];
  /** Its statements, if it stands alone. */
  statements: readonly (readonly Token[])[];
  /** The places in the code of brackets whose partner is in another line. */
  brackets: readonly number[];
  /** Nothing that is open above it can be meant to go on here. */
  isBeginning: boolean;
  /** It goes on with the line above it, or with the next one, though no bracket is open. */
  follows: boolean;
  leads: boolean;
  /** None of this is so, as with most lines. */
  isPlain: boolean;
}

const string = String.raw`"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'`;
/** People also write names with letters that `\w` does not know. */
export const letter = String.raw`[\w\x80-\uffff]`;
const word = String.raw`(?<identifier>(?!\d)${letter}+)|(?<number>\d(?:'?[\w.])*)`;
const signs = String.raw`::|:=|->|<<|&&|\|\||\+\+|--|[=!<>+*/%-]=|\S`;

const pieces: Record<TextLanguage, RegExp> = {
  python: new RegExp(
    `(?<remark>#.*)|[a-zA-Z]{0,2}(?:(?<long>"""|''')|(?<string>${string})|(?<open>["'].*))|${word}|${signs}`,
    'g',
  ),
  cpp: new RegExp(
    String.raw`(?<remark>//.*)|^\s*(?<rule>#.*)|(?<long>/\*|R"\w*\()|(?<string>${string})|(?<open>["'].*)|${word}|${signs}`,
    'g',
  ),
};

/** Stands for the end of a line: a backslash there takes the next line along. */
const endOfLine = '\n';

/** Behind the sign that ends a text or a remark. Nothing where that is not in this line. */
function endOf(state: string, line: string, from: number): number | undefined {
  let at = line.indexOf(state, from);
  // In the texts of most kinds a backslash takes the meaning from what follows it.
  if (at >= 0 && /^["']/.test(state) && line.includes('\\')) {
    at = from;
    while (at < line.length && !line.startsWith(state, at)) at += line[at] === '\\' ? 2 : 1;
    if (at >= line.length) return undefined;
  }
  return at < 0 ? undefined : at + state.length;
}

function readRow(line: string, startState: string, language: TextLanguage): Row {
  const tokens: Token[] = [];
  const add = (offset: number, end: number | undefined, type: Token['type'], isRest?: boolean) =>
    tokens.push({ line: 0, offset, text: line.slice(offset, end), type, isRest });
  const goesOn = line.endsWith('\\');
  /** What is ended by its line, unless that ends in a backslash. */
  const stateBehind = (state: string) => (state.length > 1 || goesOn ? state : '');

  let at = 0;
  if (startState) {
    const end = endOf(startState, line, 0);
    const endState = end === undefined ? stateBehind(startState) : '';
    const isLost = end === undefined && !endState;
    add(0, end, !/["']/.test(startState) ? 'remark' : isLost ? 'open' : 'string', true);
    if (end === undefined) return { tokens, endState };
    at = end;
  }
  const pattern = pieces[language];
  for (;;) {
    pattern.lastIndex = at;
    const found = pattern.exec(line);
    if (!found) return { tokens, endState: '' };
    at = pattern.lastIndex;
    const { long, remark, rule, open, string, identifier, number } = found.groups ?? {};
    if (long) {
      const state = long === '/*' ? '*/' : long.startsWith('R') ? `)${long.slice(2, -1)}"` : long;
      const end = endOf(state, line, at);
      add(found.index, end, long === '/*' ? 'remark' : 'string');
      if (end === undefined) return { tokens, endState: state };
      at = end;
    } else if (remark || rule || open) {
      add(rule ? line.indexOf('#') : found.index, undefined, open ? 'open' : 'remark');
      if (open) return { tokens, endState: stateBehind(open.charAt(0)) };
      return { tokens, endState: language === 'cpp' ? stateBehind(endOfLine) : '' };
    } else add(found.index, at, string ? 'string' : identifier ? 'identifier' : number ? 'number' : 'sign');
  }
}

const openings: Record<string, string> = { ')': '(', ']': '[', '}': '{' };
export const isOpening = (text = ''): boolean => text === '(' || text === '[' || text === '{';
export const isClosing = (text = ''): boolean => text === ')' || text === ']' || text === '}';

/** The places of brackets that have no partner among the tokens. */
export function unpaired(tokens: readonly Token[]): number[] {
  const places: number[] = [];
  for (const [at, { text }] of tokens.entries()) {
    const partner = openings[text];
    if (partner && tokens[places.at(-1) ?? -1]?.text === partner) places.pop();
    else if (partner || isOpening(text)) places.push(at);
  }
  return places;
}

const openEnd = /^([-+*/%=&|^?:,]|[-+*/%=!<>]=|<<|&&|\|\||return)$/;
const openBeginning = /^([-+?:.=]|[-+=]=|<<|->|&&|\|\|)$/;

/** Whether C++ goes on from one sign to the next though no bracket is open. A semicolon may have been forgotten there. */
export const goesOn = (last = '', next = ''): boolean => openEnd.test(last) || openBeginning.test(next);

const labels = /^(case|default|public|private|protected)$/;
const isLabel = (tokens: readonly Token[]) =>
  tokens.at(-1)?.text === ':' && (tokens.length === 2 || labels.test(tokens[0]!.text));

const types = /^(class|struct|union|namespace|extern)$/;

/** Whether a brace behind these pieces of C++ holds statements, and not values. Nothing where that is as around it. */
export function holdsStatements(before: readonly Token[]): boolean | undefined {
  const last = before.at(-1)?.text ?? ';';
  if (/^[;{}:]$/.test(last)) return undefined;
  if (/^[=,(]$/.test(last)) return false;
  if (/^(\)|const|override|noexcept|final|mutable|try|else|do)$/.test(last) || before.at(-2)?.text === '->')
    return true;
  // Behind a name such brackets hold the number of an item, and otherwise what a function takes along.
  if (last === ']') {
    const start = before.findLastIndex(({ text }) => text === '[');
    return !/[\w)\]]$/.test(before[start - 1]?.text ?? '');
  }
  const start = before.findLastIndex(({ text }) => /^[;{}]$/.test(text)) + 1;
  return before.some(({ text }, at) => at >= start && types.test(text) && before[at - 1]?.text !== 'enum');
}

/** One that is open. */
interface Bracket {
  text: string;
  /** It holds statements of their own. */
  isBlock: boolean;
}

const opensBlock = (before: readonly Token[], around?: Bracket) =>
  holdsStatements(before) ?? around?.isBlock ?? true;

const beginnings =
  /^(assert|async|break|class|continue|def|del|elif|except|finally|global|import|nonlocal|pass|raise|return|try|while|with)$/;

/** In Python a statement may stand behind them, in their line. */
const headers = /^(if|elif|else|for|while|with|try|except|finally|def|class|async)$/;

/** The statements of lines that belong together. */
function parted(tokens: readonly Token[], language: TextLanguage): Token[][] {
  const statements: Token[][] = [];
  const open: Bracket[] = [];
  let start = 0;
  const endBefore = (end: number) => {
    if (end > start) statements.push(tokens.slice(start, end));
    start = end;
  };
  for (const [at, { text }] of tokens.entries()) {
    const first = tokens[start]?.text ?? '';
    const isInside = open.length > 0 && !open.at(-1)!.isBlock;
    if (text === ';' && language === 'python') {
      endBefore(at);
      start++;
    } else if (text === ';' && !(isInside && first === 'for')) endBefore(at + 1);
    else if (text === ':' && language === 'python' && !isInside && headers.test(first)) endBefore(at + 1);
    else if (isOpening(text)) {
      const isBlock = language === 'cpp' && text === '{' && opensBlock(tokens.slice(0, at), open.at(-1));
      open.push({ text, isBlock });
      if (isBlock) endBefore(at + 1);
    } else if (openings[text]) {
      const opened = open.findLastIndex((each) => each.text === openings[text]);
      if (text === '}' && (open[opened]?.isBlock ?? language === 'cpp')) endBefore(at);
      if (opened >= 0) open.length = opened;
    }
  }
  endBefore(tokens.length);
  return statements;
}

/** Far more than a program has lines. Each key stroke leaves one behind. */
const mostKnown = 20_000;
const known: Record<TextLanguage, Map<string, Line>> = { python: new Map(), cpp: new Map() };

const isBesideCode = ({ type, isRest }: Token) => type === 'remark' || type === 'open' || !!isRest;

function readLine(text: string, startState: string, language: TextLanguage): Line {
  const key = startState ? `${startState}\n${text}` : text;
  const before = known[language].get(key);
  if (before) return before;
  const row = readRow(text, startState, language);
  const code = row.tokens.filter((token) => !isBesideCode(token));
  const [first = '', second = ''] = code.map((token) => token.text);
  const last = code.at(-1)?.text;
  const isPython = language === 'python';
  const brackets = unpaired(code);
  const isBeginning =
    isPython && !startState && (beginnings.test(first) || /^from \w/.test(`${first} ${second}`));
  const follows = !isPython && goesOn('', first);
  const leads = last === '\\' || (!isPython && !isLabel(code) && goesOn(last));
  const isPlain = !(startState || row.endState || brackets.length > 0 || isBeginning || follows || leads);
  const statements = parted(code, language);
  const line = { ...row, code, statements, brackets, isBeginning, follows, leads, isPlain };
  if (known[language].size >= mostKnown) known[language].clear();
  known[language].set(key, line);
  return line;
}

interface Reading {
  texts: readonly string[];
  lines: readonly Line[];
  /** Worked out when they are first asked for. */
  statements?: readonly Statement[];
}

/** What was last read: the program, and the program below the robot's lines. From one key to the next most lines stay. */
const latest: Record<TextLanguage, Reading[]> = { python: [], cpp: [] };

function read(texts: readonly string[], language: TextLanguage): Reading {
  const [first] = texts;
  const before = latest[language].find((each) => each.texts[0] === first) ?? { texts: [], lines: [] };
  const added = texts.length - before.texts.length;
  let start = 0;
  while (start < texts.length && texts[start] === before.texts[start]) start++;
  if (start === texts.length && added === 0) return before;
  let end = texts.length;
  while (end > start + Math.max(0, added) && texts[end - 1] === before.texts[end - 1 - added]) end--;

  let lines = before.lines.slice(0, start);
  let state = lines.at(-1)?.endState ?? '';
  while (lines.length < texts.length) {
    const at = lines.length;
    // What follows is as it was, unless a text or a remark now goes on there, or no longer does.
    if (at >= end && state === (before.lines[at - added - 1]?.endState ?? '')) {
      lines = lines.concat(before.lines.slice(at - added));
      break;
    }
    const line = readLine(texts[at]!, state, language);
    lines.push(line);
    state = line.endState;
  }
  const reading = { texts, lines };
  latest[language] = [reading, ...latest[language].filter((each) => each !== before)].slice(0, 2);
  return reading;
}

export const readLines = (texts: readonly string[], language: TextLanguage): readonly Line[] =>
  read(texts, language).lines;

/** What is open below these lines. */
export const stateBelow = (texts: readonly string[], language: TextLanguage, startState = ''): string =>
  texts.reduce((state, text) => readLine(text, state, language).endState, startState);

/** The last one with code. */
function lineAbove(lines: readonly Line[], index: number): number {
  let above = index - 1;
  while (above >= 0 && lines[above]!.code.length === 0) above--;
  return above;
}

/**
 * For each line that others belong to, the last of them. A bracket that nobody closes takes no line along: somebody is about to close
 * it, and what stands below is meant as it was before.
 */
function lastLines(lines: readonly Line[], language: TextLanguage): Map<number, number> {
  const last = new Map<number, number>();
  let open: (Bracket & { line: number })[] = [];
  /** Where a text of several lines began, and the line that goes on with the next one. */
  let [textStart, leading] = [-1, -1];
  for (let index = 0; index < lines.length; index++) {
    const line = lines[index]!;
    if (line.isPlain && leading < 0) continue;
    const { tokens, code, endState } = line;
    const isRest = !!tokens[0]?.isRest;
    const isAllRest = isRest && !!endState && tokens.length === 1;
    if (isRest && !isAllRest) last.set(textStart, index);
    if (endState && !isAllRest) textStart = index;
    if (code.length === 0) continue;
    if (line.isBeginning) open = [];
    else if (leading >= 0) last.set(leading, index);
    else if (line.follows) last.set(lineAbove(lines, index), index);
    leading = line.leads ? index : -1;
    for (const at of line.brackets) {
      const { text } = code[at]!;
      if (isOpening(text)) {
        const before = () => (at > 0 ? code.slice(0, at) : (lines[lineAbove(lines, index)]?.code ?? []));
        const isBlock = language === 'cpp' && text === '{' && opensBlock(before(), open.at(-1));
        open.push({ text, line: index, isBlock });
        continue;
      }
      const from = open.findLastIndex((each) => each.isBlock || each.text === openings[text]);
      const opened = open[from];
      if (!opened || opened.text !== openings[text]) continue;
      open.length = from;
      if (!opened.isBlock) last.set(opened.line, index);
      // What was open around a block goes on behind it.
      else for (let at = from - 1; at >= 0 && !open[at]!.isBlock; at--) open[at]!.line = index;
    }
  }
  return last;
}

/** The statements of several lines that were last read, by their first line. */
const joined = new WeakMap<Line, { lines: readonly Line[]; statements: readonly Token[][] }>();

function partedTogether(lines: readonly Line[], language: TextLanguage): readonly Token[][] {
  const before = joined.get(lines[0]!);
  if (before?.lines.length === lines.length && lines.every((line, index) => line === before.lines[index]))
    return before.statements;
  // A backslash only says that the line goes on.
  const code = lines.flatMap((each, line) =>
    each.code.flatMap((token) => (token.text === '\\' ? [] : { ...token, line })),
  );
  const statements = parted(code, language);
  joined.set(lines[0]!, { lines, statements });
  return statements;
}

function statementsOf(lines: readonly Line[], language: TextLanguage): Statement[] {
  const ends = lastLines(lines, language);
  const all: Statement[] = [];
  for (let first = 0; first < lines.length; first++) {
    let last = first;
    for (let at = first; at <= last; at++) last = Math.max(last, ends.get(at) ?? at);
    const isAlone = last === first;
    const statements = isAlone
      ? lines[first]!.statements
      : partedTogether(lines.slice(first, last + 1), language);
    for (const tokens of statements) all.push({ first, last, tokens });
    if (!isAlone && statements.length === 0) all.push({ first, last, tokens: [] });
    first = last;
  }
  return all;
}

/** All statements of a program, in their order. A remark or text of several lines is one, too, even if it has no code. */
export function statementsIn(texts: readonly string[], language: TextLanguage): readonly Statement[] {
  const reading = read(texts, language);
  reading.statements ??= statementsOf(reading.lines, language);
  return reading.statements;
}

/** The first and the last of the lines that a line belongs to, counted from 0 as it is. */
export function linesAround(
  statements: readonly Statement[],
  line: number,
): Pick<Statement, 'first' | 'last'> {
  return statements.find(({ first, last }) => first <= line && line <= last) ?? { first: line, last: line };
}

/** What the statement at a place has before it. Lines and columns count from 1. */
export function readBefore(
  texts: readonly string[],
  { lineNumber, column }: { lineNumber: number; column: number },
  language: TextLanguage,
): Row {
  const index = lineNumber - 1;
  const lines = readLines(texts, language);
  const row = readRow((texts[index] ?? '').slice(0, column - 1), lines[index - 1]?.endState ?? '', language);
  const own = statementsIn(texts, language).findLast(({ first, last }) => first < index && index <= last);
  const above = own?.tokens.filter(({ line }) => own.first + line < index) ?? [];
  return { ...row, tokens: [...above, ...row.tokens.filter(({ isRest }) => !isRest)] };
}

/** Whether code can follow this text, and neither a text nor a remark goes on. */
export function endsInCode(text: string, language: TextLanguage, startState = ''): boolean {
  const lines = text.split('\n');
  const state = stateBelow(lines.slice(0, -1), language, startState);
  const { tokens, endState } = readRow(lines.at(-1) ?? '', state, language);
  return endState === '' && !/remark|open/.test(tokens.at(-1)?.type ?? '');
}
