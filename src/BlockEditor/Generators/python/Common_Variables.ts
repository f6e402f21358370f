/*
 * Writes the Python that reads, sets and changes variables, lists and two-dimensional lists.
 * `stored` builds the functions that name a place, and the same function serves on the left of an
 * assignment and inside a reading, so both reach the same element. Readings pass through
 * `readFrom` and most stored values through `kept`; truth values are written plainly, with `False`
 * for an empty socket.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { bracketRows, truthGetters, variableGetters } from '../common';
import {
  type Block,
  custom,
  defineGenerators,
  fieldOf,
  input,
  type Slot,
  statement,
  value,
  variable,
} from '../rows';
import { holdsText } from '../valueKinds';
import { kept, readFrom, toNumber, wholeNumber } from './values';

const { Python } = BlockEditor;

/** The variable in a field, or its item at the places that the inputs give. Blocks count places from 1. */
const stored =
  (fieldName: string, ...inputs: string[]) =>
  (block: Block): string =>
    variable(block, fieldName, Python) +
    inputs.map((name) => `[${wholeNumber('1')(block, name, Python)} - 1]`).join('');

const scalar = stored('VARIABLE');
const item = stored('LIST', 'INDEX');
/**
 * Row 2 and column 3 give `[2 - 1][3 - 1]` after the variable's name.
 */
const cell = stored('ARRAY', 'ROW', 'COLUMN');

/** What a change adds to. */
const before: Slot = (block) =>
  holdsText(Python, block.workspace, fieldOf(block, 'VARIABLE'))
    ? `${toNumber()}(${scalar(block)})`
    : scalar(block);

/**
 * A change is written out as `x = x + 1` because the right side may need a conversion that the
 * left cannot have: Python refuses to add a number to a text. The length of a two-dimensional list
 * is its number of rows, or else the length of its first row, which therefore has to exist.
 */
export function defineCommonVariablesBlocksToPython(): void {
  defineGenerators(Python, [
    custom(variableGetters, (block) => readFrom(scalar(block), block)),
    value(truthGetters, '{VARIABLE}', 'ATOMIC', { VARIABLE: variable }),
    statement('data_setvariableto', '{scalar} = {VALUE}{comment}', { scalar, VALUE: kept() }),
    statement('data_boolean_setvariableto', '{scalar} = {VALUE}{comment}', {
      scalar,
      VALUE: input('NONE', 'False'),
    }),
    statement('data_changevariableby', '{scalar} = {before} + {VALUE}{comment}', {
      scalar,
      before,
      VALUE: input('ADDITIVE'),
    }),

    value('data_listcontents', '{LIST}', 'ATOMIC', { LIST: variable }),
    custom('data_itemoflist', (block) => readFrom(item(block), block)),
    statement('data_replaceitemoflist', '{item} = {ITEM}{comment}', { item, ITEM: kept() }),
    value('data_lengthoflist', 'len({LIST})', 'FUNCTION_CALL', { LIST: variable }),

    custom('data_itemof2dlist', (block) => readFrom(cell(block), block)),
    statement('data_replaceitemof2dlist', '{cell} = {VALUE}{comment}', { cell, VALUE: kept() }),
    value(
      'data_lengthof2dlistdimension',
      (read) => (read('DIRECTION') === 'rows' ? 'len({ARRAY})' : 'len({ARRAY}[0])'),
      'FUNCTION_CALL',
      { ARRAY: variable },
    ),
    ...bracketRows('', kept('1')),
  ]);
}
