/** What the blocks and generators of the classroom controller know of the robot's configuration. */
import { AIVisionModelValues } from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import {
  blockUpkeep,
  fieldNameLookup,
  updateDirectionNames,
  updatePneumaticCylinderNames,
} from './blockPasses';
import { cameraRows } from './cameraRows';
import { blockText, type DeviceItem, getListOptions, itemsOf, kind, kindFrom } from './deviceLists';
import { needs, smartPortFamily } from './families';
import { cylinderRows } from './labels';

/**
 * Adds this controller's own devices, cameras and pneumatics to the shared smart port members. The
 * field lookup is used in two forms: callers get the first name for a class, while `blockUpkeep`
 * gets the whole list.
 */
const fieldNames = fieldNameLookup({ smartdrive: ['DRIVE'], motor: ['MOTOR'], motor_group: ['MOTOR'] });

/**
 * The device's name and its name in the program. It goes in front of the configured sensors, so it
 * is the first row on the second generation.
 */
const builtIn: DeviceItem = ['BrainInertial', 'brain_inertial'];

/** The second generation has one inertial sensor built in. */
const inertial = kindFrom(() => [
  ...(appState.getAppState().targetGen === 'Second' ? [builtIn] : []),
  ...itemsOf('inertial'),
]);

/**
 * Rows and check of a device are built from the same class name and have to change together. The
 * order of the spreads counts: an entry here replaces a shared one of the same name, and what
 * `blockUpkeep` returns replaces both.
 */
export const Mibo_ConfigData = {
  ...smartPortFamily,
  getInertialOptions: inertial.options,
  isValidInertial: inertial.isValid,
  getBumperOptions: kind('bumper').options,
  isValidBumper: kind('bumper').isValid,
  getTouchLEDOptions: kind('touchled').options,
  isValidTouchLED: kind('touchled').isValid,
  getColorOptions: kind('colorsensor').options,
  isValidColor: kind('colorsensor').isValid,
  getSonarOptions: kind('sonar').options,
  isValidSonar: kind('sonar').isValid,
  getPneumaticOptions: kind('pneumatic').options,
  isValidPneumatic: kind('pneumatic').isValid,
  hasPneumatic: kind('pneumatic').exists,
  isValidGyro: kind('gyro').isValid,
  /** With `considerBuiltIn` the caller puts the inertial rows in front, so no placeholder is needed. */
  getGyroOptions: (considerBuiltIn = false) => getListOptions(itemsOf('gyro'), '', considerBuiltIn),
  // The cylinder becomes the end of a text key, so each one that `cylinderRows` passes needs a
  // text.
  getPneumaticCylinderOptions: (pneumaticName?: string | null) =>
    cylinderRows(pneumaticName, 2, (cylinder) => blockText(`com_options_pneumatic_${cylinder}`)),
  ...cameraRows({
    models: [AIVisionModelValues.ClassroomElements, AIVisionModelValues.Blendora],
    hasScore: false,
  }),
  updateDirectionNames,
  updatePneumaticCylinderNames,
  // The lookup returns at least one name, so the index is sound: `motor_group` gives `MOTOR`, and
  // `bumper`, which is not listed, gives `BUMPER`.
  getDeviceFieldNameByClass: (deviceClass: string): string => fieldNames(deviceClass)[0],
  ...blockUpkeep({ fieldNames, needs }),
};
