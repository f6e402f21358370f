// @vitest-environment jsdom
/** Whatever people do with scripts: what goes is what comes back. */
import { beforeEach, expect, test } from 'vitest';
import { createHost, nextFrame, settled, stubWorkspacePage } from '../../tests/blocks/workspacePage';
import { BlockEditor, BlockEditorWorkspaceController } from '.';
import type { BlockDescriptor } from './descriptor';
import { inOneStep } from './events';
import { Blockly } from './library';
import { makeInPlace } from './pasting';

const statement = { style: 'motion_blocks', extensions: ['shape_statement'] };
const shapes: Record<string, BlockDescriptor> = {
  walk_hat: { message0: 'when', style: 'motion_blocks', extensions: ['shape_hat'] },
  walk_step: { ...statement, message0: 'step %1', args0: [{ type: 'input_value', name: 'AMOUNT' }] },
  walk_loop: { ...statement, message0: 'repeat %1', args0: [{ type: 'input_statement', name: 'DO' }] },
  walk_sum: {
    message0: '+ %1',
    args0: [{ type: 'input_value', name: 'A' }],
    output: 'Number',
    style: 'motion_blocks',
  },
};
// The shapes are registered while the module loads, since a program can only be read once its
// block types are known.
for (const [type, shape] of Object.entries(shapes)) {
  BlockEditor.Blocks[type] = {
    init() {
      this.jsonInit(shape);
    },
  };
}

/**
 * A shadow is the value that sits in a socket by default. In `step` it stands next to `sum`, so it
 * comes back into the socket when `sum` is pulled out.
 */
const typed = '<shadow type="math_number"><field name="NUM">1</field></shadow>';
const sum = `<block type="walk_sum" id="sum"><value name="A">${typed}</value></block>`;
/**
 * The quotes are escaped because these lists stand inside XML attributes. The id `h` has to match
 * the name of the `value` that holds the argument in the prototype.
 */
const jump = 'proccode="jump %n" argumentids="[&quot;h&quot;]" argumentnames="[&quot;height&quot;]"';
/**
 * Ten blocks by the tests' count: `hat`, `step`, `sum`, `loop`, `inner` and `last` in the first
 * script, `loose` and `under`, then `jump` and `jumps`. The shadows, the prototype and its
 * argument are left out.
 */
const program = `<xml>
  <block type="walk_hat" id="hat" x="10" y="10"><next>
    <block type="walk_step" id="step"><value name="AMOUNT">${typed}${sum}</value><next>
      <block type="walk_loop" id="loop"><statement name="DO"><block type="walk_step" id="inner"/></statement><next>
        <block type="walk_step" id="last"><value name="AMOUNT">${typed}</value></block></next></block></next></block></next></block>
  <block type="walk_step" id="loose" x="400" y="10"><next><block type="walk_step" id="under"/></next></block>
  <block type="procedures_definition" id="jump" x="10" y="600">
    <value name="PROTOTYPE"><block type="procedures_prototype"><mutation ${jump}/>
      <value name="h"><block type="argument_reporter_string_number"><field name="VALUE">height</field></block></value></block></value>
    <next><block type="walk_step" id="jumps"/></next></block>
</xml>`;

let controller: BlockEditorWorkspaceController;
/**
 * Asks the controller on each call, because a second `injectBlockEditor` in a test may put another
 * workspace in place.
 */
const workspace = () => {
  const { blockEditorWorkspace } = controller;
  if (!blockEditorWorkspace) throw new Error('no workspace');
  return blockEditorWorkspace;
};
/** A block for each line. Typed-in values are made anew at times, under another id. */
const contents = () =>
  controller
    .getWorkspaceContents()
    .replace(/(<shadow [^>]*) id="[^"]*"/g, '$1')
    .replaceAll('<block', '\n<block');
/** As a child counts them. */
const count = () => contents().match(/<block type="(?!procedures_prototype|argument)/g)?.length ?? 0;

/**
 * With no block the focus stays where it is, so a wrong id shows up only in what the test expects
 * later.
 */
const take = (block: Blockly.BlockSvg | null | undefined) =>
  block && Blockly.getFocusManager().focusNode(block);

/**
 * Goes the way of a real key: the shortcut is looked up by name and its precondition sees the
 * focused node. If the precondition refuses, nothing happens and nothing is thrown, so callers
 * have to check the outcome.
 */
function press(name: string): void {
  const shortcut = Blockly.ShortcutRegistry.registry.getRegistry()[name];
  const scope = { focusedNode: Blockly.getFocusManager().getFocusedNode() ?? undefined };
  if (shortcut?.preconditionFn?.(workspace(), scope))
    shortcut.callback?.(workspace(), new KeyboardEvent('keydown'), shortcut, scope);
}

/** Undo waits for the changes before it, and its own are told after it. */
async function rested(): Promise<void> {
  for (let frame = 0; frame < 5; frame++) await nextFrame();
}

// The page is stubbed before the editor is injected, and the program is shown only in an injected
// editor. Waiting at the end keeps the changes made by loading out of the test's own.
beforeEach(async () => {
  stubWorkspacePage();
  controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  controller.showProgram(BlockEditor.Xml.textToProgram(program));
  await settled();
});

test('whoever has typed a number copies and cuts the block that it belongs to', async () => {
  const all = count();
  // Looked up anew for each use, since the shadow may have been replaced in the meantime.
  const number = () => workspace().getBlockById('last')?.getInputTargetBlock('AMOUNT') as Blockly.BlockSvg;
  take(number());
  press('duplicate');
  await rested();
  // The program has six of these blocks: `step`, `inner`, `last`, `loose`, `under` and `jumps`.
  // The copy is the seventh.
  expect(contents().match(/walk_step/g)).toHaveLength(7);
  take(number());
  press('cut');
  // One was added by the copy and one taken by the cut: 10 + 1 - 1.
  expect(count()).toBe(all);
});

// The number is what goes with the block. `step` takes `sum` along but leaves `loop` and `last`,
// which makes 2; `loop` takes `inner`; `loose` leaves `under`. Only the starts `hat` and `jump`
// take the blocks below them.
test.each([
  ['a start', 'hat', 6],
  ['a block with others below it', 'step', 2],
  ['a loop', 'loop', 2],
  ['the last block', 'last', 1],
  ['the first of a loose stack', 'loose', 1],
  ['a value', 'sum', 1],
  ['a My Block', 'jump', 2],
])('%s: what goes is what is copied, and what the menu counts', async (_, id, going) => {
  const before = contents();
  const all = count();
  const block = () => workspace().getBlockById(id);
  const entry = Blockly.ContextMenuRegistry.registry.getItem('blockDelete');
  // The registry also allows a fixed text or an element here. Then `words` is false and the
  // comparison fails.
  const words =
    typeof entry?.displayText === 'function' && entry.displayText({ block: block() ?? undefined });
  expect(words).toBe(going === 1 ? 'Delete Block' : `Delete ${going} Blocks`);

  take(block());
  press('duplicate');
  await rested();
  // For `hat` this is 10 + 6 = 16.
  expect(count()).toBe(all + going);
  press('undo');
  await rested();
  // The original has not given way.
  expect(contents()).toBe(before);

  take(block());
  press('cut');
  // Checked without waiting: a cut takes effect at once. For `hat` 4 blocks remain, and the paste
  // below makes them 10 again.
  expect(count()).toBe(all - going);
  press('paste');
  await rested();
  expect(count()).toBe(all);
  // The first Undo takes back the paste, the second the cut. They follow each other without a
  // pause, so the second must not depend on the first having settled.
  press('undo');
  press('undo');
  await rested();
  expect(contents()).toBe(before);

  take(block());
  press('delete');
  press('undo');
  await rested();
  expect(contents()).toBe(before);
});

test('after a loose block was deleted, the keyboard is on the nearest block, and not on a number in it', async () => {
  const number = workspace().getBlockById('last')!.getInputTargetBlock('AMOUNT')!;
  const loose = workspace().newBlock('walk_step');
  loose.initSvg();
  // Puts the block exactly on the number, so the number would be the nearest of all if shadows
  // were not passed over in favour of the block they belong to.
  loose.moveTo(number.getRelativeToSurfaceXY());
  take(loose);
  press('delete');
  await rested();
  expect(Blockly.getFocusManager().getFocusedNode()).toHaveProperty('id', 'last');
});

test('after Undo has taken new blocks away, the keyboard is where it was before, and Redo brings it back to them', async () => {
  const jump = workspace().getBlockById('jump')!;
  // New blocks start out where `jump` stands, so a search for whatever is nearest to that spot
  // would not lead to `last`.
  const make = (type: string) =>
    makeInPlace({ type }, workspace(), (made) => made.moveTo(jump.getRelativeToSurfaceXY()));
  Blockly.keyboardNavigationController.setIsActive(true);
  take(workspace().getBlockById('last'));
  // Making and connecting count as one step, so a single Undo removes the block. It has the focus
  // before the hat is made, which is the place the first Undo must return to.
  inOneStep(() => {
    const step = make('walk_step');
    workspace().getBlockById('last')!.nextConnection!.connect(step.previousConnection!);
    take(step);
  });
  take(make('walk_hat'));
  // Each row is a key and where the keyboard must be after it. The new blocks have generated ids,
  // so they are recognised by their type.
  const steps = [
    ['undo', { type: 'walk_step' }],
    ['undo', { id: 'last' }],
    ['redo', { type: 'walk_step' }],
    ['redo', { type: 'walk_hat' }],
  ] as const;
  for (const [key, place] of steps) {
    press(key);
    await rested();
    expect(Blockly.getFocusManager().getFocusedNode()).toMatchObject(place);
  }
});

test.each(['the program', 'the button for Undo'])(
  'after Undo has brought back what was deleted, the next block goes under it, and after Redo where it had gone, with the keyboard on %s',
  async (place) => {
    Blockly.keyboardNavigationController.setIsActive(true);
    take(workspace().getBlockById('last'));
    // The names only tell the reader what goes. `press` deletes whatever has the focus, so the
    // second round reaches `loop` only if the keyboard moved up to it after `last` had gone.
    for (const _ of ['last', 'loop']) {
      press('delete');
      await rested();
    }
    expect(workspace().getBlockById('loop')).toBeNull();
    // Asks the workspace's own tree, which remembers its place even while the button has the
    // page's focus.
    const latestPlace = () => Blockly.FocusableTreeTraverser.findFocusedNode(workspace());
    const above = latestPlace();
    const button = document.body.appendChild(document.createElement('button'));
    if (place !== 'the program') button.focus();
    for (const _ of ['loop', 'last']) {
      // `undo(false)` is Undo and `undo(true)` is Redo. Both are called on the workspace itself,
      // so they work the same with the focus on the button.
      workspace().undo(false);
      await rested();
    }
    expect(latestPlace()).toHaveProperty('id', 'last');
    for (const _ of ['last', 'loop']) {
      workspace().undo(true);
      await rested();
    }
    // Rules out that the next comparison passes merely because both places are empty.
    expect(above).toBeInstanceOf(Blockly.BlockSvg);
    expect(latestPlace()).toBe(above);
    // Undo and Redo may move the place within the program but must not pull the page's focus away
    // from the button.
    expect(document.activeElement === button).toBe(place !== 'the program');
  },
);

test('screen readers hear the same number when a script is moved', () => {
  // `sum` and `inner` stand inside other blocks and are counted too; the stack alone would give 4.
  expect(workspace().getBlockById('hat')?.getStackBlocksCountLabel()).toBe('6 stack blocks');
});

test('what was cut can be pasted after the editor was put away', async () => {
  const all = count();
  take(workspace().getBlockById('hat'));
  press('cut');
  // Saved after the cut, so the script exists only in the clipboard when the editor is injected
  // again. The paste has to bring its 6 blocks back to the remaining 4.
  const rest = BlockEditor.Xml.workspaceToDom(workspace());
  controller.injectBlockEditor(createHost(), true);
  controller.showProgram(rest);
  press('paste');
  await rested();
  expect(count()).toBe(all);
});

test('a program that is emptied is back with one Undo', async () => {
  const before = contents();
  const entry = Blockly.ContextMenuRegistry.registry.getItem('workspaceDelete');
  const opening = new Event('contextmenu');
  const asked: string[] = [];
  // Answers the question at once with yes and keeps its words for the check below.
  Blockly.dialog.setConfirm((words, answer) => {
    asked.push(words);
    answer(true);
  });
  entry?.callback?.({ workspace: workspace() }, opening, opening, new Blockly.utils.Coordinate(0, 0));
  expect(asked).toEqual(['Delete all 10 blocks?']);
  expect(count()).toBe(0);
  press('undo');
  await rested();
  expect(contents()).toBe(before);
});

test('a typed value can be taken back after its block has a copy, and was thrown away', async () => {
  const paste = async () => {
    press('paste');
    await rested();
    // In the unsorted list the latest top block comes last, which is the one just pasted.
    return workspace().getTopBlocks(false).at(-1)!;
  };
  take(workspace().getBlockById('last'));
  press('cut');
  const block = await paste();
  // Goes by the id each time: after the deletion is undone, the block is a new object and `block`
  // is out of date.
  const amount = () => workspace().getBlockById(block.id)!.getInput('AMOUNT')!.connection!;
  amount().targetBlock()?.setFieldValue(7, 'NUM');
  await rested();
  // Pushes the number, now 7, out of the socket. Its typed value then has to survive as the
  // default of that socket.
  amount().connect(workspace().getBlockById('sum')!.outputConnection!);
  await rested();
  await paste();
  take(block);
  press('delete');
  // Four Undos, latest change first, as the names say. The last one takes back the typing, from 7
  // to 1.
  for (const _ of ['delete', 'paste', 'connect', 'type']) press('undo');
  await rested();
  expect(amount().targetBlock()?.getFieldValue('NUM')).toBe(1);
});

test.each([1, 2, 3])(
  'hurried editing, walk %i: Undo leads back to the start, Redo to the end',
  async (seed) => {
    let state = seed;
    // A whole number from 0 to `limit` - 1. `>>> 0` keeps the state within 32 unsigned bits, so
    // the division gives a fraction below 1: a state of 2 ** 31 with a limit of 10 gives 5. The
    // same seed repeats the same draws.
    const below = (limit: number) => {
      state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
      return Math.floor((state / 2 ** 32) * limit);
    };
    // An empty list gives undefined, which the callers have to allow for.
    const oneOf = <T>(list: readonly T[]) => list[below(list.length)];
    const start = contents();
    const log: string[] = [];
    const hang = () => {
      const free = workspace()
        .getTopBlocks(true)
        .filter((each) => each.previousConnection);
      const block = oneOf(free);
      // Leaves out the blocks of the script that is moved, which cannot hang below itself.
      const places = workspace()
        .getAllBlocks(true)
        .filter((each) => each.nextConnection && each.getRootBlock() !== block);
      const above = oneOf(places)?.nextConnection;
      if (block?.previousConnection && above)
        BlockEditor.Events.inOneStep(() => above.connect(block.previousConnection!));
    };
    for (let action = 0; action < 30; action++) {
      // `paste` and `undo` stand here twice and so come up twice as often as the others.
      const name =
        oneOf(['cut', 'copy', 'paste', 'paste', 'duplicate', 'delete', 'undo', 'undo', 'redo', 'hang']) ?? '';
      const block = oneOf(
        workspace()
          .getAllBlocks(true)
          .filter((each) => !each.isShadow()),
      );
      log.push(`${name} ${block?.type}`);
      if (name !== 'undo' && name !== 'redo') take(block);
      if (name === 'hang') hang();
      else press(name);
      // Waits for 0 to 3 frames, so some actions begin before the changes of the previous one have
      // been told.
      for (let frames = below(4); frames > 0; frames--) await nextFrame();
    }
    await rested();
    const end = contents();
    // These are the workspace's own arrays and not copies: the loops below end because Undo and
    // Redo shorten them.
    const [undone, redone] = [workspace().getUndoStack(), workspace().getRedoStack()];
    // A walk may end on an Undo and leave steps to redo that lie beyond `end`. With 3 entries left
    // over, redoing stops when the stack is down to 3 again.
    const left = redone.length;
    while (undone.length > 0) {
      press('undo');
      await settled();
    }
    // The log is the message of a failure, so the walk that led there can be read off.
    expect(contents(), log.join(', ')).toBe(start);
    while (redone.length > left) {
      press('redo');
      await settled();
    }
    expect(contents(), log.join(', ')).toBe(end);
  },
);
