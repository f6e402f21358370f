import { latinDigits } from '@pelmora/basics';
import { Blockly } from '../library';

/** Commas that part thousands, as in "12,500". */
const parted = /^\s*-?[1-9]\d{0,2}(,\d{3})+(?!\d)/;

/** A number to type. Many people write "0,5" for a half, and some number pads have no other sign for it. */
export class NumberField extends Blockly.FieldNumber {
  protected override getValueFromEditorText_(typed: string): number {
    const text = latinDigits(typed);
    return super.getValueFromEditorText_(parted.test(text) ? text : text.replace(',', '.'));
  }
}

/** A number or words: what looks like a number counts as one. */
export class ValueField extends Blockly.FieldTextInput {
  protected override getValueFromEditorText_(typed: string): string {
    const text = latinDigits(typed);
    return Number.isNaN(Number(text)) ? typed : text;
  }
}
