// @vitest-environment jsdom
import { BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createHost, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { type SpeechServices, speechPort } from '../../controls/speech';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { BlockEditor } from '../BlockEditorAccess';
import { contextMenuItems } from './blockEditorMixedMode';
import { startBlockEditor } from './services';

/**
 * Replaced before each test, so no test sees blocks or an open palette left by the one before it.
 */
let controller: BlockEditorWorkspaceController;
const { readBlock, getBlockHelp } = contextMenuItems;

// Once is enough for the whole file: the workspaces are made anew for each test, while what is
// started here stays.
beforeAll(() => startBlockEditor());
// The page is stubbed before the workspace is injected into it, and the program comes last because
// it needs a workspace to be shown in.
beforeEach(() => {
  stubWorkspacePage();
  controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  controller.showProgram(
    BlockEditor.Xml.textToProgram('<xml><block type="dibbit_control_forever" id="loop"/></xml>'),
  );
});
/**
 * Looked up by id at each call, since every test has a new workspace. Throwing here names the
 * cause, where an undefined block would fail later inside a menu entry.
 */
const block = () => {
  const found = controller.blockEditorWorkspace?.getBlockById('loop');
  if (!found) throw new Error('no block');
  return found;
};

// The entry must be hidden before speech is connected, so that check has to stay ahead of the
// connect call.
test('a block is read aloud without its pictures where the page can speak, and again stops it', () => {
  expect(readBlock?.preconditionFn(block())).toBe('hidden');
  let isSpeaking = false;
  const speech: SpeechServices = {
    isSupported: () => true,
    isSpeaking: () => isSpeaking,
    speak: vi.fn(),
    stop: vi.fn(),
    // Upper case leaves a trace: the expected 'FOREVER' shows that the text went through this
    // correction before it was spoken.
    correctFieldStrings: (text) => text.toUpperCase(),
  };
  speechPort.connect(speech);
  expect(readBlock?.preconditionFn(block())).toBe('enabled');
  readBlock?.callback(block());
  expect(speech.speak).toHaveBeenCalledWith('FOREVER');
  // The stub reads this variable at each call, so the same entry now offers to stop, and its
  // callback stops instead of speaking again.
  isSpeaking = true;
  expect(readBlock?.displayText()).toContain('(Esc)');
  readBlock?.callback(block());
  expect(speech.stop).toHaveBeenCalled();
});

test('help is asked for after the menu has closed', () => {
  // Must come before the callback, so that the timer it sets is a fake one and waits for
  // runAllTimers.
  vi.useFakeTimers();
  const asked = vi.fn();
  GlobalEventSystem.on('HelpSystemManager.setAndOpenBlocksHelp', asked);
  getBlockHelp?.callback(block());
  expect(asked).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(asked).toHaveBeenCalledWith(controller.blockEditorWorkspaceID, 'loop');
  vi.useRealTimers();
});

// After the name come the event, the element pressed, the flyout's autoClose and whether it is
// still open afterwards. Only a mousedown outside menu and palette, with autoClose on, closes it.
test.each([
  ['beside the editor', 'mousedown', 'body', true, false],
  ['beside the editor, with a palette that stays', 'mousedown', 'body', false, true],
  ['by keys', 'click', 'body', true, true],
  ['in an open menu', 'mousedown', '.blocklyWidgetDiv', true, true],
  ['in the palette', 'mousedown', '.blocklyToolboxFlyout', true, true],
])('a press %s', (_place, type, selector, closesByItself, staysOpen) => {
  const contents = [{ kind: 'block', type: 'dibbit_control_forever' }];
  controller.setToolbox({
    kind: 'categoryToolbox',
    contents: [{ kind: 'category', name: 'Loops', contents }],
  });
  const flyout = controller.blockEditorWorkspace?.getToolbox()?.getFlyout();
  if (flyout) flyout.autoClose = closesByItself;
  controller.openCategory();
  document
    .querySelectorAll(selector)
    .item(0)
    ?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  // Without a flyout this is undefined, which matches neither true nor false, so the row fails.
  expect(flyout?.isVisible()).toBe(staysOpen);
});
