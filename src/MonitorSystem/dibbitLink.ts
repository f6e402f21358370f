import { orvaneDibbitController } from '../HardwareInterface/controllers/OrvaneDibbitController';
import { createDibbitMonitor } from './dibbit';
import type { MonitorLine } from './rows';
import { followSmallRobot } from './smallRobotReadings';

/** The rows of the floor robot, kept up with its reports. */
export function followDibbitValues(): MonitorLine {
  // The controller must hear each report first.
  void orvaneDibbitController.start();
  return createDibbitMonitor(followSmallRobot(orvaneDibbitController.sensorValues));
}
