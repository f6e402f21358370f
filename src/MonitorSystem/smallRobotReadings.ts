import { isRobotConnected } from '../controls/toolbar';
import { GlobalEventSystem } from '../GlobalEventSystem';
import type { OrvaneDibbitPelloSensors } from '../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import { monitorDataManager } from '.';
import type { SmallRobotReadings } from './rows';

/** A bump is over in an instant. It stays on the screen so long, in milliseconds, that people can see it. */
const crashShown = 2000;

/** Keeps the monitor up with the robot's reports, and answers how to read them. */
export function followSmallRobot(robot: OrvaneDibbitPelloSensors): () => SmallRobotReadings {
  let lastCrash = Number.NEGATIVE_INFINITY;
  GlobalEventSystem.on('HWInterface.PelloStatusUpdate', ({ crashed }) => {
    if (crashed) lastCrash = performance.now();
    monitorDataManager.updatePelloAndDibbitSensors();
  });
  return () => ({
    robot,
    isConnected: isRobotConnected(),
    isCrashed: performance.now() - lastCrash < crashShown,
    timer: monitorDataManager.brainTime,
  });
}
