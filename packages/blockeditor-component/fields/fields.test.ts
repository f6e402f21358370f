// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { BlockEditor, type Blockly, type OptionRow } from '..';

const { Blocks, Workspace, Xml } = BlockEditor;

/** What is configured can change while blocks show it. */
let motors: OptionRow[] = [];
const colours: OptionRow[] = [
  ['dark red', 'red', 'RED'],
  ['dark blue', 'blue', 'BLUE'],
];

// MOTOR gets a function that reads `motors` at each call, so a test can change the rows under a
// living block; COLOR gets a fixed array.
Blocks.test_fields = {
  init() {
    this.jsonInit({
      message0: '%1 %2 %3',
      args0: [
        { type: 'field_dropdown', name: 'MOTOR', options: () => motors },
        { type: 'field_dropdown', name: 'COLOR', options: colours },
        { type: 'field_mutatortoggle', name: 'anddontwait_mutator', expandedText: "and don't wait" },
      ],
      style: 'motion_blocks',
      extensions: ['shape_statement'],
    });
  },
};

let workspace: Blockly.Workspace;
/**
 * Loads one block with the given field elements; fields left out keep their defaults. If no block
 * comes of it, the error ends the test.
 */
const load = (fields: string) => {
  const element = Xml.textToProgram(`<xml><block type="test_fields">${fields}</block></xml>`);
  const [id = ''] = Xml.domToWorkspace(element, workspace);
  const block = workspace.getBlockById(id);
  if (!block) throw new Error('no block');
  return block;
};

// Tests reassign `motors`, so each begins again with one row and an empty workspace.
beforeEach(() => {
  motors = [['Left motor', 'left']];
  workspace = new Workspace();
});

test('a stored value that is not on offer stays, shows itself and is saved again', () => {
  // Neither value has a row: `motors` holds only `left`, `colours` only `red` and `blue`.
  const block = load('<field name="MOTOR">arm</field><field name="COLOR">pink</field>');
  expect([block.getFieldValue('MOTOR'), block.getField('COLOR')?.getText()]).toEqual(['arm', 'pink']);
  const saved = Xml.domToText(Xml.workspaceToDom(workspace));
  expect(saved).toContain('<field name="MOTOR">arm</field>');
  expect(saved).toContain('<field name="COLOR">pink</field>');
});

test('the label follows its value when the rows change', () => {
  const block = load('<field name="MOTOR">arm</field>');
  const field = block.getField('MOTOR') as Blockly.FieldDropdown;
  motors = [...motors, ['Arm motor', 'arm']];
  // `false` makes the rows again instead of using the cached ones; the redraw then finds the new
  // label for the unchanged value `arm`.
  field.getOptions(false);
  field.forceRerender();
  expect(field.getText()).toBe('Arm motor');
  motors = [['Grabber', 'claw']];
  // No refresh comes first here: setting `claw` has to find the new row by itself.
  field.setValue('claw');
  expect(field.getText()).toBe('Grabber');
  expect(field.getOptions(false)).toEqual(motors);
});

test('fixed rows keep their common words and their third column', () => {
  // Blockly's own dropdown splits off words that all labels share, here `dark`, which would leave
  // `red` and `blue`.
  const field = load('').getField('COLOR') as Blockly.FieldDropdown;
  expect(field.getOptions()).toEqual(colours);
  expect(field.getText()).toBe('dark red');
});

test('a device list without devices makes an empty value', () => {
  motors = [];
  expect(load('').getFieldValue('MOTOR')).toBe('');
});

test('the switch at the end of a block is true or false, also after loading', () => {
  const name = 'anddontwait_mutator';
  // `toBe` demands real booleans, although the XML below holds `true` as text.
  expect(load('').getFieldValue(name)).toBe(false);
  const block = load(`<field name="${name}">true</field>`);
  expect(block.getFieldValue(name)).toBe(true);
  expect(block.toStringCustom()).toContain("and don't wait");
});

test('who has stored what is being typed hears that Escape takes it back', async () => {
  Blocks.test_text = {
    init() {
      this.jsonInit({
        message0: '%1',
        args0: [{ type: 'field_input', name: 'TEXT', text: 'before' }],
        style: 'data_blocks',
      });
    },
  };
  const field = workspace.newBlock('test_text').getField('TEXT') as Blockly.Field;
  // No editor is opened here, so the field gets its input element by hand. Escape takes the
  // earlier text from the attribute.
  const htmlInput_ = document.createElement('input');
  htmlInput_.setAttribute('data-untyped-default-value', 'before');
  Object.assign(field, { htmlInput_ });
  field.setValue('typed');
  // Events are fired with a delay. The one for `typed` must be over before the listener is added,
  // or `heard` would hold it too.
  await new Promise((resolve) => setTimeout(resolve, 50));
  const heard: string[] = [];
  workspace.addChangeListener((event) => void heard.push(event.type));
  const pressed = new KeyboardEvent('keydown', { key: 'Escape' });
  (field as unknown as { onHtmlInputKeyDown_(event: Event): void }).onHtmlInputKeyDown_(pressed);
  await vi.waitFor(() => expect(heard).toEqual(['block_field_intermediate_change']));
  expect(field.getValue()).toBe('before');
});
