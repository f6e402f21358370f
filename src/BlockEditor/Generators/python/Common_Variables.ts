import { BlockEditor } from '../../BlockEditorAccess';
import { bracketRows, truthGetters, variableGetters } from '../common';
import { defineGenerators, input, statement, value, variable } from '../rows';

/** Blocks count places from 1. */
const place = input('ADDITIVE', '1');
const item = { LIST: variable, INDEX: place };
const cell = { ARRAY: variable, ROW: place, COLUMN: place };

export function defineCommonVariablesBlocksToPython(): void {
  defineGenerators(BlockEditor.Python, [
    value([...variableGetters, ...truthGetters], '{VARIABLE}', 'ATOMIC', { VARIABLE: variable }),
    statement('data_setvariableto', '{VARIABLE} = {VALUE}{comment}', { VARIABLE: variable }),
    statement('data_boolean_setvariableto', '{VARIABLE} = {VALUE}{comment}', {
      VARIABLE: variable,
      VALUE: input('NONE', 'False'),
    }),
    statement('data_changevariableby', '{VARIABLE} = {VARIABLE} + {VALUE}{comment}', {
      VARIABLE: variable,
      VALUE: input('ADDITIVE'),
    }),

    value('data_listcontents', '{LIST}', 'ATOMIC', { LIST: variable }),
    value('data_itemoflist', '{LIST}[{INDEX} - 1]', 'MEMBER', item),
    statement('data_replaceitemoflist', '{LIST}[{INDEX} - 1] = {ITEM}{comment}', item),
    value('data_lengthoflist', 'len({LIST})', 'FUNCTION_CALL', { LIST: variable }),

    value('data_itemof2dlist', '{ARRAY}[{ROW} - 1][{COLUMN} - 1]', 'MEMBER', cell),
    statement('data_replaceitemof2dlist', '{ARRAY}[{ROW} - 1][{COLUMN} - 1] = {VALUE}{comment}', cell),
    value(
      'data_lengthof2dlistdimension',
      (read) => (read('DIRECTION') === 'rows' ? 'len({ARRAY})' : 'len({ARRAY}[0])'),
      'FUNCTION_CALL',
      { ARRAY: variable },
    ),
    ...bracketRows(''),
  ]);
}
