// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditor, BlockEditorWorkspaceController, setControllerLog, whenHandsAreFree } from '..';
import { Blockly } from '../library';

const { Blocks, Events, Xml, VariablesTyped: _hooks } = BlockEditor;

// These definitions go into the registry that all tests of the file share. They have to be there
// before `beforeEach` shows the program, since `showProgram` fails on a block type that can't be
// made.
Blocks.test_hat = {
  init() {
    this.jsonInit({ message0: 'start', style: 'event_blocks_hat', extensions: ['shape_hat'] });
  },
};
Blocks.test_step = {
  init() {
    this.jsonInit({
      message0: 'step %1 %2',
      args0: [
        { type: 'input_value', name: 'AMOUNT', check: 'Number' },
        { type: 'field_dropdown', name: 'MOTOR', options: [['Left', 'left']] },
      ],
      style: 'motion_blocks',
      extensions: ['shape_statement'],
    });
  },
};
// The default name is that of the variable with the id `V` in the program below, so a new block of
// this type takes up that variable and follows when it is renamed.
Blocks.test_count = {
  init() {
    this.jsonInit({
      message0: 'count %1',
      args0: [{ type: 'field_variable', name: 'VARIABLE', variable: 'count' }],
      style: 'data_blocks',
      extensions: ['shape_statement'],
    });
  },
};

/**
 * No block uses any of the three variables, so they survive a rebuild only if the XML carries them
 * by themselves. Block `two` is disabled, which makes the two ways of counting blocks differ.
 */
const program = `<xml>
  <variables><variable id="L" type="list" arraylength="4">points</variable><variable id="T" type="array2d" arraylength="2" arraywidth="3">table</variable><variable id="V">count</variable></variables>
  <block type="test_hat" id="hat" x="10" y="10"><next><block type="test_step" id="one"><field name="MOTOR">arm</field>
    <next><block type="test_step" id="two" disabled-reasons="MANUALLY_DISABLED"/></next></block></next></block>
</xml>`;

/**
 * One log serves all tests and gathers their calls. A test that compares the exact calls has to
 * clear it first.
 */
const log = { debug: vi.fn(), info: vi.fn(), error: vi.fn() };
let controller: BlockEditorWorkspaceController;
/**
 * Looked up at each use: `beforeEach` makes a new controller, and some tests dispose of the
 * workspace or inject another. The error keeps a test from passing because there was nothing to
 * look at.
 */
const workspace = () => {
  const { blockEditorWorkspace } = controller;
  if (!blockEditorWorkspace) throw new Error('no workspace');
  return blockEditorWorkspace;
};

beforeEach(() => {
  stubWorkspacePage();
  setControllerLog(log);
  controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  controller.showProgram(Xml.textToProgram(program));
});

describe('rebuilding the blocks', () => {
  test('keeps blocks, unused variables and undo history, and no listener hears of it', async () => {
    workspace().getBlockById('one')?.setFieldValue('left', 'MOTOR');
    // Events are delivered later than the change that caused them. Without this wait, the listener
    // below would hear of the new field value and not just of the rebuild.
    await settled();
    const before = controller.getWorkspaceContents();
    const history = workspace().getUndoStack().length;
    const heard = vi.fn();
    workspace().addChangeListener(heard);
    controller.rebuildWorkspaceBlocks();
    await settled();
    expect(controller.getWorkspaceContents()).toBe(before);
    // The comparison above would also hold if both texts lacked the size of the list, so the size
    // is looked for by itself.
    expect(before).toContain('arraylength="4"');
    expect(workspace().getUndoStack()).toHaveLength(history);
    expect(heard).not.toHaveBeenCalled();
  });

  test('leaves the program alone when one of its blocks can no longer be made', () => {
    const before = controller.getWorkspaceContents();
    const { test_step } = Blocks;
    // The trial run now throws before the workspace is cleared. `rebuildWorkspaceBlocks` catches
    // that and logs it, so nothing is thrown here.
    delete Blocks.test_step;
    controller.rebuildWorkspaceBlocks();
    // Put back before the expectations: one that fails ends the test, and the tests after it need
    // this block.
    if (test_step) Blocks.test_step = test_step;
    expect(controller.getWorkspaceContents()).toBe(before);
    expect(log.debug).toHaveBeenCalledWith('error rebuilding workspace blocks: ', expect.any(Error));
    expect(Events.isEnabled()).toBe(true);
  });
});

describe('reading a large program in steps', () => {
  beforeEach(async () => {
    await settled();
    // Each piece takes long.
    let time = 0;
    // The clock moves on by 10 ms whenever it is read: 10, 20, 30. The reading thus seems slow
    // without any real waiting.
    vi.spyOn(performance, 'now').mockImplementation(() => (time += 10));
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  });
  // A clock that jumps and a fixed `hidden` would otherwise last into the tests that follow.
  afterEach(() => void vi.restoreAllMocks());

  test('gives the same text as reading it at once', async () => {
    expect(await controller.readContents()).toBe(controller.getWorkspaceContents());
  });

  // Each case steps in between the start of the reading and its end. The rebuild leaves the same
  // program behind, and still the reading has to give up.
  test.each<[string, () => void]>([
    ['a block changes its stack', () => workspace().getBlockById('two')?.unplug()],
    ['all blocks are drawn anew', () => controller.rebuildWorkspaceBlocks()],
    ['the workspace goes away', () => controller.disposeWorkspace()],
  ])('gives up when %s', async (_, happen) => {
    // Not awaited yet, so that `happen` runs while the reading is under way.
    const reading = controller.readContents();
    happen();
    expect(await reading).toBeUndefined();
  });

  test('gives up at once on a page that is hidden already, which draws no more frames', async () => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    // The callback is never called, as on a hidden page. A reading that waited for a frame would
    // never end, and the test would time out.
    vi.spyOn(globalThis, 'requestAnimationFrame').mockReturnValue(0);
    expect(await controller.readContents()).toBeUndefined();
  });
});

test('a program that cannot be shown leaves the present one in place', () => {
  const before = controller.getWorkspaceContents();
  // The first block can be made and the second can't, so the failure comes halfway through. Unlike
  // a rebuild, `showProgram` passes the error on to its caller.
  const broken = Xml.textToProgram('<xml><block type="test_hat"/><block type="from_another_robot"/></xml>');
  expect(() => controller.showProgram(broken)).toThrow('from_another_robot');
  expect(controller.getWorkspaceContents()).toBe(before);
  expect(Events.isEnabled()).toBe(true);
});

test('a variable in a block that was made small gets another name in one undoable step', async () => {
  const block = workspace().newBlock('test_count');
  block.initSvg();
  block.setCollapsed(true);
  block.render();
  await settled();
  // Counted once the events of making and collapsing the block have arrived, so that the one step
  // more is the renaming alone. Drawing the new name on the collapsed block must not add a step.
  const steps = workspace().getUndoStack().length;
  const map = workspace().getVariableMap();
  const variable = map.getVariableById('V');
  if (variable) map.renameVariable(variable, 'score');
  block.render();
  await settled();
  expect(block.toString()).toContain('score');
  expect(workspace().getUndoStack()).toHaveLength(steps + 1);
});

test('screen readers hear the new name of a variable', async () => {
  const block = workspace().newBlock('test_count');
  block.initSvg();
  block.render();
  await settled();
  const map = workspace().getVariableMap();
  const variable = map.getVariableById('V');
  if (variable) map.renameVariable(variable, 'score');
  // Nothing here draws the block again: its label has to follow the renaming without help.
  await settled();
  // The first word is the block's own text, the second the new name of the variable. Other words
  // may stand around them.
  expect(document.querySelector('[aria-label*="count score"]')).not.toBeNull();
});

test('a switch at the end of a block is read by its words, and a picture without any is not', async () => {
  Blocks.test_print = {
    init() {
      this.jsonInit({
        message0: 'print %1 %2',
        args0: [
          { type: 'field_image', src: 'arrow.svg', width: 24, height: 24, alt: '*' },
          { type: 'field_mutatortoggle', name: 'next', expandedText: 'and go on' },
        ],
        style: 'console_blocks',
        extensions: ['shape_statement'],
      });
    },
  };
  const block = workspace().newBlock('test_print');
  block.initSvg();
  const field = block.getField('next');
  // Gives the label of the whole block, followed by the role, label and state of the switch
  // itself.
  const heard = () => {
    const element = field?.getFocusableElement();
    const own = ['role', 'aria-label', 'aria-checked'].map((name) => element?.getAttribute(name));
    return [block.getAriaLabel(0), ...own];
  };
  expect(heard()).toEqual(['print', 'checkbox', 'and go on', 'false']);
  // For this field, opening the editor means flipping the switch: `aria-checked` goes from false
  // to true, and only then do its words join the label of the block.
  field?.showEditor();
  expect(heard()).toEqual(['print, and go on', 'checkbox', 'and go on', 'true']);
  block.setCollapsed(true);
  const shown = block.getField(Blockly.constants.COLLAPSED_FIELD_NAME)?.getText();
  expect([shown, block.toStringCustom()]).toEqual(['print and go on', 'print and go on']);
});

test('blocks pasted into another project bring their variable into the palette, and one undo takes both back', async () => {
  const block = workspace().newBlock('test_count');
  // Copied while the old program is still there. The next one has no variables, so `count` has to
  // come out of the copied data.
  const copied = block.toCopyData();
  controller.showProgram(Xml.textToProgram('<xml><block type="test_hat" id="hat" x="10" y="10"/></xml>'));
  await settled();
  const before = controller.getWorkspaceContents();
  // Set after the events of the new program have arrived, so that only the paste can account for a
  // refresh.
  const refresh = vi.spyOn(workspace(), 'refreshToolboxSelection');
  if (copied) Blockly.clipboard.paste(copied, workspace());
  await settled();
  expect(controller.doesVariableExist('count')).toBe(true);
  expect(refresh).toHaveBeenCalled();
  // A single undo has to take back both the block and the variable that came with it.
  workspace().undo(false);
  await settled();
  expect(controller.getWorkspaceContents()).toBe(before);
});

test('copies stay in sight of their original, and on none of the others', async () => {
  const view = { top: 0, left: 0, width: 500, height: 900 };
  // A fixed view, because jsdom does no layout that could give one.
  vi.spyOn(workspace().getMetricsManager(), 'getViewMetrics').mockReturnValue(view);
  const script = workspace().getTopBlocks(false)[0]!;
  // Pasted in a row without waiting, so each copy has to find its place among those just made.
  // With the original, that makes five scripts.
  for (let copies = 0; copies < 4; copies++) Blockly.clipboard.paste(script.toCopyData()!, workspace());
  await settled();
  const places = workspace()
    .getTopBlocks(false)
    .map((each) => each.getBoundingRectangle());
  for (const place of places) {
    expect(place.right).toBeLessThanOrEqual(view.width);
    // Only the top has to be in view: a script may run out of sight at the bottom, but not at the
    // right.
    expect(place.top).toBeLessThan(view.height);
    // A rectangle intersects itself, so finding just that one means that no other script overlaps
    // it.
    expect(places.filter((other) => other.intersects(place))).toEqual([place]);
  }
});

test('undo brings a deleted list back with its size', async () => {
  const map = workspace().getVariableMap();
  const list = map.getVariableById('L');
  if (list) map.deleteVariable(list);
  await settled();
  workspace().undo(false);
  await settled();
  // `getVarInfo` falls back to 0 for a list without a length, so 4 shows that the size came back
  // along with the name.
  expect(controller.getVarInfo('points', 'size')).toBe(4);
});

test('answers what others ask about blocks and variables', () => {
  expect(controller.getBlockCount()).toEqual({ test_hat: 1, test_step: 2 });
  // Block `two` is disabled and drops out, which leaves one `test_step` of two.
  expect(controller.getBlockCount(false)).toEqual({ test_hat: 1, test_step: 1 });
  expect(controller.doesVariableExist('count')).toBe(true);
  expect(controller.doesVariableExist('Count')).toBe(false);
  expect(controller.getVarInfo('table', 'size')).toEqual([2, 3]);
  // The variable exists, but only lists and 2-D lists have a size.
  expect(controller.getVarInfo('count', 'size')).toBeUndefined();
  expect(controller.getVarInfo('points', 'type')).toBe('list');
  expect(controller.getBlockEditorComplexVariables()?.map((each) => each.getName())).toEqual([
    'points',
    'table',
  ]);
  expect(controller.getJavascriptVariableNames()).toEqual(['points', 'table', 'count']);
  expect(controller.hasOrphanBlocks()).toBe(false);
  // Block `two` goes along with `one`, and the pair then stands without a hat above it.
  workspace().getBlockById('one')?.unplug();
  expect(controller.hasOrphanBlocks()).toBe(true);
});

// Both limits, 50 and 600, are still accepted; the first refused widths lie one pixel beyond them.
test.each([
  [49, true],
  [50, false],
  [600, false],
  [601, true],
])('a palette width of %i is refused: %s', (width, isRefused) => {
  log.error.mockClear();
  controller.setToolboxWidth(width, 70);
  expect(log.error.mock.calls).toEqual(isRefused ? [['invalid toolbox width']] : []);
  // The width of the categories is stored before the palette width is checked, so 70 holds even
  // where the latter is refused.
  expect(controller.BLOCKEDITOR_TOOLBOX_CATEGORY_WIDTH).toBe(70);
});

test('the palette closes by itself only when it shall, and the program is not built anew for it', () => {
  const rebuild = vi.spyOn(controller, 'rebuildWorkspaceBlocks');
  controller.postResize = vi.fn();
  // This is the state from the start, so there is nothing to change. `postResize` runs all the
  // same, which is why three calls are expected below.
  controller.setAutoCollapse(false);
  controller.setAutoCollapse(true);
  controller.setAutoCollapse(true);
  expect(rebuild).not.toHaveBeenCalled();
  expect(controller.postResize).toHaveBeenCalledTimes(3);
  // The palette is closed by now. Refreshing may open it for a moment, so `refreshToolbox` clears
  // the selection again afterwards.
  controller.refreshToolbox();
  expect(workspace().getToolbox()?.getSelectedItem()).toBeNull();
});

test('the readings that the palette draws a second later have check boxes, too', () => {
  Blocks.test_reading = {
    init() {
      this.jsonInit({ message0: 'light', output: 'Number', style: 'motion_blocks' });
      this.checkboxInFlyout = true;
    },
  };
  const reading = { kind: 'block', type: 'test_reading' };
  controller.setToolbox({
    kind: 'categoryToolbox',
    contents: [{ kind: 'category', name: 'Sensing', contents: [reading, reading, reading] }],
  });
  // There is room for two rows.
  vi.spyOn(workspace().getInjectionDiv(), 'clientHeight', 'get').mockReturnValue(100);
  // Needed before the category is opened, or the rest of the palette would be set on a real timer
  // that the advance below can't reach.
  vi.useFakeTimers();
  const palette = workspace().getToolbox()?.getFlyout()?.getWorkspace().getBubbleCanvas();
  const countBoxes = () => palette?.querySelectorAll('.block_watch_box').length;
  controller.openFirstCategory();
  const atOnce = countBoxes();
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  // Two of the three readings fit in the height of 100 and are drawn at once; the third comes
  // after 1000 ms and needs its box as well.
  expect([atOnce, countBoxes()]).toEqual([2, 3]);
});

test('whoever waits for the workspace goes on when it is there again', async () => {
  controller.disposeWorkspace();
  const ready = controller.waitForWorkspaceReady();
  // The first workspace was left to right, so `RTL` tells that the wait ended with the new one.
  controller.injectBlockEditor(createHost(), true);
  await ready;
  expect(workspace().RTL).toBe(true);
});

test('who types in a block keeps the keyboard while another workspace comes', () => {
  const field = new Blockly.FieldTextInput('200');
  workspace().getBlockById('one')?.appendDummyInput().appendField(field);
  field.showEditor();
  const typing = document.activeElement;
  // Makes sure that the keyboard really is in the text field. Otherwise the comparison below could
  // hold with the focus on the page itself.
  expect(typing?.tagName).toBe('INPUT');
  const other = new BlockEditorWorkspaceController('media/', 1, false);
  other.injectBlockEditor(createHost(), false);
  expect(document.activeElement).toBe(typing);
  other.disposeWorkspace();
});

test('what rebuilds blocks by itself waits for one that is moved with the arrow keys', async () => {
  const { mover } = Blockly.KeyboardMover;
  const rebuild = vi.fn();
  mover.startMove(workspace().getBlockById('hat') as Blockly.BlockSvg);
  whenHandsAreFree(rebuild);
  expect(rebuild).not.toHaveBeenCalled();
  mover.abortMove();
  // The call may come some time after the move has ended, so it is waited for, and it must come
  // just once.
  await vi.waitFor(() => expect(rebuild).toHaveBeenCalledOnce());
});

test('a program that is opened takes the place of one whose block is being dragged', async () => {
  await settled();
  const grip = (workspace().getBlockById('one') as Blockly.BlockSvg).getSvgRoot();
  const touch = (type: string, clientX: number) =>
    grip.dispatchEvent(
      new PointerEvent(type, { bubbles: true, cancelable: true, pointerId: 1, clientX, clientY: 0 }),
    );
  touch('pointerdown', 0);
  for (const x of [10, 20]) touch('pointermove', x);
  expect(workspace().isDragging()).toBe(true);
  controller.showProgram(Xml.textToProgram(program));
  // The pointer goes on and is let go after its block has gone. These late events must neither
  // fail nor bring the dragged block back.
  touch('pointermove', 30);
  touch('pointerup', 30);
  const left = workspace().getAllBlocks(true);
  // The ids are those of the program that was opened. A dragged block left over from the old one
  // would show up as a fourth.
  expect(left.map(({ id }) => id)).toEqual(['hat', 'one', 'two']);
});
