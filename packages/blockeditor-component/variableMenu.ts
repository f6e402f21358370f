/** Entries in the menu of a variable's reporter, in the program and in the palette: another name, and its end. */
import { ContextMenu } from './contextMenu';
import type { Blockly } from './library';
import { text } from './texts';
import { askForNewName, askToDelete } from './variableQuestions';
import type { EditorVariable } from './variables';

const variableOf = (block: Blockly.Block): EditorVariable | undefined =>
  block.isVariableGetter ? (block.getVarModels()[0] as EditorVariable | undefined) : undefined;

type Ask = (variable: EditorVariable, block: Blockly.Block) => void;

const entries: Record<string, Ask> = {
  rename_variable: (variable) => askForNewName(variable),
  delete_variable: askToDelete,
};

/** After the library's own entries. */
const firstWeight = 8;

Object.entries(entries).forEach(([key, ask], index) => {
  ContextMenu.addBlockEntry({
    id: key,
    weight: firstWeight + index,
    displayText: (block) => text(key, { name: variableOf(block)?.getName() ?? '' }),
    preconditionFn: (block) => (variableOf(block) ? 'enabled' : 'hidden'),
    callback(block) {
      const variable = variableOf(block);
      if (variable) ask(variable, block);
    },
  });
});
