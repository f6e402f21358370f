/*
 * Works out the answers of the arithmetic, comparison, logic and text blocks. Inputs arrive in
 * whatever type a script gave them, and each primitive first brings them to a number, a truth
 * value or a text through Cast. Where a block names its operation in a menu, the name is looked up
 * in a table of functions, and an unknown name finds nothing instead of throwing. No state is kept
 * between calls.
 */
import type { BlockArgs, BlockPackage, Primitive } from '../engine/types';
import { Cast } from '../util/cast';

const { compare, toBoolean, toNumber } = Cast;
/**
 * Numbers become text through this and not through String, which would write 0.1 + 0.2 with all
 * the digits of its rounding error.
 */
const text = Cast.toString;

/**
 * Division by 0 follows JavaScript: 5 / 0 is Infinity.
 */
const calculations: Record<string, (a: number, b: number) => number> = {
  '+': (a, b) => a + b,
  '-': (a, b) => a - b,
  '*': (a, b) => a * b,
  '/': (a, b) => a / b,
};

/** What the result of a comparison has to be. */
const comparisons: Record<string, (order: number) => boolean> = {
  '==': (order) => order === 0,
  '<': (order) => order < 0,
  '<=': (order) => order <= 0,
  '>': (order) => order > 0,
  '>=': (order) => order >= 0,
};

const radians = (degrees: number): number => (degrees * Math.PI) / 180;
const degrees = (radians: number): number => (radians * 180) / Math.PI;
/** Hides the last digits of a rounding error: the cosine of 90 degrees is 0. */
const tidy = (value: number): number => Number.parseFloat(value.toFixed(10));

/** Where the tangent has no value it runs off to one side or the other. */
const poles: Record<number, number> = { 90: Infinity, [-270]: Infinity, [-90]: -Infinity, 270: -Infinity };

/**
 * The keys are in lower case because the block's operator is lowered before the lookup. Angles go
 * in and come out in degrees.
 */
const functions: Record<string, (value: number) => number> = {
  abs: Math.abs,
  floor: Math.floor,
  ceiling: Math.ceil,
  sqrt: Math.sqrt,
  sin: (angle) => tidy(Math.sin(radians(angle))),
  cos: (angle) => tidy(Math.cos(radians(angle))),
  // The remainder keeps the sign of the angle, which is why the table has negative keys too: 450
  // is looked up as 90. Without the table, Math.tan would answer a huge but finite number at 90,
  // since pi is not exact.
  tan: (angle) => poles[angle % 360] ?? tidy(Math.tan(radians(angle))),
  asin: (value) => degrees(Math.asin(value)),
  acos: (value) => degrees(Math.acos(value)),
  atan: (value) => degrees(Math.atan(value)),
  ln: Math.log,
  log: (value) => Math.log(value) / Math.LN10,
  'e ^': Math.exp,
  '10 ^': (value) => 10 ** value,
  negate: (value) => -value,
};

/** Own entries only: a name from a file must not reach what every object inherits. */
const pick = <T>(table: Record<string, T>, name: unknown): T | undefined =>
  Object.hasOwn(table, text(name)) ? table[text(name)] : undefined;

/**
 * Undefined, not false, when the comparison is unknown.
 */
const compareBy = (a: unknown, comparison: unknown, b: unknown): boolean | undefined =>
  pick(comparisons, comparison)?.(compare(a, b));

/**
 * Any word but "or" counts as "and", an absent one too. The second input is looked at only if the
 * first has not settled the answer.
 */
function logic({ OPERAND1, CHECK, OPERAND2 }: BlockArgs): boolean {
  return text(CHECK) === 'or'
    ? toBoolean(OPERAND1) || toBoolean(OPERAND2)
    : toBoolean(OPERAND1) && toBoolean(OPERAND2);
}

function random({ FROM, TO }: BlockArgs): number {
  // Sorting the bounds lets 3 to 1 draw like 1 to 3.
  const low = Math.min(toNumber(FROM), toNumber(TO));
  const high = Math.max(toNumber(FROM), toNumber(TO));
  if (low === high) return low;
  // Looks at the inputs as they came, since the text "1.0" asks for fractions and would lose its
  // point as a number. The 1 that is added lets the upper bound be drawn: from 1 to 3, the floor
  // gives 0, 1 or 2.
  if (Cast.isInt(FROM) && Cast.isInt(TO)) return low + Math.floor(Math.random() * (high - low + 1));
  return low + Math.random() * (high - low);
}

/** As people count them: an emoji is two characters to JavaScript. */
const lettersOf = (value: unknown): string[] => [...text(value ?? '')];

function letterOf({ INDEX, STRING }: BlockArgs): string {
  const word = lettersOf(STRING);
  // Has to be tested before toNumber, which turns words into 0 and would make "x" look like an
  // index out of bounds.
  if (Number.isNaN(Number(INDEX))) return 'Error - Invalid index: please enter a number.';
  // Index 1.9 becomes 0.9 and then 0, the first letter. Index 0 becomes -1, where the array has
  // nothing, so the message follows. Errors are answered as text, and the script goes on.
  const position = toNumber(INDEX) - 1;
  return (
    word[Math.floor(position)] ??
    `Error - Index out of bounds: please use a value between 1 and ${word.length} for the string "${text(STRING)}".`
  );
}

function round({ NUM, DECIMAL }: BlockArgs): number {
  // Absent, negative or broken numbers of decimals are brought to a whole number from 0 up. One
  // decimal gives a factor of 10: 45.678 becomes 456.78, then 457, then 45.7.
  const factor = 10 ** Math.max(0, Math.floor(toNumber(DECIMAL)));
  return Math.round(toNumber(NUM) * factor) / factor;
}

/** The remainder has the sign of the divisor: -1 hours on a clock of 12 are 11. */
function remainder({ NUM1, NUM2 }: BlockArgs): number {
  const divisor = toNumber(NUM2);
  const rest = toNumber(NUM1) % divisor;
  // -1 % 12 is -1 in JavaScript; its sign differs from the divisor's, so 12 is added. A divisor of
  // 0 makes the remainder NaN, which fails the test and is returned as it is.
  return rest / divisor < 0 ? rest + divisor : rest;
}

/**
 * The type counts in any case; an unknown one gives empty text.
 */
function convert({ VALUE, TYPE }: BlockArgs): string | number {
  const type = text(TYPE).toLowerCase();
  if (type === 'number') return toNumber(VALUE);
  return type === 'text' ? text(VALUE) : '';
}

/** Arithmetic, comparisons, texts. None of them waits, fails or changes anything. */
export class BlockVMOperatorsBlocks implements BlockPackage {
  getPrimitives(): Record<string, Primitive> {
    return {
      operator_math: (args) => pick(calculations, args.MATH)?.(toNumber(args.NUM1), toNumber(args.NUM2)),
      operator_comparison: (args) => compareBy(args.NUM1, args.COMPARISON, args.NUM2),
      // A false or unknown first comparison ends it, so the second is not made.
      operator_range: (args) =>
        compareBy(args.NUM1, args.COMPARISON1, args.NUM2) &&
        compareBy(args.NUM2, args.COMPARISON2, args.NUM3),
      operator_and_or: logic,
      operator_logic: logic,
      operator_add: (args) => toNumber(args.NUM1) + toNumber(args.NUM2),
      operator_subtract: (args) => toNumber(args.NUM1) - toNumber(args.NUM2),
      operator_multiply: (args) => toNumber(args.NUM1) * toNumber(args.NUM2),
      operator_divide: (args) => toNumber(args.NUM1) / toNumber(args.NUM2),
      // Numbers in texts are compared by value, so "10" is not less than "9"; letters are compared
      // without regard to case.
      operator_lt: (args) => compare(args.OPERAND1, args.OPERAND2) < 0,
      operator_equals: (args) => compare(args.OPERAND1, args.OPERAND2) === 0,
      operator_gt: (args) => compare(args.OPERAND1, args.OPERAND2) > 0,
      operator_and: (args) => toBoolean(args.OPERAND1) && toBoolean(args.OPERAND2),
      operator_or: (args) => toBoolean(args.OPERAND1) || toBoolean(args.OPERAND2),
      operator_not: (args) => !toBoolean(args.OPERAND),
      operator_random: random,
      // An empty slot joins as nothing instead of as the word "undefined".
      operator_join: (args) => text(args.STRING1 ?? '') + text(args.STRING2 ?? ''),
      operator_letter_of: letterOf,
      operator_length: (args) => lettersOf(args.STRING).length,
      // Case does not matter, and an empty second text is contained in any first one.
      operator_contains: (args) =>
        text(args.STRING1 ?? '')
          .toLowerCase()
          .includes(text(args.STRING2 ?? '').toLowerCase()),
      operator_mod: remainder,
      operator_round: round,
      // An unknown operator gives 0. A result of NaN, as for the root of -1, is passed on.
      operator_mathop: (args) =>
        pick(functions, text(args.OPERATOR).toLowerCase())?.(toNumber(args.NUM)) ?? 0,
      operator_atan2: (args) => degrees(Math.atan2(toNumber(args.Y), toNumber(args.X))),
      operator_convert: convert,
    };
  }
}
