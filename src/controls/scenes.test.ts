/*
 * Ends a list in each of four ways and checks the flag that its opener's `onClose` receives.
 */
import { expect, test, vi } from 'vitest';
import { SCENEPORTALCONTROL as scenes } from './scenes';

test.each([
  ['something was chosen', true, () => scenes.closeScene(), false],
  ['it was left', true, () => scenes.goBack(), true],
  ['it was left, where that is no cancel', false, () => scenes.goBack(), false],
  ['another list took its place', true, () => scenes.showScene('tutorials', 'Blocks'), true],
])('the opener of a list hears once how it ended: %s', (_way, useCancel, end, expected) => {
  const onClose = vi.fn();
  scenes.showScene('playgrounds', 'Blocks', useCancel, onClose);
  end();
  // Finds no scene in the first three rows and returns; in the last it closes the tutorials, which
  // have no `onClose`.
  scenes.closeScene();
  expect(onClose.mock.calls).toEqual([[expected]]);
});
