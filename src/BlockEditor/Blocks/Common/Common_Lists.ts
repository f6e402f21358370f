/** Variables, lists and tables (lists with rows and columns). */
import { appState } from '../../../AppInfo';
import { currentLine } from '../../../lines';
import { BlockEditor } from '../../BlockEditorAccess';
import {
  type Argument,
  anyValue,
  type BlockRow,
  defineBlocks,
  dropdown,
  numberInput,
  row,
  value,
} from '../defineBlocks';
import { tableDirections, truthValues } from './Common_Dropdowns';
import { registerListMutators } from './listShapes';

/**
 * The library's names for the four kinds of variable. Fields and getters below use them to keep
 * the kinds apart.
 */
const { SCALAR_VARIABLE_TYPE, BOOL_VARIABLE_TYPE, LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE } = BlockEditor;

/**
 * A field that offers variables of one type only. The result is a function, so each block gets a
 * field description of its own instead of sharing one object.
 */
const variable =
  (name: string, type: string): Argument =>
  () => ({ type: 'field_variable', name, variableTypes: [type], defaultType: type });

/**
 * The parameter type demands at least one variable type, because the first one becomes the
 * default.
 */
const getter =
  (...variableTypes: [string, ...string[]]): Argument =>
  () => ({
    type: 'field_variable_getter',
    name: 'VARIABLE',
    text: '',
    variableTypes,
    defaultType: variableTypes[0],
  });

/**
 * The field name depends on the kind: `VARIABLE` for numbers and booleans, `LIST` for lists,
 * `ARRAY` for tables. Code that reads a block's field has to ask for the right one.
 */
const scalar = variable('VARIABLE', SCALAR_VARIABLE_TYPE);
const boolean = variable('VARIABLE', BOOL_VARIABLE_TYPE);
const list = variable('LIST', LIST_VARIABLE_TYPE);
const table = variable('ARRAY', ARRAY2D_VARIABLE_TYPE);
/**
 * Accepts variables of the types `Number` and `String` besides the scalar type, which stays the
 * default because it comes first.
 */
const scalarGetter = getter(SCALAR_VARIABLE_TYPE, 'Number', 'String');
const booleanGetter = getter(BOOL_VARIABLE_TYPE);

/** Where the values of lists can be watched while the program runs. */
const canWatchLists = () => appState.getAppState().hardwareTarget !== 'brain' || !currentLine.keepsPrograms;

/**
 * `canWatchLists` is passed as a function and not called here, so the answer can follow the
 * hardware target when it changes after the blocks were defined. It is false in one case only: the
 * target is `brain` and the line keeps programs.
 */
const listReporter = (type: string, textKey: string, ...args: Argument[]): BlockRow => ({
  type,
  shape: 'number',
  monitor: canWatchLists,
  checkboxInFlyout: canWatchLists,
  args,
  textKey,
});

/**
 * Makes a copy with another text key, for rows whose words are not filed under their type.
 */
const named = (each: BlockRow, textKey: string): BlockRow => ({ ...each, textKey });

export function createCommonListBlocks(): void {
  // Several rows below name a mutator, and a block can be made only when that name is registered,
  // so this comes before the definitions.
  registerListMutators();
  // Each getter exists twice, with the same field but another shape, and only the `_with_checkbox`
  // type has the check box in the palette. They are separate types so that a line can choose which
  // one its own name stands for.
  defineBlocks('data', [
    { type: 'data_variable', shape: 'numberGetter', args: [scalarGetter], textKey: '', align: 'CENTRE' },
    {
      type: 'data_variable_with_checkbox',
      shape: 'watchedNumberGetter',
      args: [scalarGetter],
      textKey: '',
      align: 'CENTRE',
      checkboxInFlyout: true,
    },
    named(row.statement('data_setvariableto', scalar, anyValue('VALUE')), 'com_variables_set_variable_to'),
    named(
      row.statement('data_changevariableby', scalar, numberInput('VALUE')),
      'com_variables_change_variable_by',
    ),
    {
      type: 'data_bool_variable',
      shape: 'booleanGetter',
      args: [booleanGetter],
      textKey: '',
      align: 'CENTRE',
    },
    {
      type: 'data_bool_variable_with_checkbox',
      shape: 'watchedBooleanGetter',
      args: [booleanGetter],
      textKey: '',
      align: 'CENTRE',
      checkboxInFlyout: true,
    },
    named(
      row.statement('data_boolean_setvariableto', boolean, value('VALUE', 'Boolean')),
      'com_variables_set_boolean_variable',
    ),
    { type: 'bool_input', shape: 'truth', args: [dropdown('VALUE', truthValues)], textKey: '' },
  ]);
  // Reading an item or a size goes through `listReporter`, so those four blocks share the rule for
  // the monitor; the blocks that write do not have it. `data_set2darrayto` turns inline inputs
  // off, which puts its inputs on lines of their own. `data_2darrayrow` gives out `ARRAY_ROW` and
  // not a number, despite its shape, so an input that asks for another type refuses it.
  defineBlocks('dataLists', [
    named(
      row.statement('data_replaceitemoflist', numberInput('INDEX'), list, anyValue('ITEM')),
      'com_variables_set_item_of_array',
    ),
    listReporter('data_itemoflist', 'com_variables_item_of_array', numberInput('INDEX'), list),
    listReporter('data_lengthoflist', 'com_variables_size_of_array', list),
    {
      ...row.statement('data_setlistto', list),
      textKey: 'com_variables_set_array_to',
      mutator: 'data_set_list_contents_mutator',
    },
    listReporter(
      'data_itemof2dlist',
      'com_variables_item_of_2d_array',
      numberInput('ROW'),
      numberInput('COLUMN'),
      table,
    ),
    named(
      row.statement(
        'data_replaceitemof2dlist',
        numberInput('ROW'),
        numberInput('COLUMN'),
        table,
        anyValue('VALUE'),
      ),
      'com_variables_set_item_of_2d_array',
    ),
    {
      ...row.statement('data_set2darrayto', table),
      textKey: 'com_variables_set_2d_array_to',
      inputsInline: false,
      mutator: 'data_set_2darray_contents_mutator',
    },
    listReporter(
      'data_lengthof2dlistdimension',
      'com_variables_length_of_2d_array',
      table,
      dropdown('DIRECTION', tableDirections),
    ),
    {
      type: 'data_2darrayrow',
      shape: 'plainNumber',
      args: [],
      textKey: '',
      output: 'ARRAY_ROW',
      mutator: 'data_set_2darrayrow_contents_mutator',
    },
  ]);
}
