import { isVirtualMode } from '../../../AppInfo';
import { Kelda_ConfigData as config } from '../../ConfigData/Kelda_ConfigData';
import { isVirtualRobot } from '../../ConfigData/labels';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import {
  type Devices,
  deviceList,
  joined,
  printTargetList,
  printTargets,
  twinDropdowns,
} from '../Controllers/dropdowns';
import { keldaOptions } from '../controllerOptions';
import { dropdownOf } from '../defineBlocks';
import type { NameRow } from '../developerVariables';

/** Decides each time it opens whether it lists the virtual robot's devices. */
const virtualOr = (kind: Parameters<typeof PG_ConfigData.getListOptionsForType>[0], configured: Devices) =>
  deviceList(() => (isVirtualRobot() ? PG_ConfigData.getListOptionsForType(kind) : configured()));

export function keldaPrintTargets(withConsole: boolean): NameRow[] {
  if (isVirtualMode()) return printTargets(false);
  return [...printTargets(withConsole), ...(config.hasController() ? config.getControllerOptions() : [])];
}

export const Kelda_Dropdowns = {
  ...twinDropdowns(config),
  motorList: virtualOr('motor', () => joined(config.getMotorGroupOptions(), config.getMotorOptions())),
  lineTrackerList: virtualOr('line', () => config.getLineTrackerOptions()),
  bumperSwitchList: virtualOr('bumper', () => config.getBumperSwitchOptions()),
  opticalList: virtualOr('optical', () => config.getOpticalSensorOptions()),
  rotationList: virtualOr('rotation', () => config.getRotationOptions()),
  distanceSensorList: virtualOr('distance', () => config.getDistanceOptions()),
  gpsSensorList: virtualOr('location', () => config.getGPSOptions()),
  motorKeshList: deviceList(() => config.getMotorKeshOptions()),
  armList: deviceList(() => config.getRoboticArmOptions()),
  controllerList: deviceList(() => config.getControllerOptions()),
  controllerButtons: dropdownOf(keldaOptions.controllerButton),
  distanceObjectSize: dropdownOf(keldaOptions.objectSize),
  magnetDurations: dropdownOf(keldaOptions.magnetDuration),
  printTargetDropdown: (name: string, withConsoleOption = false) =>
    printTargetList(() => keldaPrintTargets(withConsoleOption))(name),
};
