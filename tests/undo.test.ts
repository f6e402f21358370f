// @vitest-environment jsdom
/**
 * One Undo takes back one change, whichever way it was made, and Redo brings it back. Each walk changes a program in half of the ways,
 * in any order. Longer, and on other lines: `UNDO_WALKS=1-200 UNDO_LINES=mibo,lumora npx vitest run tests/undo`.
 */
import { readFileSync } from 'node:fs';
import { setQuestions } from '@pelmora/blockeditor-component';
import type { DeviceObject as Device } from '@pelmora/robot-config';
import * as Blockly from 'blockly/core';
import { expect, test, vi } from 'vitest';
import type { LineId } from '../src/lines/types';
import { createHost, settled, stubWorkspacePage } from './blocks/workspacePage';
import { switchLine } from './switchLine';

/**
 * `1-200` gives the first and the last seed, both included. Without the variable, seeds 1 to 4 are
 * walked.
 */
const [firstSeed = 1, lastSeed = 4] = (process.env.UNDO_WALKS ?? '').match(/\d+/g)?.map(Number) ?? [];
const lines = (process.env.UNDO_LINES ?? 'dibbit,kelda').split(',') as LineId[];

/** The same choices for the same seed. */
function choicesFrom(seed: number) {
  // A linear congruential generator with 31 bits of state. Math.imul keeps the product exact in
  // its low 32 bits, and the mask removes the sign. Seed 1 gives 1,103,527,590, which is 0.514 of
  // the range, and so the third of four options. An empty list gives undefined but still moves the
  // state on, so a walk can be repeated only while the same questions are asked in the same order.
  let state = seed;
  return <Option>(options: readonly Option[]): Option | undefined => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fff_ffff;
    return options[Math.floor((state / 0x8000_0000) * options.length)];
  };
}
type Choose = ReturnType<typeof choicesFrom>;

/** What is looked at here of a project file. */
interface Project {
  workspace?: string;
  target?: string;
  rerozIonfig?: [];
}

/**
 * Sets up one line's editor in jsdom as the page would: stubs first, then the modules, the
 * configuration and the workspace. The object it returns is all that the acts and the walk use of
 * it.
 */
async function openEditor(line: LineId) {
  // Comes before the imports below, which take the line from the environment while they load.
  switchLine(line);
  stubWorkspacePage();
  // Nobody watches, so a frame may follow the other at once.
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw));
  // The page's own cannot read the library's styles.
  vi.stubGlobal('getComputedStyle', (element: HTMLElement) => element.style);
  Object.assign(document, { fonts: { check: () => true, removeEventListener() {} } });
  const { appState } = await import('../src/AppInfo');
  const { BlockEditor } = await import('../src/BlockEditor/BlockEditorAccess');
  const { getCurrentMainController } = await import('../src/BlockEditor/BlockEditorController');
  const { startBlockEditor } = await import('../src/BlockEditor/Core/services');
  const { mountMainWorkspace } = await import('../src/BlockEditor/mainWorkspace');
  const { blockEditorPort } = await import('../src/controls/blockEditor');
  const { currentLine, robotName, robotsOf } = await import('../src/lines');
  const { linkRobotConfig } = await import('../src/robotConfigLinks');
  const { RCSettings, RerozIonfigManager } = await import('@pelmora/robot-config');
  // The blocks and whatever else the line joins in have to be ready before the workspace is
  // mounted and a program loaded.
  await Promise.all([
    startBlockEditor(linkRobotConfig()),
    ...(currentLine.joins ?? []).map((join) => join()),
  ]);
  if (!currentLine.virtualOnly) RCSettings.TARGET_PLATFORM = robotName as typeof RCSettings.TARGET_PLATFORM;
  RerozIonfigManager.initRerozIonfig();
  await appState.setAppState({ robotModel: currentLine.virtualOnly ? 'lumora' : null });
  // jsdom lays nothing out, so the host would measure 0 by 0. These sizes stand in for a window.
  const host = Object.defineProperties(createHost(), {
    clientWidth: { value: 1366 },
    clientHeight: { value: 620 },
  });
  mountMainWorkspace(host, { rtl: false });
  const controller = getCurrentMainController()!;
  const workspace = controller.blockEditorWorkspace!;
  // The library subtracts the palette from what it gets.
  vi.spyOn(workspace.getMetricsManager(), 'getSvgMetrics').mockImplementation(() => ({
    width: 1366,
    height: 620,
  }));
  const [robot] = robotsOf(currentLine);
  // The path is relative to the working folder, so the tests have to be started from the root of
  // the project.
  const list = JSON.parse(
    readFileSync(`webapp/public/static/sample_files/sampleFilesData${robot!.examples}.json`, 'utf8'),
  ) as Record<string, { file: Project }[]>;
  // Text examples have no workspace and are left out. So are programs for the target `Virtual`,
  // unless the line has nothing but virtual robots.
  const programs = Object.values(list)
    .flat()
    .flatMap(({ file }) =>
      file.workspace && (currentLine.virtualOnly || file.target !== 'Virtual') ? file : [],
    );
  // Each answer gets a name not given before in this editor, so two variables or procedures made
  // during the walks do not clash.
  let names = 0;
  const name = () => `name ${++names}`;
  // Answers the library's questions at once, because a dialog that waits for somebody would stop
  // the walk.
  setQuestions({
    alert: (_, closed) => closed?.(),
    confirm: (_, answer) => answer(true),
    prompt: (_title, _label, _start, answer) => answer(name()),
    list: (_title, _label, _start, length, answer) => answer({ name: name(), length }),
    array: (_title, _label, _start, length, width, answer) => answer({ name: name(), length, width }),
  });
  // Stands in for the window that edits a procedure. Each call adds one label and one number
  // argument: an empty one becomes `do name 1 %n` with the id `id1` and the argument `name 2`. The
  // three lists have to grow together with the `%n`, as they belong together by position.
  BlockEditor.Procedures.externalProcedureDefCallback = (data, answer) => {
    const texts = data.getAttribute('proccode') ?? '';
    const ids = JSON.parse(data.getAttribute('argumentids') ?? '[]');
    const argumentNames = JSON.parse(data.getAttribute('argumentnames') ?? '[]');
    const defaults = JSON.parse(data.getAttribute('argumentdefaults') ?? '[]');
    // The change is made on a copy, so that the editor can still compare it with the element it
    // handed over.
    const changed = data.cloneNode(true) as Element;
    changed.setAttribute('proccode', `${texts || 'do'} ${name()} %n`.trim());
    changed.setAttribute('argumentids', JSON.stringify([...ids, `id${names}`]));
    changed.setAttribute('argumentnames', JSON.stringify([...argumentNames, name()]));
    changed.setAttribute('argumentdefaults', JSON.stringify([...defaults, 0]));
    answer(changed);
  };
  return {
    workspace,
    controller,
    // Blocks that lie at the same height are stored in any order. Which of them
    // lack their device follows from the configuration, and an open note is only a way to look at it.
    contents: () =>
      [
        ...controller
          .getWorkspaceContents()
          .replace(/<.(xml|variables)>/g, '')
          .replace(/,NAME_MISSING|NAME_MISSING,| disabled-reasons="NAME_MISSING"| pinned="\w+"/g, '')
          .split(/(?=<block [^>]* x=|<variable )/),
        ...openNotes(workspace),
      ]
        .sort()
        .join('\n'),
    // The devices are loaded before the program, since its blocks refer to them by name.
    async begin(choose: Choose) {
      const project = choose(programs)!;
      if (!currentLine.virtualOnly) RerozIonfigManager.loadDevices(project.rerozIonfig ?? []);
      await blockEditorPort.current!.loadProgram(project.workspace!);
    },
    devices: () => (currentLine.virtualOnly ? [] : RerozIonfigManager.currentConfiguration),
    remove: (device: Device) => RerozIonfigManager.deleteSpecificDevices([device]),
  };
}

/** Notes are seen from the beginning, and belong to the file once they hold a word. */
const openNotes = (workspace: Blockly.WorkspaceSvg) =>
  workspace
    .getAllBlocks(true)
    .flatMap((block) => (block.getIcon(Blockly.icons.IconType.COMMENT) ? `note on ${block.type}` : []));
type Editor = Awaited<ReturnType<typeof openEditor>>;

/**
 * Events bubble, so that a handler on the document hears those sent to a block. The pointer id is
 * the same throughout, which makes them one gesture.
 */
const point = (type: string, target: EventTarget, x: number, y: number) =>
  target.dispatchEvent(
    new PointerEvent(type, {
      clientX: x,
      clientY: y,
      button: 0,
      pointerId: 1,
      pointerType: 'mouse',
      bubbles: true,
      cancelable: true,
    }),
  );

const { KeyCodes } = Blockly.utils;
const codes: Record<string, number> = {
  Enter: KeyCodes.ENTER,
  Escape: KeyCodes.ESC,
  Delete: KeyCodes.DELETE,
  Tab: KeyCodes.TAB,
  ArrowUp: KeyCodes.UP,
  ArrowDown: KeyCodes.DOWN,
  ArrowLeft: KeyCodes.LEFT,
  ArrowRight: KeyCodes.RIGHT,
};
/**
 * Each key goes to the element that has the focus at that moment, because the key before may have
 * moved it. `Ctrl+x` becomes the key `x` with code 88 and ctrlKey set. For letters the key code is
 * that of the capital.
 */
async function press(...keys: string[]): Promise<void> {
  for (const each of keys) {
    const key = each.replace('Ctrl+', '');
    const keyCode = codes[key] ?? key.toUpperCase().charCodeAt(0);
    const init = { key, keyCode, ctrlKey: key !== each, bubbles: true, cancelable: true };
    (document.activeElement ?? document.body).dispatchEvent(new KeyboardEvent('keydown', init));
    await settled();
  }
}

/** Those that nobody has folded away. */
const seen = (workspace: Blockly.WorkspaceSvg) =>
  (workspace.getAllBlocks(true) as Blockly.BlockSvg[]).filter((block) => {
    // Climbs through all surrounding blocks, since a block can be hidden by one that lies several
    // levels further out.
    for (let at = block.getSurroundParent(); at; at = at.getSurroundParent())
      if (at.isCollapsed()) return false;
    return true;
  });
/**
 * Shadow blocks are left out: they fill an empty input and cannot be picked up by themselves.
 */
const solid = (workspace: Blockly.WorkspaceSvg) => seen(workspace).filter((block) => !block.isShadow());

/** Somewhere beside the program, or at a place where blocks join. */
function somePlace(workspace: Blockly.WorkspaceSvg, choose: Choose, held: Blockly.BlockSvg) {
  // A block cannot be joined to itself or to what hangs on it, so the connections of everything in
  // hand are taken out below.
  const inHand = new Set(held.getDescendants(false));
  // A block with an output fits into a value input. Any other goes below a block or into its
  // mouth, both of which are connections of the type NEXT_STATEMENT.
  const joints = solid(workspace)
    .filter((block) => !inHand.has(block))
    .flatMap((block) => block.getConnections_(false))
    .filter((joint) =>
      held.outputConnection
        ? joint.type === Blockly.ConnectionType.INPUT_VALUE
        : joint.type === Blockly.ConnectionType.NEXT_STATEMENT,
    );
  // The added undefined keeps a chance that no joint is chosen even where there are some.
  const joint = choose([...joints, undefined]);
  const own = held.outputConnection ?? held.previousConnection;
  const beside = choose(joints)?.getSourceBlock().getBoundingRectangle();
  if (beside && choose([true, false])) return { x: beside.right + 6, y: beside.top + 6 };
  // Reached as well by a block with neither output nor upper connection, which can only lie free
  // on the workspace.
  if (!joint || !own) return { x: choose([60, 300, 640])!, y: choose([40, 260, 500])! };
  const at = held.getRelativeToSurfaceXY();
  // Aims the block's own connection at a point 4 units beside the joint, near enough to snap. If
  // the connection lies 8 units below the block's corner and the joint is at 300, 200, the corner
  // has to go to 304, 196.
  return { x: joint.x + 4 - (own.x - at.x), y: joint.y + 4 - (own.y - at.y) };
}

async function drag(
  workspace: Blockly.WorkspaceSvg,
  choose: Choose,
  block: Blockly.BlockSvg,
): Promise<string> {
  // The gesture counts as a drag once the pointer has gone some way, hence two moves before the
  // block in hand is looked for.
  point('pointerdown', block.getSvgRoot(), 100, 100);
  point('pointermove', document, 140, 100);
  point('pointermove', document, 300, 140);
  await settled();
  // This need not be the block that was pressed: dragging from the palette puts a new block on the
  // workspace, and that is the one to be moved.
  const held = (workspace.getAllBlocks(false) as Blockly.BlockSvg[]).find((each) => each.isDragging());
  if (!held) {
    // The button has to be released here as well, or the gesture would stay open and disturb the
    // next act.
    point('pointerup', document, 300, 140);
    return `${block.type} does not move`;
  }
  const [at, to] = [held.getRelativeToSurfaceXY(), somePlace(workspace, choose, held)];
  // The pointer is now at 300, 140. The way still to go is in workspace units and is turned into
  // pixels: at a scale of 0.5, from 20 to 120 is a move of 50 pixels, to 350.
  const [x, y] = [300 + (to.x - at.x) * workspace.scale, 140 + (to.y - at.y) * workspace.scale];
  point('pointermove', document, x, y);
  await settled();
  point('pointerup', document, x, y);
  return `${held.type} to ${Math.round(to.x)} ${Math.round(to.y)}`;
}

/**
 * Opens some category of the palette and picks a block from it. Opening is a side effect that
 * paletteButton makes use of. The answer is undefined if the category has no block that can be
 * moved.
 */
function someOffered({ workspace, controller }: Editor, choose: Choose): Blockly.BlockSvg | undefined {
  const categories = controller.toolbox?.contents ?? [];
  controller.openCategory(choose(categories)?.toolboxitemid as string);
  const offered = workspace.getToolbox()?.getFlyout()?.getWorkspace().getTopBlocks(true) ?? [];
  return choose(offered.filter((block) => block.isMovable())) as Blockly.BlockSvg | undefined;
}

/** Takes a block, and lets it go: what was undone before can still be brought back. */
async function thinkBetter(editor: Editor, choose: Choose): Promise<void> {
  const block = someOffered(editor, choose);
  if (!block) return;
  Blockly.getFocusManager().focusNode(block);
  await press('Enter', 'ArrowDown', 'Escape');
}

/** Takes hold of a block with that key, moves it, and puts it down or thinks better of it. */
async function carryByKeys(hold: string, choose: Choose, block: Blockly.BlockSvg): Promise<string> {
  // The keys act on the block that has the focus, so it is set first.
  Blockly.getFocusManager().focusNode(block);
  const moves = choose([[], ['ArrowDown'], ['ArrowUp', 'ArrowUp'], ['ArrowRight']])!;
  // Enter stands there twice and is chosen half of the time, since putting the block down is what
  // makes a change.
  const end = choose(['Enter', 'Enter', 'Tab', 'Escape'])!;
  await press(hold, ...moves, end);
  return `${block.type} ${moves} ${end}`;
}

type Act = (editor: Editor, choose: Choose) => Promise<string | undefined>;

/**
 * Keeps the entries that could be clicked: separators have no callback, and disabled ones are
 * dropped.
 */
const menuOf = (scope: object) =>
  Blockly.ContextMenuRegistry.registry
    .getContextMenuOptions(scope as never, new PointerEvent('contextmenu'))
    .flatMap((option) => ('callback' in option && option.enabled ? option : []));
/**
 * Matches anywhere in an entry's id. Undo and redo chosen from the menu would spoil the count of
 * steps that walk() keeps; the others do not edit the program.
 */
const outsideProgram = /undo|redo|help|read|pdf|picture|print/i;

async function chooseInMenu(scope: object, choose: Choose): Promise<string | undefined> {
  const entry = choose(menuOf(scope).filter(({ id }) => !outsideProgram.test(`${id}`)));
  const event = new PointerEvent('pointerdown');
  entry?.callback?.(entry.scope as never, event, event, new Blockly.utils.Coordinate(300, 300));
  return entry && `${entry.id}`;
}

/**
 * A collapsed block does not show its fields, so they cannot be clicked, even if the block itself
 * is visible.
 */
const fieldsOf = (workspace: Blockly.WorkspaceSvg, isWanted: (field: Blockly.Field) => boolean) =>
  seen(workspace)
    .filter((block) => !block.isCollapsed())
    .flatMap((block) => [...block.getFields()].filter((field) => field.isClickable() && isWanted(field)));

/**
 * The ways to change a program. Each answers with a description of what it did, or undefined if
 * there was nothing to do it to, in which case walk() tries again. The names go into the reports,
 * and waysOf() deals them out by their order, so a new entry changes what each seed does.
 */
const acts: Record<string, Act> = {
  async takeByMouse(editor, choose) {
    const block = someOffered(editor, choose);
    return block && drag(editor.workspace, choose, block);
  },
  async moveByMouse({ workspace }, choose) {
    const block = choose(solid(workspace));
    return block && drag(workspace, choose, block);
  },
  async takeByKeys(editor, choose) {
    const block = someOffered(editor, choose);
    return block && carryByKeys('Enter', choose, block);
  },
  async moveByKeys({ workspace }, choose) {
    const block = choose(solid(workspace));
    return block && carryByKeys('m', choose, block);
  },
  async shortcut({ workspace }, choose) {
    const block = choose(solid(workspace));
    if (!block) return undefined;
    Blockly.getFocusManager().focusNode(block);
    // `Ctrl+v` alone pastes what an earlier act has copied or cut, and does nothing if there was
    // none.
    const keys = choose([['Delete'], ['Ctrl+x'], ['Ctrl+c', 'Ctrl+v'], ['Ctrl+v']])!;
    await press(...keys);
    return `${keys} on ${block.type}`;
  },
  async menu({ workspace }, choose) {
    const block = choose(solid(workspace));
    const entry = block && (await chooseInMenu({ block, focusedNode: block }, choose));
    return entry && `${entry} on ${block?.type}`;
  },
  async workspaceMenu({ workspace }, choose) {
    return chooseInMenu({ workspace, focusedNode: workspace }, choose);
  },
  async type({ workspace }, choose) {
    const field = choose(
      fieldsOf(
        workspace,
        (each) => each instanceof Blockly.FieldTextInput || each instanceof Blockly.FieldNumber,
      ),
    );
    if (!field) return undefined;
    field.showEditor();
    const input = document.querySelector<HTMLInputElement>('.blocklyHtmlInput');
    // An answer that is not undefined counts as done, so the walk goes on; it then expects neither
    // a change nor a step.
    if (!input) return `${field.name} without editor`;
    const end = choose(['Enter', 'Escape', 'away'])!;
    // Two inputs, as letter after letter would give. Together they have to become one step for
    // Undo, and none if Escape takes them back.
    for (const value of ['4', '42']) {
      input.value = value;
      input.dispatchEvent(new Event('input', { bubbles: true }));
      await settled();
    }
    if (end !== 'away') await press(end);
    // Where a text can have several lines, Enter begins one.
    workspace.hideChaff();
    return `42 ${end} in ${field.getSourceBlock()?.type}`;
  },
  async choice({ workspace }, choose) {
    const field = choose(fieldsOf(workspace, (each) => each instanceof Blockly.FieldDropdown));
    if (!field) return undefined;
    field.showEditor();
    // The menu has to be on the page before its items can be looked up.
    await settled();
    const item = choose([...document.querySelectorAll('.blocklyDropDownDiv .blocklyMenuItem')]);
    const text = item?.textContent;
    // Sends a complete click to the item. Without an item, the menu is closed, so that it does not
    // stay open for the next act.
    if (item) {
      point('pointerdown', item, 10, 10);
      point('pointerup', item, 10, 10);
      item.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    } else workspace.hideChaff();
    return `${text} of ${field.name} on ${field.getSourceBlock()?.type}`;
  },
  async otherField({ workspace }, choose) {
    const field = choose(
      fieldsOf(
        workspace,
        (each) =>
          !(
            each instanceof Blockly.FieldDropdown ||
            each instanceof Blockly.FieldTextInput ||
            each instanceof Blockly.FieldNumber
          ),
      ),
    );
    // Some fields, such as a checkbox, change by this call alone. Others open an editor, which is
    // closed again below without an entry.
    field?.showEditor();
    await settled();
    workspace.hideChaff();
    return field && `${field.constructor.name} ${field.name} on ${field.getSourceBlock()?.type}`;
  },
  async note({ workspace }, choose) {
    const note = choose([...document.querySelectorAll<HTMLTextAreaElement>('.blocklyCommentText')]);
    // Without an open note there is nothing to type into, so this act adds one through the menu of
    // a block. A later turn can then type.
    if (!note) {
      const block = choose(solid(workspace));
      const [entry] = menuOf({ block, focusedNode: block }).filter(({ id }) => id === 'blockComment');
      const event = new PointerEvent('pointerdown');
      entry?.callback?.(entry.scope as never, event, event, new Blockly.utils.Coordinate(300, 300));
      return entry && `new on ${block?.type}`;
    }
    note.focus();
    // Typed in two parts, which have to become one step once the note loses the focus. The number
    // of steps makes the text differ from that of an earlier turn.
    for (const text of ['wh', 'why?']) {
      note.value = `${text} ${stepsIn(workspace)}`;
      note.dispatchEvent(new Event('input', { bubbles: true }));
      await settled();
    }
    note.blur();
    return 'typed';
  },
  async deviceRenamed({ devices, workspace }, choose) {
    const device = choose(devices().filter(({ deviceType }) => !deviceType.lockedName));
    if (!device) return undefined;
    const old = device.name;
    // With 3 steps so far and the old name `Motor1`, the new one is `Part36`. The answer below has
    // to keep the form `old to new`, because walk() takes both names out of it.
    device.name = `Part${stepsIn(workspace)}${old.length}`;
    return `${old} to ${device.name}`;
  },
  async deviceRemoved({ devices, remove }, choose) {
    const device = choose(devices());
    if (!device) return undefined;
    remove(device);
    return device.name;
  },
  async paletteButton(editor, choose) {
    // Called to open a category, whose buttons are then looked through. The block it answers with
    // is not needed.
    someOffered(editor, choose);
    const flyout = editor.workspace.getToolbox()?.getFlyout();
    const buttons = flyout?.getContents().flatMap((item) => {
      const element = item.getElement();
      // Labels are of the same class as buttons in the library but do nothing when pressed.
      return element instanceof Blockly.FlyoutButton && !element.isLabel() ? element : [];
    });
    const button = choose(buttons ?? []);
    const callback =
      button &&
      editor.workspace.getButtonCallback(String((button as unknown as { callbackKey: string }).callbackKey));
    callback?.(button!);
    return button?.getButtonText();
  },
};

/**
 * Events of one group are undone together and count once; an event without a group counts by its
 * place in the stack. Groups a, a, none and b make 3 steps.
 */
const stepsIn = (workspace: Blockly.WorkspaceSvg) =>
  new Set(workspace.getUndoStack().map(({ group }, index) => group || index)).size;

/**
 * Waits twice, so that what the first wait sets off has its turn as well.
 */
async function rest(): Promise<void> {
  await settled();
  await settled();
}

/**
 * Draws one after the other from what is left. `ways` itself is only run through for its length,
 * and `left` is a copy, so the caller's list stays as it is.
 */
function mixed(ways: string[], choose: Choose): string[] {
  const left = [...ways];
  return ways.flatMap(() => left.splice(left.indexOf(choose(left)!), 1));
}

/** Half of the ways, each twice, in any order. Seeds 1 and 2 share all ways, as do 3 and 4. */
function waysOf(seed: number, choose: Choose): string[] {
  // Seeds 1 and 2 both shuffle with 1; then seed 1 takes the odd places and seed 2 the even ones.
  // With 14 ways that is 7 for each, and 14 acts in a walk.
  const half = mixed(Object.keys(acts), choicesFrom(Math.ceil(seed / 2))).filter(
    (_, index) => index % 2 === seed % 2,
  );
  return mixed([...half, ...half], choose);
}

/** Does one thing after the other, takes all back and brings it back. Answers what went wrong. */
async function walk(editor: Editor, seed: number): Promise<string[]> {
  // Separate from the generator that divides the ways in waysOf(), so two seeds that share a
  // shuffle still make different choices.
  const choose = choicesFrom(seed);
  const { workspace, contents } = editor;
  await editor.begin(choose);
  await rest();
  // The contents after each change: `states[n]` is the program with n changes made. Undo and Redo
  // are compared with this list.
  const states = [contents()];
  const done: string[] = [];
  const fault = (what: string, before = '', after = '') => {
    // Finds the first letter that differs and shows both texts around it, from 120 letters before
    // to 80 after. If `after` merely goes on where `before` ends, the beginning of both is shown.
    const begin = [...before].findIndex((letter, index) => letter !== after[index]);
    const around = (text: string) => text.slice(Math.max(0, begin - 120), begin + 80).replaceAll('\n', ' ');
    return [[`seed ${seed}: ${what}`, ...done, `- ${around(before)}`, `+ ${around(after)}`].join('\n  ')];
  };
  for (const way of waysOf(seed, choose)) {
    const known = stepsIn(workspace);
    let what: string | undefined;
    // Not every block has a number, a list or a note.
    for (let tries = 0; !what && tries < 5; tries++) what = await acts[way]?.(editor, choose);
    await rest();
    done.push(`${way}: ${what}`);
    const now = contents();
    const made = stepsIn(workspace) - known;
    // That is no change of the program, and Undo brings back what was there, under the names of today.
    const [old, name] = way === 'deviceRenamed' && what ? what.split(' to ') : [];
    // Renames the device in all earlier states, so that Undo is measured against the name in use
    // now. Only a name that fills a whole element, as in `>Motor1<`, is replaced, so longer names
    // that contain it are left alone.
    if (name)
      states.splice(0, states.length, ...states.map((state) => state.replaceAll(`>${old}<`, `>${name}<`)));
    const isChanged = now !== states.at(-1);
    // A change has to make exactly one step, and an act without a change none. Two steps for one
    // change are a fault as much as a step that changes nothing.
    if (made !== Number(isChanged)) return fault(`${made} steps, changed: ${isChanged}`, states.at(-1), now);
    if (isChanged) states.push(now);
  }
  // First all the way back, then forward again. Between the two a block is taken and let go, which
  // must not throw away what Redo needs.
  for (const redo of [false, true]) {
    if (redo) await thinkBetter(editor, choose);
    for (let at = 1; at < states.length; at++) {
      workspace.undo(redo);
      await rest();
      // With four states, the first Undo has to give `states[2]` and the third `states[0]`; the
      // first Redo then gives `states[1]`.
      const wanted = states[redo ? at : states.length - 1 - at];
      if (contents() !== wanted) return fault(`${redo ? 'Redo' : 'Undo'} ${at}`, wanted, contents());
    }
  }
  return [];
}

// The limit is an hour, since the environment can ask for hundreds of walks.
test.each(lines)('%s: one Undo takes back one change', { timeout: 3_600_000 }, async (line) => {
  // Opened once for each line and used by all its seeds; begin() loads a new program for each
  // walk. A walk ends at its first fault, but the next seed is still walked.
  const editor = await openEditor(line);
  const faults: string[] = [];
  for (let seed = firstSeed; seed <= lastSeed; seed++) faults.push(...(await walk(editor, seed)));
  expect(faults).toEqual([]);
});
