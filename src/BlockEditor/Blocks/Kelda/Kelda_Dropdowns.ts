/*
 * Gathers the drop-down lists that Kelda's blocks use. Lists of devices ask the robot's
 * configuration through functions, while lists of fixed choices are made from option tables at
 * load. The print targets are worked out apart, because the controller blocks also need them to
 * find their precision variables.
 */
import { isVirtualMode } from '../../../AppInfo';
import { Kelda_ConfigData as config } from '../../ConfigData/Kelda_ConfigData';
import { deviceList, joined, printTargetList, printTargets, twinDropdowns } from '../Controllers/dropdowns';
import { keldaOptions } from '../controllerOptions';
import { dropdownOf } from '../defineBlocks';
import type { NameRow } from '../developerVariables';

export function keldaPrintTargets(withConsole: boolean): NameRow[] {
  // In virtual mode withConsole is ignored, and neither the console nor a configured controller is
  // added.
  if (isVirtualMode()) return printTargets(false);
  // Controllers follow the common targets, and only when the configuration has one.
  return [...printTargets(withConsole), ...(config.hasController() ? config.getControllerOptions() : [])];
}

/**
 * The lists of twinDropdowns come first, so a key written below replaces one of the same name.
 * Motor groups are joined in front of the single motors.
 */
export const Kelda_Dropdowns = {
  ...twinDropdowns(config),
  motorList: deviceList(() => joined(config.getMotorGroupOptions(), config.getMotorOptions()), 'motor'),
  lineTrackerList: deviceList(() => config.getLineTrackerOptions(), 'line'),
  bumperSwitchList: deviceList(() => config.getBumperSwitchOptions(), 'bumper'),
  opticalList: deviceList(() => config.getOpticalSensorOptions(), 'optical'),
  rotationList: deviceList(() => config.getRotationOptions(), 'rotation'),
  distanceSensorList: deviceList(() => config.getDistanceOptions(), 'distance'),
  gpsSensorList: deviceList(() => config.getGPSOptions(), 'location'),
  motorKeshList: deviceList(() => config.getMotorKeshOptions()),
  armList: deviceList(() => config.getRoboticArmOptions()),
  controllerList: deviceList(() => config.getControllerOptions()),
  controllerButtons: dropdownOf(keldaOptions.controllerButton),
  distanceObjectSize: dropdownOf(keldaOptions.objectSize),
  magnetDurations: dropdownOf(keldaOptions.magnetDuration),
  // The console is left out unless the caller asks for it. The targets are passed as a function,
  // not as a finished list.
  printTargetDropdown: (name: string, withConsoleOption = false) =>
    printTargetList(() => keldaPrintTargets(withConsoleOption))(name),
};
