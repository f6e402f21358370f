import { plainNumber } from '@pelmora/basics';
import { Blockly } from '../library';

export class NumberField extends Blockly.FieldNumber {
  protected override getValueFromEditorText_(typed: string): number {
    // The library takes every comma out, and would make 12 of "1, 2".
    return super.getValueFromEditorText_(plainNumber(typed) ?? typed.replaceAll(',', ' '));
  }
}

/** A number or words: what looks like a number counts as one, but where words are shown or sent they stay as they were typed. */
export class ValueField extends Blockly.FieldTextInput {
  protected override getValueFromEditorText_(typed: string): string {
    const socket = this.getSourceBlock()?.outputConnection?.targetConnection?.getParentInput();
    return (!socket?.keepsWords && plainNumber(typed)) || typed;
  }
}
