/** Making, renaming and deleting variables: what people are asked, and which names they may give. */
import {
  ARRAY2D_VARIABLE_TYPE,
  BOOL_VARIABLE_TYPE,
  BROADCAST_MESSAGE_VARIABLE_TYPE,
  LIST_VARIABLE_TYPE,
} from './constants';
import { inOneStep } from './events';
import { Blockly } from './library';
import { questions } from './questions';
import { tell } from './stepsAloud';
import { text } from './texts';
import type { EditorVariable, VariableSize } from './variables';

/** The words of the question, by variable type. */
const titles: Record<string, string> = {
  [BOOL_VARIABLE_TYPE]: 'make_boolean_variable',
  [LIST_VARIABLE_TYPE]: 'make_list',
  [ARRAY2D_VARIABLE_TYPE]: 'make_2d_list',
  [BROADCAST_MESSAGE_VARIABLE_TYPE]: 'make_message',
};

const tidy = (name: string): string => name.replace(/\s+/g, ' ').trim();

/** A name may be used once only, whatever kind of variable has it: a program could not tell them apart. */
const isTaken = (workspace: Blockly.Workspace, name: string, except?: EditorVariable): boolean =>
  workspace
    .getAllVariables()
    .some((variable) => variable !== except && variable.getName().toLowerCase() === name.toLowerCase());

type Named = ({ name: string } & VariableSize) | null;

function ask(title: string, type: string, start: string, answer: (answer: Named) => void): void {
  const label = text('variable_name');
  if (type === LIST_VARIABLE_TYPE) {
    questions.list(title, label, start, 3, (list) =>
      answer(list && { name: list.name, arrayLength: list.length }),
    );
  } else if (type === ARRAY2D_VARIABLE_TYPE) {
    questions.array(title, label, start, 2, 2, (array) =>
      answer(array && { name: array.name, arrayLength: array.length, arrayWidth: array.width }),
    );
  } else {
    questions.prompt(title, label, start, (name) => answer(name === null ? null : { name }));
  }
}

/** Asks until the name is free or the person gives up. */
export function askForVariable(
  workspace: Blockly.Workspace,
  type: string,
  made?: (variable: EditorVariable) => void,
  start = '',
): void {
  ask(text(titles[type] ?? 'make_variable'), type, start, (answer) => {
    const name = answer && tidy(answer.name);
    if (!answer || !name) return;
    if (isTaken(workspace, name)) {
      questions.alert(text('name_taken', { name }), () => askForVariable(workspace, type, made, name));
      return;
    }
    inOneStep(() => {
      const variable = workspace.getVariableMap().createVariable(name, type) as EditorVariable;
      variable.setSize(answer);
      made?.(variable);
    });
    tell('name', 'new', name);
  });
}

export function askForNewName(variable: EditorVariable, start = variable.getName()): void {
  const workspace = variable.getWorkspace();
  const title = text('rename_variable', { name: variable.getName() });
  questions.prompt(title, text('variable_name'), start, (answer) => {
    const name = answer && tidy(answer);
    if (!name) return;
    if (isTaken(workspace, name, variable)) {
      questions.alert(text('name_taken', { name }), () => askForNewName(variable, name));
    } else {
      workspace.getVariableMap().renameVariable(variable, name);
    }
  });
}

/** The blocks that use the variable go with it, so people are asked when others than the one they chose it on do. */
export function askToDelete(variable: EditorVariable, chosenOn: Blockly.Block): void {
  const workspace = variable.getWorkspace();
  const uses = Blockly.Variables.getVariableUsesById(workspace, variable.getId());
  const remove = () => {
    inOneStep(() => workspace.getVariableMap().deleteVariable(variable));
    tell('name', 'gone', variable.getName());
  };
  if (uses.every((block) => block === chosenOn)) remove();
  else {
    const message = text('delete_used_variable', { name: variable.getName(), count: uses.length });
    questions.confirm(message, (yes) => {
      if (yes) remove();
    });
  }
}
