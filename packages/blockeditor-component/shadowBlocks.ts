/** Small blocks that fill an empty slot with something to type. They are never offered on their own. */
import { Blockly } from './library';

type Field = Record<string, unknown> & { type: string; name: string };

const shadow = (field: Field, output: string | string[]): object => ({
  init(this: Blockly.Block) {
    this.jsonInit({ message0: '%1', args0: [field], style: 'text_blocks', output });
  },
});

const number = (limits: object = {}): Field => ({ type: 'field_number', name: 'NUM', value: 0, ...limits });

const both = ['Number', 'String'];

const shadowBlocks: Record<string, object> = {
  math_number: shadow(number(), 'Number'),
  math_integer: shadow(number({ precision: 1 }), 'Number'),
  math_positive_number_only: shadow(number({ min: 0 }), 'NumberOnly'),
  math_number_string: shadow({ type: 'field_value', name: 'NUM', text: '0', spellcheck: false }, both),
  comment_text: shadow({ type: 'field_input', name: 'comment', text: '' }, 'String'),
};

/** The field of a shadow block that holds its value. */
export const valueFieldOf = (type: string): string =>
  ({ bool_input: 'VALUE', comment_text: 'comment' })[type] ?? 'NUM';

Object.assign(Blockly.Blocks, shadowBlocks);
