/*
 * Turns the arithmetic, comparison, logic and text blocks into Python expressions. The table at
 * the end pairs block types with templates, whose names in braces are filled from slots such as
 * `factor` or `truths`. Where the text depends on what sits in the sockets, the row hands over to
 * a function, which returns the code together with its binding strength. An enclosing expression
 * adds parentheses by that strength, so it must not claim to bind tighter than the outermost
 * operator does.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { convertsToNumber, logicOrder, mathFunctionRow, operand, orderOfSign, remainders } from '../common';
import { isInNumberSocket, isTyped, literalRow } from '../literals';
import { type Block, custom, defineGenerators, field, fieldOf, input, type Order, value } from '../rows';
import { areComparable, kindIn } from '../valueKinds';
import {
  asNumber,
  compareValues,
  kept,
  madeText,
  randomNumber,
  roundToPlaces,
  text,
  whole,
  wholeNumber,
} from './values';

const { Python } = BlockEditor;
const call = Python.ORDER_FUNCTION_CALL;

/**
 * Serves both as the strength of the whole and as what the operands are asked for, so that a sum
 * inside a product keeps its parentheses.
 */
const mathOrder = (block: Block): Order =>
  orderOfSign(block, { '+': 'ADDITIVE', '-': 'ADDITIVE', '*': 'MULTIPLICATIVE', '/': 'MULTIPLICATIVE' });

/**
 * Without parentheses around a sum, `a + b % c` would take the remainder of `b` alone.
 */
const factor = input('MULTIPLICATIVE');
/**
 * A gap reads as `False`: it makes `and` false and leaves the outcome of `or` to the other side.
 */
const truths = (order: Order) => ({ OPERAND1: input(order, 'False'), OPERAND2: input(order, 'False') });

/**
 * Values that can be compared directly give `a < b`. Others go through a helper whose result is
 * held against 0 with the same sign, as in `helper(a, b) < 0`, so the helper has to answer below,
 * at or above zero.
 */
function comparison(block: Block): [string, number] {
  const sign = fieldOf(block, 'COMPARISON');
  const names = ['NUM1', 'NUM2'];
  const [a, b] = areComparable(Python, block)
    ? names.map((name) => input('RELATIONAL')(block, name, Python))
    : [`${compareValues()}(${names.map((name) => kept()(block, name, Python)).join(', ')})`, '0'];
  return [`${a} ${sign} ${b}`, Python.ORDER_RELATIONAL];
}

/** Halves go up, as elsewhere: Python's own `round` takes them to the even side. */
function rounding(block: Block): [string, number] {
  const number = input()(block, 'NUM', Python);
  // Python's `round` raises an error for a float as its second argument, even for `1.0`.
  const places = whole(input()(block, 'DECIMAL', Python));
  if (![number, places].every(isTyped)) return [`${roundToPlaces()}(${number}, ${places})`, call];
  // With a second argument `round` keeps a float a float, so `int` is what turns 7.3 into 7
  // instead of 7.0.
  return [places === '0' ? `int(round(${number}, 0))` : `round(${number}, ${places})`, call];
}

/**
 * Text comes out only if the block asks for it and does not sit in a number socket; there, a
 * number is made whatever the block says.
 */
function conversion(block: Block): [string, number] {
  if (!convertsToNumber(block) && !isInNumberSocket(block))
    return [madeText('123')(block, 'VALUE', Python), call];
  const code = asNumber(block, 'VALUE', '123');
  // An unknown kind counts as a number and gets `float`, so `5` becomes `float(5)`.
  return [(kindIn(Python, block, 'VALUE') ?? 'number') === 'number' ? `float(${code})` : code, call];
}

/**
 * Angles are degrees in the blocks and radians in `math`, hence the conversions around each
 * trigonometric call: `atan2` of 1 and 1 gives 45. The range row relies on Python's chaining,
 * where `1 < x < 10` means both comparisons at once. Places in a text count from 1, so place 1
 * reads `[1 - 1]`.
 */
export function defineCommonOperatorBlocksToPython(): void {
  defineGenerators(Python, [
    literalRow('float("inf")'),
    value('bool_input', '{VALUE}', 'ATOMIC', { VALUE: field({ true: 'True', false: 'False' }) }),

    value('operator_math', '{NUM1} {MATH} {NUM2}', mathOrder, {
      NUM1: operand(mathOrder),
      NUM2: operand(mathOrder),
    }),
    value(remainders, '{NUM1} % {NUM2}', 'MULTIPLICATIVE', { NUM1: factor, NUM2: factor }),
    value('mibo_operator_random', randomNumber),
    custom('mibo_operator_round', rounding),
    value('operator_function_atan2', 'math.atan2({Y}, {X}) / math.pi * 180', 'MULTIPLICATIVE', {
      X: input(),
    }),
    mathFunctionRow({
      abs: 'abs({NUM})',
      floor: 'math.floor({NUM})',
      ceiling: 'math.ceil({NUM})',
      sqrt: 'math.sqrt({NUM})',
      sin: 'math.sin(math.radians({NUM}))',
      cos: 'math.cos(math.radians({NUM}))',
      tan: 'math.tan(math.radians({NUM}))',
      asin: 'math.degrees(math.asin({NUM}))',
      acos: 'math.degrees(math.acos({NUM}))',
      atan: 'math.degrees(math.atan({NUM}))',
      ln: 'math.log({NUM})',
      log: 'math.log10({NUM})',
      'e ^': 'math.exp({NUM})',
      '10 ^': 'math.pow(10, {NUM})',
      negate: ['-{NUM}', 'UNARY', 'UNARY'],
    }),

    custom('operator_comparison', comparison),
    value('operator_range', '{NUM1} {COMPARISON1} {NUM2} {COMPARISON2} {NUM3}', 'RELATIONAL', {
      NUM1: factor,
      NUM2: factor,
      NUM3: factor,
    }),
    value('operator_and', '{OPERAND1} and {OPERAND2}', 'LOGICAL_AND', truths('LOGICAL_AND')),
    value('operator_or', '{OPERAND1} or {OPERAND2}', 'LOGICAL_OR', truths('LOGICAL_OR')),
    value('operator_logic', '{OPERAND1} {CHECK} {OPERAND2}', logicOrder, {
      OPERAND1: operand(logicOrder, 'False'),
      OPERAND2: operand(logicOrder, 'False'),
    }),
    value('operator_not', 'not {OPERAND}', 'LOGICAL_NOT', { OPERAND: input('LOGICAL_NOT', 'False') }),

    value('operator_join', '{STRING1} + {STRING2}', 'NONE', {
      STRING1: madeText('apple'),
      STRING2: madeText('banana'),
    }),
    value('operator_find', '{STRING}[{INDEX} - 1]', 'NONE', {
      INDEX: wholeNumber('1'),
      STRING: text('banana', 'MEMBER'),
    }),
    value('operator_length', 'len({STRING})', 'NONE', { STRING: text('banana') }),
    value('operator_contains', '{STRING2} in {STRING1}', 'NONE', {
      STRING1: text('apple'),
      STRING2: text('a'),
    }),
    custom('operator_convert', conversion),
  ]);
}
