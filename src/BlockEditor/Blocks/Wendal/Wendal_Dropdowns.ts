/*
 * Supplies the dropdowns of the workcell's blocks. The arm and the tower come from the
 * configuration in a controller's program and from a built-in row in the arm's own, while the
 * cylinders are always taken from the configuration.
 */
import { isForArm } from '../../../AppInfo';
import { Wendal_ConfigData as config } from '../../ConfigData/Wendal_ConfigData';
import { type Devices, namedDevices, printTargetList, printTargets } from '../Controllers/dropdowns';
import { wendalOptions } from '../controllerOptions';
import { blockText, dropdownOf } from '../defineBlocks';
import { options } from '../options';

/** A program for the arm itself has no configuration: it knows the arm and its tower by fixed names. */
const builtInOr = (name: string, configured: Devices) =>
  namedDevices(() => (isForArm() ? [[blockText(`wendal_${name}`), name, name]] : configured()));

/**
 * On the arm, the tower's list is the single row of the text "wendal_signal_tower" with
 * "signal_tower" as its name.
 */
export const Wendal_Dropdowns = {
  armList: builtInOr('arm', () => config.getWendalArmOptions()),
  signalTowerList: builtInOr('signal_tower', () => config.getSignalTowerOptions()),
  pneumaticList: namedDevices(() => config.getPneumaticOptions()),
  distanceUnits: dropdownOf(options.distanceUnits),
  axisList: dropdownOf(wendalOptions.axis),
  printTargetDropdown: (name: string, withConsoleOption = false) =>
    printTargetList(() => printTargets(withConsoleOption))(name),
};
