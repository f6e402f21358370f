/** The drop-downs of the construction kit's blocks. Each builder takes the field's name. */
import { Pello_ConfigData } from '../../ConfigData/Pello_ConfigData';
import { dropdownOf, listOf, naming } from '../defineBlocks';
import { dibbitOptions, options } from '../options';

export const rotationUnits = dropdownOf(options.rotationUnits);
export const spinDirection = dropdownOf(options.driveDirection);
/**
 * Reversing works in place, so it is done on a copy. Without the spread, the shared list would be
 * turned round for the camera robot's drop-down too.
 */
export const turnDirection = dropdownOf([...options.turnDirection].reverse());
export const brakeMode = dropdownOf(options.brakeMode);
export const driveUnits = dropdownOf(options.distanceUnits);
export const distanceUnits = driveUnits;
export const acceleration = dropdownOf(dibbitOptions.axis);
export const eyeOnOff = dropdownOf(dibbitOptions.eyeLight);

/**
 * Of each pair, the first part is the key of the shown text and the second is the value that the
 * field holds.
 */
export const obstacles = dropdownOf([
  ['com_options_obstacle_object', 'object'],
  ['com_options_obstacle_crash', 'crash'],
]);
export const eyeRange = dropdownOf([
  ['pello_eye_near', 'near'],
  ['pello_eye_far', 'far'],
]);
/**
 * The extra choice goes into a new list, after the sensed colours, and leaves dibbitOptions as it
 * is.
 */
export const sensingColors = dropdownOf([...dibbitOptions.sensedColor, ['com_options_sensing_none', 'none']]);
/** Of a bumper's light. */
export const colors = dropdownOf([
  ['com_options_sensing_red', 'red'],
  ['com_options_sensing_green', 'green'],
  ['com_options_sensing_none', 'off'],
]);
export const magnetActions = dropdownOf([
  ['pello_magnet_boost', 'boost'],
  ['pello_magnet_drop', 'drop'],
]);
/** @public */
export const magnetDurations = dropdownOf([
  ['pello_magnet_short', 'short'],
  ['pello_magnet_medium', 'medium'],
  ['pello_magnet_long', 'long'],
]);

/**
 * The function itself is handed over, not its result, so the list is not fixed when the module
 * loads. It is passed without its object, so getMotorOptions and its two siblings below must work
 * without "this".
 */
export const motorList = naming('device', listOf(Pello_ConfigData.getMotorOptions));
export const bumperList = naming('device', listOf(Pello_ConfigData.getBumperOptions));
export const magnetList = naming('device', listOf(Pello_ConfigData.getMagnetOptions));
