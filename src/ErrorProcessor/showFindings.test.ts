// @vitest-environment jsdom
import { BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../tests/blocks/workspacePage';
import { appState } from '../AppInfo';
import { addMainController } from '../BlockEditor/BlockEditorController';
import { showFindings } from './showFindings';

// Each row gives its change as a function, so that it runs only once the block is marked.
test.each<[what: string, change: () => unknown]>([
  ['another robot takes its place', () => appState.setAppState({ targetMode: 'Virtual' })],
  ['its devices change', () => RerozIonfigManager.forceDeviceUpdate()],
])('what a robot has against a block is no longer shown when %s', async (_, change) => {
  stubWorkspacePage();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  addMainController(controller);
  const block = controller.blockEditorWorkspace!.newBlock('math_number');
  // Creating a block changes the program too, and such an event arriving after showFindings would
  // take the marks away.
  await settled();
  const isMarked = () => block.getSvgRoot().classList.contains('block_faulty');
  showFindings([{ line: 0, column: 0, type: 'error', message: 'No such sensor', blockId: block.id }]);
  // The tab is not among the values that identify a robot, so the mark has to survive this state
  // change. Nothing is awaited here or below: listeners must hear of a change at once.
  void appState.setAppState({ tabMode: 'Code' });
  expect(isMarked()).toBe(true);
  change();
  expect(isMarked()).toBe(false);
});
