/*
 * Makes one block with a text, a toggle, a dropdown and a variable field in a workspace that is
 * never drawn, and reads it back as text.
 */
import { expect, test } from 'vitest';
import { BlockEditor } from '.';

/** Programs also run in workers, which have blocks but no page. */
test('blocks with every kind of field are made where there is no page', () => {
  // With a page present the rest would prove nothing.
  expect(typeof document).toBe('undefined');
  BlockEditor.Blocks.test_all_fields = {
    init() {
      this.jsonInit({
        message0: 'run %1 %2 %3 %4',
        args0: [
          { type: 'field_multilinetext', name: 'CODE', text: 'print()', useCustomEditor: true },
          { type: 'field_mutatortoggle', name: 'anddontwait_mutator', expandedText: 'and go on' },
          { type: 'field_dropdown', name: 'MOTOR', options: [['Left', 'left']] },
          { type: 'field_variable', name: 'VARIABLE', variable: 'count' },
        ],
        style: 'text_blocks',
      });
    },
  };
  const block = new BlockEditor.Workspace().newBlock('test_all_fields');
  block.setFieldValue(true, 'anddontwait_mutator');
  // The toggle that was set adds its `expandedText`, and the dropdown gives its label `Left`, not
  // the value `left`.
  expect(block.toStringCustom()).toBe('run print() and go on Left count');
});
