// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { switchLine } from '../../../tests/switchLine';

// The line is switched before the dialogs are imported, because modules read currentLine and its
// like while loading. Imports at the top of the file would fix their texts too early.
test("Flenn's update names the controller, as the browser's list does", async () => {
  switchLine('flenn');
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const { act } = await import('react');
  const { createRoot } = await import('react-dom/client');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { Modal } = await import('../Modal');
  await act(async () => createRoot(document.body).render(<Modal />));
  // The update asks at once and gets no answer, so its result is not awaited.
  await act(async () => {
    void MODALCONTROL.startFWUpdateBrain({
      updateFirmware: (_, ask) => ask({ isFirstConnect: true, isDfu: false }),
    });
  });
  expect(document.body.textContent).toContain('choose “Flenn Controller” in the list');
});
