import { Blockly } from '../library';

/** Text of several lines, such as code inside a block. */
export class MultilineField extends Blockly.FieldTextInput {}
