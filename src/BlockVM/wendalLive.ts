/*
 * Describes to the live runner the extension, its hats and how to halt the arm; load fetches the
 * modules behind them on demand.
 */
import type { LiveLine } from './liveLine';

/**
 * The timer hat says "torra" because opcodes.ts pairs wendalBlocks with that prefix.
 */
export const wendalLive: LiveLine = {
  extensionId: 'wendalBlocks',
  timerHat: 'wendalBlocks_torra_events_when_timer',
  buttonHat: 'wendalBlocks_wendal_events_when_signalTower_bumper_pressed',
  otherHats: ['wendalBlocks_wendal_events_when_control_stopped'],
  hasOwnLink: true,
  async load() {
    const [{ WendalBlocks }, { armInterface }] = await Promise.all([
      import('../BlockEditor/Extensions/WendalBlocks'),
      import('../HardwareInterface/Wendal/armInterface'),
    ]);
    return { Extension: WendalBlocks, stop: () => armInterface.halt() };
  },
};
