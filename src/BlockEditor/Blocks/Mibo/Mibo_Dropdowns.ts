import { appState } from '../../../AppInfo';
import { currentLine } from '../../../lines';
import { isVirtualRobot } from '../../ConfigData/labels';
import { Mibo_ConfigData as config } from '../../ConfigData/Mibo_ConfigData';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import {
  type Builder,
  cameraDropdowns,
  type Devices,
  deviceList,
  joined,
  printTargetList,
  printTargets,
  sharedDropdowns,
} from '../Controllers/dropdowns';
import { controllerOptions, keldaOptions, miboOptions } from '../controllerOptions';
import { dropdownOf, listOf, optionRow } from '../defineBlocks';
import type { NameRow } from '../developerVariables';

export const isFirstGeneration = (): boolean => appState.getAppState().targetGen === 'First';
const isSecondGeneration = (): boolean => appState.getAppState().targetGen === 'Second';

const virtualWhen =
  (isVirtual: () => boolean) =>
  (kind: Parameters<typeof PG_ConfigData.getListOptionsForType>[0], configured: Devices): Builder =>
    deviceList(() => (isVirtual() ? PG_ConfigData.getListOptionsForType(kind) : configured()));

const virtualOr = virtualWhen(isVirtualRobot);
/** These lists stay with the configuration in a classroom build, even while its target is virtual. */
const simulatedOr = virtualWhen(() => currentLine.virtualOnly === true);

function gyros(includeBuiltIn: boolean): readonly NameRow[] {
  if (isVirtualRobot()) return [['BrainInertial', 'BrainInertial', 'brain_inertial']];
  const inertial =
    includeBuiltIn && isSecondGeneration() ? config.getInertialOptions() : config.getListOptions([]);
  return joined(inertial, config.getGyroOptions(true));
}

export const miboPrintTargets = (allowConsole: boolean): NameRow[] =>
  printTargets(allowConsole && isSecondGeneration());

export const Mibo_Dropdowns = {
  ...sharedDropdowns,
  ...cameraDropdowns(config),
  motorList: virtualOr('motor', () => joined(config.getMotorGroupOptions(), config.getMotorOptions())),
  bumperList: virtualOr('bumper', () => config.getBumperOptions()),
  opticalList: virtualOr('optical', () => config.getOpticalSensorOptions()),
  sonarList: simulatedOr('distance', () => config.getSonarOptions()),
  colorSensorList: simulatedOr('color', () => config.getColorOptions()),
  distanceSensorList: simulatedOr('distance', () => config.getDistanceOptions()),
  touchLEDList: deviceList(() => config.getTouchLEDOptions()),
  pneumaticList: deviceList(() => config.getPneumaticOptions()),
  gyroList: (name: string, includeBuiltIn = false) => deviceList(() => gyros(includeBuiltIn))(name),
  printTargetDropdown: (name: string, allowConsoleOption = false) =>
    printTargetList(() => miboPrintTargets(allowConsoleOption))(name),
  controllerButtons: listOf(() =>
    [...miboOptions.controllerButton, ...(isSecondGeneration() ? miboOptions.joystickButton : [])].map(
      optionRow,
    ),
  ),
  brainButtons: (name: string) =>
    dropdownOf(isFirstGeneration() ? miboOptions.firstBrainButton : miboOptions.secondBrainButton)(name),
  opticalColors: (name: string) =>
    dropdownOf(isVirtualRobot() ? controllerOptions.virtualOpticalColor : controllerOptions.opticalColor)(
      name,
    ),
  controllerAxies: dropdownOf(miboOptions.joystickAxis),
  currentUnits: dropdownOf(miboOptions.currentUnits),
  distanceObjectSize: dropdownOf(keldaOptions.objectSize),
  colorNames: dropdownOf(miboOptions.color),
};
