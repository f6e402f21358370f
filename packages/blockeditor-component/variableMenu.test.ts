// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { nextFrame } from '../../tests/blocks/workspacePage';
import { BlockEditor, setQuestions } from '.';
import { Blockly } from './library';

// A reporter to open the menu on: both entries stay hidden unless the block is a variable getter
// and has a variable.
BlockEditor.Blocks.test_getter = {
  init() {
    this.jsonInit({
      message0: '%1',
      args0: [{ type: 'field_variable_getter', name: 'VARIABLE', variableTypes: [''], defaultType: '' }],
      style: 'data_blocks',
      extensions: ['contextMenu_getVariableBlock', 'output_number'],
    });
  },
};

test('the menu of a variable gives it another name and deletes it; it asks when other blocks would go, too', async () => {
  const said = vi.spyOn(Blockly.utils.aria, 'announceDynamicAriaState').mockReturnValue();
  const confirm = vi.fn();
  // The prompt answers at once, while confirm never calls back, so a deletion that asks first
  // leaves the variable in place.
  const prompt = vi.fn((_title, _label, _start, answer) => answer('points'));
  setQuestions({ alert: vi.fn(), confirm, prompt, list: vi.fn(), array: vi.fn() });
  const workspace = new BlockEditor.Workspace();
  const variable = workspace.getVariableMap().createVariable('score');
  const isThere = () => workspace.getVariableById(variable.getId()) !== null;
  const makeGetter = () => {
    const block = workspace.newBlock('test_getter');
    block.setFieldValue(variable.getId(), 'VARIABLE');
    return block as Blockly.BlockSvg;
  };
  const [block, other] = [makeGetter(), makeGetter()];
  const choose = (entry: string) => {
    const item = Blockly.ContextMenuRegistry.registry.getItem(entry);
    const scope = { block, focusedNode: block };
    // Checked on each choice, since the callback does nothing for a block without a variable.
    expect(item?.preconditionFn?.(scope, new Event('contextmenu'))).toBe('enabled');
    item?.callback?.(scope, new Event('contextmenu'), new Event('click'), new Blockly.utils.Coordinate(0, 0));
  };
  choose('rename_variable');
  expect(other.getField('VARIABLE')?.getText()).toBe('points');
  choose('delete_variable');
  // Two blocks use the variable and one of them is not the chosen one, so askToDelete asks instead
  // of deleting.
  expect([confirm.mock.calls.length, isThere()]).toEqual([1, true]);
  // Now the chosen block is the only use: the variable goes without a second question, and the
  // count stays at 1.
  other.dispose();
  choose('delete_variable');
  expect([confirm.mock.calls.length, isThere()]).toEqual([1, false]);
  await nextFrame();
  // Renaming announces nothing here; only the deletion that went through does.
  expect(said.mock.calls).toEqual([['step_name_gone']]);
});
