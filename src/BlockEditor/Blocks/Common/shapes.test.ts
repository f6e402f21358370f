// @vitest-environment jsdom
import { beforeEach, describe, expect, test } from 'vitest';
import { settled } from '../../../../tests/blocks/workspacePage';
import { BlockEditor, type Blockly } from '../../BlockEditorAccess';
import { createDibbitBlocks } from '../Dibbit/Dibbit_Blocks';

/**
 * Checks that blocks which change their shape keep the blocks and typed numbers in their sockets
 * through growing, shrinking, undo, redo and a trip through XML text. The block types are set up
 * once, while every test gets a fresh `workspace`, which the helpers share for making variables
 * and for undo. Changes that must count as one undo step go through `click`, which lets events
 * settle on both sides. The tests then read the inputs and their blocks again, after the change
 * and after `undo` or `reloaded`.
 */
const { Xml, Events } = BlockEditor;
createDibbitBlocks();

let workspace: Blockly.Workspace;
// A new workspace starts with no blocks and no undo history, on which the counts of top blocks and
// of undo steps below depend.
beforeEach(() => {
  workspace = new BlockEditor.Workspace();
});

/** One click of a person: what happened before is a step of its own. */
async function click(press: () => void): Promise<void> {
  // Without this wait, blocks that a test has just made or plugged in could join the step of the
  // click, and one undo would take back both.
  await settled();
  press();
  // The step has to be complete before the test looks at the block or undoes it.
  await settled();
}

const undo = async (redo = false) => {
  workspace.undo(redo);
  await settled();
};

/**
 * Inputs without a name are left out; the others keep the order that they have in the block.
 */
const inputs = (block: Blockly.Block) => block.inputList.map(({ name }) => name).filter(Boolean);
/**
 * A reporter connects by its output, a step by its previous connection. An input that does not
 * exist is passed over silently, so a wrong name shows only in a later expectation.
 */
const plug = (parent: Blockly.Block, input: string, child: Blockly.Block) => {
  const connection = child.outputConnection ?? child.previousConnection;
  if (connection) parent.getInput(input)?.connection?.connect(connection);
};
/**
 * Goes through text and into another workspace, which lacks the variables sized by `variable`. The
 * sockets therefore have to come from what the block wrote.
 */
const reloaded = (block: Blockly.Block): Blockly.Block => {
  const element = Xml.textToDom(Xml.domToText(Xml.blockToDom(block) as Element));
  return Xml.domToBlock(element, new BlockEditor.Workspace());
};
/**
 * The sizes are set before the id is handed out, so they are there when a block chooses the
 * variable. They also form the name, such as `v2x4`, so variables of one type need different sizes
 * within a test.
 */
const variable = (type: string, arrayLength: number, arrayWidth?: number) => {
  const made = workspace.getVariableMap().createVariable(`v${arrayLength}x${arrayWidth}`, type);
  Object.assign(made, { arrayLength, arrayWidth });
  return made.getId();
};

describe('the block with several questions', () => {
  type BranchBlock = Blockly.Block & { branchCount: number };
  const make = () => workspace.newBlock('dibbit_control_if_elseif_else') as BranchBlock;
  const press = (block: Blockly.Block, name: 'BRANCH_ADD' | 'BRANCH_REMOVE') =>
    click(() =>
      (BlockEditor.asImage(block.getField(name)) as unknown as { clickHandler(): void }).clickHandler(),
    );
  const picture = (block: Blockly.Block, name: string) => String(block.getFieldValue(name));

  test('grows to seven questions and back to two, one undo step a click', async () => {
    const block = make();
    expect(block.branchCount).toBe(2);
    expect(picture(block, 'BRANCH_REMOVE')).not.toMatch(/remove\.png$/);
    // Starting from two, five clicks reach seven and the sixth changes nothing. It must not leave
    // an empty step either: the single undo below has to lead from seven to six.
    for (let clicks = 0; clicks < 6; clicks += 1) await press(block, 'BRANCH_ADD');
    expect(block.branchCount).toBe(7);
    expect(picture(block, 'BRANCH_ADD')).not.toMatch(/add\.png$/);
    await undo();
    expect(block.branchCount).toBe(6);
    expect(picture(block, 'BRANCH_ADD')).toMatch(/add\.png$/);
    await undo(true);
    // The redo has brought back seven, so five clicks lead to two and the sixth meets the lower
    // limit.
    for (let clicks = 0; clicks < 6; clicks += 1) await press(block, 'BRANCH_REMOVE');
    expect(inputs(block)).toEqual([
      ...['CONDITION1', 'LABEL1', 'SUBSTACK1', 'CONDITION2', 'LABEL2', 'SUBSTACK2'],
      ...['ELSE', 'SUBSTACK_ELSE', 'BUTTONS'],
    ]);
  });

  test('undoing a removed question puts its blocks back where they were', async () => {
    const block = make();
    await press(block, 'BRANCH_ADD');
    const condition = workspace.newBlock('dibbit_sensing_crash');
    const steps = workspace.newBlock('dibbit_drivetrain_stop_driving');
    plug(block, 'CONDITION3', condition);
    plug(block, 'SUBSTACK3', steps);
    await press(block, 'BRANCH_REMOVE');
    // The three are the block itself and the two that stood in the third question: they are laid
    // aside, not deleted.
    expect(workspace.getTopBlocks(false)).toHaveLength(3);
    await undo();
    expect(block.getInputTargetBlock('CONDITION3')).toBe(condition);
    expect(block.getInputTargetBlock('SUBSTACK3')).toBe(steps);
    // Redo has to lay the two blocks aside again, not lose them with their inputs.
    await undo(true);
    expect(block.branchCount).toBe(2);
    expect(workspace.getTopBlocks(false)).toHaveLength(3);
  });

  test('removing a question in the middle moves the later ones up', async () => {
    const block = make() as BranchBlock & { removeBranch(position: number): void };
    await press(block, 'BRANCH_ADD');
    const [second, third] = [
      workspace.newBlock('dibbit_sensing_crash'),
      workspace.newBlock('dibbit_operator_not'),
    ];
    plug(block, 'CONDITION2', second);
    plug(block, 'CONDITION3', third);
    // The third question's block now stands in `CONDITION2`, whose own block had to make room. One
    // undo must put both back, which fails if they are reconnected before the third question
    // exists again.
    await click(() => block.removeBranch(2));
    expect(block.getInputTargetBlock('CONDITION2')).toBe(third);
    await undo();
    expect(block.getInputTargetBlock('CONDITION2')).toBe(second);
    expect(block.getInputTargetBlock('CONDITION3')).toBe(third);
  });

  // Numbers are held between two and seven, so 0 becomes 2 and 99 becomes 7. Text that is no
  // number gives the two questions of a new block.
  test.each([
    ['5', 5],
    ['', 2],
    ['0', 2],
    ['99', 7],
    ['many', 2],
  ])('a file that says "%s" gives %i questions', (branches, count) => {
    const element = Xml.textToDom(
      `<block type="dibbit_control_if_elseif_else"><mutation branches="${branches}"/></block>`,
    );
    expect(Xml.domToBlock(element, workspace)).toMatchObject({ branchCount: count });
  });

  test('keeps its questions and their blocks in files', async () => {
    const block = make();
    await press(block, 'BRANCH_ADD');
    // `SUBSTACK3` exists only after the added question, so loading must restore the count before
    // it connects the blocks inside.
    plug(block, 'SUBSTACK3', workspace.newBlock('dibbit_drivetrain_stop_driving'));
    expect(reloaded(block).getInputTargetBlock('SUBSTACK3')?.type).toBe('dibbit_drivetrain_stop_driving');
  });
});

describe('blocks that fill a list or table', () => {
  const choose = (block: Blockly.Block, field: string, id: string) =>
    click(() => block.setFieldValue(id, field));
  // Gives undefined if the socket is empty or its block has no `NUM` field.
  const typed = (block: Blockly.Block, input: string) =>
    block.getInputTargetBlock(input)?.getFieldValue('NUM');

  test('a list block has a socket for each item, and undo brings typed numbers back', async () => {
    const three = variable(BlockEditor.LIST_VARIABLE_TYPE, 3);
    const one = variable(BlockEditor.LIST_VARIABLE_TYPE, 1);
    const block = workspace.newBlock('dibbit_variables_set_array_to');
    await choose(block, 'LIST', three);
    expect(inputs(block).filter((name) => name.startsWith('VALUE'))).toEqual(['VALUE0', 'VALUE1', 'VALUE2']);
    await click(() => block.getInputTargetBlock('VALUE2')?.setFieldValue(7, 'NUM'));
    const reporter = workspace.newBlock('dibbit_sensing_timer_value');
    await click(() => plug(block, 'VALUE1', reporter));

    // Going from three items to one removes `VALUE1` with a real block and `VALUE2` with a typed
    // 7. The two are kept in different ways, so both are checked after the undo.
    await choose(block, 'LIST', one);
    expect(inputs(block).filter((name) => name.startsWith('VALUE'))).toEqual(['VALUE0']);
    expect(reporter.getParent()).toBeNull();
    await undo();
    expect(block.getFieldValue('LIST')).toBe(three);
    expect(typed(block, 'VALUE2')).toBe(7);
    expect(block.getInputTargetBlock('VALUE1')).toBe(reporter);
    expect(typed(reloaded(block), 'VALUE2')).toBe(7);
  });

  test('a table block has a row block for each row, with a socket for each column', async () => {
    const block = workspace.newBlock('dibbit_variables_set_2d_array_to');
    await choose(block, 'ARRAY', variable(BlockEditor.ARRAY2D_VARIABLE_TYPE, 2, 4));
    // Looks the rows up anew at each call, because a change of shape may replace them. It asks for
    // one row more than the first table has, so a surplus row would show as something other than
    // null.
    const rows = () => [0, 1, 2].map((index) => block.getInputTargetBlock(`ROW${index}`));
    const columns = rows().map((row) => row && inputs(row));
    expect(columns).toEqual([['VALUE0', 'VALUE1', 'VALUE2', 'VALUE3'], columns[0], null]);
    expect(block.getInputsInline()).toBe(false);
    await click(() => rows()[1]?.getInputTargetBlock('VALUE3')?.setFieldValue(5, 'NUM'));
    expect(typed(reloaded(block).getInputTargetBlock('ROW1') as Blockly.Block, 'VALUE3')).toBe(5);

    await choose(block, 'ARRAY', variable(BlockEditor.ARRAY2D_VARIABLE_TYPE, 1, 1));
    expect(rows().map((row) => row && inputs(row))).toEqual([['VALUE0'], null, null]);
    await undo();
    expect(typed(rows()[1] as Blockly.Block, 'VALUE3')).toBe(5);
    await undo(true);
    expect(rows().map((row) => row && inputs(row))).toEqual([['VALUE0'], null, null]);

    // Now the table grows, from one by one to three by two, so undo has to remove rows and redo
    // has to make them with both columns.
    await choose(block, 'ARRAY', variable(BlockEditor.ARRAY2D_VARIABLE_TYPE, 3, 2));
    await undo();
    expect(rows().map((row) => row && inputs(row))).toEqual([['VALUE0'], null, null]);
    await undo(true);
    expect(rows().map((row) => row && inputs(row))).toEqual(Array(3).fill(['VALUE0', 'VALUE1']));
  });

  test('loses no value of a file that tells the size in other words', () => {
    const value = (name: string, block: string) => `<value name="${name}">${block}</value>`;
    const typedIn = (number: number) =>
      `<shadow type="math_number"><field name="NUM">${number}</field></shadow>`;
    // The sizes stand here as `width` and `height`, whereas the test below writes `rows`. If the
    // row did not understand `width`, `VALUE1` would have no socket when its 5 is connected.
    const row = `<block type="data_2darrayrow"><mutation width="2"/>${value('VALUE0', typedIn(4))}${value('VALUE1', typedIn(5))}</block>`;
    const table = `<block type="dibbit_variables_set_2d_array_to"><mutation height="1"/>${value('ROW0', row)}</block>`;
    const block = Xml.domToBlock(Xml.textToDom(table), workspace);
    expect(typed(block.getInputTargetBlock('ROW0') as Blockly.Block, 'VALUE1')).toBe(5);
  });

  test('only a row fits into a table', () => {
    const table = workspace.newBlock('data_set2darrayto');
    // Gives the table its `ROW0` first. Without that input `plug` would do nothing, and the check
    // for null would pass without a connection being tried.
    Events.inOneStep(() => table.domToMutation?.(Xml.textToDom('<mutation rows="1"/>')));
    expect(() => plug(table, 'ROW0', workspace.newBlock('dibbit_sensing_timer_value'))).not.toThrow();
    expect(table.getInputTargetBlock('ROW0')).toBeNull();
  });
});
