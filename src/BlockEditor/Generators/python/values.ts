/**
 * How operands that are worked out are put into Python's templates. Typed numbers and words stand there as they are; anything
 * else may be of the wrong kind, and Python, unlike the other languages, would end the program.
 */
import { randomModules } from '../../../AppInfo';
import { BlockEditor } from '../../BlockEditorAccess';
import { wholePart } from '../literals';
import { type Block, input, type Read, type Slot } from '../rows';
import { holderReadBy, isSurelyWhole, kindIn, mustBecomeNumber, valueIn, wordsFor } from '../valueKinds';
import { helperFunctions } from './Common_Helpers';

const { Python } = BlockEditor;

/** A function that the program gets when something calls it. Typed text may call it too. */
function helper(name: string, lines: (name: string) => string[]): () => string {
  const provide = () => Python.provideHelper(name, lines(Python.FUNCTION_NAME_PLACEHOLDER_));
  helperFunctions.set(name, provide);
  return provide;
}

/** 10 / 2 is 5.0 here and 5 elsewhere. */
const toText = helper('to_text', (name) => [
  '# A number has six decimals at most',
  `def ${name}(value):`,
  '  if isinstance(value, float):',
  '    if value % 1 > 0:',
  '      value = (value * 1000000 + 0.5) // 1 / 1000000',
  '    return ("%.6f" % (value + 0)).rstrip("0").rstrip(".")',
  '  return str(value)',
]);

/** The difference with itself sorts out "nan" and "infinity", which are words to most people. */
export const toNumber = helper('to_number', (name) => [
  `def ${name}(value):`,
  '  if isinstance(value, (int, float)):',
  '    return value',
  '  try:',
  '    number = float(value)',
  '    return number if number - number == 0 else 0',
  '  except ValueError:',
  '    return 0',
]);

/** The `lower` of a controller's Python knows English letters only. */
const inSmallLetters = helper('in_small_letters', (name) => [
  `def ${name}(text):`,
  '  letters = ""',
  '  for letter in text.lower():',
  '    has_accent = "\\xc0" <= letter <= "\\xde" and letter != "\\xd7"',
  '    letters += chr(ord(letter) + 32) if has_accent else letter',
  '  return letters',
]);

export const compareValues = helper('compare_values', (name) => [
  '# Below 0, 0 or above 0. Two numbers are compared as numbers, anything else by its letters.',
  `def ${name}(a, b):`,
  '  try:',
  '    difference = float(a) - float(b)',
  '    if difference == difference:',
  '      return difference',
  '  except ValueError:',
  '    pass',
  `  a, b = [${inSmallLetters()}(${toText()}(each)) for each in (a, b)]`,
  '  return (a > b) - (a < b)',
]);

const randomBetween = helper('random_between', (name) => [
  '# A whole number, unless one of the two has a fraction',
  `def ${name}(a, b):`,
  '  if a == int(a) and b == int(b):',
  `    return ${randomModules()[0]}.randint(int(min(a, b)), int(max(a, b)))`,
  `  return ${randomModules()[0]}.uniform(a, b)`,
]);

export const roundToPlaces = helper('round_to_places', (name) => [
  `def ${name}(value, places):`,
  '  if places < 1:',
  '    return math.floor(value + 0.5)',
  '  factor = 10 ** places',
  '  return math.floor(value * factor + 0.5) / factor',
]);

/** A place or a count. */
export const whole = (code: string): string => wholePart(code) ?? `int(${code})`;

export const wholeNumber =
  (whenEmpty: string): Slot =>
  (block, name) =>
    whole(asNumber(block, name, whenEmpty));

/** The template for a block with two bounds, which may come in any order. */
export function randomNumber(read: Read): string {
  const [from = '', to = ''] = ['FROM', 'TO'].map(read);
  const isInOrder = [from, to].every((bound) => wholePart(bound) === bound) && Number(from) <= Number(to);
  return isInOrder ? `${randomModules()[0]}.randint({FROM}, {TO})` : `${randomBetween()}({FROM}, {TO})`;
}

/** On some lines a point in a bound asks for a number with a fraction. */
export const randomWithFraction = (read: Read): string =>
  `${read('FROM')}${read('TO')}`.includes('.') ? 'random.uniform({FROM}, {TO})' : randomNumber(read);

/** Asking before a camera has looked, or for one object too many, must not end the program. */
export const seenValue = helper('seen_value', (name) => [
  `def ${name}(objects, index, property, otherwise=0):`,
  '  if objects and 0 <= index < len(objects):',
  '    return getattr(objects[index], property)',
  '  return otherwise',
]);

export function asNumber(block: Block, name: string, whenEmpty: string): string {
  const code = input('NONE', whenEmpty)(block, name, Python);
  return (kindIn(Python, block, name) ?? 'number') === 'number' ? code : `${toNumber()}(${code})`;
}

/** The function that makes words of an input's value; none where there are words already. */
function textFunction(block: Block, name: string): string {
  const value = valueIn(block, name);
  const kind = kindIn(Python, block, name);
  if (!value || !kind) return '';
  if (kind === 'color') return 'convert_color_to_string';
  if (kind === 'number' && isSurelyWhole(value)) return 'str';
  return (kind === 'text' || kind === 'letter') && !holderReadBy(value) ? '' : toText();
}

/** An input's value as words. */
export const text =
  (whenEmpty: string, order: Parameters<typeof input>[0] = 'NONE'): Slot =>
  (block, name) => {
    const make = textFunction(block, name);
    const code = input(make ? 'NONE' : order, wordsFor(block, name, whenEmpty))(block, name, Python);
    return make ? `${make}(${code})` : code;
  };

/** The same, always with the function around it. */
export const madeText =
  (whenEmpty: string): Slot =>
  (block, name) =>
    `${textFunction(block, name) || 'str'}(${input('NONE', wordsFor(block, name, whenEmpty))(block, name, Python)})`;

/** What a variable or list keeps: a colour by its name, as words that can be printed and compared. */
export const kept =
  (whenEmpty = '0'): Slot =>
  (block, name) => {
    const code = input('NONE', whenEmpty)(block, name, Python);
    return kindIn(Python, block, name) === 'color' ? `convert_color_to_string(${code})` : code;
  };

/** What a reporter of a variable, a list or an argument reads. Where only a number fits, words are made one. */
export const readFrom = (code: string, reporter: Block): [code: string, order: number] =>
  mustBecomeNumber(Python, reporter)
    ? [`${toNumber()}(${code})`, Python.ORDER_FUNCTION_CALL]
    : [code, Python.ORDER_MEMBER];
