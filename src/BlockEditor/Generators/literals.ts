/** What people type into the small blocks that fill a slot. */
import { commonTypeOf } from '../Blocks/aliases';
import { type Block, custom, fieldOf, type GeneratorRow, quote } from './rows';

export const numberTypes = ['math_number', 'math_integer', 'math_positive_number_only', 'math_number_string'];

const decimal = /^\s*[-+]?(\d+\.?\d*|\.\d+)(e[-+]?\d+)?\s*$/i;

/**
 * The number in such a block; nothing when it holds words. Digits that a text operator gets are words, as typed, and so are those of
 * a phone number or of "007" where they are shown.
 */
export function typedNumber(block: Block): number | undefined {
  const socket = block.outputConnection?.targetConnection?.getParentInput();
  const typed = fieldOf(block, 'NUM');
  if (socket?.name.startsWith('STRING') || (socket?.keepsWords && /^\s*[-+]?0\d/.test(typed)))
    return undefined;
  return block.type !== 'math_number_string' || decimal.test(typed) ? Number(typed) : undefined;
}

/** In a playground only reporters of numbers fit into these, but people can type words there, and find them again. */
const setters = ['data_setvariableto', 'data_replaceitemoflist'];

/** Whether a reporter stands where only a number fits. The sockets for some motors' speeds let anything in. */
export function isInNumberSocket({ outputConnection }: Block): boolean {
  const socket = outputConnection?.targetConnection;
  if (
    socket?.getParentInput()?.name !== 'INDEX' &&
    setters.includes(commonTypeOf(socket?.getSourceBlock().type ?? ''))
  )
    return false;
  const kinds = socket?.getCheck();
  return kinds?.every((kind) => kind.startsWith('Number')) ?? socket?.getParentInput()?.name === 'VELOCITY';
}

/** `write` spells a finite number that is not negative. Words where only a number fits count as 0. */
export const literalRow = (
  infinity: string,
  write: (size: number, block: Block) => string = String,
): GeneratorRow =>
  custom(numberTypes, (block, generator) => {
    const number = typedNumber(block) ?? (isInNumberSocket(block) ? 0 : undefined);
    if (number === undefined) return [quote(fieldOf(block, 'NUM')), generator.order('ATOMIC')];
    const size = Number.isFinite(number) ? write(Math.abs(number), block) : infinity;
    return number < 0 ? [`-${size}`, generator.order('UNARY')] : [size, generator.order('ATOMIC')];
  });

/** The whole part of a number that stands in the program as digits; nothing for any other code. */
export const wholePart = (code: string): string | undefined =>
  /^-?\d+(\.\d+)?$/.test(code) ? String(Number.parseInt(code, 10)) : undefined;

/** Whether a code is a number as somebody typed it, without a sign. */
export const isTyped = (code: string): boolean => /^\d+(\.\d+)?$/.test(code);
