/** What the blocks and generators of the education controller know of the robot's configuration. */
import { GyroTypes } from '@pelmora/robot-config';
import { isVirtualRobot } from '../../AppInfo';
import { blockUpkeep } from './blockPasses';
import {
  combineOptions,
  type DeviceItem,
  type DeviceRow,
  devicesOf,
  getListOptions,
  itemsOf,
  kindFrom,
} from './deviceLists';
import { needs, threeWireFamily } from './families';
import { motorDirections } from './labels';
import { getDeviceFieldNameByClass } from './Wendal_ConfigData';

const drivetrainGPS = (): DeviceItem[] =>
  devicesOf('smartdrive').some(({ setting }) => setting.gyroType === GyroTypes.gps)
    ? [['DrivetrainGPS', 'drivetrain_gps']]
    : [];

/** The GPS blocks can also ask the sensor that steers the drivetrain. */
const gps = kindFrom(() => [...itemsOf('gps'), ...drivetrainGPS()]);

export const Torra_ConfigData = {
  ...threeWireFamily,
  getMotorDirectionOptions: (motorName?: string | null) => motorDirections(motorName, isVirtualRobot()),
  getGPSOptions: gps.options,
  isValidGPS: gps.isValid,
  getGPSFromDrivetrain: (): DeviceRow | undefined => getListOptions(drivetrainGPS(), '', true)[0],
  combineOptions,
  getDeviceFieldNameByClass,
  // One hook serves the whole robot, the workcell included.
  ...blockUpkeep({ fieldNames: getDeviceFieldNameByClass, needs }),
};
