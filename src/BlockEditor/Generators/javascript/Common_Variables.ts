import { BlockEditor } from '../../BlockEditorAccess';
import { bracketRows, declaredSizeRows, variableGetters, variableIn } from '../common';
import { lines } from '../frames';
import { wholePart } from '../literals';
import {
  type Block,
  custom,
  defineGenerators,
  fieldOf,
  type GeneratorRow,
  input,
  quote,
  type Slot,
  type Slots,
  statement,
  value,
  variable,
} from '../rows';
import { holdsText, isSurelyWhole, valueIn } from '../valueKinds';
import { asNumber, readFrom } from './values';

const { JavaScript } = BlockEditor;

/** Blocks count places from 1. */
export const place: Slot = (block, name, generator) => {
  const value = valueIn(block, name);
  const code = input('NONE', '1')(block, name, generator);
  return wholePart(code) ?? (value && isSurelyWhole(value) ? code : `Math.floor(${code})`);
};
const cell = { ARRAY: variable, ROW: place, COLUMN: place };

/** An array would grow at any place that is written to: a list keeps its length, and the run ends with a word why. */
function setItem(block: Block): string {
  const name = variable(block, 'LIST', JavaScript);
  const { arrayLength } = variableIn(block, 'LIST');
  const code = place(block, 'INDEX', JavaScript);
  const item = input()(block, 'ITEM', JavaScript);
  // A call may answer otherwise each time: the place that is checked must be the one that is written.
  const index = /\w\(/.test(code) ? JavaScript.variableDB_.getDistinctName('index') : code;
  return lines([
    ...(index === code ? [] : [`var ${index} = ${code};`]),
    `if ((${index} - 1) >= 0 && (${index} - 1) < ${arrayLength}) {`,
    `  ${name}[${index} - 1] = ${item};`,
    '} else {',
    `  throw new RangeError(${quote(`index (${code}) is out of range for list ${name} (1-${arrayLength})`)});`,
    '}',
  ]);
}

/** What a change adds to. */
const before: Slot = (block) => {
  const name = variable(block, 'VARIABLE', JavaScript);
  return holdsText(JavaScript, block.workspace, fieldOf(block, 'VARIABLE')) ? `(${asNumber(name)[0]})` : name;
};

/** A reporter of something that may hold words. */
const reading = (types: string | readonly string[], template: string, slots: Slots): GeneratorRow => {
  const row = value(types, template, 'MEMBER', slots);
  return custom(types, (block) => readFrom(String(row.write(block, JavaScript)?.[0]), block));
};

export function defineCommonVariablesBlocksToJavaScript(): void {
  defineGenerators(JavaScript, [
    reading(variableGetters, '{VARIABLE}', { VARIABLE: variable }),
    statement('data_setvariableto', '{VARIABLE} = {VALUE};', { VARIABLE: variable }),
    statement('data_changevariableby', '{VARIABLE} = {before} + {VALUE};', {
      VARIABLE: variable,
      before,
      VALUE: input('ADDITION'),
    }),
    value('data_listcontents', '{LIST}', 'ATOMIC', { LIST: variable }),
    reading('data_itemoflist', '{LIST}[{INDEX} - 1]', { LIST: variable, INDEX: place }),
    custom('data_replaceitemoflist', setItem),
    reading('data_itemof2dlist', '{ARRAY}[{ROW} - 1][{COLUMN} - 1]', cell),
    statement('data_replaceitemof2dlist', '{ARRAY}[{ROW} - 1][{COLUMN} - 1] = {VALUE};', cell),
    ...bracketRows(';'),
    ...declaredSizeRows(),
  ]);
}
