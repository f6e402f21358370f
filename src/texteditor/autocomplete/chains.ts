/** Ways to a value, such as `camera.objects[0]`, among the tokens of a program. */
import { isClosing, isOpening, type Token } from '@pelmora/statements';

export const isMemberSign = (token?: Token): boolean => ['.', '::', '->'].includes(token?.text ?? '');

/** Where the bracket that closes at the index was opened; -1 when that was not on this line. */
export function getMatchingBracket(tokens: readonly Token[], index: number): number {
  if (!isClosing(tokens[index]?.text)) return -1;
  for (let at = index, depth = 0; at >= 0; at--) {
    depth += Number(isClosing(tokens[at]?.text)) - Number(isOpening(tokens[at]?.text));
    if (depth === 0) return at;
  }
  return -1;
}

/** The nearest comma or opening bracket at or before the index, outside of closed brackets; -1 when there is none. */
export function getNextParsingPoint(tokens: readonly Token[], index: number): number {
  for (let at = index; at >= 0; at--) {
    if (isClosing(tokens[at]?.text)) at = getMatchingBracket(tokens, at);
    else if (tokens[at]?.text === ',' || isOpening(tokens[at]?.text)) return at;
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
