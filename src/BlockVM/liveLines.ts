import type { ExtensionClass } from '@pelmora/blockvm';
import { getLogger } from '../logger';
import { targetIsDibbit } from '../targetPlatform';

const log = getLogger('LiveLines');

/** What a live run needs of a product line. It is loaded with the line's first program. */
export interface LiveRobot {
  Extension: ExtensionClass;
  /** Ends whatever the robot does. Settles when it has been told, or cannot be reached. */
  stop(): Promise<void>;
}

export interface LiveLine {
  /** Id of the extension that runs the line's own blocks. */
  extensionId: string;
  /** The operations of the hats whose scripts start after a time, and when a button of the robot is pressed. */
  timerHat: string;
  buttonHat: string;
  load(): Promise<LiveRobot>;
}

const dibbit: LiveLine = {
  extensionId: 'orvaneDibbitBlocks',
  timerHat: 'orvaneDibbitBlocks_dibbit_events_when_timer',
  buttonHat: 'orvaneDibbitBlocks_dibbit_events_when_button',
  async load() {
    const [{ OrvaneDibbitBlocks }, { orvaneDibbitController: robot }] = await Promise.all([
      import('../BlockEditor/Extensions/OrvaneDibbitBlocks'),
      import('../HardwareInterface/controllers/OrvaneDibbitController'),
    ]);
    return {
      Extension: OrvaneDibbitBlocks,
      async stop() {
        await robot.stopScriptEngine();
        robot.clearMessageQueue();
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

/** The line of this build, if its robots run blocks live. */
export const liveLine: LiveLine | undefined = targetIsDibbit ? dibbit : undefined;
