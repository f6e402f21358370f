/** What people type into the small blocks that fill a slot. */
import { numberOf, plainNumber } from '@pelmora/basics';
import { commonTypeOf } from '../Blocks/aliases';
import { type Block, custom, fieldOf, type GeneratorRow, quote } from './rows';

export const numberTypes = ['math_number', 'math_integer', 'math_positive_number_only', 'math_number_string'];

/**
 * The number that somebody typed into such a block; nothing when it holds words. What a text operator gets is words, also when it is
 * made of digits. Whatever runs a program asks here.
 */
export function typedNumber(
  { type, outputConnection }: Pick<Block, 'type' | 'outputConnection'>,
  typed: string,
): number | undefined {
  if (outputConnection?.targetConnection?.getParentInput()?.name.startsWith('STRING')) return undefined;
  return type === 'math_number_string' ? numberOf(typed) : Number(typed);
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
    const typed = fieldOf(block, 'NUM');
    const number =
      typedNumber(block, typed) ?? (isInNumberSocket(block) ? Number(plainNumber(typed) ?? 0) : undefined);
    if (number === undefined) return [quote(typed), generator.order('ATOMIC')];
    const size = Number.isFinite(number) ? write(Math.abs(number), block) : infinity;
    return number < 0 ? [`-${size}`, generator.order('UNARY')] : [size, generator.order('ATOMIC')];
  });

/** The whole part of a number that stands in the program as digits; nothing for any other code. */
export const wholePart = (code: string): string | undefined =>
  /^-?\d+(\.\d+)?$/.test(code) ? String(Number.parseInt(code, 10)) : undefined;

/** Whether a code is a number as somebody typed it, without a sign. */
export const isTyped = (code: string): boolean => /^\d+(\.\d+)?$/.test(code);
