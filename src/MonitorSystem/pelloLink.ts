/*
 * Builds the construction kit's monitor from the controller's reports and the current
 * configuration. On the way it registers two handlers that rewrite the chosen sensor keys when a
 * configured device is deleted or moved. Each call registers them again, so one call is enough.
 */
import { Pello_ConfigData } from '../BlockEditor/ConfigData/Pello_ConfigData';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { pelloController } from '../HardwareInterface/controllers/OrvanePelloController';
import { pelloLayout } from '../HardwareInterface/controllers/pelloLayout';
import { monitorDataManager } from '.';
import { createPelloMonitor, keysWithMovedDevice, keysWithoutDevice } from './pello';
import type { MonitorLine } from './rows';
import { followSmallRobot } from './smallRobotReadings';

/** The rows of the construction kit, kept up with its reports and its configuration. */
export function followPelloValues(): MonitorLine {
  GlobalEventSystem.on('Monitor.ConfigDeviceDeleted', ({ name }, ports) =>
    monitorDataManager.adjustSensors((keys) => keysWithoutDevice(keys, name, ports)),
  );
  GlobalEventSystem.on('Monitor.ConfigDevicePortChanged', ({ name }, from, to) =>
    monitorDataManager.adjustSensors((keys) => keysWithMovedDevice(keys, name, from, to)),
  );
  // The controller must hear each report first.
  void pelloController.start();
  // The kit is passed as a function, so layout, eye and preset state are read when rows or keys
  // are needed, not once at the start.
  return createPelloMonitor(followSmallRobot(pelloController.sensorValues), () => ({
    ...pelloLayout(),
    hasEye: Pello_ConfigData.hasEye(),
    isPreset: !Pello_ConfigData.isCustomConfig(),
  }));
}
