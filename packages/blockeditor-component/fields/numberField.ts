import { latinDigits, plainNumber, plainValue } from '@pelmora/basics';
import { Blockly } from '../library';

export class NumberField extends Blockly.FieldNumber {
  protected override getValueFromEditorText_(typed: string): number {
    // The library takes every comma out, and would make 12 of "1, 2".
    return super.getValueFromEditorText_(plainNumber(typed) ?? typed.replaceAll(',', ' '));
  }
}

/** A number or words: what looks like a number counts as one, but where words are shown or sent, "2,5" stays as it was typed. */
export class ValueField extends Blockly.FieldTextInput {
  protected override getValueFromEditorText_(typed: string): string {
    const socket = this.getSourceBlock()?.outputConnection?.targetConnection?.getParentInput();
    if (!socket?.keepsWords) return plainValue(typed);
    // Few robots can write other digits on their screens.
    const latin = latinDigits(typed);
    return Number.isNaN(Number(latin)) ? typed : latin;
  }
}
