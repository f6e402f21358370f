import { BlockEditor } from '../../BlockEditorAccess';
import { bracketRows, declaredSizeRows, variableGetters, variableIn } from '../common';
import { lines } from '../frames';
import { type Block, custom, defineGenerators, input, quote, statement, value, variable } from '../rows';

const { JavaScript } = BlockEditor;

/** Blocks count places from 1. */
const place = input('ADDITION', '1');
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

export function defineCommonVariablesBlocksToJavaScript(): void {
  defineGenerators(JavaScript, [
    value(variableGetters, '{VARIABLE}', 'ATOMIC', { VARIABLE: variable }),
    statement('data_setvariableto', '{VARIABLE} = {VALUE};', { VARIABLE: variable }),
    statement('data_changevariableby', '{VARIABLE} = {VARIABLE} + {VALUE};', {
      VARIABLE: variable,
      VALUE: input('ADDITION'),
    }),
    value('data_listcontents', '{LIST}', 'ATOMIC', { LIST: variable }),
    value('data_itemoflist', '{LIST}[{INDEX} - 1]', 'MEMBER', { LIST: variable, INDEX: place }),
    custom('data_replaceitemoflist', setItem),
    value('data_itemof2dlist', '{ARRAY}[{ROW} - 1][{COLUMN} - 1]', 'MEMBER', cell),
    statement('data_replaceitemof2dlist', '{ARRAY}[{ROW} - 1][{COLUMN} - 1] = {VALUE};', cell),
    ...bracketRows(';'),
    ...declaredSizeRows(),
  ]);
}
