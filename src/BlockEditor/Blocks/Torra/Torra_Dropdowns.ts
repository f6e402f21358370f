/*
 * Supplies the dropdowns of Torra's blocks, as builders that take a field name or as ready option
 * lists. Device lists read the robot's configuration, but several give way to fixed names in
 * virtual mode, where there is nothing to configure. Print targets go through a function of their
 * own, because the precision variables of the screen blocks are made from the same rows.
 */
import { isVirtualMode } from '../../../AppInfo';
import { i18n } from '../../../i18n';
import { Torra_ConfigData as config } from '../../ConfigData/Torra_ConfigData';
import { screenColors } from '../Common/Common_Dropdowns';
import {
  type Builder,
  type Devices,
  deviceList,
  joined,
  namedDevices,
  printTargetList,
  printTargets,
  twinDropdowns,
} from '../Controllers/dropdowns';
import { torraOptions } from '../controllerOptions';
import { dropdownOf } from '../defineBlocks';
import type { NameRow } from '../developerVariables';

/** Decides when its block is made whether it lists the virtual robot's devices, given as text key and name, and stays so. */
const virtualOr =
  (devices: [textKey: string, name: string][], configured: Devices): Builder =>
  (name) =>
    isVirtualMode()
      ? { type: 'field_dropdown', name, options: devices.map(([key, device]) => [i18n.nameOf(key), device]) }
      : deviceList(configured)(name);

/**
 * For devices whose text key equals their name: named('GPS') gives [['GPS', 'GPS']]. The bumper is
 * written out as a pair because its key is lower case.
 */
const named = (...names: string[]) => names.map((name): [string, string] => [name, name]);

const virtualMotor: NameRow = ['ForkMotorGroup', 'ForkMotorGroup', 'ForkMotorGroup'];

/**
 * Virtual mode drops the console even when it is asked for: torraPrintTargets(true) then comes
 * down to printTargets(false).
 */
export const torraPrintTargets = (withConsole: boolean): NameRow[] =>
  printTargets(withConsole && !isVirtualMode());

/**
 * The twins' lists are spread first, so an entry below with the same key takes precedence.
 */
export const Torra_Dropdowns = {
  ...twinDropdowns(config),
  motorList: namedDevices(() =>
    isVirtualMode() ? [virtualMotor] : joined(config.getMotorGroupOptions(), config.getMotorOptions()),
  ),
  lineTrackerList: deviceList(() => config.getLineTrackerOptions()),
  bumperSwitchList: virtualOr([['bumper', 'Bumper']], () => config.getBumperSwitchOptions()),
  opticalList: virtualOr(named('Optical'), () => config.getOpticalSensorOptions()),
  rotationList: virtualOr(named('Rotation'), () => config.getRotationOptions()),
  distanceSensorList: virtualOr(named('DistanceLeft', 'DistanceRight', 'DistanceCenter'), () =>
    config.getDistanceOptions(),
  ),
  gpsSensorList: virtualOr(named('GPS'), () => config.getGPSOptions()),
  quellorList: deviceList(() => config.getQuellorOptions()),
  colorNames: screenColors,
  brainButtons: dropdownOf(torraOptions.brainButton),
  controllerButtons: dropdownOf(torraOptions.controllerButton),
  distanceObjectSize: dropdownOf(torraOptions.objectSize),
  magnetDurations: dropdownOf(torraOptions.magnetDuration),
  printTargetDropdown: (name: string, withConsoleOption = false) =>
    printTargetList(() => torraPrintTargets(withConsoleOption))(name),
  // Unlike printing, the pen keeps the console option in virtual mode if the caller asks for it.
  penTargetDropdown: (name: string, withConsoleOption = false) =>
    printTargetList(() => printTargets(withConsoleOption))(name),
};
