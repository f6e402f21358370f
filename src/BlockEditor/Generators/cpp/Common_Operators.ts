/*
 * Registers the C++ code for the blocks that calculate, compare and handle text. Most rows are
 * templates whose slots are filled from the block's inputs or by a function defined here. What C++
 * cannot do in one expression goes into a helper function: `provideHelper` adds it to the program
 * and gives back the name to call it by. Before an expression is chosen, the kinds of the inputs
 * are looked up, since numbers and words need different code. `place` and `checkPlace` also serve
 * the generators for lists.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { rangeRow, truthRows } from '../cLike';
import { convertsToNumber, mathFunctionRow, operand, orderOfSign, remainders } from '../common';
import { isInNumberSocket, isTyped, literalRow, wholePart } from '../literals';
import { type Block, custom, defineGenerators, fieldOf, input, type Order, type Slot, value } from '../rows';
import { findsEnglishLetter, kindIn, wordsFor } from '../valueKinds';
import { asNumber, asText, asWords, hasDoubleOperand, isCalculation, roundToPlaces } from './values';

const { CPP } = BlockEditor;

/**
 * The order follows the sign, so a sum inside a product keeps its parentheses: `(a + b) * c`.
 */
const mathOrder = (block: Block): Order =>
  orderOfSign(block, { '+': 'ADDITION', '-': 'ADDITION', '*': 'MULTIPLICATION', '/': 'MULTIPLICATION' });

/** C++ calculates with whole numbers as whole numbers: 1 / 2 would be 0, and a large product would overflow. */
function spellNumber(size: number, block: Block): string {
  const digits = String(size);
  // Only plain digits need the point, as 0.5 and 1e+21 are doubles in C++ already. A 3 in a
  // calculation becomes `3.0` and elsewhere stays `3`. From 2 ** 31 on, a number no longer fits a
  // 32-bit `int`, so it gets the point everywhere.
  return /^\d+$/.test(digits) && (isCalculation(block.getParent()) || size >= 2 ** 31)
    ? `${digits}.0`
    : digits;
}

/** A count divided by a count keeps its fraction too. */
const firstOperand: Slot = (block, name, generator) =>
  fieldOf(block, 'MATH') === '/' && !hasDoubleOperand(block)
    ? `static_cast<double>(${input()(block, name, generator)})`
    : operand(mathOrder)(block, name, generator);

const text =
  (whenEmpty: string): Slot =>
  (block, name) =>
    asWords(block, name, wordsFor(block, name, whenEmpty));

/** A place in a list or a text, counted from 1, as a whole number. */
export const place: Slot = (block, name) => {
  const code = asNumber(block, name, '1');
  // Where `wholePart` has no answer, the number is cut when the program runs: 2.9 becomes 2. An
  // empty input counts as place 1.
  return wholePart(code) ?? `static_cast<int>(${code})`;
};

/** C++ itself would read and write whatever is stored behind a list or a text. */
export const checkPlace = (): string =>
  CPP.provideHelper('checkPlace', [
    `int ${CPP.FUNCTION_NAME_PLACEHOLDER_}(int place, int length, const char* words = "A list of %d has no item %d.\\n") {`,
    '  if (place >= 1 && place <= length) return place;',
    '  printf(words, length, place);',
    '  Brain.programStop();',
    '  exit(1);',
    '}',
  ]);

/**
 * Counts letters, not bytes: `né` takes three bytes and gives 2. `letterOf` needs the same count
 * for its check of the place.
 */
const countLetters = (): string =>
  CPP.provideHelper('countLetters', [
    '// A letter that is not English takes several bytes. The bits of all but its first begin with 10.',
    `int ${CPP.FUNCTION_NAME_PLACEHOLDER_}(const char* text) {`,
    '  int count = 0;',
    '  for (; *text; text++) count += (*text & 0xC0) != 0x80;',
    '  return count;',
    '}',
  ]);

/**
 * The lines are put together before `provideHelper` is called, so the two helpers they use are
 * provided ahead of this one. `at` is the number of letters begun so far. For place 2 of `aéb`,
 * both bytes of `é` are added while `at` is 2; then `b` raises it to 3 and ends the loop.
 */
const letterOf = (): string =>
  CPP.provideHelper('letterOf', [
    `std::string ${CPP.FUNCTION_NAME_PLACEHOLDER_}(const char* text, int place) {`,
    `  ${checkPlace()}(place, ${countLetters()}(text), "A text of %d has no letter %d.\\n");`,
    '  std::string letter;',
    '  for (int at = 0; *text && at <= place; text++) {',
    '    at += (*text & 0xC0) != 0x80;',
    '    if (at == place) letter += *text;',
    '  }',
    '  return letter;',
    '}',
  ]);

/**
 * Both ends can be drawn. From 1 to 6, `low` is 1 and `count` is 6; the random fraction stays
 * below 1, so `floor` adds 0 to 5. Dividing by `RAND_MAX + 1.0` keeps it below 1 and avoids an
 * overflow of `RAND_MAX + 1` as an `int`. `fmax` keeps `count` at 1 or more when no whole number
 * lies between the ends.
 */
const randomInt: Slot = () =>
  CPP.provideHelper('mathRandomInt', [
    `int ${CPP.FUNCTION_NAME_PLACEHOLDER_}(double a, double b) {`,
    '  if (a > b) {',
    '    // Swap a and b to ensure a is smaller.',
    '    double c = a;',
    '    a = b;',
    '    b = c;',
    '  }',
    '  double low = ceil(a);',
    '  double count = fmax(floor(b) - low + 1, 1);',
    '  return static_cast<int>(low + floor(rand() / (RAND_MAX + 1.0) * count));',
    '}',
  ]);

/** A remainder has the divisor's sign, as in the other languages: -90 degrees are 270 on a full circle. */
const remainderFunction = (...operands: string[]): string =>
  operands.every(isTyped)
    ? 'fmod'
    : CPP.provideHelper('remainderOf', [
        `double ${CPP.FUNCTION_NAME_PLACEHOLDER_}(double a, double b) {`,
        '  double rest = fmod(a, b);',
        '  return rest / b < 0 ? rest + b : rest;',
        '}',
      ]);

/** Words are compared by their letters: the operators would compare where they are stored. */
function comparison(block: Block): [string, number] {
  const sign = fieldOf(block, 'COMPARISON');
  // An empty input counts as a number, so it does not force a comparison by letters.
  const kinds = [kindIn(CPP, block, 'NUM1'), kindIn(CPP, block, 'NUM2')].map((kind) => kind ?? 'number');
  // The C++ operators are used only when both sides are numbers. Otherwise both become text and
  // the answer of `compareValues` is held against 0: for "10" > "9" it is 1, and `1 > 0` is true,
  // though the letter 1 comes before 9.
  const [a, b] = kinds.every((kind) => kind === 'number')
    ? ['NUM1', 'NUM2'].map((name) => input('RELATIONAL')(block, name, CPP))
    : [`${compareValues()}(${asText(block, 'NUM1', '"0"')}, ${asText(block, 'NUM2', '"0"')})`, '0'];
  return [`${a} ${sign} ${b}`, CPP.ORDER_RELATIONAL];
}

/**
 * `strtod` leaves the rest at the end of a text only if all of it was read as a number. An empty
 * text would pass that test as 0, so it is ruled out first, and `difference == difference` is
 * false for NaN. Capitals count as small letters: "Apple" and "apple" give 0.
 */
const compareValues = (): string =>
  CPP.provideHelper('compareValues', [
    '// Below 0, 0 or above 0. Two numbers are compared as numbers, anything else by its letters.',
    `int ${CPP.FUNCTION_NAME_PLACEHOLDER_}(const char* a, const char* b) {`,
    '  char *restOfA, *restOfB;',
    '  double difference = strtod(a, &restOfA) - strtod(b, &restOfB);',
    '  if (*a && *b && !*restOfA && !*restOfB && difference == difference)',
    '    return (difference > 0) - (difference < 0);',
    '  // The capitals are A to Z and, after a byte of their own, those with accents.',
    '  auto small = [](const char* at) {',
    '    int letter = static_cast<unsigned char>(*at);',
    "    if (letter >= 'A' && letter <= 'Z') return letter + 32;",
    "    bool hasAccent = letter >= 0x80 && letter <= 0x9E && letter != 0x97 && at[-1] == '\\xC3';",
    '    return hasAccent ? letter + 32 : letter;',
    '  };',
    '  while (*a && small(a) == small(b)) a++, b++;',
    '  return small(a) - small(b);',
    '}',
  ]);

function conversion(block: Block): [string, number] {
  // A block that sits in a number socket must give a number, whatever its own field asks for.
  const toNumber = convertsToNumber(block) || isInNumberSocket(block);
  const kind = kindIn(CPP, block, 'VALUE');
  const code = toNumber ? asNumber(block, 'VALUE', '123') : asWords(block, 'VALUE', 'convertString(123)');
  // A value that already has the wanted kind is only put in parentheses. An empty input takes 123:
  // as a number it needs no conversion, while as text it is already written with `convertString`.
  const isUnchanged = toNumber ? (kind ?? 'number') === 'number' : kind === 'text';
  return [isUnchanged ? `(${code})` : code, CPP.ORDER_NONE];
}

/**
 * The blocks give degrees and C++ takes radians: 90 becomes `sin(90 * M_PI / 180)`. The last entry
 * is the order for the operand, which puts a sum in parentheses before it is multiplied.
 */
const ofAngle = (name: string): [string, Order, Order] => [
  `${name}({NUM} * M_PI / 180)`,
  'FUNCTION_CALL',
  'MULTIPLICATION',
];
/**
 * The way back from radians: `asin(1) / M_PI * 180` is 90. The operand stands alone between the
 * parentheses of the call, so it needs no order of its own.
 */
const toAngle = (name: string): [string, Order] => [`${name}({NUM}) / M_PI * 180`, 'MULTIPLICATION'];

/**
 * Joined texts are handed on by `c_str()` from a temporary string, which lasts only to the end of
 * the full expression: whoever keeps the words must copy them in the same statement. Places count
 * from 1 in blocks and from 0 in C++, hence the `- 1` when a letter is read directly.
 */
export function defineCommonOperatorBlocksToCPP(): void {
  defineGenerators(CPP, [
    literalRow('INFINITY', spellNumber),
    value('operator_math', '{NUM1} {MATH} {NUM2}', mathOrder, {
      NUM1: firstOperand,
      NUM2: operand(mathOrder),
    }),
    value(
      remainders,
      (read) => `${remainderFunction(read('NUM1'), read('NUM2'))}({NUM1},{NUM2})`,
      'FUNCTION_CALL',
      {
        NUM1: input('COMMA'),
        NUM2: input('COMMA'),
      },
    ),
    value('mibo_operator_random', 'static_cast<float>({randomInt}({FROM}, {TO}))', 'FUNCTION_CALL', {
      FROM: input('COMMA'),
      TO: input('COMMA'),
      randomInt,
    }),
    value(
      'mibo_operator_round',
      (read) =>
        isTyped(read('NUM')) && read('DECIMAL') === '0'
          ? 'round({NUM})'
          : `${roundToPlaces()}({NUM}, {DECIMAL})`,
      'FUNCTION_CALL',
      { NUM: input() },
    ),
    value('operator_function_atan2', 'atan2({Y}, {X}) / M_PI * 180', 'MULTIPLICATION', { X: input() }),
    mathFunctionRow({
      abs: 'fabs({NUM})',
      floor: 'floor({NUM})',
      ceiling: 'ceil({NUM})',
      sqrt: 'sqrt({NUM})',
      sin: ofAngle('sin'),
      cos: ofAngle('cos'),
      tan: ofAngle('tan'),
      asin: toAngle('asin'),
      acos: toAngle('acos'),
      atan: toAngle('atan'),
      ln: 'log({NUM})',
      log: 'log10({NUM})',
      'e ^': 'exp({NUM})',
      '10 ^': 'pow(10, {NUM})',
      negate: ['-{NUM}', 'UNARY', 'UNARY'],
    }),

    custom('operator_comparison', comparison),
    rangeRow((name) => `bool ${name}(double a, double b, double c) {`),
    ...truthRows(),

    value('operator_join', '(std::string({STRING1}) + {STRING2}).c_str()', 'FUNCTION_CALL', {
      STRING1: text('apple'),
      STRING2: text('banana'),
    }),
    value(
      'operator_find',
      (_, block) =>
        findsEnglishLetter(block) ? '{STRING}[{INDEX} - 1]' : `${letterOf()}({STRING}, {INDEX}).c_str()`,
      'NONE',
      { INDEX: place, STRING: text('banana') },
    ),
    value('operator_length', '{countLetters}({STRING})', 'FUNCTION_CALL', {
      STRING: text('banana'),
      countLetters,
    }),
    value('operator_contains', '(strstr({STRING1}, {STRING2})) != NULL', 'NONE', {
      STRING1: text('apple'),
      STRING2: text('a'),
    }),
    custom('operator_convert', conversion),
  ]);
}
