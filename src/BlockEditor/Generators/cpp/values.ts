/** How C++ tells numbers from words: values are converted where the kinds meet. */
import { BlockEditor } from '../../BlockEditorAccess';
import { commonTypeOf } from '../../Blocks/aliases';
import { remainders } from '../common';
import { isInNumberSocket, numberTypes } from '../literals';
import { type Block, fieldOf, input } from '../rows';
import {
  type Holder,
  holderReadBy,
  holdsText,
  inner,
  kindIn,
  kindOf,
  type ValueKind,
  valueIn,
} from '../valueKinds';

const { CPP } = BlockEditor;

export const isCalculation = (block: Block | null): boolean =>
  !!block && commonTypeOf(block.type) === 'operator_math';

/** Numbers that are typed into a calculation are written with a point. */
export const hasDoubleOperand = (calculation: Block): boolean =>
  inner(calculation, 'NUM').some((value) => numberTypes.includes(value.type) || isDouble(value));

const doubleOperators = ['mibo_operator_round', 'operator_function_atan2', ...remainders];

/** Whether a number's code is sure to be a `double`. A device may answer either that or a whole number. */
function isDouble(block: Block): boolean {
  if (isCalculation(block)) return fieldOf(block, 'MATH') === '/' || hasDoubleOperand(block);
  const type = commonTypeOf(block.type);
  if (type === 'operator_function') return fieldOf(block, 'OPERATOR') !== 'negate';
  return doubleOperators.includes(type) || !!holderReadBy(block);
}

/** Variables that hold words hold numbers as words, too: with all their digits, since a program may calculate with them. */
export const allDigits = (): string =>
  CPP.provideHelper('allDigits', [
    `std::string ${CPP.FUNCTION_NAME_PLACEHOLDER_}(double value) {`,
    '  char text[32];',
    '  for (int digits = 15; digits <= 17; digits++) {',
    '    snprintf(text, sizeof(text), "%.*g", digits, value + 0.0);',
    '    if (strtod(text, NULL) == value) break;',
    '  }',
    '  return text;',
    '}',
  ]);

const number = (code: string) => `${allDigits()}(${code}).c_str()`;
const textForms: Record<Exclude<ValueKind, 'text'>, (code: string) => string> = {
  number,
  unknown: number,
  letter: (code) => `std::string(1, ${code}).c_str()`,
  boolean: (code) => `${code} ? "TRUE" : "FALSE"`,
  color: (code) => `convertColorToString(${code})`,
};

/** 0 for text that is not a number. The library reads "nan" and "inf" as numbers, which nobody means. */
const toNumber = (): string =>
  CPP.provideHelper('toNumber', [
    `double ${CPP.FUNCTION_NAME_PLACEHOLDER_}(const char* text) {`,
    '  char* rest;',
    '  double value = strtod(text, &rest);',
    "  while (*rest == ' ') rest++;",
    '  return *rest || value - value != 0 ? 0 : value;',
    '}',
  ]);

/** Typed words are read by the library. */
export const numberIn = (text: string): string => `${text.startsWith('"') ? 'atof' : toNumber()}(${text})`;

/** Halves go up. */
export const roundToPlaces = (): string =>
  CPP.provideHelper('roundToPlaces', [
    `double ${CPP.FUNCTION_NAME_PLACEHOLDER_}(double value, int places) {`,
    '  double factor = pow(10, places > 0 ? places : 0);',
    '  return floor(value * factor + 0.5) / factor;',
    '}',
  ]);

/** Numbers that are kept as words are printed like others. */
export const withDecimals = (): string =>
  CPP.provideHelper('withDecimals', [
    `std::string ${CPP.FUNCTION_NAME_PLACEHOLDER_}(std::string text, int places) {`,
    '  double value = atof(text.c_str());',
    `  if (text != ${allDigits()}(value)) return text;`,
    '  char number[400];',
    `  snprintf(number, sizeof(number), "%.*f", places, ${roundToPlaces()}(value, places));`,
    '  return number;',
    '}',
  ]);

/** A number that is kept as words looks among other words like any number. */
const inWords = (): string =>
  CPP.provideHelper('inWords', [
    `const char* ${CPP.FUNCTION_NAME_PLACEHOLDER_}(const char* text) {`,
    '  double value = atof(text);',
    `  return text == ${allDigits()}(value) ? convertString(value) : text;`,
    '}',
  ]);

/** An input's value as a `const char*`, which lasts to the end of the statement. */
export function asText(block: Block, name: string, whenEmpty = '""'): string {
  const kind = kindIn(CPP, block, name) ?? 'text';
  if (kind === 'text') return input('NONE', whenEmpty)(block, name, CPP);
  return textForms[kind](input(kind === 'boolean' ? 'RELATIONAL' : 'NONE')(block, name, CPP));
}

/** The same, as people read it. */
export function asWords(block: Block, name: string, whenEmpty?: string): string {
  const value = valueIn(block, name);
  const kind = value && kindOf(CPP, value);
  if (kind === 'number' || kind === 'unknown') return `convertString(${input()(block, name, CPP)})`;
  const code = asText(block, name, whenEmpty);
  return kind === 'text' && holderReadBy(value!) ? `${inWords()}(${code})` : code;
}

export function asNumber(block: Block, name: string, whenEmpty = '0'): string {
  const kind = kindIn(CPP, block, name) ?? 'number';
  return kind === 'number' ? input('NONE', whenEmpty)(block, name, CPP) : numberIn(asText(block, name));
}

/** An input's value as the holder takes it. */
export const valueFor = (holder: Holder, block: Block, name: string, whenEmpty = '0'): string =>
  holdsText(CPP, block.workspace, holder)
    ? asText(block, name, `"${whenEmpty}"`)
    : asNumber(block, name, whenEmpty);

/** A reporter's value, where `place` is the C++ variable or list item that it reads. */
export function readFrom(place: string, reporter: Block): [code: string, order: number] {
  if (!holdsText(CPP, reporter.workspace, holderReadBy(reporter) ?? '')) return [place, CPP.ORDER_ATOMIC];
  const text = `${place}.c_str()`;
  return [isInNumberSocket(reporter) ? numberIn(text) : text, CPP.ORDER_FUNCTION_CALL];
}
