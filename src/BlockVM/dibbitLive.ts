/*
 * Describes one robot line to the block machine, and imports its extension and controller only
 * when load is called.
 */
import { getLogger } from '../logger';
import type { LiveLine } from './liveLine';

const log = getLogger('dibbitLive');

export const dibbitLive: LiveLine = {
  extensionId: 'orvaneDibbitBlocks',
  timerHat: 'orvaneDibbitBlocks_dibbit_events_when_timer',
  buttonHat: 'orvaneDibbitBlocks_dibbit_events_when_button',
  // Numbers have two decimals there: a typed 5 would become 5.00.
  printsAsTyped: true,
  async load() {
    const [{ OrvaneDibbitBlocks }, { orvaneDibbitController: robot }] = await Promise.all([
      import('../BlockEditor/Extensions/OrvaneDibbitBlocks'),
      import('../HardwareInterface/controllers/OrvaneDibbitController'),
    ]);
    // When this fails, load rejects and the caller gets neither extension nor stop.
    await robot.start();
    return {
      Extension: OrvaneDibbitBlocks,
      async stop() {
        await robot.stopScriptEngine();
        robot.clearMessageQueue();
        // A failure in here is only logged, so the second engine stop below still runs. Failing
        // engine stops do reject.
        try {
          await robot.end();
          await robot.setFloorLed(0);
        } catch (error) {
          log.info('the run could not be ended in good order', error);
        }
        await robot.stopScriptEngine();
      },
    };
  },
};
