/*
 * Registers the C++ code that reads, sets and changes variables, lists and tables. A block's field
 * and inputs are first turned into a C++ place such as `name[3 - 1]`, which then serves for
 * reading as well as for storing. New values are converted to what the variable holds, numbers or
 * words, and read values are adapted to the block that asks. Setting a whole list or table goes
 * through `fill`, one assignment for each item.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { declaredSizeRows, listValues, tableValues, variableGetters, variableIn } from '../common';
import { lines } from '../frames';
import {
  type Block,
  custom,
  defineGenerators,
  fieldOf,
  input,
  type Slot,
  statement,
  variable,
} from '../rows';
import { holdsText } from '../valueKinds';
import { checkPlace, place } from './Common_Operators';
import { allDigits, numberIn, readFrom, valueFor } from './values';

const { CPP } = BlockEditor;

function placeWithin(block: Block, name: string, length: number): string {
  const code = place(block, name, CPP);
  // A known place within the length is written as it is. For other code `Number` gives NaN or a
  // number out of range, and the check moves into the program: in a list of 5, 3 stays `3`, but 7
  // becomes `checkPlace(7, 5)`, which stops the program.
  return Number(code) >= 1 && Number(code) <= length ? code : `${checkPlace()}(${code}, ${length})`;
}

/** The variable in a field, or its item at the places that the inputs give. */
const stored =
  (fieldName: string, ...inputs: string[]) =>
  (block: Block): string => {
    const { arrayLength = 0, arrayWidth = 0 } = variableIn(block, fieldName);
    const lengths = [arrayLength, arrayWidth];
    // The first input is held against the length and the second against the width. Without inputs
    // only the variable's name is left, as `scalar` needs it.
    const places = inputs.map((name, index) => `[${placeWithin(block, name, lengths[index] ?? 0)} - 1]`);
    return variable(block, fieldName, CPP) + places.join('');
  };

const scalar = stored('VARIABLE');
const item = stored('LIST', 'INDEX');
const cell = stored('ARRAY', 'ROW', 'COLUMN');

const newValue =
  (fieldName: string): Slot =>
  (block, name) =>
    valueFor(fieldOf(block, fieldName), block, name);

/** Fills a list item by item. Where the new values are made of the old ones, all are worked out before the first is stored. */
function fill(block: Block, fieldName: string, items: [indexes: string, code: string][]): string {
  const name = variable(block, fieldName, CPP);
  const assignments = (valueAt: (code: string, index: number) => string) =>
    items.map(([indexes, code], index) => `${name}${indexes} = ${valueAt(code, index)};`);
  // Storing directly would spoil a swap: with 1 and 2 in the list, `a[0] = a[1]; a[1] = a[0];`
  // leaves 2 and 2. The test looks for the name in the code, so a longer name with the same ending
  // also counts, which merely costs an extra array.
  if (!items.some(([, code]) => code.includes(`${name}[`))) return lines(assignments((code) => code));
  // A `std::string` copies the letters, so the values survive when the items they were read from
  // are overwritten.
  const type = holdsText(CPP, block.workspace, fieldOf(block, fieldName)) ? 'std::string' : 'double';
  const values = CPP.variableDB_.getDistinctName('newValues');
  return lines([
    `${type} ${values}[${items.length}];`,
    ...items.map(([, code], index) => `${values}[${index}] = ${code};`),
    ...assignments((_, index) => `${values}[${index}]`),
  ]);
}

/**
 * In a table the inputs may sit on another block than the field that names the variable, so the
 * two blocks are passed separately.
 */
const valueOfItem = (block: Block, fieldName: string) => (holder: Block, name: string) =>
  valueFor(fieldOf(block, fieldName), holder, name, '1');

/**
 * C++ cannot add a number to words, so a variable that holds words is read as a number, changed,
 * and written back as digits.
 */
export function defineCommonVariablesBlocksToCPP(): void {
  defineGenerators(CPP, [
    custom(variableGetters, (block) => readFrom(scalar(block), block)),
    statement('data_setvariableto', '{scalar} = {VALUE};{comment}', { scalar, VALUE: newValue('VARIABLE') }),
    statement(
      'data_changevariableby',
      (read, block) =>
        holdsText(CPP, block.workspace, read('VARIABLE'))
          ? `{scalar} = ${allDigits()}(${numberIn('{scalar}.c_str()')} + {VALUE});{comment}`
          : '{scalar} = {scalar} + {VALUE};{comment}',
      { scalar, VALUE: input('ADDITION') },
    ),

    custom('data_itemoflist', (block) => readFrom(item(block), block)),
    statement('data_replaceitemoflist', '{item} = {ITEM};{comment}', { item, ITEM: newValue('LIST') }),
    custom('data_setlistto', (block) =>
      fill(
        block,
        'LIST',
        listValues(block, valueOfItem(block, 'LIST')).map((code, index) => [`[${index}]`, code]),
      ),
    ),

    custom('data_itemof2dlist', (block) => readFrom(cell(block), block)),
    statement('data_replaceitemof2dlist', '{cell} = {VALUE};{comment}', { cell, VALUE: newValue('ARRAY') }),
    custom('data_set2darrayto', (block) =>
      fill(
        block,
        'ARRAY',
        tableValues(block, valueOfItem(block, 'ARRAY')).flatMap((values, row) =>
          values.map((code, column): [string, string] => [`[${row}][${column}]`, code]),
        ),
      ),
    ),
    ...declaredSizeRows(),
  ]);
}
