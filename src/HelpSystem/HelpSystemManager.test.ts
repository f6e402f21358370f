// @vitest-environment jsdom
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { appState } from '../AppInfo';
import { BlockEditor, type Blockly } from '../BlockEditor/BlockEditorAccess';
import { createDibbitBlocks } from '../BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { displayTextHelpEvent, HELPFUNCTION, helpStore } from '../controls/help';
import { RIGHT_PANEL_CONTROL } from '../controls/panels';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { startHelp } from './HelpSystemManager';
import { findMarkdownByID } from './helpSystemData';

// The spy option keeps the real functions but wraps them, so that a test can replace the result of
// a single call.
vi.mock('./helpSystemData', { spy: true });

let workspace: Blockly.Workspace;
let drive: Blockly.Block;
let stop: Blockly.Block;

beforeAll(() => {
  createDibbitBlocks();
  workspace = new BlockEditor.Workspace();
  const program =
    '<xml><block type="dibbit_drivetrain_drive_for"><value name="AMOUNT"><shadow type="math_number" id="typed"/></value></block></xml>';
  BlockEditor.Xml.domToWorkspace(BlockEditor.Xml.textToDom(program), workspace);
  drive = workspace.getTopBlocks(false)[0]!;
  stop = workspace.newBlock('dibbit_drivetrain_stop_driving');
  // Runs after the workspace exists, because its last step gives listeners to the workspaces that
  // are there. It runs once for all tests, as its registrations are not taken back.
  startHelp();
});
beforeEach(() => {
  // Without this, text left by an earlier test would satisfy shownHelp at once.
  HELPFUNCTION.updateMarkdown('');
  RIGHT_PANEL_CONTROL.close();
});

/**
 * Carries just the fields that onBlockEditorChange reads; the block is looked up through
 * workspaceId and blockId.
 */
const click = (blockId: string) =>
  workspace.fireChangeListener({
    type: 'click',
    targetType: 'block',
    blockId,
    workspaceId: workspace.id,
  } as unknown as Blockly.Events.Abstract);
const shownHelp = () => vi.waitFor(() => expect(helpStore.get().markdown).toMatch(/drives this far/));

test('a click on a block shows its help, also on the number typed into it', async () => {
  click(drive.id);
  await shownHelp();
  HELPFUNCTION.updateMarkdown('');
  // This is the shadow block inside AMOUNT. getBlock climbs from it to the drive block, so the
  // same help is expected.
  click('typed');
  await shownHelp();
});

test('a text that fails late does not take the place of the help that was asked for since', async () => {
  let fail = (_error: Error) => {};
  const late = new Promise<string>((_, reject) => {
    fail = reject;
  });
  // The replaced result goes to the next call only, so the stop block waits on this promise and
  // the drive block gets its real text. When the promise fails, currentSelected is already the
  // drive block's type, and the error message is dropped.
  vi.mocked(findMarkdownByID).mockReturnValueOnce(late);
  click(stop.id);
  click(drive.id);
  await shownHelp();
  fail(new Error('offline'));
  await expect(late).rejects.toThrow();
  await shownHelp();
});

test("help from a block's menu opens the side panel", async () => {
  GlobalEventSystem.fireEvent('HelpSystemManager.setAndOpenBlocksHelp', workspace.id, drive.id);
  expect(RIGHT_PANEL_CONTROL.isHelpTabOpened()).toBe(true);
  await shownHelp();
});

test('a project load does not make a workspace listen twice, and a text program not at all', async () => {
  const added = vi.spyOn(workspace, 'addChangeListener');
  const removed = vi.spyOn(workspace, 'removeChangeListener');
  GlobalEventSystem.fireEvent('ProjectManager.ProjectLoad');
  // Adding begins by removing the same listener from every workspace, so the counts match however
  // often a project is loaded.
  expect(added.mock.calls.length).toBe(removed.mock.calls.length);
  await appState.setAppState({ mode: 'Text' });
  added.mockClear();
  GlobalEventSystem.fireEvent('ProjectManager.ProjectLoad');
  expect(added).not.toHaveBeenCalled();
  // Nothing listens in Text mode, so this click must leave no help behind when the blocks come
  // back.
  click(drive.id);
  await appState.setAppState({ mode: 'Blocks' });
  expect(helpStore.get().markdown).toBe('');
});

test('help on a command opens the side panel, and goes with the language that it is about', async () => {
  await appState.setAppState({ mode: 'Text', lang: 'python' });
  displayTextHelpEvent.fire('print');
  // The panel opens before the command module is awaited, so this can be checked without waiting,
  // unlike the text.
  expect(RIGHT_PANEL_CONTROL.isHelpTabOpened()).toBe(true);
  // The commands come with the code editor, which takes its time on a busy machine.
  await vi.waitFor(() => expect(helpStore.get().markdown).toContain('# print'));
  // In Text mode the subject is the language. Going from python to cpp therefore empties the help,
  // though the mode stays the same.
  await appState.setAppState({ lang: 'cpp' });
  expect(helpStore.get().markdown).toBe('');
});
