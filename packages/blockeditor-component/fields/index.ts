/** The field kinds that descriptors may name besides the library's plain ones. */
import { Blockly } from '../library';
import { CodeLineField } from './codeLineField';
import { MultilineField } from './multilineField';
import { NumberField, ValueField } from './numberField';
import { OptionField } from './optionField';
import { ToggleField } from './toggleField';
import { VariableField, VariableGetterField } from './variableField';

/** A picture that stands for no word has a star for its text: nobody needs to hear that. */
class PictureField extends Blockly.FieldImage {
  override computeAriaLabel(includeTypeInfo: boolean): string {
    return this.getText() === '*' ? '' : super.computeAriaLabel(includeTypeInfo);
  }
}

const kinds = {
  field_image: PictureField,
  field_number: NumberField,
  field_value: ValueField,
  field_dropdown: OptionField,
  field_variable: VariableField,
  field_variable_getter: VariableGetterField,
  field_mutatortoggle: ToggleField,
  field_codeline: CodeLineField,
  field_multilinetext: MultilineField,
};

for (const [name, kind] of Object.entries(kinds)) {
  if (Blockly.registry.hasItem(Blockly.registry.Type.FIELD, name)) Blockly.fieldRegistry.unregister(name);
  Blockly.fieldRegistry.register(
    name,
    kind as unknown as Parameters<typeof Blockly.fieldRegistry.register>[1],
  );
}

export { forgetWordWidths } from '../patches/wordWidths';
export { MultilineField, OptionField };
