/** Pieces of the common blocks' generators that are the same in all languages. */
import type { EditorVariable } from '@pelmora/blockeditor-component';
import {
  type Block,
  custom,
  field,
  fieldOf,
  type GeneratorRow,
  input,
  isSet,
  type Order,
  type Slot,
  value,
} from './rows';

export const variableGetters = ['data_variable', 'data_variable_with_checkbox'];
export const truthGetters = ['data_bool_variable', 'data_bool_variable_with_checkbox'];
export const remainders = ['mibo_operator_remainder', 'operator_remainder_image'];
export const commentBlocks = ['other_comment', 'comment_singleline'];

/** The types of a block and of its twin for virtual robots. */
export const withVirtual = (type: string): string[] => [type, `${type}_virtual`];

export const NEXT_ROW = 'andsetcursortonextrow_mutator';

/** Python's last argument of a move, with its comma. It is left out while the program is to wait. */
export const andWait = (block: Block): string => (isSet(block, 'anddontwait_mutator') ? ', wait=False' : '');

/** Older programs store "all digits" as -1. */
export const decimals: Slot = field({ '-1': '6' });

/** The variable, list or table in a field. */
export function variableIn(block: Block, fieldName: string): EditorVariable {
  const variable = block.workspace.getVariableById(fieldOf(block, fieldName));
  if (!variable) throw new Error('a block names a variable that the program no longer has');
  return variable;
}

export const upTo = (count = 0): number[] => Array.from({ length: count }, (_, index) => index);

/** Reads one of the values that fill a list or table. A table's row may have lost its block. */
type ReadItem = (holder: Block, inputName: string) => string;

export const listValues = (block: Block, read: ReadItem): string[] =>
  upTo(variableIn(block, 'LIST').arrayLength).map((index) => read(block, `VALUE${index}`));

export function tableValues(block: Block, read: ReadItem): string[][] {
  const { arrayLength, arrayWidth } = variableIn(block, 'ARRAY');
  return upTo(arrayLength).map((row) =>
    upTo(arrayWidth).map((column) => read(block.getInputTargetBlock(`ROW${row}`) ?? block, `VALUE${column}`)),
  );
}

/** Whole lists and tables in the languages that write them in square brackets. */
export const bracketRows = (endOfStatement: string, item = input('NONE', '1')): GeneratorRow[] =>
  (['LIST', 'ARRAY'] as const).map((fieldName) =>
    custom(fieldName === 'LIST' ? 'data_setlistto' : 'data_set2darrayto', (block, generator) => {
      const read: ReadItem = (holder, name) => item(holder, name, generator);
      const row = (values: string[]) => `${generator.INDENT}[${values.join(', ')}]`;
      const items =
        fieldName === 'LIST'
          ? listValues(block, read).join(', ')
          : `\n${tableValues(block, read).map(row).join(',\n')}\n`;
      const name = generator.getVariableName(fieldOf(block, fieldName));
      return `${name} = [${items}]${endOfStatement}${generator.switchComment(block)}\n`;
    }),
  );

/** The sizes that a list or table was made with. */
export const declaredSizeRows = (): GeneratorRow[] => [
  value('data_lengthoflist', (_, block) => `${variableIn(block, 'LIST').arrayLength}`, 'ATOMIC'),
  value(
    'data_lengthof2dlistdimension',
    (read, block) => {
      const { arrayLength, arrayWidth } = variableIn(block, 'ARRAY');
      return `${read('DIRECTION') === 'rows' ? arrayLength : arrayWidth}`;
    },
    'ATOMIC',
  ),
];

/** How many conditions a block of the if / else if / else kind has, each by its number. */
export function conditionNumbers(block: Block): number[] {
  const numbers: number[] = [];
  while (block.getInput(`CONDITION${numbers.length + 1}`)) numbers.push(numbers.length + 1);
  return numbers;
}

export function orderOfSign(block: Block, orders: Record<'+' | '-' | '*' | '/', Order>): Order {
  const sign = fieldOf(block, 'MATH');
  if (!Object.hasOwn(orders, sign)) throw new Error(`Unknown math operator? : ${sign}`);
  return orders[sign as keyof typeof orders];
}

/** An operand of an operator whose order depends on the block. */
export const operand =
  (orderOf: (block: Block) => Order, whenEmpty = '0'): Slot =>
  (block, name, generator) =>
    input(orderOf(block), whenEmpty)(block, name, generator);

export const logicOrder = (block: Block): Order =>
  fieldOf(block, 'CHECK') === 'and' ? 'LOGICAL_AND' : 'LOGICAL_OR';

/** Whether a conversion makes a number, as opposed to a text. */
export function convertsToNumber(block: Block): boolean {
  const type = fieldOf(block, 'TYPE');
  if (type !== 'NUMBER' && type !== 'TEXT') throw new Error(`Unknown type? : ${type}`);
  return type === 'NUMBER';
}

/** The block with a drop-down of functions. `{NUM}` is read at `NONE` unless the row names an order. */
export function mathFunctionRow(
  functions: Record<string, string | [template: string, result: Order, operand?: Order]>,
): GeneratorRow {
  const rowOf = (block: Block): [template: string, result: Order, operand?: Order] => {
    const name = fieldOf(block, 'OPERATOR');
    const row = Object.hasOwn(functions, name) ? functions[name] : undefined;
    if (!row) throw new Error(`Unknown math operator? : ${name}`);
    return typeof row === 'string' ? [row, 'FUNCTION_CALL'] : row;
  };
  return value(
    'operator_function',
    (_, block) => rowOf(block)[0],
    (block) => rowOf(block)[1],
    { NUM: operand((block) => rowOf(block)[2] ?? 'NONE') },
  );
}

export const commentTextRow = (): GeneratorRow =>
  value('comment_text', '{comment}', 'ATOMIC', { comment: field() });

/** The words of a comment block, line by line, without the signs that are not meant to be read. */
export const commentLines: (...slot: Parameters<Slot>) => string[] = (...slot) =>
  input(
    'NONE',
    '',
  )(...slot)
    .split(/\r\n|[\n\r\u2028\u2029]/)
    .map((line) => line.replace(/\p{Cc}/gu, ' '));
