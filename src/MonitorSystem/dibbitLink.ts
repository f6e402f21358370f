import { robotToolbarStore } from '../controls/toolbar';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { orvaneDibbitController } from '../HardwareInterface/controllers/OrvaneDibbitController';
import { monitorDataManager } from '.';
import { createDibbitMonitor } from './dibbit';
import type { MonitorLine } from './rows';

/** A bump is over in an instant. It stays on the screen so long, in milliseconds, that people can see it. */
const crashShown = 2000;

/** The rows of the floor robot, kept up with its reports. */
export function followDibbitValues(): MonitorLine {
  let lastCrash = Number.NEGATIVE_INFINITY;
  GlobalEventSystem.on('HWInterface.PelloStatusUpdate', ({ crashed }) => {
    if (crashed) lastCrash = performance.now();
    monitorDataManager.updatePelloAndDibbitSensors();
  });
  return createDibbitMonitor(() => ({
    robot: orvaneDibbitController.sensorValues,
    isConnected: robotToolbarStore.get().brainConnected,
    isCrashed: performance.now() - lastCrash < crashShown,
    timer: monitorDataManager.brainTime,
  }));
}
