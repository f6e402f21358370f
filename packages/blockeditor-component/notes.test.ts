// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../tests/blocks/workspacePage';
import { BlockEditor, BlockEditorWorkspaceController } from '.';
import { Blockly } from './library';

let controller: BlockEditorWorkspaceController;
let workspace: Blockly.WorkspaceSvg;

beforeEach(() => {
  stubWorkspacePage();
  // Several tests count or look up text areas and menus in the whole document, so what an earlier
  // test left there has to go first.
  document.body.replaceChildren();
  controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  workspace = controller.workspace!;
});

test('a new note takes what is typed, a save in the middle has it, and one undo takes it back', async () => {
  const block = workspace.newBlock('math_number');
  block.initSvg();
  const opening = new Event('contextmenu');
  // The callback is the one that notes.ts wraps: it adds the note as one undo step and then opens
  // it, which puts the keyboard into its text area.
  const entry = Blockly.ContextMenuRegistry.registry.getItem('blockComment');
  entry?.callback?.({ block }, opening, opening, new Blockly.utils.Coordinate(0, 0));
  await settled();
  const field = document.activeElement as HTMLTextAreaElement;
  expect(field.tagName).toBe('TEXTAREA');
  // Setting the value fires nothing by itself. The input event makes keepWhileTyping dispatch a
  // change under the group begun at focusin, so both texts share one undo step.
  for (const typed of ['Turn', 'Turn here']) {
    field.value = typed;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
  // The text area still has the keyboard here, so this passes only if the words reached the
  // program while they were typed.
  expect(controller.getWorkspaceContents()).toContain('Turn here');
  await settled();
  workspace.undo(false);
  await settled();
  // Both typed texts begin with this word, so undoing just the second one would still fail here.
  expect(controller.getWorkspaceContents()).not.toContain('Turn');
});

test('a note that Undo takes away leaves the keyboard to its block', async () => {
  const block = workspace.newBlock('math_number');
  block.initSvg();
  // Events are delivered late. Waiting here records the new block before the note is added, so
  // that the undo below takes back the note and leaves the block.
  await settled();
  block.setCommentText('Turn here');
  const sign = block.getIcon(Blockly.icons.CommentIcon.TYPE)!;
  await sign.setBubbleVisible(true);
  await settled();
  Blockly.getFocusManager().focusNode(sign.getBubble()!);
  workspace.undo(false);
  await settled();
  expect(document.activeElement).toBe(block.getFocusableElement());
});

test('by keys, a note comes from the menu of the whole program, and one undo takes it back', async () => {
  const press = (name: string) => {
    const shortcut = Blockly.ShortcutRegistry.registry.getRegistry()[name]!;
    shortcut.callback!(workspace, new KeyboardEvent('keydown'), shortcut, {});
  };
  press('focus_workspace');
  press('menu');
  // offerNotes pushes its entry behind the others, so End lands on it and Enter runs it. Without a
  // menu nothing is dispatched, and the count below fails.
  for (const key of ['End', 'Enter'])
    document.querySelector('[role=menu]')?.dispatchEvent(new KeyboardEvent('keydown', { key }));
  await settled();
  expect(workspace.getTopComments()).toHaveLength(1);
  workspace.undo(false);
  await settled();
  // Opening the note must not have recorded a step of its own, or this single undo would be spent
  // on it and the note would remain. The guard in setCollapsed sees to that.
  expect(workspace.getTopComments()).toHaveLength(0);
});

// Loading opens a pinned note through setBubbleVisible alone. Only onClick goes on to
// performAction, which is what hands over the keyboard.
test('a note that opens with its program leaves the keyboard alone', async () => {
  const program = '<xml><block type="math_number"><comment pinned="true">Turn here</comment></block></xml>';
  BlockEditor.Xml.domToWorkspace(BlockEditor.Xml.textToDom(program), workspace);
  await settled();
  // Shows that the note did open. Otherwise the check on the keyboard would pass for want of a
  // text area.
  expect(document.querySelector('textarea')?.value).toBe('Turn here');
  expect(document.activeElement?.tagName).not.toBe('TEXTAREA');
});

test('tidying up lays no block under a note', async () => {
  const block = workspace.newBlock('math_number');
  block.initSvg();
  const note = new Blockly.comments.RenderedWorkspaceComment(workspace);
  await settled();
  workspace.cleanUp();
  expect(note.getBoundingRectangle().intersects(block.getBoundingRectangle())).toBe(false);
});

test('a note that gives way when the program is tidied up stays in the view that is shown then', async () => {
  const block = workspace.newBlock('math_number');
  block.initSvg();
  const note = new Blockly.comments.RenderedWorkspaceComment(workspace);
  await settled();
  // The view is exactly as wide as the note, so there is no room beside it for anything else. The
  // object is shared with both mocks below.
  const view = { top: 0, left: 0, width: note.getSize().width, height: 1000 };
  vi.spyOn(workspace.getMetricsManager(), 'getViewMetrics').mockImplementation(() => view);
  // Scrolling changes the same object that getViewMetrics returns, so whoever asks afterwards sees
  // a view 40 high. The last check reads that height too: a note moved down by 40 or more would be
  // out of sight.
  vi.spyOn(workspace, 'scroll').mockImplementation(() => Object.assign(view, { width: 1000, height: 40 }));
  workspace.cleanUp();
  expect(note.getBoundingRectangle().top).toBeLessThan(view.height);
});

// With 800 there is room to the right of the script. With 210 the note can start at 210 - 24 - 160
// = 26 at most, which is left of the script at 40, so it starts at 40 and has to find a free
// height above or below the blocks.
test.each([800, 210])(
  'notes cover no block of their script, and not one another, in a window %d wide',
  async (width) => {
    const noted = (below: string) =>
      `<next><block type="text_print"><comment pinned="true" w="160" h="80">Turn here</comment>${below}</block></next>`;
    // Three blocks in one stack, of which the lower two have notes.
    const program = `<xml><block type="text_print" x="40" y="300">${noted(noted(''))}</block></xml>`;
    Blockly.common.defineBlocksWithJsonArray([
      { type: 'text_print', message0: 'print', previousStatement: null, nextStatement: null },
    ]);
    const window = { top: 0, left: 0, width, height: 600 };
    vi.spyOn(workspace.getMetricsManager(), 'getViewMetrics').mockReturnValue(window);
    BlockEditor.Xml.domToWorkspace(BlockEditor.Xml.textToDom(program), workspace);
    await settled();
    const blocks = workspace.getAllBlocks(true);
    const notes = blocks.flatMap((block) => block.getIcon(Blockly.icons.CommentIcon.TYPE)?.getBubble() ?? []);
    const places = [
      ...notes.map((note) => note.getBoundingRectangle()),
      ...blocks.map((block) => block.getBoundingRectangleWithoutChildren()),
    ];
    expect(notes).toHaveLength(2);
    // The notes come first in the list. The first is held against the other note and three blocks,
    // the second against the blocks alone, so each pair is checked once and blocks are not
    // compared with one another.
    for (const [index, place] of places.slice(0, 2).entries())
      expect(places.slice(index + 1).filter((other) => other.intersects(place))).toEqual([]);
  },
);

/** A note that somebody has laid to the right of its block, and left open. */
const placed = '<comment pinned="true" h="80" w="160" x="300" y="20">Turn here</comment>';

test('a note that is about to open goes with its block', async () => {
  const program = `<xml><block type="math_number">${placed}</block></xml>`;
  BlockEditor.Xml.domToWorkspace(BlockEditor.Xml.textToDom(program), workspace);
  // Clearing comes before the frame in which the note would open. createBubble then finds its
  // block dead and makes no bubble.
  workspace.clear();
  await settled();
  expect(document.querySelectorAll('textarea')).toHaveLength(0);
});

test('notes stay open and in their place when the blocks are rebuilt right after a program was opened', async () => {
  controller.showProgram(
    BlockEditor.Xml.textToDom(`<xml><block type="math_number" id="noted">${placed}</block></xml>`),
  );
  controller.rebuildWorkspaceBlocks();
  // Compared as text, so the order of the attributes in the constant counts as well. The first
  // look comes before the notes had time to open, the second after.
  expect(controller.getWorkspaceContents()).toContain(placed);
  await settled();
  expect(controller.getWorkspaceContents()).toContain(placed);
  expect(document.querySelectorAll('textarea')).toHaveLength(1);
});

test('laying a note elsewhere changes the program, and opening the program does not', async () => {
  controller.showProgram(
    BlockEditor.Xml.textToDom(`<xml><block type="math_number" id="noted">${placed}</block></xml>`),
  );
  const changes: string[] = [];
  // Listens before the events of opening have been delivered, so any change that opening the
  // program makes would be caught. The event that marks the end of loading is expected and left
  // out.
  workspace.addChangeListener(({ isUiEvent, type }) => {
    if (!isUiEvent && type !== Blockly.Events.FINISHED_LOADING) changes.push(type);
  });
  await settled();
  expect(changes).toEqual([]);
  const note = workspace.getBlockById('noted')!.getIcon(Blockly.icons.CommentIcon.TYPE)!.getBubble()!;
  note.startDrag();
  note.drag(new Blockly.utils.Coordinate(400, 60));
  note.endDrag(undefined, Blockly.DragDisposition.COMMIT);
  await settled();
  // The start of the drag is ignored by setDragging, and its end fires a single note_laid event.
  expect(changes).toHaveLength(1);
  expect(controller.getWorkspaceContents()).toContain('x="400" y="60"');
});

test('the tail of a note that lies below the end of its block leaves the words of the block free', async () => {
  controller.showProgram(
    BlockEditor.Xml.textToDom(`<xml><block type="math_number" id="noted">${placed}</block></xml>`),
  );
  await settled();
  const block = workspace.getBlockById('noted')!;
  const { right, bottom } = block.getBoundingRectangleWithoutChildren();
  const note = block.getIcon(Blockly.icons.CommentIcon.TYPE)!.getBubble() as Blockly.bubbles.Bubble;
  note.startDrag();
  // The note is 160 wide, so its middle lies at right - 10 + 80 = right + 70. That is past the
  // block's end, which makes layTail anchor the tail there although the note begins left of it.
  note.drag(new Blockly.utils.Coordinate(right - 10, bottom + 10));
  note.endDrag();
  expect(note).toMatchObject({ anchor: { x: right } });
});

test('the tail of a note beside its block leaves the words of the note above free', async () => {
  const program = `<xml><block type="math_number" id="noted">${placed}</block></xml>`;
  BlockEditor.Xml.domToWorkspace(BlockEditor.Xml.textToDom(program), workspace);
  await settled();
  const note = workspace.getBlockById('noted')!.getIcon(Blockly.icons.CommentIcon.TYPE)!.getBubble();
  const tail = (note as Blockly.bubbles.Bubble).getSvgRoot().querySelector('path')!;
  // Takes the numbers that stand before a comma, which are the horizontal positions along the
  // tail's outline.
  const across = tail.getAttribute('d')!.match(/[-\d.]+(?=,)/g)!;
  // The note is 160 wide and its block lies to the left, so the tail has to stay within the first
  // 40 units.
  expect(Math.max(...across.map(Number))).toBeLessThan(160 / 4);
});

test('an open note comes back open, and in its place, with a block that was deleted', async () => {
  controller.showProgram(
    BlockEditor.Xml.textToDom(`<xml><block type="math_number" id="noted">${placed}</block></xml>`),
  );
  await settled();
  // Deleting stores the note through saveState, which keeps it as pinned and its place as a
  // distance from its sign. Undo hands that to loadState, which adds the distance to the sign's
  // new place.
  workspace.getBlockById('noted')!.dispose(true);
  await settled();
  expect(document.querySelectorAll('textarea')).toHaveLength(0);
  workspace.undo(false);
  await settled();
  expect(document.querySelectorAll('textarea')).toHaveLength(1);
  expect(controller.getWorkspaceContents()).toContain(placed);
});

test('the copy of a block has its note beside itself, not on that of its original', async () => {
  controller.showProgram(
    BlockEditor.Xml.textToDom(`<xml><block type="math_number" id="noted">${placed}</block></xml>`),
  );
  await settled();
  Blockly.clipboard.paste(workspace.getBlockById('noted')!.toCopyData()!, workspace);
  await settled();
  // Places and notes are both read from this one list, so the same index means the same block in
  // either.
  const blocks = workspace.getTopBlocks(true);
  const places = blocks.map((block) => block.getRelativeToSurfaceXY());
  const notes = blocks.map((block) => block.getIcon(Blockly.icons.CommentIcon.TYPE)!.getBubbleLocation()!);
  const distance = Blockly.utils.Coordinate.distance(places[0]!, places[1]!);
  // Were the copy to lie right on its original, equal distances would prove nothing.
  expect(distance).toBeGreaterThan(20);
  // Holds when the copied note keeps its offset from its own block: if the copy lies 30 across and
  // 40 down, blocks and notes are both 50 apart.
  expect(Blockly.utils.Coordinate.distance(notes[0]!, notes[1]!)).toBe(distance);
});
