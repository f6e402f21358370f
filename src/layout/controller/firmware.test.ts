// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { switchLine } from '../../../tests/switchLine';

test("a trial version that does not come leaves the next update an ordinary one, and Kelda's brain is sent to its cable", async () => {
  switchLine('kelda');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { controllerStore } = await import('./controllerLink');
  const { updateBrainToBeta } = await import('./firmware');
  const alert = vi.spyOn(MODALCONTROL, 'alert');
  const setFirmwareChannel = vi.fn(async (_channel: number, _skipChecks: boolean) => {});
  const platform = { canUpdateFirmware: () => false, setFirmwareChannel };
  controllerStore.set({ platform: platform as never });
  await updateBrainToBeta();
  expect(setFirmwareChannel.mock.calls.map(([channel]) => channel)).toEqual([1, 0]);
  expect(alert).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/with its own cable/));
});
