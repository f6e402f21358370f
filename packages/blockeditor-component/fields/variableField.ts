import { Blockly } from '../library';

/** A drop-down of the program's variables of some types. */
export class VariableField extends Blockly.FieldVariable {
  /** A variable that the program already has is taken as it is, whatever type the field's own text names. */
  override fromXml(element: Element): void {
    const id = element.getAttribute('id');
    const known = id && this.getSourceBlock()?.workspace.getVariableMap().getVariableById(id);
    if (known) this.setValue(id);
    else super.fromXml(element);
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
