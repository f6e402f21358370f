/*
 * Turns the operator blocks, from calculations to comparisons and text, into JavaScript
 * expressions. A row or function gives its code together with an order, by which the surrounding
 * code knows whether brackets are needed. Where one expression is not enough, a helper is
 * registered through `provideHelper` and its name is written into the expression. Helpers run in
 * the step-wise runner, so they keep to `var` and plain functions.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { rangeRow, truthRows } from '../cLike';
import { convertsToNumber, mathFunctionRow, operand, orderOfSign, remainders } from '../common';
import { isInNumberSocket, isTyped, literalRow } from '../literals';
import { type Block, custom, defineGenerators, fieldOf, input, type Order, type Slot, value } from '../rows';
import { areComparable } from '../valueKinds';
import { place } from './Common_Variables';
import { asNumber } from './values';

const { JavaScript } = BlockEditor;

/**
 * Serves the whole calculation and both its operands, so that all three follow the sign chosen in
 * the block.
 */
const mathOrder = (block: Block): Order =>
  orderOfSign(block, { '+': 'ADDITION', '-': 'SUBTRACTION', '*': 'MULTIPLICATION', '/': 'DIVISION' });

/**
 * Fills its slot with the helper's name, not with an input. Both ends can come up: 5 and 1.5 are
 * swapped, then narrowed to 2 and 5, and the random part adds 0 to 3 to 2.
 */
const randomInt: Slot = () =>
  JavaScript.provideHelper('mathRandomInt', [
    `function ${JavaScript.FUNCTION_NAME_PLACEHOLDER_}(a, b) {`,
    '  if (a > b) {',
    '    // Swap a and b to ensure a is smaller.',
    '    var tmp_rand = a;',
    '    a = b;',
    '    b = tmp_rand;',
    '  }',
    '  var tmpA = Math.ceil(a);',
    '  var tmpB = Math.floor(b);',
    '  var r = Math.floor(Math.random() * (tmpB - tmpA + 1)) + tmpA;',
    '  return r;',
    '}',
  ]);

/**
 * Places below 0 count as 0 and fractions of a place are dropped. 3.14159 with 2 places becomes
 * 314.159, then 314, then 3.14. Halves go up, so -2.5 with 0 places gives -2.
 */
const roundToPlaces = (): string =>
  JavaScript.provideHelper('roundToPlaces', [
    `function ${JavaScript.FUNCTION_NAME_PLACEHOLDER_}(value, places) {`,
    '  var factor = Math.pow(10, Math.max(0, Math.floor(places)));',
    '  return Math.round(value * factor) / factor;',
    '}',
  ]);

/**
 * The last order is the one the input is read with. It stands before a `*`, so a sum needs
 * brackets: 45 + 45 would otherwise convert only the second 45 to radians.
 */
const ofAngle = (name: string): [string, Order, Order] => [
  `Math.${name}({NUM} * Math.PI / 180)`,
  'FUNCTION_CALL',
  'MULTIPLICATION',
];
/**
 * The input stands alone in the call's parentheses and needs no order of its own. For `asin`, 1
 * gives π/2 and then 90 degrees.
 */
const toAngle = (name: string): [string, Order] => [`Math.${name}({NUM}) / Math.PI * 180`, 'MULTIPLICATIVE'];

const bothIn = (block: Block, order: Order): string[] =>
  ['NUM1', 'NUM2'].map((name) => input(order)(block, name, JavaScript));

/** A remainder has the divisor's sign, as in the other languages: -90 degrees are 270 on a full circle. */
function remainder(block: Block): [string, number] {
  // Read for the `%` form, the stricter of the two uses; between the helper's commas the same code
  // fits as well.
  const operands = bothIn(block, 'MODULUS');
  if (operands.every(isTyped)) return [operands.join(' % '), JavaScript.ORDER_MODULUS];
  // Adds the divisor when rest and divisor differ in sign: 90 and -360 leave 90, the quotient is
  // below 0, and the result is -270. With -90 and -360 the rest stays -90.
  const helper = JavaScript.provideHelper('remainderOf', [
    `function ${JavaScript.FUNCTION_NAME_PLACEHOLDER_}(a, b) {`,
    '  var rest = a % b;',
    '  return rest / b < 0 ? rest + b : rest;',
    '}',
  ]);
  return [`${helper}(${operands.join(', ')})`, JavaScript.ORDER_FUNCTION_CALL];
}

/**
 * Subtracting two texts converts them to numbers, so "10" comes after "9". `NaN` is the one value
 * that differs from itself, which sends other texts on to the comparison by letters. Blank text
 * must be caught by `trim`, since it would count as 0 in a subtraction.
 */
const compareValues = (): string =>
  JavaScript.provideHelper('compareValues', [
    '// Below 0, 0 or above 0. Two numbers are compared as numbers, anything else by its letters.',
    `function ${JavaScript.FUNCTION_NAME_PLACEHOLDER_}(a, b) {`,
    '  a = String(a).toLowerCase();',
    '  b = String(b).toLowerCase();',
    '  if (a === b) return 0;',
    '  var difference = a.trim() && b.trim() ? a - b : NaN;',
    '  if (difference === difference) return difference;',
    '  return a < b ? -1 : 1;',
    '}',
  ]);

function comparison(block: Block): [string, number] {
  // Only '==' is replaced; signs such as '<' pass unchanged. The strict form keeps JavaScript from
  // converting operands of different types.
  const sign = fieldOf(block, 'COMPARISON').replace('==', '===');
  // Values that cannot be compared directly go through the helper, whose result is held against 0
  // with the same sign: "apple" < "pear" becomes -1 < 0, which is true.
  const [a, b] = areComparable(JavaScript, block)
    ? bothIn(block, 'RELATIONAL')
    : [`${compareValues()}(${bothIn(block, 'COMMA').join(', ')})`, '0'];
  return [`${a} ${sign} ${b}`, sign === '===' ? JavaScript.ORDER_EQUALITY : JavaScript.ORDER_RELATIONAL];
}

/** A number among words has six decimals at most. */
const toText = (): string =>
  JavaScript.provideHelper('toText', [
    `function ${JavaScript.FUNCTION_NAME_PLACEHOLDER_}(value) {`,
    '  return String(typeof value === "number" ? Math.round(value * 1e6) / 1e6 : value);',
    '}',
  ]);

const words: Slot = (block, name) => {
  const code = input('NONE', '""')(block, name, JavaScript);
  // A single quoted literal is text already and stays as it is. An unescaped quote inside, as in
  // "a" + "b", fails the pattern, so such code is wrapped like any other and `concat` or `indexOf`
  // always meets a string. The pattern runs here, not in the runner.
  return /^"([^"\\]|\\.)*"$/.test(code) ? code : `${toText()}(${code})`;
};

/** An emoji is two characters to JavaScript. The runner has no patterns. */
const lettersOf: Slot = () =>
  JavaScript.provideHelper('lettersOf', [
    `function ${JavaScript.FUNCTION_NAME_PLACEHOLDER_}(text) {`,
    '  var letters = [];',
    '  for (var i = 0; i < text.length; i++) {',
    '    var isSecondHalf = i > 0 && text[i] >= "\\udc00" && text[i] <= "\\udfff";',
    '    if (isSecondHalf) letters[letters.length - 1] += text[i];',
    '    else letters.push(text[i]);',
    '  }',
    '  return letters;',
    '}',
  ]);

/**
 * Places in a text count from 1 in the blocks, hence the `- 1` in `operator_find`; a place past
 * the end reads `undefined`, which the `||` replaces.
 */
export function defineCommonOperatorBlocksToJavaScript(): void {
  defineGenerators(JavaScript, [
    literalRow('Infinity'),
    value('operator_math', '{NUM1} {MATH} {NUM2}', mathOrder, {
      NUM1: operand(mathOrder),
      NUM2: operand(mathOrder),
    }),
    custom(remainders, remainder),
    value('mibo_operator_random', '{randomInt}({FROM}, {TO})', 'FUNCTION_CALL', {
      FROM: input('COMMA'),
      TO: input('COMMA'),
      randomInt,
    }),
    value(
      'mibo_operator_round',
      (read) => (read('DECIMAL') === '0' ? 'Math.round({NUM})' : `${roundToPlaces()}({NUM}, {DECIMAL})`),
      'FUNCTION_CALL',
      { NUM: input() },
    ),
    value('operator_function_atan2', 'Math.atan2({Y},{X})/Math.PI*180', 'MULTIPLICATIVE', { X: input() }),
    mathFunctionRow({
      abs: 'Math.abs({NUM})',
      floor: 'Math.floor({NUM})',
      ceiling: 'Math.ceil({NUM})',
      sqrt: 'Math.sqrt({NUM})',
      sin: ofAngle('sin'),
      cos: ofAngle('cos'),
      tan: ofAngle('tan'),
      asin: toAngle('asin'),
      acos: toAngle('acos'),
      atan: toAngle('atan'),
      ln: 'Math.log({NUM})',
      log: ['Math.log({NUM}) / Math.LN10', 'DIVISION'],
      'e ^': 'Math.exp({NUM})',
      '10 ^': 'Math.pow(10, {NUM})',
      negate: ['-{NUM}', 'UNARY', 'UNARY'],
    }),

    custom('operator_comparison', comparison),
    rangeRow((name) => `function ${name}(a, b, c) {`),
    ...truthRows(),

    value('operator_join', '{STRING1}.concat({STRING2})', 'FUNCTION_CALL', {
      STRING1: words,
      STRING2: words,
    }),
    value('operator_find', '{lettersOf}({STRING})[{INDEX} - 1] || ""', 'LOGICAL_OR', {
      INDEX: place,
      STRING: words,
      lettersOf,
    }),
    value('operator_length', '{lettersOf}({STRING}).length', 'MEMBER', { STRING: words, lettersOf }),
    value('operator_contains', '{STRING1}.indexOf({STRING2}) >= 0', 'RELATIONAL', {
      STRING1: words,
      STRING2: words,
    }),
    custom('operator_convert', (block) => {
      // A number socket overrides the block's own choice, since the code around it calculates with
      // the result. `asNumber` brings its own order along.
      return convertsToNumber(block) || isInNumberSocket(block)
        ? asNumber(input()(block, 'VALUE', JavaScript))
        : [words(block, 'VALUE', JavaScript), JavaScript.ORDER_FUNCTION_CALL];
    }),
  ]);
}
