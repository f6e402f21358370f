// @vitest-environment jsdom
import type { EditorVariable } from '@pelmora/blockeditor-component';
import { clipboard, KeyboardMover } from 'blockly/core';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../tests/blocks/workspacePage';
import { appState } from '../AppInfo';
import { blockEditorPort } from '../controls/blockEditor';
import { watchedValuesPort } from '../controls/monitor';
import { mainPanelStore } from '../controls/panels';
import { highlightManager } from '../HighlightManager';
import { refreshToolboxDebounced } from '../toolboxController';
import { BlockEditor, type Blockly, updateLibraryTexts } from './BlockEditorAccess';
import * as controllerModule from './BlockEditorController';
import { startBlockEditor } from './Core/services';
import { type MountedWorkspace, mountMainWorkspace } from './mainWorkspace';

const { getCurrentMainController, getMainWorkspace } = controllerModule;
const program = (blocks: string) => `<xml>${blocks}</xml>`;
/**
 * The contents go under the hat through its next connection, so they belong to the program that
 * runs. Blocks written beside the hat are loose. Tests find the hat itself by the id "hat".
 */
const hat = (inner = '') =>
  `<block type="dibbit_events_when_started" id="hat" x="10" y="10"><next>${inner}</next></block>`;
/**
 * Reads the port at each call, because it is filled only when startBlockEditor runs in beforeAll,
 * after this module has been evaluated.
 */
const services = () => {
  const { current } = blockEditorPort;
  if (!current) throw new Error('the services are not connected');
  return current;
};
/**
 * Asks anew each time: several tests mount twice, and a workspace kept from before would be the
 * one that was taken down.
 */
const workspace = () => {
  const found = getMainWorkspace();
  if (!found) throw new Error('no workspace');
  return found;
};

/**
 * The mount that afterEach has to clean up. A test that takes its workspace down for good clears
 * this, so that it is not unmounted a second time.
 */
let mounted: MountedWorkspace | undefined;
const mount = (rtl = false) => {
  mounted = mountMainWorkspace(createHost(), { rtl });
};

// Runs once for all tests, so the services live on from one test to the next while workspaces come
// and go. A program can therefore be carried into the next mount, and a test that needs a certain
// program or an empty history must set it itself.
beforeAll(() => startBlockEditor());
beforeEach(() => {
  stubWorkspacePage();
  // The font counts as loaded from the start. The two tests of a late font put their own fonts
  // object here before they mount, with a check that says no at first.
  Object.assign(document, { fonts: { check: () => true, removeEventListener() {} } });
});
afterEach(() => {
  mounted?.unmount();
  mounted = undefined;
});

describe('the program', () => {
  test('waits for the workspace, and outlives it with its listeners', async () => {
    const heard: string[] = [];
    // Subscribes before there is any workspace, so the end of this test shows that a listener
    // survives an unmount and a second mount.
    const end = services().onProgramChange(({ type, blockType, changesProgram }) => {
      if (changesProgram) heard.push(`${type} ${blockType}`);
    });
    // With nothing mounted the program is only kept: there are no contents to read until the mount
    // puts it into a workspace.
    await services().loadProgram(program(hat()));
    expect(services().getWorkspaceContents()).toBeUndefined();
    mount();
    const before = services().getWorkspaceContents();
    mounted?.unmount();
    mount(true);
    expect(workspace().RTL).toBe(true);
    expect(services().getBlockCount()).toEqual({ dibbit_events_when_started: 1 });
    expect(before).toContain('id="hat"');
    // Forgets what loading and the two mounts reported. The array is emptied, not replaced,
    // because the listener goes on writing to this one.
    heard.length = 0;
    workspace().newBlock('dibbit_drivetrain_stop_driving');
    await settled();
    expect(heard).toEqual(['create dibbit_drivetrain_stop_driving']);
    end();
  });

  const { mover } = KeyboardMover;
  // Each row ends the same keyboard move in another way. Both must report it, since followers were
  // told nothing while the block was in the hand.
  test.each([
    ['put down', () => void mover.finishMove()],
    ['put back with Escape', () => void mover.abortMove()],
  ])('tells its followers of a block that is moved once it is %s', async (_, end) => {
    mount();
    await services().loadProgram(program(hat('<block type="dibbit_drivetrain_drive" id="moved"/>')));
    await settled();
    const heard: string[] = [];
    const stop = services().onProgramChange(
      ({ type, changesProgram }) => void (changesProgram && heard.push(type)),
    );
    // The move has begun and the block hangs on the mover, yet the list must stay empty until the
    // end function is called.
    mover.startMove(workspace().getBlockById('moved') as Blockly.BlockSvg);
    await settled();
    expect([workspace().isDragging(), heard]).toEqual([true, []]);
    end();
    // The event may come some time after the move ends, and others may come with it, so this waits
    // for one "move" and does not compare the whole list.
    await vi.waitFor(() => expect(heard).toContain('move'));
    stop();
  });

  test('says how many stacks it has, and what its blocks say by now, before anybody has been there', async () => {
    mount();
    await services().loadProgram(program(hat('<block type="dibbit_drivetrain_drive" id="drive"/>')));
    // Changes the direction after loading: the label looked for below must describe the block as
    // it is now, not as it was loaded, and no focus or key press has asked for it.
    workspace().getBlockById('drive')?.setFieldValue('rev', 'DIRECTION');
    await settled();
    expect(document.querySelector('[aria-label="1 stack of blocks"]')).not.toBeNull();
    expect(document.querySelector('[aria-label*="drive, backward"]')).not.toBeNull();
  });

  test('keeps its undo history when the writing direction changes', async () => {
    mount();
    await services().loadProgram(program(hat()));
    workspace().newBlock('dibbit_drivetrain_stop_driving');
    await settled();
    // The new workspace must take over the undo steps as well as the blocks. The one undo below
    // then removes the stop block that was made in the old workspace, and only the hat is left.
    mounted?.unmount();
    mount(true);
    services().undo();
    await settled();
    expect(services().getBlockCount()).toEqual({ dibbit_events_when_started: 1 });
  });

  test('has a block only once it runs: under a hat, or in a My Block that is called from there', async () => {
    mount();
    const block = (name: string) => `<block type="dibbit_drivetrain_${name}"/>`;
    // A definition and its calls belong together through the same proccode. The empty argument
    // lists make these My Blocks without inputs.
    const signed = (kind: string, name: string, next = '') =>
      `<block type="procedures_${kind}"><mutation proccode="${name}" argumentids="[]" argumentnames="[]" argumentdefaults="[]"/>${next}</block>`;
    const define = (name: string, first: string) =>
      `<block type="procedures_definition"><value name="PROTOTYPE">${signed('prototype', name)}</value><next>${first}</next></block>`;
    const call = (name: string, next = '') => signed('call', name, next && `<next>${next}</next>`);
    // From the hat the way leads to outer, then inner, then turn. Outer also calls itself, so the
    // search must not follow a My Block twice or it would not end. Nobody calls never, so its
    // drive does not count, and neither does the loose stop_driving.
    await services().loadProgram(
      program(
        [
          hat(call('outer')),
          block('stop_driving'),
          define('outer', call('inner', call('outer'))),
          define('inner', block('turn')),
          define('never', block('drive')),
        ].join(''),
      ),
    );
    const has = ['turn', 'stop_driving', 'drive'].map((name) =>
      services().hasAttachedBlocks(`dibbit_drivetrain_${name}`),
    );
    expect(has).toEqual([true, false, false]);
  });

  test('tells the notes that its pictures do not show in full, for the printed page', async () => {
    mount();
    // Puts a comment block with the given text into the stack and hangs the next blocks below it,
    // so that calls can be nested in the order of the program.
    const between = (text: string, next: string) =>
      `<block type="dibbit_other_comment"><value name="COMMENT"><shadow type="comment_text">
      <field name="comment">${text}</field></shadow></value><next>${next}</next></block>`;
    const noted = `<block type="dibbit_control_forever"><comment w="160" h="80">Lena: why here?</comment>
      <statement name="SUBSTACK"><block type="dibbit_drivetrain_stop_driving"></block></statement></block>`;
    const alone = '<comment x="300" y="20" w="160" h="80">For group 2</comment>';
    const task = 'Task 1: make the square red. Task 2: draw a triangle.';
    // "Short" is missing from the result because its block shows all of it, while the longer task
    // is listed. The note on the loop comes with the block's own words and a line break before it.
    // The free note comes last, although it stands first in the file.
    await services().loadProgram(program(alone + hat(between('Short', between(task, noted)))));
    expect(services().getNotes()).toEqual([task, 'forever\nLena: why here?', 'For group 2']);
  });

  test('stays when the text to load is broken', async () => {
    mount();
    await services().loadProgram(program(hat()));
    // Both loads must fail, one for XML that does not parse and one for an unknown block type,
    // which the error names. Comparing the contents afterwards shows that neither attempt cleared
    // or half replaced the program.
    const before = services().getWorkspaceContents();
    await expect(services().loadProgram('<xml><block')).rejects.toThrow();
    await expect(services().loadProgram(program('<block type="pello_motor"/>'))).rejects.toThrow(
      'pello_motor',
    );
    expect(services().getWorkspaceContents()).toBe(before);
  });
});

describe('a block that fills a whole list has as many sockets as the list has items', () => {
  const typed = (number: number) => `<shadow type="math_number"><field name="NUM">${number}</field></shadow>`;
  // Sockets are numbered from 0: values(7, 8) fills VALUE0 and VALUE1.
  const values = (...numbers: number[]) =>
    numbers.map((number, index) => `<value name="VALUE${index}">${typed(number)}</value>`).join('');
  // The id contains the length while the name is the same for all. A list of 5 and one of 3 are
  // thus both called "stops" but have different ids, as in two separate projects.
  const list = (length: number, id = `list${length}`) =>
    `<variables><variable type="list" id="${id}" arraylength="${length}">stops</variable></variables>`;
  const setList = (id: string, ...numbers: number[]) =>
    `<block type="dibbit_variables_set_array_to" id="set" x="9" y="99"><mutation items="${numbers.length}"/><field name="LIST" id="${id}" variabletype="list">stops</field>${values(...numbers)}</block>`;
  const table = (rows: number, columns: number) =>
    `<variables><variable type="array2d" id="table${rows}" arraylength="${rows}" arraywidth="${columns}">map</variable></variables>`;
  // Each row is a block of its own in a ROW socket and holds the VALUE sockets of its columns, so
  // numbers are nested one level deeper than in a list.
  const setTable = (...rows: number[][]) =>
    `<block type="dibbit_variables_set_2d_array_to" id="set" x="9" y="99"><mutation rows="${rows.length}"/><field name="ARRAY" id="table${rows.length}" variabletype="array2d">map</field>${rows
      .map(
        (row, index) =>
          `<value name="ROW${index}"><block type="data_2darrayrow"><mutation columns="${row.length}"/>${values(...row)}</block></value>`,
      )
      .join('')}</block>`;
  // Asks for the descendants in order, so the numbers come out socket by socket and, for a table,
  // row by row.
  const numbersIn = (block: Blockly.Block | undefined) =>
    block
      ?.getDescendants(true)
      .flatMap((each) => (each.type === 'math_number' ? [each.getFieldValue('NUM')] : []));

  // The size in the target project decides: five values copied to a list of 3 keep 7, 8, 9, and
  // three copied to a list of 5 get two zeros. Without such a list all four stay. A table is cut
  // in both directions: of 2 by 3 values only 1 and 2 fit into 1 by 2.
  test.each([
    ['a shorter list', list(5) + setList('list5', 7, 8, 9, 10, 11), list(3), [7, 8, 9]],
    ['a longer list', list(3) + setList('list3', 7, 8, 9), list(5), [7, 8, 9, 0, 0]],
    ['a project without the list', list(4) + setList('list4', 7, 8, 9, 10), '', [7, 8, 9, 10]],
    ['a smaller table', table(2, 3) + setTable([1, 2, 3], [4, 5, 6]), table(1, 2), [1, 2]],
    ['a larger table', table(1, 2) + setTable([1, 2]), table(2, 3), [1, 2, 0, 0, 0, 0]],
  ])('copied into a project with %s', async (_, copied, other, expected) => {
    mount();
    await services().loadProgram(program(copied));
    // The copy must be taken now, because the next load replaces the program and the block with
    // it.
    const copy = workspace().getBlockById('set')?.toCopyData();
    await services().loadProgram(program(other + hat()));
    await settled();
    // Taken only after the load has settled, as this is what one single undo must restore: the
    // pasted block, the change of its sockets and a list that came along must all be one step.
    const before = services().getWorkspaceContents();
    if (copy) clipboard.paste(copy, workspace());
    await settled();
    // Looks for the block each time, since undoing and redoing creates it anew. The hat is passed
    // over because its type has no "_set_" in it.
    const pasted = () =>
      workspace()
        .getTopBlocks(false)
        .find(({ type }) => type.includes('_set_'));
    expect(numbersIn(pasted())).toEqual(expected);
    workspace().undo(false);
    await settled();
    expect(services().getWorkspaceContents()).toBe(before);
    workspace().undo(true);
    await settled();
    expect(numbersIn(pasted())).toEqual(expected);
  });

  test('in a file from before that was so', async () => {
    mount();
    // The block has five sockets by its mutation, but its list has a length of 3. Loading alone,
    // without any paste, must drop 10 and 11.
    await services().loadProgram(program(list(3) + setList('list3', 7, 8, 9, 10, 11)));
    expect(numbersIn(workspace().getBlockById('set') ?? undefined)).toEqual([7, 8, 9]);
  });
});

describe('a break', () => {
  const around = (type: string, inner: string) =>
    `<block type="dibbit_control_${type}"><statement name="SUBSTACK">${inner}</statement></block>`;
  const leave = '<block type="dibbit_control_break" id="break"/>';
  // A break needs a loop somewhere around it, however deep the ifs between them. Following a loop
  // is not enough, as the row with next shows. Loose blocks do not spoil the answer, since they do
  // not run.
  test.each([
    ['in a loop', hat(around('forever', leave)), true],
    ['in an if in a loop', hat(around('repeat', around('if', leave))), true],
    ['in an if without a loop', hat(around('if', leave)), false],
    ['under the start', hat(leave), false],
    ['behind a loop', hat(`<block type="dibbit_control_forever"><next>${leave}</next></block>`), false],
    ['in loose blocks', leave, true],
  ])('%s: %s', async (_place, blocks, isValid) => {
    mount();
    await services().loadProgram(program(blocks));
    expect(controllerModule.validBreaks()).toBe(isValid);
  });
});

test.each([0.5, 1, 3])('added blocks land in the middle of what is seen at zoom %d', (scale) => {
  mount();
  const { appendBlockFromXML } = controllerModule;
  workspace().setScale(scale);
  // The view is in pixels, so its middle is 200 + 600 / 2 = 500 across and -100 + 400 / 2 = 100
  // down. Block positions are in workspace units and are multiplied by the scale to compare: at
  // zoom 0.5 the block must stand at 1000, 200.
  const view = { left: 200, top: -100, width: 600, height: 400 };
  vi.spyOn(workspace().getMetricsManager(), 'getViewMetrics').mockReturnValue(view);
  const id = appendBlockFromXML('<block type="dibbit_drivetrain_stop_driving"/>', workspace()) ?? '';
  const place = workspace().getBlockById(id)?.getRelativeToSurfaceXY();
  expect([(place?.x ?? 0) * scale, (place?.y ?? 0) * scale]).toEqual([
    expect.closeTo(500),
    expect.closeTo(100),
  ]);
  // Empty text adds nothing and gives no id, rather than throwing.
  expect(appendBlockFromXML('', workspace())).toBeUndefined();
});

test('the start hat has its fixed id, stays, and is no step to undo', async () => {
  mount();
  controllerModule.addWhenStarted();
  await settled();
  const start = workspace().getBlockById('.NsXwU_L.OuU1l7Sho$F');
  expect([start?.type, start?.isDeletable()]).toEqual(['dibbit_events_when_started', false]);
  // An empty history means that undoing cannot take the hat away, although it was added after the
  // mount.
  expect(workspace().getUndoStack()).toEqual([]);
});

test('the earliest of the workspaces that are left takes over', () => {
  // Mounts three times without unmounting, so three controllers exist side by side. The variable
  // for afterEach holds only the last of them.
  const [first, second, third] = [1, 2, 3].map(() => {
    mount();
    const controller = getCurrentMainController();
    if (!controller) throw new Error('no controller');
    return controller;
  }) as [never, never, never];
  // Removing the newest makes the first current, not the second: age decides, not who came just
  // before.
  controllerModule.removeMainController(third);
  expect(getCurrentMainController()).toBe(first);
  controllerModule.removeMainController(second);
  expect(getCurrentMainController()).toBe(first);
  controllerModule.removeMainController(first);
  // All three are already removed, so afterEach must find nothing to unmount.
  mounted = undefined;
});

test('a block that was taken and let go again leaves nothing to undo, and Redo as it was', async () => {
  mount();
  workspace().newBlock('dibbit_control_forever');
  // Undoing the first block leaves one step for Redo, which the block that comes and goes below
  // must not wipe out.
  workspace().undo(false);
  await settled();
  const before = services().getWorkspaceContents();
  BlockEditor.Events.inOneStep(() => {
    // It brings its message along.
    workspace().newBlock('dibbit_events_broadcast').dispose();
  });
  await settled();
  expect(workspace().getUndoStack()).toEqual([]);
  // Equal contents mean that the message which the broadcast block created is gone as well, not
  // only the block.
  expect(services().getWorkspaceContents()).toBe(before);
  workspace().undo(true);
  await settled();
  expect(services().getBlockCount()).toEqual({ dibbit_control_forever: 1 });
});

test('the undo history says when it has become empty, whoever undid', async () => {
  mount();
  // Program and history of the workspace before came along.
  workspace().clearUndo();
  const heard = vi.fn();
  controllerModule.on('emptyUndoStack', heard);
  // Waiting after each block lets its events reach the history before the next one is made, so
  // there are two steps to undo.
  for (const type of ['dibbit_control_forever', 'dibbit_drivetrain_stop_driving']) {
    workspace().newBlock(type);
    await settled();
  }
  // Its keys do that, too, while the palette has the keyboard.
  workspace().getToolbox()?.getFlyout()?.getWorkspace().undo(false);
  // One of two steps is undone here, through the palette's workspace, so the event must not come
  // yet. It comes with the second undo, and only once.
  await settled();
  expect(heard).not.toHaveBeenCalled();
  workspace().undo(false);
  await settled();
  expect(heard).toHaveBeenCalledTimes(1);
  // The listener hangs on the module, not on the workspace, and would otherwise hear the tests
  // that follow.
  controllerModule.off('emptyUndoStack', heard);
});

test('a font that arrives late waits until the number that is being typed is there', async () => {
  let isHere = false;
  const fonts = Object.assign(new EventTarget(), { check: () => isHere, load: async () => {} });
  Object.assign(document, { fonts });
  mount();
  await services().loadProgram(program('<block type="math_number" id="number" />'));
  const number = workspace().getBlockById('number');
  number?.getField('NUM')?.showEditor();
  // The font is reported while the number's input is open. Redrawing the blocks now would tear the
  // input away, so it must still be there on the next line.
  isHere = true;
  fonts.dispatchEvent(new Event('loadingdone'));
  expect(document.querySelector('.blocklyHtmlInput')).not.toBeNull();
  workspace().hideChaff();
  // A redrawn block keeps its id but is another object. That the object differs proves that the
  // redrawing was put off and not dropped.
  await vi.waitFor(() => expect(workspace().getBlockById('number')).not.toBe(number));
});

test('a workspace that goes away takes the check boxes of its palette along', () => {
  // Holds one callback for each check box that is subscribed at the moment, as unsubscribing takes
  // it out again. The check for more than 5 makes sure that the later 0 is not true from the
  // beginning.
  const boxes = new Set<() => void>();
  watchedValuesPort.connect({
    isWatched: () => false,
    setWatched() {},
    subscribe(box) {
      boxes.add(box);
      return () => void boxes.delete(box);
    },
  });
  mount();
  getCurrentMainController()?.openCategory('sensing');
  expect(boxes.size).toBeGreaterThan(5);
  mounted?.unmount();
  mounted = undefined;
  expect(boxes.size).toBe(0);
});

test("a font that arrives late moves the palette beside the categories' new names", () => {
  let isHere = false;
  const fonts = Object.assign(new EventTarget(), { check: () => isHere, load: async () => {} });
  Object.assign(document, { fonts });
  mount();
  // The width is 90 only while the event is handled. Finding 90 afterwards shows that the
  // categories were measured during the event, not at the mount before or at the question below.
  const nameWidth = vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(90);
  isHere = true;
  fonts.dispatchEvent(new Event('loadingdone'));
  nameWidth.mockRestore();
  expect(workspace().getToolbox()?.getWidth()).toBe(90);
});

test('a burst of resizes refreshes the palette once, and not behind the Drive tab', async () => {
  mount();
  vi.useFakeTimers();
  const refresh = vi.spyOn(getCurrentMainController() ?? ({} as never), 'refreshToolbox');
  // The calls are 50 milliseconds apart, so each comes before the wait of the last one has run
  // out. Only the quiet second after them lets the refresh through.
  for (let time = 0; time < 5; time += 1) {
    refreshToolboxDebounced();
    vi.advanceTimersByTime(50);
  }
  vi.advanceTimersByTime(1000);
  expect(refresh).toHaveBeenCalledTimes(1);
  await appState.setAppState({ tabMode: 'Drive' });
  refreshToolboxDebounced();
  vi.advanceTimersByTime(1000);
  // Goes back to the Code tab because the app state is shared by all tests here. The count must
  // still be 1, so the call made behind the Drive tab was dropped.
  await appState.setAppState({ tabMode: 'Code' });
  expect(refresh).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});

test('the palette offers the newest message, and no name or end for one that is not there yet', async () => {
  await updateLibraryTexts('en');
  mount();
  getCurrentMainController()?.openCategory('logic');
  // Passing false makes the field work out its options again instead of giving those it
  // remembered, so a message made in between can show.
  const offered = () => {
    const palette = workspace().getToolbox()?.getFlyout()?.getWorkspace();
    const field = palette?.getBlocksByType('dibbit_events_broadcast')[0]?.getField('BROADCAST_OPTION');
    return (field as Blockly.FieldVariable).getOptions(false).map(([label]) => label);
  };
  // "message 1" is only a suggestion so far: no such message exists, so there is nothing to rename
  // or delete. Once "go" exists it takes that place and gets both entries.
  expect(offered()).toEqual(['message 1', 'New message']);
  workspace().getVariableMap().createVariable('go', 'broadcast');
  await settled();
  expect(offered()).toEqual(['go', 'Rename “go”', 'Delete “go”', 'New message']);
});

test.each([
  ['beside Help on a school laptop', 840, false],
  ['on a tablet', 1006, true],
])('%s, the palette stays open only if the program keeps as much room: %d pixels', (_, width, stays) => {
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(width);
  // Stands for the width of the category column, which jsdom would report as 0. With it and the
  // two widths of the editor, the limit for an open palette lies somewhere between 840 and 1006
  // pixels.
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(88);
  mount();
  const palette = workspace().getFlyout();
  expect([palette?.isVisible(), !palette?.autoClose]).toEqual([stays, stays]);
  vi.restoreAllMocks();
});

test('a palette that has given way comes back with the category that was open, or with a new topmost one', () => {
  const width = vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(1200);
  mount();
  const controller = getCurrentMainController()!;
  const contents = controller.toolbox?.contents ?? [];
  // A copy of the topmost category under another id, so it can be put before the others as a new
  // first one.
  const wheels = { ...contents[0]!, toolboxitemid: 'wheels' };
  // Starts from the original categories each time, opens one, and adds the new one while the
  // palette is collapsed. The category selected after it opens again is the answer.
  const openAfterAddingWheels = (before: string) => {
    controller.setToolbox({ ...controller.toolbox!, contents });
    mainPanelStore.set({ isToolboxCollapsed: false });
    controller.openCategory(before);
    mainPanelStore.set({ isToolboxCollapsed: true });
    controller.setToolbox({ ...controller.toolbox!, contents: [wheels, ...contents] });
    mainPanelStore.set({ isToolboxCollapsed: false });
    return workspace().getToolbox()?.getSelectedItem()?.getId();
  };
  expect(openAfterAddingWheels('logic')).toBe('logic');
  // Whoever had the topmost category open gets the new topmost one. In the case before, "logic"
  // was open and stays chosen.
  expect(openAfterAddingWheels(`${contents[0]?.toolboxitemid}`)).toBe('wheels');
  width.mockRestore();
});

test('a new editor begins with the blocks in sight, and has all of them a moment later', () => {
  // Must come before the mount, so that the drawing put off until later waits for the clock to be
  // moved on by hand.
  vi.useFakeTimers();
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1000);
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(150);
  mount();
  const drawn = () => workspace().getToolbox()?.getFlyout()?.getWorkspace().getTopBlocks(false).length;
  const inSight = drawn();
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  // At a height of 150 pixels three blocks are drawn at once, and all 11 are there after the two
  // seconds.
  expect([inSight, drawn()]).toEqual([3, 11]);
});

test('a long list leaves the program half of the room', () => {
  mount();
  getCurrentMainController()?.setAutoCollapse(false);
  vi.spyOn(workspace().getMetricsManager(), 'getSvgMetrics').mockReturnValue({ width: 1000 } as never);
  const list = workspace().getVariableMap().createVariable('points', 'list') as EditorVariable;
  // Twenty items give the block that fills the list twenty sockets, enough to make the palette
  // wider than half of the 1000 pixels. It is held at 500.
  list.setSize({ arrayLength: 20 });
  getCurrentMainController()?.openCategory('logic');
  expect(workspace().getToolbox()?.getFlyout()?.getWidth()).toBe(500);
});

test('a program opens beside the zoom buttons, also where a closed palette would have room', async () => {
  mount();
  const turns = '<block type="dibbit_drivetrain_turn_for"><next>'.repeat(6) + '</next></block>'.repeat(6);
  const height = 320;
  const covered: number[] = [];
  // Tries many widths, because the scale and position chosen at opening depend on the width, and
  // only some of them might let the program run under the buttons.
  for (let width = 500; width <= 1000; width += 20) {
    vi.spyOn(workspace().getMetricsManager(), 'getSvgMetrics').mockReturnValue({ width, height });
    await services().loadProgram(program(hat(turns)));
    const { scale, scrollX, scrollY } = workspace();
    const { right, bottom } = workspace().getBlocksBoundingBox();
    const { absoluteLeft } = workspace().getMetrics();
    // The buttons take the lower right corner, so the program covers them only if it passes both
    // limits. At a width of 500 that is beyond 408 across and 130 down.
    if (absoluteLeft + scrollX + right * scale > width - 92 && scrollY + bottom * scale > height - 190)
      covered.push(width);
  }
  expect(covered).toEqual([]);
});

test('tidying up and the normal size leave the program where it is seen when it is opened', async () => {
  mount();
  vi.spyOn(workspace().getMetricsManager(), 'getSvgMetrics').mockReturnValue({ width: 1000, height: 600 });
  await services().loadProgram(program(hat()));
  // Where the program's upper left corner is seen, in whole pixels, so that different scrolling
  // and zoom can be compared.
  const place = () => {
    const { top, left } = workspace().getBlocksBoundingBox();
    const { scale, scrollX, scrollY } = workspace();
    return [scrollX + left * scale, scrollY + top * scale].map(Math.round);
  };
  const opened = place();
  for (const act of ['cleanUp', 'scrollCenter'] as const) {
    workspace().scroll(-300, -300);
    workspace()[act]();
    expect(place()).toEqual(opened);
  }

  const turns = '<block type="dibbit_drivetrain_turn_for"><next>'.repeat(40) + '</next></block>'.repeat(40);
  await services().loadProgram(program(hat(turns)));
  // For a program longer than the window, the normal size must keep the part that is being read
  // and not jump back to the top.
  workspace().scroll(workspace().scrollX, -900);
  const read = place();
  workspace().scrollCenter();
  expect(place()).toEqual(read);
});

test('a program stays where it was scrolled to when its blocks are drawn anew', async () => {
  mount();
  vi.spyOn(workspace().getMetricsManager(), 'getSvgMetrics').mockReturnValue({ width: 1000, height: 600 });
  const turns = '<block type="dibbit_drivetrain_turn_for"><next>'.repeat(40) + '</next></block>'.repeat(40);
  await services().loadProgram(program(hat(turns)));
  // Forty blocks make the program long enough to be scrolled this far. Drawing it anew removes and
  // creates all of them, which must not reset the view.
  workspace().scroll(0, -900);
  getCurrentMainController()?.rebuildWorkspaceBlocks();
  expect([workspace().scrollX, workspace().scrollY]).toEqual([0, -900]);
});

test('a block that grows in the palette pushes those below it down', async () => {
  mount();
  getCurrentMainController()?.openCategory('logic');
  await settled();
  const blocks = workspace().getToolbox()?.getFlyout()?.getWorkspace().getTopBlocks(true) ?? [];
  const decision = blocks.findIndex(({ type }) => type === 'dibbit_control_if_elseif_else');
  // The gap between the block that grows and the one below it. If the block were not found, only
  // the last one would be left in the slice and the gap would be negative, so the check that it is
  // above 0 would fail.
  const space = () => {
    const [grown, next] = blocks.slice(decision).map((block) => block.getBoundingRectangle());
    return (next?.top ?? 0) - (grown?.bottom ?? 0);
  };
  const before = space();
  (blocks[decision] as unknown as { addBranch(): void }).addBranch();
  await settled();
  expect([before > 0, space()]).toEqual([true, before]);
});

test('marks stand on running blocks only, also where nothing may move, and go with the next program', async () => {
  // Answers yes to every media query, among them the wish for less motion, so the marks must not
  // depend on an animation.
  vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener() {}, removeEventListener() {} }));
  mount();
  await services().loadProgram(
    program(
      hat(
        '<block type="dibbit_drivetrain_turn_for" id="turn"><value name="AMOUNT"><shadow type="math_number" id="typed"/></value></block>',
      ),
    ),
  );
  const marked = () => document.querySelectorAll('.block_active, .block_queued').length;
  highlightManager.start();
  // The typed number is a value inside a block and not a step of the program, so it gets no mark.
  highlightManager.activeHighlight('typed');
  expect(marked()).toBe(0);
  highlightManager.activeHighlight('hat');
  highlightManager.nextHighlight('turn');
  expect(marked()).toBe(2);
  highlightManager.unhighlight('hat');
  expect(marked()).toBe(1);
  getCurrentMainController()?.rebuildWorkspaceBlocks();
  // The marks sat on the old drawings. The one for the queued turn block must return on the new
  // drawing, perhaps a little later, and the hat's must not.
  await vi.waitFor(() => expect(marked()).toBe(1));
  highlightManager.reset();
  expect(marked()).toBe(0);
});
