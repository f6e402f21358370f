// @vitest-environment jsdom
import { BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';
import { expect, test } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { configureRobot } from '../../../tests/robots/configured';
import { appState } from '../../AppInfo';
import { BlockEditor } from '../../BlockEditor/BlockEditorAccess';
import { addMainController } from '../../BlockEditor/BlockEditorController';
import { armBlockSet } from '../../BlockEditor/Blocks/Torra';
import type { PendantState } from './pendantState';
import { generateBlock } from './taughtBlock';

const place = { X: '130', Y: '0', Z: '100', units: 'mm' } as PendantState;

test('a taught place lies clear of a program that has blocks already, also when it is taught anew after Undo', async () => {
  stubWorkspacePage();
  await appState.setAppState({ hardwareTarget: 'arm' });
  await configureRobot('Torra');
  armBlockSet.create();
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  addMainController(controller);
  // With this move under it, the hat is no place for the first taught block: `blockBefore` takes
  // only a hat with nothing below it. So the block goes through `placeLoose`, whose gap is
  // measured here.
  const move = '<block type="wendal_arm_move_for"/>';
  controller.showProgram(
    BlockEditor.Xml.textToProgram(
      `<xml><block type="torra_events_when_started" x="70" y="110"><next>${move}</next></block></xml>`,
    ),
  );
  await settled();
  const workspace = controller.blockEditorWorkspace!;
  // The list of taught ids outlives Undo. In the second round it still names the block that was
  // taken back, and `blockBefore` must pass over that id and place the new block loose again.
  for (const round of ['new', 'after Undo']) {
    generateBlock(place);
    await settled();
    // Sorted from top to bottom, so the program at y 110 comes first and the block below it
    // second.
    const [program, taught] = workspace.getTopBlocks(true).map((each) => each.getBoundingRectangle());
    // What is nearer joins, or is pushed aside.
    expect(taught!.top - program!.bottom, round).toBeGreaterThan(48);
    workspace.undo(false);
    await settled();
  }
});
