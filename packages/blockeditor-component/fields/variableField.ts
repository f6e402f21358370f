import {
  ARRAY2D_VARIABLE_TYPE,
  BOOL_VARIABLE_TYPE,
  BROADCAST_MESSAGE_VARIABLE_TYPE,
  LIST_VARIABLE_TYPE,
  SCALAR_VARIABLE_TYPE,
} from '../constants';
import { Blockly } from '../library';
import { text } from '../texts';
import { askForNewName, askForVariable, askToDelete } from '../variableQuestions';
import type { EditorVariable } from '../variables';

const makeNew = 'MAKE_NEW_VARIABLE';

const presentTypes = [
  SCALAR_VARIABLE_TYPE,
  BOOL_VARIABLE_TYPE,
  LIST_VARIABLE_TYPE,
  ARRAY2D_VARIABLE_TYPE,
  BROADCAST_MESSAGE_VARIABLE_TYPE,
];

/** A drop-down of the program's variables of some types, with entries to rename and delete the chosen one. */
export class VariableField extends Blockly.FieldVariable {
  /** A variable that the program already has is taken as it is, whatever type the field's own text names. */
  override fromXml(element: Element): void {
    const id = element.getAttribute('id');
    const known = id && this.getSourceBlock()?.workspace.getVariableById(id);
    if (known) this.setValue(id);
    else super.fromXml(element);
  }

  /** Variables of older programs can have a type of their own. The library would put another variable in their place. */
  protected override doClassValidation_(id?: unknown): string | null {
    const known = typeof id === 'string' && this.getSourceBlock()?.workspace.getVariableById(id);
    return known && !presentTypes.includes(known.getType()) ? id : super.doClassValidation_(id as string);
  }

  /** The library takes a field that only has its own `fromXml` for one that can read nothing else, not even a copy. */
  override loadState(state: unknown): void {
    super.loadState(state);
  }

  /** The library tells screen readers "variable" for all of these, but people don't think of a message as one. */
  override getAriaValue(): string {
    const isMessage = this.getDefaultType() === BROADCAST_MESSAGE_VARIABLE_TYPE;
    return isMessage ? this.getText() : super.getAriaValue();
  }

  /** The palette offers the message that was made last: whoever makes one there finds it on the block. */
  override initModel(): void {
    const workspace = this.getSourceBlock()?.workspace;
    if (workspace?.isFlyout && !this.getVariable()) {
      const newest = workspace.getVariableMap().getVariablesOfType(this.getDefaultType()).at(-1);
      if (newest) this.doValueUpdate_(newest.getId());
    }
    super.initModel();
  }

  /** In the palette a block may name a variable that only comes to be when the block is taken. */
  private isInProgram(): boolean {
    const variable = this.getVariable();
    return !!variable?.getWorkspace().getVariableMap().getVariableById(variable.getId());
  }

  override getOptions(useCache?: boolean): Blockly.MenuOption[] {
    const name = this.getText();
    const words = new Map([
      ['RENAME_VARIABLE_ID', text('rename_variable', { name })],
      ['DELETE_VARIABLE_ID', text('delete_variable', { name })],
    ]);
    const options = super.getOptions(useCache).flatMap((option): Blockly.MenuOption[] => {
      const shown = option !== 'separator' && words.get(option[1]);
      if (!shown) return [option];
      return this.isInProgram() ? [[shown, option[1]]] : [];
    });
    if (this.getDefaultType() === BROADCAST_MESSAGE_VARIABLE_TYPE)
      options.push([text('make_message'), makeNew]);
    return options;
  }

  protected override onItemSelected_(menu: Blockly.Menu, item: Blockly.MenuItem): void {
    const variable = this.getVariable() as EditorVariable | null;
    const block = this.getSourceBlock();
    const choice = item.getValue();
    if (!variable || !block) return;
    if (choice === 'RENAME_VARIABLE_ID') askForNewName(variable);
    else if (choice === 'DELETE_VARIABLE_ID') askToDelete(variable, block);
    else if (choice === makeNew) {
      askForVariable(variable.getWorkspace(), this.getDefaultType(), (made) => this.setValue(made.getId()));
    } else super.onItemSelected_(menu, item);
  }
}

/** The name of a variable on its getter: plain words, without a menu. */
export class VariableGetterField extends VariableField {
  protected override createTextArrow_(): void {}
  protected override createSVGArrow_(): void {}

  override shouldAddBorderRect_(): boolean {
    return false;
  }

  override isClickable(): boolean {
    return false;
  }
}
