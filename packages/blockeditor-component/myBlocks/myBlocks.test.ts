// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditor, BlockEditorMyBlockWorkspaceController, BlockEditorWorkspaceController } from '..';
import { Blockly } from '../library';
import { fromMutation, type Signature, toMutation, withFreeNames } from './signature';

/**
 * The id falls back to the name, which keeps expectations short. Tests that rename an input pass
 * an id of their own, because the id is what tells whether an input stayed.
 */
const number = (name: string, id = name) => ({ kind: 'n', id, name }) as const;
const yesNo = (name: string, id = name) => ({ kind: 'b', id, name }) as const;
const label = (text: string) => ({ kind: 'label', text }) as const;

// Each pair is checked in both directions. In the last row a percent sign typed into a label is
// doubled, so the words "%n" in a label are not taken for an input when the text is read back.
test.each<[string, Signature]>([
  ['jump', [label('jump')]],
  ['jump %n times %b', [label('jump'), number('height'), label('times'), yesNo('fast')]],
  ['%n', [number('speed')]],
  ['at 50%% or %%n %n', [label('at 50% or %n'), number('speed')]],
])('the signature "%s" is written and read again', (procCode, signature) => {
  const mutation = toMutation(signature);
  expect(mutation.getAttribute('proccode')).toBe(procCode);
  expect(fromMutation(mutation)).toEqual(signature);
});

test('names that would be taken for one another are told apart', () => {
  const signature = [label('jump'), number('steps', 'a'), number('steps', 'b')];
  // The second "steps" gets a number. Input names don't show in the code, so the signature still
  // reads "jump %n %n", which is taken; the added label makes it "jump %n %n 2".
  expect(withFreeNames(signature, new Set(['jump %n %n']))).toEqual([
    label('jump'),
    number('steps', 'a'),
    number('steps 2', 'b'),
    label('2'),
  ]);
});

let controller: BlockEditorWorkspaceController;
/**
 * Asks the controller at each call, since every test has a new one.
 */
const workspace = () => {
  const { blockEditorWorkspace } = controller;
  if (!blockEditorWorkspace) throw new Error('no workspace');
  return blockEditorWorkspace;
};
/**
 * Takes the place of the dialog: the answer comes at once, without anybody typing. It holds until
 * the next call, so a test sets it before it presses the button or opens the menu entry.
 */
const answerWith = (signature: Signature) => {
  BlockEditor.Procedures.externalProcedureDefCallback = (_data, answer) => answer(toMutation(signature));
};
const press = (key: string) => workspace().getButtonCallback(key)?.({} as never);
const callsInPalette = () => {
  const section = workspace().getToolboxCategoryCallback(BlockEditor.PROCEDURE_CATEGORY_NAME);
  const elements = (section?.(workspace()) ?? []) as unknown as Element[];
  return elements.filter((element) => element.nodeName === 'block');
};

beforeEach(() => {
  stubWorkspacePage();
  controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
});

test('a block is made, called, changed everywhere in one step, and changed back by one undo', async () => {
  answerWith([label('jump'), number('height', 'h')]);
  press('make_my_block');
  const [call] = callsInPalette();
  if (call) BlockEditor.Xml.domToBlock(call, workspace());
  await settled();
  const before = controller.getWorkspaceContents();
  // Had the palette offered no call, nothing would have been added and this fails, so the
  // comparison at the end cannot pass on a program without one.
  expect(before).toContain('type="procedures_call"');

  // The id "h" stays while its name changes from "height" to "steps", so that input is renamed and
  // keeps its socket. "f" is new and needs a reporter in the hat.
  answerWith([label('hop'), number('steps', 'h'), yesNo('fast', 'f')]);
  const [hat] = workspace().getBlocksByType('procedures_definition');
  const opening = new Event('contextmenu');
  const entry = Blockly.ContextMenuRegistry.registry.getItem('changeMyBlock');
  entry?.callback?.({ block: hat as Blockly.BlockSvg }, opening, opening, new Blockly.utils.Coordinate(0, 0));
  // The library delivers its events a moment after the change, and the undo stack fills from them.
  // An undo before that would miss the step.
  await settled();
  expect(workspace().getBlocksByType('procedures_call')[0]?.toStringCustom()).toContain('hop');
  expect(workspace().getBlocksByType('argument_reporter_boolean')).toHaveLength(1);

  // A single undo has to restore the hat, its reporters and the call together; the comparison
  // covers the whole program text.
  workspace().undo(false);
  await settled();
  expect(controller.getWorkspaceContents()).toBe(before);
});

test('a new definition lies below the program, with room for two more blocks between them', async () => {
  for (const name of ['jump', 'hop']) {
    answerWith([label(name)]);
    press('make_my_block');
    await settled();
  }
  // Sorted by position, so the upper definition comes first.
  const [above, below] = workspace()
    .getTopBlocks(true)
    .map((each) => each.getBoundingRectangle());
  expect(below?.left).toBe(above?.left);
  // A missing block gives NaN here, and that comparison fails too.
  expect(Number(below?.top) - Number(above?.bottom)).toBeGreaterThan(80);
});

test('a call is off while its definition is gone', async () => {
  answerWith([label('jump')]);
  press('make_my_block');
  const [element] = callsInPalette();
  if (element) BlockEditor.Xml.domToBlock(element, workspace());
  const [call] = workspace().getBlocksByType('procedures_call');
  // The signature goes with its hat, so no prototype is left that matches the call.
  workspace().getBlocksByType('procedures_definition')[0]?.dispose(false);
  await settled();
  expect(call?.isEnabled()).toBe(false);
  workspace().undo(false);
  await settled();
  // This is still the same block object: undo brings the definition back and leaves the call in
  // place.
  expect(call?.isEnabled()).toBe(true);
});

test('the inputs in the hat stay: nothing can be let go over them', () => {
  answerWith([label('jump'), number('height', 'h')]);
  press('make_my_block');
  const [prototype] = workspace().getBlocksByType('procedures_prototype');
  const socket = prototype?.getInput('h')?.connection ?? null;
  const value = workspace().newBlock('math_number');
  value.initSvg();
  const { connectionChecker } = workspace();
  // By type the number fits, and the program itself must be able to fill the socket. This also
  // proves that the socket exists.
  expect(connectionChecker.canConnect(value.outputConnection, socket, false)).toBe(true);
  // Only the check for dragging differs. The infinite distance makes sure that the refusal doesn't
  // come from the blocks being too far apart.
  expect(connectionChecker.canConnect(value.outputConnection, socket, true, Infinity)).toBe(false);
});

test('a copy of a definition has its own inputs, and one undo takes it back', async () => {
  answerWith([label('jump'), number('height', 'h')]);
  press('make_my_block');
  await settled();
  const before = controller.getWorkspaceContents();
  const [hat] = workspace().getBlocksByType('procedures_definition') as Blockly.BlockSvg[];
  const copied = hat?.toCopyData();
  if (copied) BlockEditor.Events.inOneStep(() => Blockly.clipboard.paste(copied, workspace()));
  await settled();
  // Pairs the signature in which a reporter stands with the one it says it belongs to. A pasted
  // reporter brings the id of the original along, so the copy's has to be changed.
  const owners = workspace()
    .getBlocksByType('argument_reporter_string_number')
    .map((reporter) => [
      reporter.getParent()?.id,
      (reporter as unknown as { procedureDefId: string }).procedureDefId,
    ]);
  // One reporter in the original and one in the copy; without this the loop could pass on an empty
  // list.
  expect(owners).toHaveLength(2);
  for (const [prototype, known] of owners) expect(known).toBe(prototype);
  workspace().undo(false);
  await settled();
  expect(controller.getWorkspaceContents()).toBe(before);
});

test('the dialog answers with what was typed and added', () => {
  // No test code advances the clock, so what is typed must be in the answer without waiting for a
  // timer.
  vi.useFakeTimers();
  const dialog = new BlockEditorMyBlockWorkspaceController('media/', 1);
  dialog.injectBlockEditor(createHost(), false);
  const declaration = dialog.showDeclaration(toMutation([label('jump')]));
  declaration?.setFieldValue('hop', 'PART0');
  // Adding a part draws all fields anew, so "hop" survives only if the typed text is read first.
  declaration?.addNumberExternal();
  declaration?.setFieldValue('steps', 'PART1');
  expect(declaration && fromMutation(declaration.mutationToDom(true))).toEqual([
    label('hop'),
    { kind: 'n', id: expect.any(String), name: 'steps' },
  ]);
  dialog.disposeWorkspace();
  // With the dialog gone, the program's workspace must be the main one again.
  expect(BlockEditor.getMainWorkspace()?.id).toBe(workspace().id);
  vi.useRealTimers();
});

test('a loop that calls a My Block keeps its number in sight when it is copied', async () => {
  Blockly.common.defineBlocksWithJsonArray([
    {
      type: 'repeat',
      message0: 'repeat %1 %2',
      args0: [
        { type: 'input_value', name: 'TIMES' },
        { type: 'input_statement', name: 'DO' },
      ],
    },
  ]);
  const four = { shadow: { type: 'math_number_string', fields: { NUM: '4' } } };
  // The signature is read before the inputs are filled, so the socket "h" exists when its number
  // arrives.
  const extraState = Blockly.Xml.domToText(toMutation([label('jump'), number('height', 'h')]));
  const call = { type: 'procedures_call', extraState, inputs: { h: four } };
  const loop = { type: 'repeat', inputs: { TIMES: four, DO: { block: call } } };
  const block = Blockly.serialization.blocks.append(loop, workspace());
  await settled();
  const times = block.getInputTargetBlock('TIMES') as Blockly.BlockSvg;
  // A block has no width until it is drawn, so 0 would mean that the number stayed invisible.
  expect(times.width).toBeGreaterThan(0);
});
