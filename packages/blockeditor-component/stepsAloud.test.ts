// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../tests/blocks/workspacePage';
import { BlockEditor, BlockEditorWorkspaceController } from '.';
import { inOneStep } from './events';
import { Blockly } from './library';
import { toMutation } from './myBlocks/signature';
import { questions, setQuestions } from './questions';
import { setSurroundings } from './texts';

let workspace: Blockly.WorkspaceSvg;

// A block that does nothing but name a variable, so that deleting the variable has a block to take
// along.
Blockly.defineBlocksWithJsonArray([
  { type: 'read_variable', message0: '%1', args0: [{ type: 'field_variable', name: 'VAR' }], output: null },
]);

beforeEach(() => {
  stubWorkspacePage();
  document.body.replaceChildren();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  workspace = controller.workspace!;
  // Makes each announcement plain to compare, whatever the language: the key step_name_gone with
  // the name speed reads "name_gone: speed".
  setSurroundings({ text: (key, params) => `${key.replace('step_', '')}: ${params?.name}` });
});

const variables = () => workspace.getVariableMap();
const speed = () => variables().getVariable('speed')!;
const makeSpeed = () => variables().createVariable('speed');
/**
 * Five letters times 16 make 80, just as many as an announcement keeps of a name. The endings
 * "fast" and "slow" are cut off, so both names sound alike and the step must still count as a
 * change.
 */
const long = 'very '.repeat(16);
/**
 * Needs makeSpeed before it, since the field takes the id of a variable that exists.
 */
const readSpeed = () => {
  const block = workspace.newBlock('read_variable');
  block.setFieldValue(speed().getId(), 'VAR');
  block.initSvg();
};
const note = () => workspace.getTopComments()[0]!;
const writeNote = () => new Blockly.comments.RenderedWorkspaceComment(workspace).setText('Turn here');
const numbered = () => workspace.newBlock('math_number').initSvg();

// Each row holds its title, the steps that prepare the workspace, the change itself, and the words
// expected after Undo and then after Redo. Where a variable goes with its block, only the variable
// is told, as it is the last of the things that came back or went.
test.each<[string, (() => unknown)[], () => unknown, string, string]>([
  ['a new variable', [], makeSpeed, 'name_gone: speed', 'name_back: speed'],
  [
    'a new name for a variable',
    [makeSpeed],
    () => variables().renameVariable(speed(), 'pace'),
    'name_changed: speed',
    'name_changed: pace',
  ],
  [
    'a new end for a very long name',
    [() => variables().createVariable(`${long}fast`)],
    () => variables().renameVariable(variables().getAllVariables()[0]!, `${long}slow`),
    `name_changed: ${long}`,
    `name_changed: ${long}`,
  ],
  [
    'a variable that goes with its blocks',
    [makeSpeed, readSpeed],
    () => Blockly.Variables.deleteVariable(workspace, speed()),
    'name_back: speed',
    'name_gone: speed',
  ],
  ['a new note', [], () => inOneStep(writeNote), 'note_gone: Turn here', 'note_back: Turn here'],
  [
    'other words in a note',
    [writeNote],
    () => note().setText('Stop'),
    'note_changed: Turn here',
    'note_changed: Stop',
  ],
  [
    'a note that was moved',
    [writeNote],
    () => note().moveBy(50, 0),
    'note_moved: Turn here',
    'note_moved: Turn here',
  ],
  [
    "a block's own note",
    [numbered],
    () => workspace.getTopBlocks()[0]!.setCommentText('Turn here'),
    'note_gone: Turn here',
    'note_back: Turn here',
  ],
  [
    'a note that nobody has written yet',
    [numbered],
    () => workspace.getTopBlocks()[0]!.setCommentText(''),
    'empty_gone: ',
    'empty_back: ',
  ],
  [
    'all words of a note',
    [writeNote],
    () => note().setText(''),
    'note_changed: Turn here',
    'empty_changed: ',
  ],
])('who hears the window is told what Undo and Redo do with %s', async (_, first, change, undone, redone) => {
  // The library fires its events some time after the call. Waiting after each step keeps these
  // events apart from those of the change.
  for (const step of first) {
    step();
    await settled();
  }
  const said = vi.spyOn(Blockly.utils.aria, 'announceDynamicAriaState');
  // One group makes a single step of everything that the change does. Without it, one Undo could
  // take back only a part, such as the variable without its block.
  Blockly.Events.setGroup(true);
  change();
  Blockly.Events.setGroup(false);
  await settled();
  // Undo comes first, because Redo has nothing to do before it. An announcement waits for a frame
  // and a timer, so each must settle before the next.
  for (const isRedo of [false, true]) {
    workspace.undo(isRedo);
    await settled();
  }
  // Exactly two announcements may come. One for the change itself would make the list longer and
  // fail the test.
  expect(said.mock.calls.map(([words]) => words)).toEqual([undone, redone]);
});

/**
 * Calls the shortcut's own callback with the node that is meant to have the keyboard, so no key
 * has to travel through the page.
 */
const pressDelete = (focusedNode: Blockly.IFocusableNode) => {
  const shortcut = Blockly.ShortcutRegistry.registry.getRegistry().delete!;
  shortcut.callback!(workspace, new KeyboardEvent('keydown'), shortcut, { focusedNode });
};
const pressButton = (key: string) => workspace.getButtonCallback(key)!({} as never);

// Here the act itself is announced, not its Undo. The deleted block is told as 0, the number in
// its field.
test.each<[string, () => unknown, () => unknown, string]>([
  ['a deleted block', numbered, () => pressDelete(workspace.getTopBlocks()[0]!), 'block_gone: 0'],
  ['a deleted note', writeNote, () => pressDelete(note()), 'note_gone: Turn here'],
  ['a new variable', () => {}, () => pressButton('make_variable'), 'name_new: speed'],
  ['a new My Block', () => {}, () => pressButton('make_my_block'), 'name_new: jump'],
])('who hears the window is told of %s, once', async (_, before, act, told) => {
  // Answers at once, as if someone had typed the name. The other dialogs stay as they are.
  setQuestions({ ...questions, prompt: (_title, _label, _start, answer) => answer('speed') });
  BlockEditor.Procedures.externalProcedureDefCallback = (_data, answer) =>
    answer(toMutation([{ kind: 'label', text: 'jump' }]));
  before();
  await settled();
  // Watched only from here on, so that nothing said while the block or note was made is counted.
  const said = vi.spyOn(Blockly.utils.aria, 'announceDynamicAriaState');
  act();
  await settled();
  // Compares whole calls, so a second announcement fails as well as a wrong one.
  expect(said.mock.calls).toEqual([[told]]);
});
