/**
 * What the palette offers for each variable that the program has. The block editor asks through hooks; a line fills them
 * with the names under which it knows the common variable blocks.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { listSockets, type SizedVariable, tableSockets } from './listShapes';

type Input = [name: string, shadowType: string, start: string];
type Slot = Exclude<keyof typeof BlockEditor.VariablesTyped, 'addBlock'>;
type Hook = [slot: Slot, action: string, field: string, inputs?: Input[]];

const index = (name: string): Input => [name, 'math_integer', '1'];
const anyValue = (name: string): Input => [name, 'math_number_string', '1'];

const hooks: Hook[] = [
  ['addBoolVariable', 'boolean_variable', 'VARIABLE'],
  ['addSetBoolVariableTo', 'set_boolean_variable', 'VARIABLE', [['VALUE', 'bool_input', 'true']]],
  ['addDataVariable', 'variable', 'VARIABLE'],
  ['addSetVariableTo', 'set_variable', 'VARIABLE', [anyValue('VALUE')]],
  ['addChangeVariableBy', 'change_variable', 'VARIABLE', [['VALUE', 'math_number', '1']]],
  ['addReplaceItemOfList', 'set_item_of_array', 'LIST', [index('INDEX'), anyValue('ITEM')]],
  ['addItemOfList', 'item_of_array', 'LIST', [index('INDEX')]],
  ['addLengthOfList', 'size_of_array', 'LIST'],
  ['addSetListTo', 'set_array_to', 'LIST'],
  ['addItemOf2DArray', 'item_of_2d_array', 'ARRAY', [index('ROW'), index('COLUMN')]],
  [
    'addSetItemOf2DArray',
    'set_item_of_2d_array',
    'ARRAY',
    [index('ROW'), index('COLUMN'), anyValue('VALUE')],
  ],
  ['addSet2DArrayTo', 'set_2d_array_to', 'ARRAY'],
  ['addLengthOf2DArray', 'length_of_2d_array', 'ARRAY'],
];

/** The getters' places in the palette carry the variable's id: it ties their check box to the variable in the monitor. */
const getters: Slot[] = ['addBoolVariable', 'addDataVariable'];

/** Blocks that fill a whole list or table come with their sockets: the library makes a block before it has its variable. */
function addSockets(element: Element, slot: Slot, { arrayLength = 0, arrayWidth = 0 }: SizedVariable): void {
  if (slot === 'addSetListTo')
    element.append(...BlockEditor.Xml.textToDom(listSockets(arrayLength)).children);
  if (slot === 'addSet2DArrayTo')
    element.append(...BlockEditor.Xml.textToDom(tableSockets(arrayLength, arrayWidth)).children);
}

/** Fills the hooks with the types that begin with the prefix, such as "dibbit_variables". */
export function setVariableHooks(prefix: string): void {
  const { VariablesTyped } = BlockEditor;
  for (const [slot, action, field, inputs = []] of hooks) {
    VariablesTyped[slot] = (xmlList, variable) => {
      VariablesTyped.addBlock(xmlList, variable, `${prefix}_${action}`, field, ...inputs);
      const element = xmlList.at(-1);
      if (getters.includes(slot)) element?.setAttribute('id', variable.getId());
      if (element) addSockets(element, slot, variable);
    };
  }
}
