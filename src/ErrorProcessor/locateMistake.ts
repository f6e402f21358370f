import { isClosing, linesAround, readLines, statementsIn, type Token, unpaired } from '@pelmora/statements';

const signsOf = (code: readonly Token[]): string => {
  const signs = code.map(({ type, text }) => (type === 'string' ? '""' : text));
  return code[0] ? `${' '.repeat(code[0].offset)} ${signs.join(' ')} ` : '';
};

/** What of the program an error names, as a pattern: an unknown name, or in a controller's words a comparison. */
function signIn(error: string): string {
  const [, name] = /(?:NameError: name|attribute) '([\w\x80-\uffff]+)'/.exec(error) ?? [];
  return name ?? (/__[lg][te]__/.test(error) ? '[<>]=?|range|max|min|sort|sorted' : '');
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
    return { first, signs, text: texts.slice(Math.max(0, first), last + 1).join('\n') };
  };
  const next = code.findIndex((each, index) => index >= told && each) + 1;
  let [said, line] = [error, told];

  if (error.startsWith('SyntaxError')) {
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
  } else if (error.includes("unindent doesn't")) line = next || told;
  else if (!RegExp(signIn(error)).test(statementAt(told).text)) {
    // A loop looks at its head again when its last line is done, and "try" looks at the "except" below.
    const head = RegExp(`^ *(?:while|for|except) (?:.* )?(?:${signIn(error)}) `);
    line = code.slice(0, next || told).findLastIndex((each) => head.test(each)) + 1 || told;
  }

  const { first, signs } = statementAt(line);
  const above = code.slice(0, Math.max(0, first)).filter(Boolean).reverse();
  return { line, seen: [said, signs, ...above, ''].join('\n') };
}
