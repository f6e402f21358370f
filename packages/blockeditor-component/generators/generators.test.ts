// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { BlockEditor, type Blockly } from '..';

const { Blocks, JavaScript, Workspace, Xml } = BlockEditor;
type Members = Record<string, (block: Blockly.Block) => string | [string, number] | undefined>;

const operators = {
  minus: ['-', JavaScript.ORDER_SUBTRACTION],
  plus: ['+', JavaScript.ORDER_ADDITION],
  times: ['*', JavaScript.ORDER_MULTIPLICATION],
} as const;

for (const [type, [sign, order]] of Object.entries(operators)) {
  Blocks[type] = {
    init() {
      this.jsonInit({
        message0: '%1 %2',
        args0: ['A', 'B'].map((name) => ({ type: 'input_value', name })),
        style: 'operators_blocks',
        extensions: ['output_number'],
      });
    },
  };
  // Each side is written with the operator's own order as the outer one, and `enclose` decides on
  // parentheses. In 10 - (5 - 3) both orders are equal and the pair is not associative, so they
  // stay; in 1 + (2 + 3) they go.
  (JavaScript as unknown as Members)[type] = (block) => {
    const side = (name: string) => JavaScript.valueToCode(block, name, order) || '0';
    return [`${side('A')} ${sign} ${side('B')}`, order];
  };
}
Object.assign(JavaScript, {
  math_number: (block: Blockly.Block) => [String(block.getFieldValue('NUM')), JavaScript.ORDER_ATOMIC],
});

type Sum = number | [string, Sum, Sum];
/**
 * Nested sums become nested blocks, so grouping lives in the tree alone and no parentheses are
 * given.
 */
const blockOf = (sum: Sum): string =>
  typeof sum === 'number'
    ? `<block type="math_number"><field name="NUM">${sum}</field></block>`
    : `<block type="${sum[0]}"><value name="A">${blockOf(sum[1])}</value><value name="B">${blockOf(sum[2])}</value></block>`;

test.each<[string, Sum]>([
  ['10 - (5 - 3)', ['minus', 10, ['minus', 5, 3]]],
  ['1 + 2 + 3', ['plus', 1, ['plus', 2, 3]]],
  ['(1 + 2) * 3', ['times', ['plus', 1, 2], 3]],
  ['1 + 2 * 3', ['plus', 1, ['times', 2, 3]]],
])('writes %s', (code, sum) => {
  const workspace = new Workspace();
  const [id = ''] = Xml.domToWorkspace(Xml.textToProgram(`<xml>${blockOf(sum)}</xml>`), workspace);
  // Begins a pass, as `workspaceToCode` would. That one is no use here, since it skips stacks
  // without a hat.
  JavaScript.init(workspace);
  // Only the text matters; the order's number is left open.
  expect(JavaScript.blockToCode(workspace.getBlockById(id))).toEqual([code, expect.any(Number)]);
});
