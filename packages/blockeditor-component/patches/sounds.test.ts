// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { createHost, settled, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditorWorkspaceController, loadSounds } from '..';

test('sounds come when the host has time, and those that a network has lost are asked for again when it is back', async () => {
  stubWorkspacePage();
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    // `fetch` rejects with a `TypeError` when the network fails, so each request is noted and then
    // lost.
    throw new TypeError('Failed to fetch');
  });
  const controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  await settled();
  // Opening the editor alone must not ask for a sound; only `loadSounds` does.
  expect(asked).toEqual([]);
  loadSounds();
  await settled();
  // `splice(0)` also empties the list, so that the last check sees just the requests made after
  // `online`.
  const lost = asked.splice(0);
  expect(lost).toContain('media/click.mp3');
  dispatchEvent(new Event('online'));
  await settled();
  expect(asked).toEqual(lost);
});
