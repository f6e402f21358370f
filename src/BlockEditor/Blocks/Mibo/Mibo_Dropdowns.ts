/*
 * Gathers the drop-down lists of the Mibo controller, whose choices depend on its generation and
 * on whether the robot is virtual. Both are read from the app's state inside functions, so a list
 * can follow a change without the module being loaded again. Device lists ask the configuration,
 * and the remaining ones come from option tables.
 */
import { appState, isVirtualRobot } from '../../../AppInfo';
import { Mibo_ConfigData as config } from '../../ConfigData/Mibo_ConfigData';
import {
  cameraDropdowns,
  deviceList,
  joined,
  namedDevices,
  printTargetList,
  printTargets,
  sharedDropdowns,
} from '../Controllers/dropdowns';
import { controllerOptions, keldaOptions, miboOptions } from '../controllerOptions';
import { dropdownOf, listOf, optionRow } from '../defineBlocks';
import type { NameRow } from '../developerVariables';

/**
 * Not the opposite of isSecondGeneration: for a targetGen that is neither 'First' nor 'Second',
 * both are false.
 */
export const isFirstGeneration = (): boolean => appState.getAppState().targetGen === 'First';
const isSecondGeneration = (): boolean => appState.getAppState().targetGen === 'Second';

/**
 * A virtual robot has one fixed gyro row, whatever includeBuiltIn says.
 */
function gyros(includeBuiltIn: boolean): readonly NameRow[] {
  if (isVirtualRobot()) return [['BrainInertial', 'BrainInertial', 'brain_inertial']];
  // The built-in sensor needs both the caller's wish and the second generation. Otherwise the rows
  // made from an empty list stand in its place.
  const inertial =
    includeBuiltIn && isSecondGeneration() ? config.getInertialOptions() : config.getListOptions([]);
  // The inertial rows come before the gyros that are plugged in.
  return joined(inertial, config.getGyroOptions(true));
}

/**
 * The console is a target only on the second generation, so allowConsole has no effect on the
 * first.
 */
export const miboPrintTargets = (allowConsole: boolean): NameRow[] =>
  printTargets(allowConsole && isSecondGeneration());

export const Mibo_Dropdowns = {
  ...sharedDropdowns,
  ...cameraDropdowns(config),
  motorList: deviceList(() => joined(config.getMotorGroupOptions(), config.getMotorOptions()), 'motor'),
  bumperList: deviceList(() => config.getBumperOptions(), 'bumper'),
  opticalList: deviceList(() => config.getOpticalSensorOptions(), 'optical'),
  sonarList: deviceList(() => config.getSonarOptions(), 'distance'),
  colorSensorList: deviceList(() => config.getColorOptions(), 'color'),
  distanceSensorList: deviceList(() => config.getDistanceOptions(), 'distance'),
  touchLEDList: deviceList(() => config.getTouchLEDOptions()),
  pneumaticList: deviceList(() => config.getPneumaticOptions()),
  // Callers that want the built-in sensor must pass true, as gyroRows does for heading and
  // rotation.
  gyroList: (name: string, includeBuiltIn = false) => namedDevices(() => gyros(includeBuiltIn))(name),
  // Asks for the console only if the caller does, and miboPrintTargets still has the last word.
  printTargetDropdown: (name: string, allowConsoleOption = false) =>
    printTargetList(() => miboPrintTargets(allowConsoleOption))(name),
  controllerButtons: listOf(() =>
    [...miboOptions.controllerButton, ...(isSecondGeneration() ? miboOptions.joystickButton : [])].map(
      optionRow,
    ),
  ),
  // The table is picked inside the function. Calling dropdownOf outside it, as for colorNames,
  // would fix the generation at load. Any targetGen other than 'First' gets the second table.
  brainButtons: (name: string) =>
    dropdownOf(isFirstGeneration() ? miboOptions.firstBrainButton : miboOptions.secondBrainButton)(name),
  // Picked on each call for the same reason, here by whether the robot is virtual.
  opticalColors: (name: string) =>
    dropdownOf(isVirtualRobot() ? controllerOptions.virtualOpticalColor : controllerOptions.opticalColor)(
      name,
    ),
  controllerAxies: dropdownOf(miboOptions.joystickAxis),
  currentUnits: dropdownOf(miboOptions.currentUnits),
  distanceObjectSize: dropdownOf(keldaOptions.objectSize),
  colorNames: dropdownOf(miboOptions.color),
};
