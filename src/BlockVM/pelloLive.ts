/*
 * Gives the live runner the names of this extension and its timer hat, and loads the extension
 * together with the controller that stops the hardware.
 */
import type { LiveLine } from './liveLine';

export const pelloLive: LiveLine = {
  extensionId: 'pelloBlocks',
  timerHat: 'pelloBlocks_pello_events_when_timer',
  // The construction kit has no buttons that start scripts.
  buttonHat: '',
  async load() {
    // Imported only when load is called, and side by side.
    const [{ PelloBlocks }, { pelloController }] = await Promise.all([
      import('../BlockEditor/Extensions/PelloBlocks'),
      import('../HardwareInterface/controllers/OrvanePelloController'),
    ]);
    return { Extension: PelloBlocks, stop: () => pelloController.stopPello() };
  },
};
