/** Cuts program text into the tokens that completion reads. It needs no editor, and takes half-written lines. */
import type { TextLanguage } from '../../lines/types';

export interface Token {
  /** From the start of the line, counted from 0. */
  offset: number;
  text: string;
  /** A string that is still open at the end of the line counts as a comment: nothing is offered in either. */
  type: 'identifier' | 'number' | 'string' | 'comment' | 'delimiter';
}

/** The sign that ends the comment or string which is open between two lines; empty outside of one. */
export type LineState = string;

const common = String.raw`(?<string>"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*')|(?<open>["'].*)|(?<identifier>[A-Za-z_]\w*)|(?<number>\d[\w.]*)|::|->|[=!<>+*/-]=|\S`;

const patterns: Record<TextLanguage, RegExp> = {
  python: new RegExp(`(?<long>"""|''')|(?<comment>#.*)|${common}`, 'g'),
  cpp: new RegExp(String.raw`(?<long>/\*)|(?<comment>//.*|^\s*#.*)|${common}`, 'g'),
};

export function tokenizeLine(
  line: string,
  startState: LineState,
  language: TextLanguage,
): { tokens: Token[]; endState: LineState } {
  const tokens: Token[] = [];
  const pattern = patterns[language];
  let state = startState;
  pattern.lastIndex = 0;
  for (;;) {
    if (state) {
      const end = line.indexOf(state, pattern.lastIndex);
      if (end < 0) return { tokens, endState: state };
      pattern.lastIndex = end + state.length;
      state = '';
    }
    const found = pattern.exec(line);
    if (!found) return { tokens, endState: '' };
    const { long, comment, open, string, identifier, number } = found.groups ?? {};
    const type =
      comment || open
        ? 'comment'
        : string
          ? 'string'
          : identifier
            ? 'identifier'
            : number
              ? 'number'
              : 'delimiter';
    if (long) state = long === '/*' ? '*/' : long;
    else tokens.push({ offset: found.index, text: found[0], type });
  }
}

const isOpening = (token?: Token) => token?.text === '(' || token?.text === '[' || token?.text === '{';
const isClosing = (token?: Token) => token?.text === ')' || token?.text === ']' || token?.text === '}';
export const isMemberSign = (token?: Token): boolean => ['.', '::', '->'].includes(token?.text ?? '');

/** Where the bracket that closes at the index was opened; -1 when that was not on this line. */
export function getMatchingBracket(tokens: readonly Token[], index: number): number {
  if (!isClosing(tokens[index])) return -1;
  for (let at = index, depth = 0; at >= 0; at--) {
    depth += Number(isClosing(tokens[at])) - Number(isOpening(tokens[at]));
    if (depth === 0) return at;
  }
  return -1;
}

/** The nearest comma or opening bracket at or before the index, outside of closed brackets; -1 when there is none. */
export function getNextParsingPoint(tokens: readonly Token[], index: number): number {
  for (let at = index; at >= 0; at--) {
    if (isClosing(tokens[at])) at = getMatchingBracket(tokens, at);
    else if (tokens[at]?.text === ',' || isOpening(tokens[at])) return at;
  }
  return -1;
}

/** One step of a way to a value: a name, or `CALLED` or `INDEXED` for brackets after what came before. */
export type Chain = string[];
export const CALLED = '()';
export const INDEXED = '[]';

/** The chain such as `camera.objects[0]` that ends with the token, and where it begins. Empty where none ends there. */
export function chainEndingAt(tokens: readonly Token[], index: number): { chain: Chain; start: number } {
  const chain: Chain = [];
  for (let at = index; ; ) {
    const token = tokens[at];
    if (token?.text === ')' || token?.text === ']') {
      chain.unshift(token.text === ')' ? CALLED : INDEXED);
      at = getMatchingBracket(tokens, at) - 1;
    } else if (token?.type === 'identifier') {
      chain.unshift(token.text);
      if (!isMemberSign(tokens[at - 1])) return { chain, start: at };
      at -= 2;
    } else return { chain: [], start: index + 1 };
  }
}
