// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController } from '..';
import { inOneStep } from '../events';
import { Blockly } from '../library';

type State = Blockly.serialization.blocks.State;

/**
 * A null check lets these connections join blocks of whatever type, so "say" and "loop" can hang
 * below one another in each order the tests need.
 */
const statement = { previousStatement: null, nextStatement: null };
Blockly.common.defineBlocksWithJsonArray([
  { type: 'start', message0: 'start', nextStatement: null },
  { type: 'say', message0: 'say %1', args0: [{ type: 'field_input', name: 'TEXT' }], ...statement },
  { type: 'loop', message0: 'loop %1', args0: [{ type: 'input_statement', name: 'DO' }], ...statement },
]);

/**
 * Nests the list from its head by calling itself on the rest: [a, b, c] becomes a, with b as its
 * next block, with c as the next of b. The list must not be empty, since the first entry is taken
 * for granted.
 */
const chain = ([first, ...rest]: State[]): State => ({
  ...first!,
  ...(rest.length > 0 && { next: { block: chain(rest) } }),
});
const say = { type: 'say' };
/**
 * Starts collapsed with two blocks inside, so that showing it in full makes the program taller
 * without adding a block.
 */
const smallLoop = { type: 'loop', id: 'loop', collapsed: true, inputs: { DO: { block: chain([say, say]) } } };

let workspace: Blockly.WorkspaceSvg;
/**
 * The cast hides a null: an id that is not in the workspace fails only where the result is used.
 */
const find = (id: string) => workspace.getBlockById(id) as Blockly.BlockSvg;

/** Where everything lies, by its id: how far from the side on which programs begin, and how far down. */
const places = () =>
  Object.fromEntries(
    workspace.getTopBoundedElements().map((piece) => {
      const { left, right, top, bottom } = piece.getBoundingRectangle();
      // From right to left the signs are turned round and the sides swapped: a piece from -340 to
      // -240 begins at 240 and ends at 340. So both directions share the same expectations.
      const [begin, end] = workspace.RTL ? [-right, -left] : [left, right];
      return [(piece as Blockly.BlockSvg).id, { begin, end, top, bottom }];
    }),
  );

/** The program ends at 192. Two scripts lie below it, the first one with a note. Two more stand beside all that and touch, with a remark. */
async function open(rtl: boolean): Promise<void> {
  const controller = new BlockEditorWorkspaceController('media/', 1, rtl);
  controller.injectBlockEditor(createHost(), rtl);
  workspace = controller.blockEditorWorkspace!;
  const program = new Blockly.Workspace();
  const put = (id: string, x: number, y: number, ...more: State[]) =>
    Blockly.serialization.blocks.append({ ...chain([{ type: 'start', id }, ...more]), x, y }, program);
  put('program', 40, 40, { ...say, id: 'said' }, smallLoop);
  put('first', 40, 240, say);
  put('second', 40, 360);
  put('beside', 240, 40, say, say);
  put('touching', 240, 190);
  controller.showProgram(Blockly.Xml.workspaceToDom(program));
  for (const [id, x, y] of [
    ['note', 120, 250],
    ['remark', 340, 60],
  ] as const) {
    const note = new Blockly.comments.RenderedWorkspaceComment(workspace, id);
    note.setSize(new Blockly.utils.Size(100, 40));
    // Coordinates of the workspace grow to the right in both directions of reading, so from right
    // to left the note's 120 has to become -120.
    note.moveTo(new Blockly.utils.Coordinate(rtl ? -x : x, y));
  }
  await settled();
}

const addTail = () => {
  // Appending leaves no trace for Undo unless asked to. Without recordUndo, one Undo would only
  // unhook the tail and leave it lying there.
  const tail = Blockly.serialization.blocks.append(chain([say, say]), workspace, { recordUndo: true });
  find('loop').nextConnection!.connect(tail.previousConnection!);
};
/**
 * Widens one row and leaves the heights alone, so only what stands beside the script has a reason
 * to move.
 */
const writeMore = () => find('said').setFieldValue('a word that is much longer', 'TEXT');

beforeEach(stubWorkspacePage);

// The expected ids are in alphabetical order, because the moved ones are sorted before they are
// compared. "touching" is missing from the wider cases: it begins at 190, level only with the
// loop, which gets no wider itself.
test.each([
  ['blocks are let go in it', false, addTail, ['first', 'note', 'second']],
  ['blocks are let go in it, from right to left', true, addTail, ['first', 'note', 'second']],
  [
    'a block of it is shown in full',
    false,
    () => find('loop').setCollapsed(false),
    ['first', 'note', 'second'],
  ],
  ['a word in it gets longer', false, writeMore, ['beside', 'remark']],
  ['a word in it gets longer, from right to left', true, writeMore, ['beside', 'remark']],
])('a script has room when %s, and one Undo takes it all back', async (_, rtl, grow, expected) => {
  await open(rtl);
  const before = places();
  // The change and the moves that make room for it share one event group. That is why a single
  // Undo below has to restore both.
  inOneStep(grow);
  await settled();
  const after = places();
  const { program, first, second, note } = after;
  const moved = Object.keys(after).filter(
    (id) => id !== 'program' && JSON.stringify(after[id]) !== JSON.stringify(before[id]),
  );
  expect(moved.sort()).toEqual(expected);
  // One of the two is enough: what went down must lie wholly below the program, and what went
  // aside wholly past its end.
  for (const { top, begin } of moved.map((id) => after[id]!))
    expect(top > program!.bottom || begin > program!.end).toBe(true);
  expect(second!.top).toBeGreaterThan(first!.bottom);
  expect([first!.begin, second!.begin]).toEqual([program!.begin, program!.begin]);
  // The note was put 10 lower than the top of "first", and must keep that distance by moving just
  // as far.
  expect(note!.top - first!.top).toBe(before.note!.top - before.first!.top);
  expect(after.remark!.begin).toBeGreaterThan(after.beside!.end);
  workspace.undo(false);
  await settled();
  expect(places()).toEqual(before);
  // Events during Undo and Redo are not recorded as new changes, so pieces that Redo has put back
  // must not be pushed a second time.
  workspace.undo(true);
  await settled();
  expect(places()).toEqual(after);
});

test('what somebody has laid over others stays there, also when it is opened', async () => {
  await open(false);
  expect(places().touching!.top).toBeLessThan(places().beside!.bottom);
  // The program now reaches from 200 to 352 and covers the top of "first" at 240. A script whose
  // own place has changed counts as moved and not as grown, so this step pushes nothing.
  inOneStep(() => find('program').moveBy(0, 160));
  await settled();
  const before = places();
  inOneStep(addTail);
  await settled();
  const after = places();
  expect([after.first, after.beside, after.touching]).toEqual([before.first, before.beside, before.touching]);
});

// With 60 the program ends at 252, which is 12 beyond the top of "first" at 240. An overlap
// smaller than snapRadius still counts as lying below. The last two numbers are the place of the
// loose blocks.
test.each([
  ['straight down, also a loose one', 0, 40, 464],
  ['down, also when it is half hidden', 60, 40, 464],
  ['down, and takes along what lies over it', 0, 90, 385],
])('block after block, what lies below goes as far as the script has grown: %s', async (_, down, x, y) => {
  await open(false);
  Blockly.serialization.blocks.append({ ...chain([{ ...say, id: 'loose' }, say, say]), x, y }, workspace);
  await settled();
  inOneStep(() => find('program').moveBy(0, down));
  await settled();
  const before = places();
  // Each tail goes in directly after the loop, and the former tails hang on below it. Repeating
  // this shows whether small errors add up.
  for (let time = 0; time < 5; time++) {
    inOneStep(addTail);
    await settled();
  }
  const after = places();
  const growth = after.program!.bottom - before.program!.bottom;
  for (const id of ['first', 'note', 'second', 'loose']) {
    const { begin, top } = before[id]!;
    // If the program's end goes from 192 to 292, a top at 240 has to be at 340. The id is compared
    // along with the places so that a failure names the piece.
    expect([id, after[id]!.begin, after[id]!.top]).toEqual([id, begin, top + growth]);
  }
});

test('loose blocks right below a script go straight down as it grows, and stay there as they grow', async () => {
  await open(false);
  const grown = Blockly.serialization.blocks.append({ type: 'start', x: 600, y: 40 }, workspace);
  Blockly.serialization.blocks.append({ ...say, id: 'loose', x: 600, y: 120 }, workspace);
  await settled();
  const { loose } = places();
  inOneStep(() => {
    const tail = Blockly.serialization.blocks.append(chain([say, say]), workspace, { recordUndo: true });
    grown.nextConnection!.connect(tail.previousConnection!);
  });
  await settled();
  const { begin, top } = places().loose!;
  expect(begin).toBe(loose!.begin);
  expect(top).toBeGreaterThan(loose!.top);
  inOneStep(() => find('loose').setFieldValue('a longer word', 'TEXT'));
  await settled();
  // Only begin and top are compared, since the longer word rightly changes the end.
  expect(places().loose).toMatchObject({ begin, top });
});

test('above the loose blocks below it, a script has room for its next block as it grows', async () => {
  await open(false);
  const grown = Blockly.serialization.blocks.append({ type: 'start', x: 600, y: 40 }, workspace);
  Blockly.serialization.blocks.append({ ...say, id: 'loose', x: 600, y: 300 }, workspace);
  await settled();
  for (let time = 0; time < 5; time++) {
    inOneStep(() => {
      const block = Blockly.serialization.blocks.append(say, workspace, { recordUndo: true });
      // Looks up the lowest connection anew each time, so the blocks are added at the bottom and
      // not pushed in below the first one.
      grown.lastConnectionInStack(true)!.connect(block.previousConnection!);
    });
    await settled();
  }
  const end = grown.lastConnectionInStack(true) as Blockly.RenderedConnection;
  const { height } = find('loose');
  // Else it would be as near to them as to the script, and might join them.
  expect(places().loose!.top - end.y).toBeGreaterThan(height + Blockly.config.snapRadius / 2);
});

test('a long block that comes down takes along who stands beside the short ones', async () => {
  await open(false);
  const long = { ...say, id: 'long', fields: { TEXT: 'a word that is much longer' } };
  const put = (id: string, x: number, y: number, ...more: State[]) =>
    Blockly.serialization.blocks.append({ ...chain([{ type: 'start', id }, ...more]), x, y }, workspace);
  put('tall', 600, 40, long, say, say, say, say);
  put('nested', 700, 160);
  await settled();
  const { nested } = places();
  inOneStep(() => {
    const block = Blockly.serialization.blocks.append(say, workspace, { recordUndo: true });
    // Goes in right below the start block, so the long block and all those after it come down by
    // one row, and the long one reaches the level of "nested".
    find('tall').nextConnection!.connect(block.previousConnection!);
  });
  await settled();
  const { begin, top } = places().nested!;
  expect(begin).toBe(nested!.begin);
  expect(top).toBeGreaterThan(nested!.top);
  // It gives way only for the row that came down, and not for the whole height of the script.
  expect(top - nested!.top).toBeLessThanOrEqual(find('long').height);
});

test('scripts in a row go aside together, each as far as it has to', async () => {
  await open(false);
  Blockly.serialization.blocks.append(
    { ...chain([{ type: 'start', id: 'third' }, say, say, say]), x: 480, y: 120 },
    workspace,
  );
  await settled();
  const before = places();
  inOneStep(writeMore);
  await settled();
  const { program, beside, third } = places();
  expect([beside!.top, third!.top]).toEqual([before.beside!.top, before.third!.top]);
  const gaps = [beside!.begin - program!.end, third!.begin - beside!.end];
  for (const gap of gaps) expect(gap).toBeGreaterThan(0);
  // Free room beyond the least gap of 24 is used up first. If "beside" goes 100 aside and the gap
  // behind it was 64, "third" goes only 60.
  expect(third!.begin - before.third!.begin).toBeLessThanOrEqual(beside!.begin - before.beside!.begin);
});

test('a script that grows beside the short blocks of another one leaves that where it is', async () => {
  await open(false);
  const put = (id: string, x: number, y: number, ...more: State[]) =>
    Blockly.serialization.blocks.append({ ...chain([{ type: 'start', id }, ...more]), x, y }, workspace);
  const long = { ...say, fields: { TEXT: 'a word that is much longer' } };
  put('tall', 600, 40, long, say, say, say, say, say);
  const grown = put('grown', 750, 200) as Blockly.BlockSvg;
  await settled();
  const { tall } = places();
  inOneStep(() => {
    const block = Blockly.serialization.blocks.append(say, workspace, { recordUndo: true });
    grown.nextConnection!.connect(block.previousConnection!);
  });
  await settled();
  // The grown script must still lie within the outline of the tall one. Otherwise the next check
  // would hold without proving anything.
  expect([places().grown!.begin < tall!.end, places().grown!.bottom < tall!.bottom]).toEqual([true, true]);
  // Pieces are pushed only by those that begin before them. The tall script begins at 600 and 40,
  // ahead of the grown one at 750 and 200.
  expect(places().tall).toEqual(tall);
});

test('nothing moves under a hand that pulls the ground, and Redo brings back a word with its room', async () => {
  await open(false);
  const ground = workspace.getParentSvg().querySelector('.blocklyMainBackground')!;
  const touch = (type: string) =>
    ground.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, pointerId: 1 }));
  const before = places();
  inOneStep(writeMore);
  // Nothing is awaited since the change, so the queued look comes after this press, finds a
  // gesture in progress and puts itself off.
  touch('pointerdown');
  await settled();
  expect(places().beside).toEqual(before.beside);
  touch('pointerup');
  workspace.undo(false);
  // A look that was put off comes back on a timer of handsCheck, 150 milliseconds, so the places
  // are polled until they are right.
  await vi.waitFor(() => expect(places()).toEqual(before));
  workspace.undo(true);
  await vi.waitFor(() => expect(places().beside!.begin).toBeGreaterThan(places().program!.end));
});
