import { isClosing, linesAround, readLines, statementsIn, type Token, unpaired } from '@pelmora/statements';

/** What begins a statement that others stand in. */
export const headers = 'if|elif|else|while|for|def|class|try|except|finally|with';

/** What Python says of it, or would if it knew more, and the line. */
type Mistake = [said: string, line: number];

const signsOf = (code: readonly Token[]): string => {
  const signs = code.map(({ type, text }) => (type === 'string' ? '""' : text));
  return code[0] ? `${' '.repeat(code[0].offset)} ${signs.join(' ')} ` : '';
};

/** What of the program an error names, as a pattern: an unknown name, or in a controller's words a comparison. */
function signIn(error: string): string {
  const [, name] = /(?:NameError: name|attribute) '([\w\x80-\uffff]+)'/.exec(error) ?? [];
  return name ?? (/__[lg][te]__/.test(error) ? '[<>]=?|range|max|min|sort|sorted' : '');
}

const depthOf = (code = '') => code.search(/\S/);

/**
 * Whether a function, a loop or an "if" has no commands yet, so that what stands below it belongs elsewhere. Else that has only lost its
 * blanks. `between` has the lines from one to the other as they were typed.
 */
function isUnfinished(head: string, between: readonly string[], next: string): boolean {
  const depth = depthOf(head);
  // Code stands one blank further to the right here than where it was typed.
  if (depthOf(next) < depth || between.some((text) => depthOf(text) >= depth)) return true;
  const [kind, name] = head.trim().split(' ');
  const [word = ''] = next.trim().split(' ');
  if (word === 'def') return kind !== 'class';
  if (/^(?:elif|else|except|finally)$/.test(word)) return true;
  if (!/^(?:def|class)$/.test(kind!) || word === 'return') return false;
  return next.includes(` ${name} `) || between.some((text) => !text.trim());
}

/** Nobody calls a misspelt "__init__", so Python complains elsewhere: its class takes no values, or its objects lack some. */
function findMisspeltInit(error: string, code: readonly string[]): Mistake | undefined {
  const [, owner] =
    /^(?:TypeError: |AttributeError: ')(\w+)(?:\(\) takes no arg|' object has no attr)/.exec(error) ?? [];
  for (const [index, each] of code.entries()) {
    const [, name] = /^ *def (?!__init__ )(_+ini?ti?_+) /.exec(each) ?? [];
    const head = name && code.slice(0, index).findLast((above) => above && depthOf(above) < depthOf(each));
    if (head?.trim().startsWith(`class ${owner} `))
      return [`TypeError: '__init__' is spelt '${name}'`, index + 1];
  }
  return undefined;
}

/**
 * Finds the line that an error is about, and what the table of mistakes looks at. A controller's Python tells the line that it has come
 * to, which may be further down, and often no more than "invalid syntax".
 */
export function locateMistake(error: string, source: string, told: number): { line: number; seen: string } {
  const texts = source.split('\n');
  const lines = readLines(texts, 'python');
  const code = lines.map((line) => signsOf(line.code));
  const statementAt = (line: number) => {
    const { first, last } = linesAround(statementsIn(texts, 'python'), line - 1);
    const signs = signsOf(lines.slice(first, last + 1).flatMap((each) => each.code));
    return { first, last, signs, text: texts.slice(Math.max(0, first), last + 1).join('\n') };
  };
  /** The next line with code, or 0. */
  const lineBelow = (line: number) => code.findIndex((each, index) => index >= line && each) + 1;
  const next = lineBelow(told);

  /** What is wrong if a function, a loop or an "if" with nothing in it stands in this line. */
  const findEmpty = (line: number): Mistake | undefined => {
    const { first, last, signs } = statementAt(line);
    const below = lineBelow(last + 1);
    const isHead = RegExp(`^ *(?:${headers}) (?:.* )?: $`).test(signs);
    if (!isHead || depthOf(code[below - 1]) > depthOf(signs)) return undefined;
    return !below || isUnfinished(signs, texts.slice(last + 1, below - 1), code[below - 1]!)
      ? ['IndentationError: nothing inside', first + 1]
      : ['IndentationError: expected', below];
  };
  // Most name the line below. Where nothing there could be inside, some name the line itself.
  const lineAbove = code.slice(0, Math.max(0, told - 1)).findLastIndex(Boolean) + 1;
  const asksForMore = error.startsWith('IndentationError: expected');
  const cause =
    ((asksForMore || error.startsWith('SyntaxError: invalid syntax')) && findEmpty(lineAbove)) ||
    (asksForMore && findEmpty(told)) ||
    findMisspeltInit(error, code);
  let [said, line] = cause || [error, told];

  if (said.startsWith('SyntaxError')) {
    const signs = lines.flatMap((each, index) => each.code.map((sign) => ({ ...sign, line: index + 1 })));
    // In a text without an end, nothing can close a bracket.
    const alone = lines.at(-1)?.endState ? [] : unpaired(signs).map((at) => signs[at]!);
    // In "([)" it is the one before the ")".
    const lost = alone[Math.max(0, alone.findIndex(({ text }) => isClosing(text)) - 1)];
    const { first } = statementAt(told);
    if (lines[told - 1]?.tokens.some(({ type }) => type === 'open')) said = 'SyntaxError: unterminated';
    else if (lost && lost.line <= told)
      [said, line] = [`SyntaxError: '${lost.text}' was never closed`, lost.line];
    // "if x > 3 {" takes all lines along, down to the "}".
    else if (/^ *(?:if|elif|while|for|def) .*{ $/.test(code[first] ?? '')) line = first + 1;
  } else if (said.includes("unindent doesn't")) line = next || told;
  else if (!RegExp(signIn(said)).test(statementAt(told).text)) {
    // A loop looks at its head again when its last line is done, and "try" looks at the "except" below.
    const head = RegExp(`^ *(?:while|for|except) (?:.* )?(?:${signIn(said)}) `);
    line = code.slice(0, next || told).findLastIndex((each) => head.test(each)) + 1 || told;
  }

  const { first, signs } = statementAt(line);
  const above = code.slice(0, Math.max(0, first)).filter(Boolean).reverse();
  return { line, seen: [said, signs, ...above, ''].join('\n') };
}
