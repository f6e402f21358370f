/**
 * The palette's section of variables. For each variable the product line says through its hooks which of its blocks to
 * show.
 */
import {
  ARRAY2D_VARIABLE_TYPE,
  BOOL_VARIABLE_TYPE,
  LIST_VARIABLE_TYPE,
  SCALAR_VARIABLE_TYPE,
  VARIABLE_TYPED_CATEGORY_NAME,
} from '../constants';
import { Blockly } from '../library';
import { valueFieldOf } from '../shadowBlocks';
import { text } from '../texts';
import { askForVariable } from '../variableQuestions';
import type { EditorVariable } from '../variables';

const { createElement } = Blockly.utils.xml;

/** [input, type of the shadow block in it, the value it starts with] */
export type InputDefault = [input: string, shadowType: string, value: string];
export type VariableHook = (xmlList: Element[], variable: EditorVariable) => void;

/** Appends a block element whose field names the variable, with typed-in values in its inputs. */
function addBlock(
  xmlList: Element[],
  variable: EditorVariable,
  type: string,
  fieldName: string,
  ...inputs: InputDefault[]
): void {
  const block = createElement('block');
  block.setAttribute('type', type);
  const field = Blockly.Variables.generateVariableFieldDom(variable);
  field.setAttribute('name', fieldName);
  block.appendChild(field);
  for (const [input, shadowType, value] of inputs) {
    const slot = createElement('value');
    const shadow = createElement('shadow');
    const shadowField = createElement('field');
    slot.setAttribute('name', input);
    shadow.setAttribute('type', shadowType);
    shadowField.setAttribute('name', valueFieldOf(shadowType));
    shadowField.textContent = value;
    shadow.appendChild(shadowField);
    slot.appendChild(shadow);
    block.appendChild(slot);
  }
  xmlList.push(block);
}

const hookNames = [
  'addBoolVariable',
  'addSetBoolVariableTo',
  'addDataVariable',
  'addSetVariableTo',
  'addChangeVariableBy',
  'addReplaceItemOfList',
  'addItemOfList',
  'addLengthOfList',
  'addSetListTo',
  'addItemOf2DArray',
  'addSetItemOf2DArray',
  'addSet2DArrayTo',
  'addLengthOf2DArray',
] as const;
type HookName = (typeof hookNames)[number];

/** A line assigns its own hooks; a slot without a hook shows nothing. */
export const VariablesTyped: { addBlock: typeof addBlock } & Partial<Record<HookName, VariableHook>> = {
  addBlock,
};

interface Section {
  type: string;
  /** The text of the button that makes such a variable. */
  button: string;
  /** Shown for every variable. */
  forEach: HookName[];
  /** Shown once, for the variable made last: its menu offers the others. */
  forLast: HookName[];
}

const sections: Section[] = [
  {
    type: SCALAR_VARIABLE_TYPE,
    button: 'make_variable',
    forEach: ['addDataVariable'],
    forLast: ['addSetVariableTo', 'addChangeVariableBy'],
  },
  {
    type: BOOL_VARIABLE_TYPE,
    button: 'make_boolean_variable',
    forEach: ['addBoolVariable'],
    forLast: ['addSetBoolVariableTo'],
  },
  {
    type: LIST_VARIABLE_TYPE,
    button: 'make_list',
    forEach: [],
    forLast: ['addItemOfList', 'addReplaceItemOfList', 'addSetListTo', 'addLengthOfList'],
  },
  {
    type: ARRAY2D_VARIABLE_TYPE,
    button: 'make_2d_list',
    forEach: [],
    forLast: ['addItemOf2DArray', 'addSetItemOf2DArray', 'addSet2DArrayTo', 'addLengthOf2DArray'],
  },
];

function fillSection(workspace: Blockly.WorkspaceSvg): Element[] {
  const xmlList: Element[] = [];
  for (const { type, button, forEach, forLast } of sections) {
    const element = createElement('button');
    element.setAttribute('text', text(button));
    element.setAttribute('callbackkey', button);
    xmlList.push(element);
    const variables = workspace.getVariableMap().getVariablesOfType(type) as EditorVariable[];
    const last = variables.at(-1);
    const sorted = [...variables].sort(Blockly.Variables.compareByName);
    for (const variable of sorted) for (const hook of forEach) VariablesTyped[hook]?.(xmlList, variable);
    if (last) for (const hook of forLast) VariablesTyped[hook]?.(xmlList, last);
  }
  return xmlList;
}

/** Lets the workspace's palette have a section of variables. */
export function offerVariables(workspace: Blockly.WorkspaceSvg): void {
  workspace.registerToolboxCategoryCallback(VARIABLE_TYPED_CATEGORY_NAME, fillSection);
  for (const { type, button } of sections) {
    workspace.registerButtonCallback(button, () => askForVariable(workspace, type));
  }
}
